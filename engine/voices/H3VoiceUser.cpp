#include "engine/voices/H3VoiceUser.h"

#include "engine/voices/PatchVoices.h"

namespace Zel::H3M {

H3Voice* H3VoiceUser::allocate(int32_t muteGroup, Declick* target, H3VoiceManager::Construct construct) {
    if (!patch || !patch->getPool()) return nullptr;
    if (limit != 0 && count >= limit) {
        if (H3Voice* victim = H3VoiceManager::chooseVictim(voices)) stealVoice(victim, target);
    }
    H3Voice* voice = patch->getPool()->allocateVoice(this, construct);
    if (!voice) return nullptr;
    voice->userNext = voices;
    voices = voice;
    ++count;
    voice->priority = float(patch->registerVoice(voice, muteGroup) + voiceNumberOffset);
    return voice;
}

void H3VoiceUser::unlink(H3Voice* voice) {
    for (H3Voice** link = &voices; *link; link = &(*link)->userNext) {
        if (*link != voice) continue;
        *link = voice->userNext;
        --count;
        break;
    }
    patch->unregisterVoice(voice);
}

void H3VoiceUser::freeVoice(H3Voice* voice) {
    unlink(voice);
    patch->getPool()->freeVoice(voice);
}

void H3VoiceUser::freeAllVoices() {
    while (voices) freeVoice(voices);
}

void H3VoiceUser::voiceReclaimed(H3Voice* voice, Declick* target) {
    (target ? *target : declick).add(*voice);
    unlink(voice);
}

void H3VoiceUser::stealReleasingVoice(H3Voice* voice, Declick* target) {
    (target ? *target : declick).add(*voice);
    freeVoice(voice);
}

}  // namespace Zel::H3M
