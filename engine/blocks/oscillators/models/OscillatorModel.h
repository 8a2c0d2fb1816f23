#pragma once

#include <cmath>

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"

namespace Zel::H3M {

// What a model is played with. The six shape parameters run from 0 to 1
// and mean something else in each model.
struct ModelSettings {
    float p1 = 1.0f, p2 = 0.5f, p3 = 0.0f, p4 = 0.5f, p5 = 0.0f, p6 = 0.0f;
    float frequency = 440.0f;  // Hz, of the note
    bool noteStart = true;     // take the values at once instead of smoothing
};

// One of the self-contained sound generators behind the analogue oscillator's later shapes. All of it runs on
// the audio thread. Between notes a model keeps what `start` doesn't set: some let the last note ring on.
class OscillatorModel {
public:
    virtual ~OscillatorModel() = default;

    virtual void start(float sampleRate, float startPhase) = 0;
    virtual void update(const ModelSettings& settings) = 0;  // before the first sample and after each change
    // The next sample of a note at this frequency (Hz, 0 or more). Only stereo models write left and right.
    virtual float tick(float frequency, float& left, float& right) = 0;
};

// A knob of 0..1 on an exponential scale.
inline float exponentialValue(float x, float atZero, float atOne) {
    return atZero * std::exp(x * std::log(atOne / atZero));
}

// Keeps divisions by a pitch finite; nobody hears a note this low.
inline constexpr float lowestIncrement = 1e-6f;

// Wraps a phase into its cycle, however far it has gone.
inline float wrapPhase(float phase) {
    return phase >= 1.0f ? phase - std::floor(phase) : phase;
}

}  // namespace Zel::H3M
