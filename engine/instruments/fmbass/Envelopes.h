#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Zel::H3M::FMBass {

// What the voices' envelopes of one kind share. All but the sustain level are one-pole coefficients.
struct EnvelopeStages {
    float attack = 0.0f;
    float decay = 0.0f;
    float sustain = 0.0f;
    float release = 0.0f;
};

// An exponential envelope. It points at the shared coefficient of its stage, so an edit reaches it at once.
class EnvelopeState {
public:
    static constexpr float silence = 1e-6f;

    void start(const EnvelopeStages& shared) {
        stages = &shared;
        level = silence;
        aim(1.5f, shared.attack);  // overshoots, so that the attack ends in finite time
    }
    void startInDecay(const EnvelopeStages& shared) {
        stages = &shared;
        level = 1.0f;
        aim(shared.sustain, shared.decay);
    }
    void release() { aim(0.0f, stages->release); }
    void releaseAt(const float& sharedCoefficient) { aim(0.0f, sharedCoefficient); }

    float next() {
        level += (goal - level) * *coefficient;
        if (level > 1.0f) startInDecay(*stages);
        return level;
    }
    float getLevel() const { return level; }
    bool isAttacking() const { return goal > 1.0f; }

private:
    void aim(float newGoal, const float& sharedCoefficient) {
        goal = newGoal;
        coefficient = &sharedCoefficient;
    }

    const EnvelopeStages* stages = nullptr;
    const float* coefficient = nullptr;
    float level = 0.0f;
    float goal = 0.0f;
};

// Returns to the note's pitch from an initial offset, then drifts away ever faster, with one slope while the
// key is held and another in the release. Its unit is four octaves, and it steps at the control rate.
class PitchEnvelope {
public:
    struct Slope {
        bool isOn = false;
        bool isDown = false;
        float ticks = 1.0f;  // the time constant of its growth
    };
    struct Settings {
        float initialLevel = 0.0f;
        float initialTicks = 0.1f;
        Slope held, released;
    };

    void start() { *this = {}; }
    void release() {
        releaseStart = value;
        begin(Released);
    }
    void tick(const Settings& settings) {
        if (stage == Initial) {
            time = std::min(time + 1.0f / settings.initialTicks, 1.0f);
            value = (1.0f - time) * settings.initialLevel;
            if (time >= 1.0f) begin(Held);
        } else if (stage == Held) {
            value = settings.held.isOn ? nextDrift(settings.held) : 0.0f;
        } else if (settings.released.isOn) {
            value = releaseStart + nextDrift(settings.released);
        }
    }
    float getValue() const { return value; }

private:
    enum Stage : int32_t { Initial, Held, Released };

    void begin(Stage next) {
        stage = next;
        time = 0.0f;
    }
    float nextDrift(const Slope& slope) {
        const float drift = 0.075f * std::exp(time) - 0.075f;
        if (time < 20.0f) time += 1.0f / slope.ticks;
        return slope.isDown ? -drift : drift;
    }

    Stage stage = Initial;
    float time = 0.0f;
    float value = 0.0f;
    float releaseStart = 0.0f;
};

}  // namespace Zel::H3M::FMBass
