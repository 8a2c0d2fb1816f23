/*
 * Runs three sine phases held as 32-bit integers, which wrap by themselves at the end of a cycle.
 * Each `tick` advances operators `a` and `b`, adds their scaled sines to the carrier's phase and
 * keeps a low-passed copy of the carrier, which shifts both operators on the next sample. `update`
 * turns the knobs into smoother targets and snaps them at a note's start; the depth limit for high
 * notes is worked out only then.
 */
#include "engine/blocks/oscillators/models/ThreeOperatorFmModel.h"

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {

// Semitones over the knob's range; the last one again for interpolation.
constexpr float ratioTable[] = {
    -12.0f,    -12.0f,    -12.0f,    -11.84f,   -11.84f,   -11.84f,   -11.11f,   -10.38f,   -9.65f,
    -8.92f,    -8.19f,    -7.46f,    -6.73f,    -6.0f,     -6.0f,     -6.0f,     -5.54551f, -5.09102f,
    -4.63653f, -4.18205f, -4.18205f, -4.18205f, -3.65929f, -3.13653f, -2.61378f, -2.09102f, -1.56827f,
    -1.04551f, -0.52276f, 0.0f,      0.0f,      0.0f,      0.16f,     0.16f,     0.16f,     0.89f,
    1.62f,     2.35f,     3.08f,     3.81f,     4.54f,     5.27f,     6.0f,      6.0f,      6.0f,
    6.45449f,  6.90898f,  7.36347f,  7.81795f,  7.81795f,  7.81795f,  8.28553f,  8.75311f,  9.22068f,
    9.68826f,  9.68826f,  9.68826f,  10.26619f, 10.84413f, 11.42206f, 12.0f,     12.0f,     12.0f,
    12.16f,    12.16f,    12.16f,    12.62978f, 13.09955f, 13.56933f, 14.0391f,  14.0391f,  14.0391f,
    14.90762f, 15.77614f, 16.64466f, 17.51318f, 17.51318f, 17.51318f, 18.0f,     18.0f,     18.0f,
    18.50978f, 19.01955f, 19.01955f, 19.01955f, 19.81795f, 19.81795f, 19.81795f, 20.66386f, 21.50978f,
    21.50978f, 21.50978f, 22.13233f, 22.75489f, 23.37744f, 24.0f,     24.0f,     24.0f,     24.50978f,
    25.01955f, 25.01955f, 25.01955f, 25.47404f, 25.92853f, 26.38301f, 26.8375f,  26.8375f,  26.8375f,
    27.35032f, 27.86314f, 27.86314f, 27.86314f, 28.39735f, 28.93157f, 29.46578f, 30.0f,     30.0f,
    30.0f,     30.75f,    31.5f,     32.25f,    33.0f,     33.75f,    34.5f,     35.25f,    36.0f,
    36.0f,     36.0f,     36.0f,     36.0f,
};

// Takes x from 0 to 1; at 1 it reads entries 128 and 129, the last two. Equal neighbours make the
// resting places: entries 60 to 62 are all 12, so the knob holds an octave from 0.469 to 0.484.
float ratioInSemitones(float x) {
    const float at = x * 128.0f;
    const auto index = size_t(at);
    return ratioTable[index] + (ratioTable[index + 1] - ratioTable[index]) * (at - float(index));
}

// Moves a phase by an offset in cycles, from -4.
uint32_t shifted(uint32_t phase, float cycles) {
    // Adding 4 keeps the number from going negative, and those whole cycles drop out in the 32-bit
    // wrap: -0.25 becomes 3.75 cycles, which leaves 0.75.
    return phase + uint32_t(uint64_t(int64_t((cycles + 4.0f) * 0x1p29f)) * 8u);
}

uint32_t toPhase(float cycles) {
    return uint32_t(int64_t(cycles * 0x1p32f));
}

}  // namespace

void ThreeOperatorFmModel::Operator::advance(float frequency, float tracking, float sampleRate) {
    // A straight mix of both frequencies in Hz. The clamp matters for `b`, whose fixed frequency
    // can reach 64000 Hz; it stops at half the sample rate.
    const float own = (1.0f - tracking) * fixedFrequency + tracking * frequency * ratio.get();
    phase += toPhase(std::clamp(own / sampleRate, 0.0f, 0.5f));
}

void ThreeOperatorFmModel::start(float newSampleRate, float startPhase) {
    sampleRate = newSampleRate;
    parameterSmoothing = onePoleCoefficient(10.0f / sampleRate);
    feedbackSmoothing = onePoleCoefficient(500.0f / sampleRate);
    carrierPhase = 0;
    a.phase = b.phase = toPhase(startPhase);
    feedbackMemory = 0.0f;
}

void ThreeOperatorFmModel::update(const ModelSettings& settings) {
    if (settings.noteStart) {
        // Up to 500 Hz the depth is full, then it loses 0.025 for each semitone. A note at 2000
        // Hz, 24 semitones up, gets 0.4, squared 0.16; from 40 semitones up there is no modulation
        // left.
        const float semitonesAbove = std::log2(std::max(settings.frequency, 500.0f) / 500.0f) * 12.0f;
        const float depth = std::clamp(1.0f - 0.025f * semitonesAbove, 0.0f, 1.0f);
        depthForPitch = depth * depth;
    }
    a.fixedFrequency = exponentialValue(settings.p1, 20.0f, 16000.0f);
    b.fixedFrequency = exponentialValue(settings.p3, 20.0f, 16000.0f) * 4.0f;
    // Each index ends at 2 cycles, so the two together stay within the 4 that `shifted` can take
    // below zero. Raising this limit means raising the offset there.
    a.index.set(2.0f * settings.p2 * settings.p2 * depthForPitch);
    b.index.set(2.0f * settings.p4 * settings.p4 * depthForPitch);
    a.ratio.set(semitoneRatio(ratioInSemitones(settings.p1)));
    // At the same knob position `b` lies two octaves above `a`, fixed or tracking.
    b.ratio.set(semitoneRatio(ratioInSemitones(settings.p3)) * 4.0f);
    feedback.set(settings.p5);
    tracking = settings.p6;
    if (settings.noteStart) {
        for (BlockSmoother* smoother : {&a.index, &b.index, &a.ratio, &b.ratio, &feedback}) smoother->snap();
    }
}

float ThreeOperatorFmModel::tick(float frequency, float&, float&) {
    for (BlockSmoother* smoother : {&a.index, &b.index, &a.ratio, &b.ratio, &feedback})
        smoother->approach(parameterSmoothing);
    a.advance(frequency, tracking, sampleRate);
    b.advance(frequency, tracking, sampleRate);
    carrierPhase += toPhase(frequency / sampleRate);

    // The memory holds the carrier up to the last sample, since this one isn't known yet. At full
    // feedback it moves the operators by about a quarter cycle at most.
    const float fedBack = 0.25f * feedback.get() * feedback.get() * feedbackMemory;
    const float modulationA = sineAt(shifted(a.phase, fedBack)) * a.index.get();
    const float modulationB = sineAt(shifted(b.phase, fedBack)) * b.index.get();
    const float carrier = sineAt(shifted(carrierPhase, modulationA + modulationB));
    feedbackMemory += (carrier - feedbackMemory) * feedbackSmoothing;
    return 0.7f * carrier;
}

}  // namespace Zel::H3M
