#pragma once

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/core/Noise.h"
#include "engine/effects/delay/DelayEffect.h"

namespace Zel::H3M {

// Wanders around 0, between about -1 and 1, never the same way twice.
class Drift {
public:
    void prepare(float hertz, float sampleRate);
    float next();

private:
    SimpleNoise noise;
    float speed = 0.0f;
    int32_t period = 1, countdown = 1;  // samples between two targets
    float aim = 0.0f, first = 0.0f, second = 0.0f;
};

// A tape whose speed follows its knob as fast as the motor can: meanwhile the pitch of what is on it bends.
class TapeMotor {
public:
    void prepare(float sampleRate);
    void settle() {  // until it runs again, a new delay is there at once
        offset = speed = 0.0f;
        runs = false;
    }
    void setDelay(float samples) {
        if (runs) offset += delay - samples;
        delay = samples;
    }
    float nextOffset();  // of the echo from its new place, in samples

private:
    float delay = 0.0f, offset = 0.0f;
    float speed = 0.0f;  // of the offset, per sample
    bool runs = false;
    float approach = 0.0f, inertia = 0.0f;
};

// Echoes from a worn tape machine: warm, thick, and never quite steady. Highs
// saturate first, the lows stay firm.
class TapeDelay final : public DelayEffect {
public:
    enum Parameter : int32_t { Drive = commonCount, Wobble, PingPong, parameterCount };

    // With strong feedback, echoes can grow by themselves.
    TapeDelay(kxDSP_Parent* owner, H3ProcessContext* context, bool hasStrongFeedback);

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;
    void updateTimes() override;
    void record(float* left, float* right, int32_t frames);

    StereoAllpassCrossover lowSplit, highSplit;
    BlockSmoother drive;   // gain into the tape
    BlockSmoother wobble;  // samples
    Drift wow, flutter;
    TapeMotor motor;
};

}  // namespace Zel::H3M
