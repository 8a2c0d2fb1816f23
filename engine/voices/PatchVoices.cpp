#include "engine/voices/PatchVoices.h"

#include <cmath>

#include "engine/voices/H3VoiceUser.h"

namespace Zel::H3M {

int32_t PatchVoices::registerVoice(H3Voice* voice, int32_t muteGroup) {
    if (muteGroup >= 1 && muteGroup <= muteGroupCount) {
        int32_t room = groupPolyphony[muteGroup - 1];
        for (H3Voice *other = voices, *next; other; other = next) {
            next = other->patchNext;
            if (other->muteGroup != muteGroup || other->level >= H3Voice::unheard) continue;
            if (room-- <= 1) other->user->stealVoice(other, nullptr);
        }
    }
    voice->muteGroup = muteGroup;
    count.fetch_add(1, std::memory_order_relaxed);
    if (getMaxPolyphony() != 0 && countPlaying() >= getMaxPolyphony())
        if (H3Voice* victim = chooseVictim()) victim->user->stealVoice(victim, nullptr);
    voice->patchNext = voices;
    voices = voice;
    return priority;
}

void PatchVoices::unregisterVoice(H3Voice* voice) {
    for (H3Voice** link = &voices; *link; link = &(*link)->patchNext) {
        if (*link != voice) continue;
        *link = voice->patchNext;
        count.fetch_sub(1, std::memory_order_relaxed);
        return;
    }
}

void PatchVoices::setMuteGroupPolyphony(int32_t group, int32_t newVoices) {
    if (group >= 1 && group <= muteGroupCount) groupPolyphony[group - 1] = newVoices;
}

// The lowest in rank, where age counts against a voice.
H3Voice* PatchVoices::chooseVictim() const {
    H3Voice* victim = nullptr;
    float lowest = INFINITY, youth = 1.0f;
    for (H3Voice* voice = voices; voice; voice = voice->patchNext, youth *= 0.9f) {
        if (voice->state <= VoiceState::ended || voice->rank() + youth > lowest) continue;
        victim = voice;
        lowest = voice->rank() + youth;
    }
    return victim;
}

// Stolen voices may still fade out; they no longer count.
int32_t PatchVoices::countPlaying() const {
    int32_t playing = 0;
    for (const H3Voice* voice = voices; voice; voice = voice->patchNext)
        playing += voice->state > VoiceState::ended;
    return playing;
}

}  // namespace Zel::H3M
