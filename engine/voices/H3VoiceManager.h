#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "engine/voices/H3Voice.h"

namespace Zel::H3M {

// The pool of an engine instance: voices that all its instruments share, each as an H3VoiceUser. When none is
// free, the least important one is stolen. Audio, except where noted. An H3DrexSynth has voices of its own
// instead, which its VoiceManager knows.
class H3VoiceManager {
public:
    static constexpr int32_t maxVoices = 64;
    static constexpr size_t voiceSize = 5152;  // bytes; no voice may be larger
    static constexpr size_t voiceAlignment = 32;

    explicit H3VoiceManager(int32_t voiceCount = maxVoices);
    H3VoiceManager(const H3VoiceManager&) = delete;

    // Builds a voice in a slot, stolen from another user if need be. Null when there is none to steal.
    using Construct = H3Voice* (*)(void* slot);
    H3Voice* allocateVoice(H3VoiceUser* user, Construct construct);
    void freeVoice(H3Voice* voice);

    // Returns the new limit, which is no more than there are voices. Any.
    int32_t setMaxVoices(int32_t newLimit);
    int32_t getMaxVoices() const { return limit.load(std::memory_order_relaxed); }        // any
    int32_t getVoicesInUse() const { return usedCount.load(std::memory_order_relaxed); }  // any

    // Of a user's list, the active voice with the lowest rank, the older of
    // equal ones. Null for an empty list.
    static H3Voice* chooseVictim(H3Voice* first);

private:
    struct alignas(voiceAlignment) Slot {
        std::byte bytes[voiceSize];
    };

    const int32_t voiceCount;
    const std::unique_ptr<Slot[]> slots;
    int32_t freeSlots[maxVoices];        // a stack
    H3Voice* used[maxVoices] = {};       // oldest first
    std::atomic<int32_t> usedCount = 0;  // written by the audio side alone
    std::atomic<int32_t> limit;
};

}  // namespace Zel::H3M
