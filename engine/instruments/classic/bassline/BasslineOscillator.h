#pragma once

#include "engine/blocks/maths/PolynomialSine.h"
#include "engine/blocks/oscillators/BlepRing.h"
#include "engine/instruments/classic/bassline/BasslineParameters.h"

namespace Zel::H3M::Bassline {

// The main wave, its fifth and a square an octave below, as band-limited impulses into one leaky integrator;
// or three sines in their place. Audio thread.
class Oscillator {
public:
    // For a note after silence.
    void restart(StartPhase startPhase) {
        root.impulses.clear();
        fifth.impulses.clear();
        integrator = 0.0f;
        if (startPhase == StartPhase::Free) return;
        const float phase = startPhase == StartPhase::Zero ? 0.5f : 0.0f;
        root.phase = fifth.phase = rootSine = fifthSine = subSine = phase;
        root.hasPassedMiddle = fifth.hasPassedMiddle = startPhase == StartPhase::Half;
    }

    float next(float cyclesPerSample, const Settings& settings) {
        const float height = settings.rampHeight;
        if (root.advance(cyclesPerSample, height, 1.0f + subStep))
            subStep = subStep > 0.0f ? -subStep : settings.subLevel;
        fifth.advance(1.5f * cyclesPerSample, height, 1.0f);
        const float fall = height * cyclesPerSample;
        integrator = (fifth.impulses.read() - 1.5f * fall) * settings.fifthLevel +
                     (root.impulses.read() - fall) + integrator * (1.0f - settings.highPassCoefficient);

        advanceSine(rootSine, 2.0f * cyclesPerSample);
        advanceSine(fifthSine, 3.0f * cyclesPerSample);
        advanceSine(subSine, cyclesPerSample);
        if (settings.sineAmount == 0.0f) return integrator;
        const float sines = polynomialSine(rootSine) + polynomialSine(fifthSine) * settings.fifthLevel +
                            polynomialSine(subSine) * settings.subLevel;
        return sines * settings.sineAmount + integrator * settings.sawWeight;
    }

private:
    // Two steps a cycle, which together make up for the ramp: one at its end and one near its middle.
    struct Steps {
        // Returns whether a cycle has ended.
        bool advance(float increment, float rampHeight, float endHeight) {
            phase -= increment;
            if (!hasPassedMiddle && phase <= middle) {
                impulses.addStep((middle - phase) / increment, rampHeight - 1.0f);
                hasPassedMiddle = true;
                return false;
            }
            if (phase >= 0.0f) return false;
            impulses.addStep(-phase / increment, endHeight);
            phase += 1.0f;
            if (rampHeight != 1.0f) hasPassedMiddle = false;
            middle = rampHeight < 1.0f ? 0.5f - 0.1f * rampHeight * rampHeight : 0.5f;
            return true;
        }

        BlepRing impulses;
        float phase = 0.5f;  // falls from 1 to 0
        float middle = 0.5f;
        bool hasPassedMiddle = false;
    };

    static void advanceSine(float& phase, float increment) {
        phase += increment;
        if (phase > 1.0f) phase -= 2.0f;
    }

    Steps root, fifth;
    float subStep = 0.0f;  // up and down by turns
    float integrator = 0.0f;
    float rootSine = 0.5f, fifthSine = 0.5f, subSine = 0.5f;  // phases from -1 to 1
};

}  // namespace Zel::H3M::Bassline
