#pragma once

#include <array>
#include <cstdint>

#include "engine/blocks/filters/LatticeFilter.h"

namespace Zel::H3M {

// A vocoder that measures the formants of the voice by linear prediction, frame by frame, and filters the
// carrier with them. The latency is one frame.
class VocoderFrames {
public:
    VocoderFrames();
    void clear();  // audio
    // Audio. Stretching the voice to twice its length moves its formants an octave down.
    float process(float voice, float carrier, float level, float stretch);

private:
    static constexpr int32_t frameSize = 720;
    static constexpr int32_t order = 48;

    struct Frame {
        std::array<float, frameSize> voice = {};
        std::array<float, frameSize> carrier = {};  // from the position on it holds the last result
        int32_t position = 0;
    };

    float playFrame(Frame& frame, float voice, float carrier, float weight, float level, float stretch);
    void lpcFrame(Frame& frame, float level, float stretch);

    Frame frames[2];  // half a frame apart
    std::array<float, frameSize> window;
    std::array<float, 2 * frameSize> stretched;
    std::array<float, order> reflections = {};
    float gain = 0.0f;
    LatticeFilter throat;
};

}  // namespace Zel::H3M
