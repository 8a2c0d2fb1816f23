/*
 * The voice list is kept in two parts, the active voices in front and the free ones behind, with
 * activeCount as the border. Allocating moves the border up by one, and releasing swaps a voice
 * across it.
 */
#include "engine/voices/VoiceManager.h"

#include <algorithm>
#include <utility>

namespace Zel::H3M {

VoiceManager::Voice* VoiceManager::allocate() {
    return activeCount < voices.size() ? voices[activeCount++] : nullptr;
}

void VoiceManager::releaseVoice(Voice* voice) {
    // An unknown voice gives the place voices.size(), which is never below activeCount. With A, B,
    // C active, releasing A leaves C, B active and A free.
    const auto place = size_t(std::ranges::find(voices, voice) - voices.begin());
    if (place < activeCount) std::swap(voices[place], voices[--activeCount]);
}

void VoiceManager::reset() {
    while (activeCount > 0) {
        // Taking the last active voice makes the swap trivial. The call to releaseVoice is
        // virtual, so a derived manager cleans up too.
        Voice* voice = voices[activeCount - 1];
        voice->finished = true;
        voice->openStarts = 0;
        releaseVoice(voice);
    }
}

VoiceManager::Voice* VoiceManager::findStealCandidate(bool releasedOnly) const {
    constexpr float loud = 1000.0f;
    const auto rank = [](const Voice* voice) {
        // Pairs compare by level first, and the serial decides only between equal levels.
        return std::pair(voice->isAttacking() ? loud : voice->getLevel(), voice->serial);
    };
    Voice* candidate = nullptr;
    for (Voice* voice : active()) {
        if (!voice->isStealable() || (releasedOnly && voice->gate)) continue;
        if (!candidate || rank(voice) < rank(candidate)) candidate = voice;
    }
    return candidate;
}

}  // namespace Zel::H3M
