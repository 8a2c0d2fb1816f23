#pragma once

#include <cstdint>

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// Hiss, crackle and short bursts, from plain to ringing at the note's pitch.
class TunedNoiseModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float& left, float& right) override;

private:
    // Four stages with feedback, whose output is the difference of the last and the second.
    struct Resonator {
        float stages[4] = {};
        float previous = 0.0f;

        float tick(float x, float coefficient, float feedback);
    };
    struct Levels {
        float noise = 0.0f, burst = 0.0f, impulse = 0.0f;
    };

    void tune(float frequency);
    float nextBurst(float random);

    Biquad lowPass;
    Resonator left, right;
    float sampleRate = 44100.0f;
    ControlTick clock{8};
    Levels plain;
    Levels resonant;
    float plainGain = 1.0f, resonantGain = 0.0f;
    float impulseProbability = 0.0f;
    float impulseScale = 0.0f;
    float burstIntervalScale = 0.0f;  // samples
    float burstLengthScale = 0.0f;    // samples
    int32_t burstCountdown = 0;
    int32_t burstLeft = 0;
    float burst = 0.0f;
    float resonance = 0.0f;
    float stageCoefficient = 0.0f;
    float feedback = 0.0f;
};

}  // namespace Zel::H3M
