#pragma once

#include <array>
#include <cstdint>

#include "engine/blocks/filters/Biquad.h"
#include "engine/core/H3AudioBuffer.h"

namespace Zel::H3M {

// Diffuses a sound with ten allpass stages that share one delay of two seconds; a low-pass and a high-pass
// follow the first stage. A second output moves along the stages. One channel.
class AllpassChain {
public:
    struct Outputs {
        float end, tap;
    };

    void prepare(float newSampleRate);  // allocates when the rate changed; silence

    // Audio.
    void setCoefficientRange(float first, float last);  // from the first stage to one beyond the last
    void setHighpassFrequency(float frequency);         // Hz
    void setLowpassFrequency(float frequency);  // Hz; from 20 to 30 kHz it opens until it passes everything
    // Seconds of the whole chain, up to 2; a small spread starts it with short stages.
    void setDelayTimes(float seconds, float spread);
    void setTapPosition(float position);  // 0 to 8
    Outputs process(float x);

    float getMagnitude(float cyclesPerSample) const;  // of both filters

private:
    static constexpr int32_t stages = 10;

    void designLowpass(bool reset);

    Biquad lowPass, highPass;
    float sampleRate = 44100.0f;
    float highPassFrequency = 100.0f, lowPassFrequency = 20000.0f;

    H3AudioBuffer buffer;                  // its size is a power of two
    int32_t mask = 0;                      // size - 1
    int32_t position = 0;                  // where the newest sample goes; moves down
    std::array<int32_t, stages> delays{};  // of the end of each stage, in samples from the position
    std::array<float, stages> coefficients{};
    int32_t tap = 5;
    float tapFraction = 0.0f;  // of the stage after the tap
};

}  // namespace Zel::H3M
