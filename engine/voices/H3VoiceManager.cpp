#include "engine/voices/H3VoiceManager.h"

#include <algorithm>

#include "engine/voices/H3VoiceUser.h"

namespace Zel::H3M {

H3VoiceManager::H3VoiceManager(int32_t count)
    : voiceCount(std::clamp(count, 0, maxVoices)),
      slots(std::make_unique<Slot[]>(voiceCount)),
      limit(voiceCount) {
    for (int32_t i = 0; i < voiceCount; ++i) freeSlots[i] = voiceCount - 1 - i;
}

H3Voice* H3VoiceManager::allocateVoice(H3VoiceUser* user, Construct construct) {
    const int32_t count = getVoicesInUse();
    int32_t slot, place;
    if (count < getMaxVoices()) {
        slot = freeSlots[voiceCount - 1 - count];
        place = count;
        usedCount.store(count + 1, std::memory_order_relaxed);
    } else if (count > 0) {
        place = count - 1;
        for (int32_t i = count - 2; i >= 0; --i)
            if (used[i]->rank() < used[place]->rank()) place = i;
        slot = used[place]->poolIndex;
        used[place]->user->voiceReclaimed(used[place], nullptr);
    } else {
        return nullptr;
    }
    H3Voice* voice = construct(&slots[slot]);
    voice->poolIndex = slot;
    voice->user = user;
    return used[place] = voice;
}

void H3VoiceManager::freeVoice(H3Voice* voice) {
    const int32_t count = getVoicesInUse();
    H3Voice** end = used + count;
    std::copy(std::find(used, end, voice) + 1, end, std::find(used, end, voice));
    voice->user = nullptr;
    freeSlots[voiceCount - count] = voice->poolIndex;
    usedCount.store(count - 1, std::memory_order_relaxed);
}

int32_t H3VoiceManager::setMaxVoices(int32_t newLimit) {
    newLimit = std::clamp(newLimit, 0, voiceCount);
    limit.store(newLimit, std::memory_order_relaxed);
    return newLimit;
}

H3Voice* H3VoiceManager::chooseVictim(H3Voice* first) {
    H3Voice* victim = first;
    for (H3Voice* voice = first; voice; voice = voice->userNext)
        if (voice->state > VoiceState::ended && voice->rank() <= victim->rank()) victim = voice;
    return victim;
}

}  // namespace Zel::H3M
