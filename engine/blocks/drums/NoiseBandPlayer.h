#pragma once

#include <cmath>
#include <cstdint>
#include <span>

namespace Zel::H3M {

// Plays a loop of noise around 100 Hz at any centre frequency, by resampling it. Silent without one.
class NoiseBandPlayer {
public:
    void setup(std::span<const int16_t> newSamples,
               float startPhase) {  // phase in samples; they outlive the player
        samples = newSamples;
        phase = startPhase < float(samples.size()) ? startPhase : 0.0f;
    }

    float next(float frequency) {  // Hz
        if (samples.empty()) return 0.0f;
        const auto length = float(samples.size());
        const auto index = size_t(phase);
        const float fraction = phase - float(index);
        const float after = samples[index + 1 < samples.size() ? index + 1 : 0];
        const float value = float(samples[index]) * (1.0f - fraction) + after * fraction;
        phase += frequency / 100.0f;
        if (phase >= length) phase = std::fmod(phase, length);
        return value * 0x1p-15f;
    }

private:
    std::span<const int16_t> samples;
    float phase = 0.0f;
};

}  // namespace Zel::H3M
