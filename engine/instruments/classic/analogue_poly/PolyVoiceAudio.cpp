// What an AnaloguePoly voice computes for each sample.
#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/blocks/maths/ConstantMaths.h"
#include "engine/core/Noise.h"
#include "engine/instruments/classic/analogue_poly/AnaloguePolyVoice.h"

namespace Zel::H3M {

using namespace Poly;

namespace {

// e to the powers from -20 to 20, in steps of 0.001.
constexpr auto exponentials = [] {
    // Each entry is the one before it times e^0.001. The running product is a double, because a
    // float's rounding errors would pile up over 40000 multiplications.
    constexpr double log2OfE = 1.4426950408889634;
    std::array<float, 40000> table{};
    const double ratio = ConstantMaths::powerOf2(0.001 * log2OfE);
    double value = ConstantMaths::powerOf2(-20.0 * log2OfE);
    for (float& entry : table) {
        entry = float(value);
        value *= ratio;
    }
    return table;
}();

// Interpolates between two neighbouring entries: 0 lands on entry 20000, which holds 1. The clamp
// stops at the last entry but one, so i + 1 stays inside the table.
float exponential(float x) {
    const float position = std::clamp((x + 20.0f) * 1000.0f, 0.0f, float(exponentials.size() - 2));
    const auto i = size_t(int32_t(position));
    return exponentials[i] + (exponentials[i + 1] - exponentials[i]) * (position - float(int32_t(i)));
}

constexpr float inaudible = 1e-7f;

}  // namespace

// Oscillator 1 has to render first, because it fills in wrapTime, which a synced oscillator 2
// needs in the same sample. The lanes of levels are oscillator 1, oscillator 2, their product and
// the sub, in the order in which aimLevels sets them.
inline float AnaloguePolyVoice::nextMix(const Settings& settings, float noise, const float* increments1,
                                        float increment2) {
    float wrapTime = 0.0f, unused = 0.0f;
    lastOsc1 = osc1.render(increments1, osc1Copies, wrapTime);
    const float subOctave = hearsSub ? sub.render(0.5f * increments1[0], unused) : 0.0f;
    const float wave2 =
        settings.osc2IsSynced
            ? osc2.render(AnaloguePolySyncOscillator::clearOfMaster(increment2, increments1[0]), noise,
                          wrapTime)
            : osc2.render(increment2, noise, AnaloguePolyOscillator::noWrap);
    lastOsc2 = eq.process(wave2, increment2);
    levels += levelSteps;
    return lastOsc1 * levels[0] + lastOsc2 * (levels[1] + lastOsc1 * levels[2]) + subOctave * levels[3];
}

// An oscillator as the source of the modulation slot.
inline AnaloguePolyVoice::Tuning AnaloguePolyVoice::modulateAtAudioRate(const Settings& settings) {
    const float source = settings.modSource == ModSource::Osc1 ? lastOsc1 : lastOsc2;
    // Two successive samples add up to twice their mean, so a steady source of 1 at depth 1 gives
    // 0.25 and a ratio of e^0.25, about 1.28.
    const float amount = (source + std::exchange(lastSource, source)) * smoothed.modDepth * 0.125f;
    const float ratio = exponential(amount);
    const int32_t target = settings.modTarget;
    // Starts from the tick's tuning for every sample, so that ratios don't build up from one
    // sample to the next.
    Tuning modulated = tuning;
    if (target == Target::Pitch || target == Target::Osc1Pitch)
        for (float& increment : modulated.osc1) increment = clampIncrement(increment * ratio);
    if (target == Target::Pitch || target == Target::Osc2Pitch)
        modulated.osc2 = clampIncrement(tuning.osc2 * ratio);
    if (target == Target::Cutoff) modulated.cutoffRatio = ratio;
    if (target == Target::Osc1Shape) osc1.setShape(clampShape(osc1Shape + amount), osc1Copies);
    return modulated;
}

// In three loops: the processor can overlap the frames of a short loop, but not of a long one.
void AnaloguePolyVoice::renderRun(const Settings& settings, float* __restrict left, float* __restrict right,
                                  int32_t frames) {
    const bool isAudioRate = settings.modSource >= ModSource::Osc1;
    const bool heardSub = hearsSub;
    // The level moves in a straight line, so its peak is at the start or the end of the run. A sub
    // that fades in from 0 is thus rendered from the run in which it starts to rise.
    hearsSub = levels[3] + std::max(levelSteps[3] * float(frames), 0.0f) > inaudible;
    // The sum of the increments that the run would have rendered with, at the tick's tuning.
    if (!hearsSub) sub.skip(0.5f * tuning.osc1[0] * float(frames));
    if (hearsSub && !heardSub) sub.settle();
    Tuning now = tuning;
    float sound[longestRun], noise[longestRun], cutoffRatios[longestRun];
    fillWhiteNoise(noise, frames);
    for (int32_t i = 0; i < frames; ++i) {
        if (isAudioRate) now = modulateAtAudioRate(settings);
        sound[i] = nextMix(settings, 0.5f * noise[i], now.osc1, now.osc2);
        cutoffRatios[i] = now.cutoffRatio;
    }
    for (int32_t i = 0; i < frames; ++i)
        sound[i] = filter.process(drive.process(sound[i]), 0.5f * noise[i], cutoffRatios[i]);
    // At full width the dry voice is on the left and its double on the right.
    for (int32_t i = 0; i < frames; ++i) {
        const float sample = amplifier.process(sound[i]);
        const float dry = sample * pan, wet = doubler.process(sample) * (1.0f - pan);
        // Width 0 leaves both sides with the mean of dry and wet.
        const float mid = 0.5f * (dry + wet), side = 0.5f * (dry - wet) * smoothed.width;
        // Adds to what the buffers already hold, while lastLeft and lastRight keep this voice's
        // own output.
        left[i] += lastLeft = mid + side;
        right[i] += lastRight = mid - side;
    }
}

bool AnaloguePolyVoice::render(const Shared& shared, float* left, float* right, int32_t frames) {
    for (int32_t done = 0; done < frames;) {
        if (ticks.next()) tick(shared);
        // next() has counted one frame already, so skip() is asked for one less than the run may
        // hold. The limit of longestRun keeps renderRun inside its buffers.
        const int32_t run = 1 + ticks.skip(std::min(frames - done, longestRun) - 1);
        renderRun(shared.settings, left + done, right + done, run);
        done += run;
    }
    const bool hasStopped = tuning.osc1[0] + tuning.osc2 < 1e-6f;
    if (hasStopped) ampEnvelope.fadeOut(timeCoefficient(0.2f));
    // An attacking voice rates as full, however low its envelope still is.
    loudness = hasStopped ? 0.0f : ampEnvelope.isAttacking() ? 1.0f : ampEnvelope.get();
    level = loudness;
    // DC left in the amplifier keeps the voice going after its envelope has ended.
    return std::abs(amplifier.getDc()) + ampEnvelope.get() >= 1e-6f;
}

}  // namespace Zel::H3M
