/*
 * Derives a lower square, pulse or sine from the cycles of a main oscillator. Squares and pulses
 * change level at the triggers; each change goes through the ring as a band-limited step, then
 * through two low-passes and a DC blocker. Sines follow the phase alone and skip all of that.
 */
#include "engine/blocks/oscillators/SubOscillator.h"

#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

void SubOscillator::start(int32_t newShape, float newSampleRate) {
    // Saved across the reset, so that a new note keeps the low-pass set before it.
    const float frequency = lowpassFrequency;
    *this = SubOscillator();
    shape = newShape;
    sampleRate = newSampleRate;
    lowpassFrequency = frequency;
    designLowpass();
    dc.setFrequency(20.0f / sampleRate);
}

void SubOscillator::setLowpass(float frequency) {
    if (frequency == lowpassFrequency) return;
    lowpassFrequency = frequency;
    designLowpass();
}

void SubOscillator::designLowpass() {
    for (Biquad& section : lowpass) section.setLowpass(lowpassFrequency, 0.7f, 1.0f, sampleRate, false);
}

void SubOscillator::toggle(float trigger) {
    level = level > 0.0f ? -1.0f : 1.0f;
    // The ring wants the age of the step at the end of the sample: a trigger at 0.25 was 0.75 ago.
    stepOffset = 1.0f - trigger;
}

void SubOscillator::countPulse(float trigger) {
    if (pulseState == 0) {
        pulseState = 1;
        // next() adds 1 per sample. Triggers at 0.25 and, 100 samples later, at 0.75 give -0.25 +
        // 100 + 0.75 = 100.5 samples between them.
        sinceFirst = -trigger;
    } else if (pulseState == 1) {
        pulseState = 2;
        level = 1.0f;
        stepOffset = 1.0f - trigger;
        untilLow = (trigger + sinceFirst) * 0.5f - stepOffset;
    }
}

float SubOscillator::nextSine(float phase) {
    const float ratio = shape == Sine2 ? 0.25f : 0.5f;
    if (phase < lastPhase) {
        // Each cycle continues where the last one stopped: 0, 0.25, 0.5, 0.75 for Sine2 and 0, 0.5
        // for Sine1. The limit of 0.9 lies between the last offset and 1.
        cycleOffset += ratio;
        if (cycleOffset > 0.9f) cycleOffset = 0.0f;
    }
    lastPhase = phase;
    return analogSineLookup(phase * ratio + cycleOffset);
}

float SubOscillator::next(float trigger, float phase) {
    if (shape >= Sine1) return nextSine(phase);

    const float levelBefore = level;
    stepOffset = 0.0f;
    if (trigger >= 0.0f) {
        const bool lowerOctave = shape == Square2 || shape == Pulse2;
        if (!lowerOctave || triggers % 2 == 0) {
            shape == Square1 || shape == Square2 ? toggle(trigger) : countPulse(trigger);
        }
        triggers ^= 1;
    }
    if (pulseState == 2 && untilLow < 1.0f) {
        stepOffset = 1.0f - untilLow;
        level = -1.0f;
        untilLow = -2.0f;
        pulseState = 0;
    }
    if (level != levelBefore) ring.addStep(stepOffset, level - levelBefore);
    // The ring gives increments, so their running sum is the wave.
    output += ring.read();
    sinceFirst += 1.0f;
    untilLow -= 1.0f;
    return dc.process(lowpass[1].process(lowpass[0].process(output)));
}

}  // namespace Zel::H3M
