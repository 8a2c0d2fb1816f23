#pragma once

#include <cstdint>
#include <vector>

// A sample that is synthesized instead of recorded.
struct MadeSound {
    static constexpr int32_t sampleRate = 44100;

    std::vector<float> frames;  // mono
    int32_t loopLength = 0;     // from the first frame on; 0 for no loop
};
