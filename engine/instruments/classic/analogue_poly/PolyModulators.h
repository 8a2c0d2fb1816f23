#pragma once

#include "engine/instruments/classic/analogue_poly/PolySettings.h"

namespace Zel::H3M::Poly {

// The envelopes and LFOs of AnaloguePoly. Those of a voice move once a tick. Audio thread.

// An exponential ADSR whose attack aims beyond 1, and continues from its present level when it restarts.
class Envelope {
public:
    void restart() { stage = Attack; }
    void release() { stage = Release; }
    void fadeOut(float coefficient) {
        stage = Fade;
        fadeCoefficient = coefficient;
    }
    void tick(const EnvelopeSettings& settings);

    float get() const { return value; }
    bool isAttacking() const { return stage == Attack; }

private:
    enum Stage { Attack, Decay, Release, Fade };

    Stage stage = Attack;
    float value = 1e-6f;
    float fadeCoefficient = 0.0f;
};

// Falls from a start level to 0, then runs away up or down while the key is held, and again after it.
class Envelope3 {
public:
    void start(const Envelope3Settings& settings);
    void release();
    void tick(const Envelope3Settings& settings);

    // 0 unless that was its destination at the start.
    float sentTo(Envelope3Target destination) const { return destination == target ? value : 0.0f; }

private:
    enum Stage { Start, Hold, Release };

    Envelope3Target target = Envelope3Target::Off;
    Stage stage = Start;
    float value = 0.0f;
    float time = 0.0f;
    float slopeStart = 0.0f;
};

// Straight lines between values that seem random, but are the same each time.
struct Drift {
    void beginSegment(int32_t ticks);

    int32_t ticksLeft = 0;
    float from = 0.0f, to = 0.0f;  // 0 to 1
    float segment = 0.0f;          // counts them
};

// An LFO of the instrument that modulates nothing itself: it gives each new voice its phase.
struct LfoClock {
    void advance(const LfoSettings& settings, const H3ProcessContext& context, int32_t frames);
    void locate(const LfoSettings& settings, const H3ProcessContext& context);  // at a new song position

    float phase = 0.0f;  // 0 to 2
    int32_t cycle = 0;   // chooses the sample-and-hold value
    Drift drift;
    int32_t samplesToTick = 1;
};

class Lfo {
public:
    void start(const LfoSettings& settings, const LfoClock& clock, const H3ProcessContext& context);
    void followSong(const LfoSettings& settings, const H3ProcessContext& context);  // if it is synced
    // rateOffset: to the knob's value.
    void tick(const LfoSettings& settings, const H3ProcessContext& context, float rateOffset);

    float get() const { return output; }  // -1 to 1
    float getFaded() const { return output * fade; }

private:
    float shapeAtPhase() const;
    float nextDrift(float rate, float sampleRate);

    LfoShape shape = LfoShape::Sine;
    bool isSynced = false;
    float phase = 0.0f;  // -1 to 1
    int32_t cycle = 0;
    Drift drift;
    float fade = 1.0f;
    float fadeStep = 0.0f;
    float output = 0.0f;
};

}  // namespace Zel::H3M::Poly
