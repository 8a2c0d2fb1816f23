/*
 * Keeps the observer's account of voices taken from the shared pool. Starts go out through
 * announce; endVoice and the two overrides for voices taken away go through reportEnd before the
 * voice is handed on. releaseVoices sends one voicesCleared instead of single ends.
 */
#include "engine/voices/DREXVoiceManagedDSP.h"

namespace Zel::H3M {

void DREXVoiceManagedDSP::releaseVoices() {
    Instrument::releaseVoices();
    freeAllVoices();
    declick = {};
    notifyObserver(ObserverCode::voicesCleared, -1);
}

void DREXVoiceManagedDSP::announce(H3Voice* voice, int32_t tag) {
    // Serials run from 0 to 63 and then start again at 0.
    voice->serial = lastSerial = (lastSerial + 1) % 64;
    voice->tag = tag;
    notifyObserver(ObserverCode::voiceStarted, -1, 0.0f, &tag, sizeof(tag));
}

void DREXVoiceManagedDSP::reportEnd(H3Voice* voice) {
    if (voice->tag != 0) notifyObserver(ObserverCode::voiceEnded, -1, 0.0f, &voice->tag, sizeof(voice->tag));
    // Tag 0 means that no end is due, so a second call for the same voice reports nothing.
    voice->tag = 0;
}

void DREXVoiceManagedDSP::endVoice(H3Voice* voice) {
    reportEnd(voice);
    freeVoice(voice);
}

void DREXVoiceManagedDSP::stealVoice(int32_t urgency, bool hard) {
    H3Voice* quietest = nullptr;
    for (H3Voice* voice = voices; voice; voice = voice->userNext)
        if (!quietest || voice->loudness < quietest->loudness) quietest = voice;
    if (!quietest) return;
    if (urgency >= 0 && urgency <= 2) {
        constexpr float thresholds[] = {0.01f, 0.1f, 0.5f};
        // At urgency 1, a quietest voice of loudness 0.2 is above 0.1, so nothing is stolen.
        // Urgencies outside 0 to 2 have no such limit.
        if (quietest->loudness > thresholds[urgency]) return;
    }
    if (hard)
        stealReleasingVoice(quietest, nullptr);
    else
        stealVoice(quietest, nullptr);
}

void DREXVoiceManagedDSP::voiceReclaimed(H3Voice* voice, Declick* target) {
    reportEnd(voice);
    H3VoiceUser::voiceReclaimed(voice, target);
}

void DREXVoiceManagedDSP::stealReleasingVoice(H3Voice* voice, Declick* target) {
    reportEnd(voice);
    H3VoiceUser::stealReleasingVoice(voice, target);
}

}  // namespace Zel::H3M
