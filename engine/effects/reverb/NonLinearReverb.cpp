/*
 * Smears the input with a diffuser, darkens it with a low-pass and writes it to one ring per side,
 * from which sixteen taps per side are summed. No output goes back into the rings, so the burst
 * ends after its last tap instead of decaying. Parameter changes work out tap places and gains as
 * targets, and makeWet glides towards them; settle jumps there.
 */
#include "engine/effects/reverb/NonLinearReverb.h"

#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeSquared preDelayType{0, 249, "%.1f", "ms"};
const kxParameterTypeExp timeType{0.08f, 0.8f, "s"};
const kxParameterTypeStyleMix shapeType{"Fall", "Rise"};

// Positions of the taps between two even ones, and their signs: without them the burst would buzz.
constexpr float offsets[2][16] = {{0.00f, 0.31f, 0.74f, 0.12f, 0.55f, 0.87f, 0.23f, 0.66f, 0.05f, 0.42f,
                                   0.91f, 0.18f, 0.59f, 0.35f, 0.79f, 0.97f},
                                  {0.09f, 0.62f, 0.27f, 0.83f, 0.01f, 0.48f, 0.71f, 0.15f, 0.94f, 0.38f,
                                   0.07f, 0.68f, 0.29f, 0.85f, 0.44f, 0.99f}};
constexpr float signs[2][16] = {{1, -1, -1, 1, -1, 1, 1, -1, 1, 1, -1, 1, -1, -1, 1, -1},
                                {1, 1, -1, -1, 1, -1, 1, 1, -1, -1, 1, -1, 1, -1, -1, 1}};
}  // namespace

const kxParameterInfo NonLinearReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.0f, "Pre-Delay", &preDelayType},
    {Time, "Time", 0, 0.55f, "Time", &timeType, "Until the burst ends"},
    {Shape, "Shape", 0, 0.4f, "Shape", &shapeType, "Whether the burst falls or rises"},
    {Density, "Density", 0, 0.9f, "Density", &SharedTypes::percent},
    {HighCut, "HighCut", 0, 0.7f, "High Cut", &SharedTypes::highFrequency},
    {Mix, "Mix", 0, 0.35f, "Mix", &SharedTypes::percent},
};

NonLinearReverb::NonLinearReverb(kxDSP_Parent* owner, H3ProcessContext* context)
    : DryWetEffect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

void NonLinearReverb::build() {
    for (auto& filter : highCuts) filter.clear();
    diffuser.prepare(sampleRate);
    // The latest tap stays below 0.249 s of pre-delay plus 0.8 s of time, so 1.1 s holds it at the
    // longest settings.
    for (DelayRing& ring : rings) ring.prepare(int32_t(1.1f * sampleRate));
    taps.prepare(sampleRate);
}

void NonLinearReverb::settle() {
    diffuser.settle();
    taps.settle();
    taps.forget();
    for (BlockSmoother& gain : gains) gain.snap();
    highCut.snap();
    tuneHighCuts();
}

void NonLinearReverb::setParameter(int32_t index, float value) {
    DryWetEffect::setParameter(index, value);
    if (index == PreDelay || index == Time || index == Shape) updateTaps();
    if (index == Density) diffuser.setDensity(0.85f * value);
    if (index == HighCut)
        highCut.set(std::log(2.0f * SharedTypes::highFrequency.toPlain(value) / sampleRate));
    if (index == Mix) setMix(value);
}

void NonLinearReverb::tuneHighCuts() {
    for (auto& filter : highCuts) filter.setFrequency(std::exp(highCut.get()));
}

void NonLinearReverb::updateTaps() {
    const float start = preDelayType.toPlain(getParameter(PreDelay)) * 0.001f;
    const float time = timeType.toPlain(getParameter(Time));
    const float cloud = 0.07f * time;  // around each tap
    diffuser.setSize(cloud);
    for (size_t side = 0; side < 2; ++side) {
        for (size_t i = 0; i < tapCount; ++i) {
            // Offsets lie below 1, so each tap stays within its own sixteenth and the taps keep
            // their order. Tap 1 of the first side lands at 1.31 / 16, about 0.08 of the way.
            const float place = (float(i) + offsets[side][i]) / float(tapCount);
            // Two clouds are kept free for the smear of the diffuser. With a time of 0.5 s the
            // cloud is 0.035 s, and the taps spread over 0.43 s.
            taps.set(side * tapCount + i, int32_t((start + place * (time - 2.0f * cloud)) * sampleRate));
        }
    }
    setLongestPause(start + time);

    // Shape 0 gives a slope of -1.5, so the first tap is 30 dB louder than the last; 0.5 makes all
    // equal, and 1 rises by 30 dB.
    const float slope = 3.0f * (getParameter(Shape) - 0.5f);  // tens of decibels to both ends
    float power = 0.0f;
    for (size_t i = 0; i < tapCount; ++i) {
        const float gain = std::pow(10.0f, slope * (float(i) / float(tapCount - 1) - 0.5f));
        gains[i].set(gain);
        power += gain * gain;
    }
    // Makes the squares of the gains add up to 1, so that the shape hardly changes the loudness.
    // Sixteen equal gains of 1 have a power of 16 and become 0.25 each.
    for (BlockSmoother& gain : gains) gain.set(gain.getTarget() / std::sqrt(power));
}

void NonLinearReverb::makeWet(float* const* channels, int32_t frames) {
    widen(channels, frames);
    diffuser.beginRun();
    for (BlockSmoother& gain : gains) gain.begin(smoothingSpeed());
    // The filters are retuned once per block, and only while the cutoff moves, since that costs an
    // exponential.
    if (highCut.beginChange(smoothingSpeed())) {
        highCut.advance(frames);
        tuneHighCuts();
    }
    for (int32_t i = 0; i < frames; ++i) {
        float smeared[] = {channels[0][i], channels[1][i]};
        diffuser.process(smeared[0], smeared[1]);
        for (size_t side = 0; side < 2; ++side) rings[side].push(highCuts[side].process(smeared[side]));
        taps.next();
        float sums[2] = {};
        for (size_t k = 0; k < tapCount; ++k) {
            // Taken once per tap and frame, outside the loop over the sides: both sides share the
            // gain, and a second call would run the ramp too fast.
            const float gain = gains[k].next();
            for (size_t side = 0; side < 2; ++side)
                sums[side] += gain * signs[side][k] * taps.read(side * tapCount + k, rings[side]);
        }
        channels[0][i] = sums[0];
        channels[1][i] = sums[1];
    }
}

}  // namespace Zel::H3M
