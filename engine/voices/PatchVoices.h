#pragma once

#include <atomic>
#include <cstdint>

#include "engine/voices/H3VoiceManager.h"

namespace Zel::H3M {

// All voices that a patch's instruments play: keeps to the patch's polyphony and to its mute groups, in which
// a new note silences others, as a closed hi-hat does the open one. Audio, except where noted.
class PatchVoices {
public:
    static constexpr int32_t muteGroupCount = 8;

    explicit PatchVoices(H3VoiceManager* pool) : pool(pool) {}
    PatchVoices(const PatchVoices&) = delete;

    H3VoiceManager* getPool() const { return pool; }

    // Makes room for the voice, lists it and returns the patch's priority.
    int32_t registerVoice(H3Voice* voice, int32_t muteGroup);
    void unregisterVoice(H3Voice* voice);

    void setPriority(int32_t step) { priority = step; }
    // 0: any number.
    void setMaxPolyphony(int32_t voices) { maxPolyphony.store(voices, std::memory_order_relaxed); }
    void setMuteGroupPolyphony(int32_t group, int32_t voices);  // groups from 1

    int32_t getMaxPolyphony() const { return maxPolyphony.load(std::memory_order_relaxed); }  // any
    int32_t getVoiceCount() const { return count.load(std::memory_order_relaxed); }           // any

private:
    H3Voice* chooseVictim() const;
    int32_t countPlaying() const;

    H3VoiceManager* const pool;
    H3Voice* voices = nullptr;  // newest first
    std::atomic<int32_t> count = 0;
    std::atomic<int32_t> maxPolyphony = 0;
    int32_t priority = 0;
    int32_t groupPolyphony[muteGroupCount] = {1, 1, 1, 1, 1, 1, 1, 1};
};

}  // namespace Zel::H3M
