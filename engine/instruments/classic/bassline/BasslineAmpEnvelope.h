#pragma once

#include <cmath>

#include "engine/instruments/classic/bassline/BasslineParameters.h"

namespace Zel::H3M::Bassline {

// A level that follows the product of an attack ramp and an exponential decay. Audio thread.
class AmpEnvelope {
public:
    void prepare(float inverseRate) {
        *this = {};
        unit = 1.0f - std::exp(-100.12f * inverseRate);
    }

    // A hard attack falls back to 1 within a third of the note's period.
    void start(const Settings& settings, float cyclesPerSample, bool isLegato) {
        if (isSilent()) level = settings.attackStart;
        attack = settings.attackStart;
        attackStep = attack > 1.0f ? -3.0f * (attack - 1.0f) * cyclesPerSample : settings.attackStep;
        decay = 1.0f;
        decayFactor = settings.ampDecayFactor;
        acceleration = 1.0f;
        lag = factorOf(1.0f);
        risesFast = isLegato;
        isHeld = true;
    }
    void release() {
        fall(factorOf(8.0f), factorOf(1.0f));
        acceleration = factorOf(0.01f);
    }
    void releaseSmoothly() { fall(factorOf(1.0f), factorOf(1.0f)); }
    void fadeOut() { fall(factorOf(2.0f), factorOf(2.0f)); }
    void stop() { attackStep = level = decay = 0.0f; }

    bool isSilent() const { return isBelow(0.001f); }
    // Per sample, for what is left of the output when the envelope has ended.
    float getTailFactor() const { return factorOf(0.2f); }

    void beginBlock(const Settings& settings) {
        if (isBelow(0.01f)) {
            lag = decayFactor = factorOf(2.0f);
            risesFast = false;
        }
        if (isHeld) decayFactor = settings.ampDecayFactor;
    }
    float next() {
        attack += attackStep;
        if ((attack - 1.0f) * attackStep > 0.0f) {
            attack = 1.0f;
            attackStep = 0.0f;
        }
        const float target = attack * decay;
        level = (level - target) * (risesFast && level < target ? factorOf(25.0f) : lag) + target;
        decay *= decayFactor;
        decayFactor *= acceleration;
        return level;
    }

private:
    float factorOf(float speed) const { return 1.0f - speed * unit; }  // speed 1 takes 10 ms
    bool isBelow(float threshold) const { return attackStep == 0.0f && level + decay < threshold; }
    void fall(float newLag, float newDecayFactor) {
        lag = newLag;
        decayFactor = newDecayFactor;
        risesFast = isHeld = false;
    }

    float unit = 0.0f;
    float attack = 1.0f;
    float attackStep = 0.0f;
    float decay = 0.0f;
    float decayFactor = 1.0f;
    float acceleration = 1.0f;  // of the decay, in the release
    float level = 0.0f;
    float lag = 0.0f;  // the share of the distance to the target that is left after a sample
    bool risesFast = false;
    bool isHeld = false;
};

}  // namespace Zel::H3M::Bassline
