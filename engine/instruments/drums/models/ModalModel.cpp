/*
 * Renders a struck sound as six decaying partials, whose frequencies are all multiplied by the
 * same two modulators. The partials lie in groups of four lanes, and a kernel chosen from the
 * settings computes just the groups and stages that it needs. Setup must come first; render then
 * plays the click and goes on with the kernel, and updateKernel, between calls of render, moves to
 * a simpler one as partials, modulation or distortion die away. Frequencies are in cycles per
 * sample.
 */
#include "engine/instruments/drums/models/ModalModel.h"

#include <cmath>

#include "engine/core/Noise.h"

namespace Zel::H3M {

namespace {

constexpr float small = 0.01f;  // a setting below it counts as off

// Both tables are indexed by spectrum, then partial. Each partial glides from its start ratio to
// its harmonic one, such as from 2.44 to 2.5 for the fourth of spectrum 0.
constexpr float startRatioTable[2][6] = {{1.0f, 1.5f, 2.0f, 2.44f, 2.9f, 3.35f},
                                         {1.0f, 1.6255506f, 2.422907f, 3.2511f, 4.277533f, 6.7268724f}};
constexpr float harmonicRatioTable[2][6] = {{1.0f, 1.5f, 2.0f, 2.5f, 3.0f, 3.5f},
                                            {1.0f, 1.5f, 2.5f, 3.0f, 4.0f, 6.0f}};
// Scaled by harmWidth: at 0.5 the second partial is detuned by 1.01. The fundamental has 1, so it
// is the same in both channels.
constexpr float rightDetune[6] = {1.0f, 1.02f, 0.98f, 1.02f, 0.97f, 1.01f};

// The polynomial that polySineTable holds, for a phase from 0 to 1.
template <class Value>
Value polySine(Value phase) {
    // Phases 0, 0.5 and 1 give 0, 0.25 gives -1 and 0.75 gives 1. Outside 0 to 1 the polynomial
    // runs away, so phases have to be wrapped first.
    const Value r = 2.0f * phase - 1.0f, square = r * r;
    return 3.047619f * r * (1.0f + square * (0.5f * square - 1.5f));
}

// Deep modulation moves a phase by many cycles a sample, and backwards too.
float wrapped(float phase) {
    // The conversion cuts towards 0, so -2.25 leaves -0.25, which becomes 0.75. A tiny negative
    // part may round up to 1, where polySine is 0 as well.
    const float part = phase - float(int32_t(phase));
    return part < 0.0f ? part + 1.0f : part;
}
Float4 wrapped(Float4 phases) {
    using Int4 = int32_t __attribute__((vector_size(16)));
    // The same for four lanes at once; the comparison below selects lane by lane.
    const Float4 parts = phases - __builtin_convertvector(__builtin_convertvector(phases, Int4), Float4);
    return parts < 0.0f ? parts + 1.0f : parts;
}

bool hasFm(const ModalParams& params) {
    return params.fm1.amount >= small || params.fm2.amount >= small;
}

}  // namespace

float ModalModel::estimateCost(const ModalParams& params) {
    const bool hasPartials = params.harmLevel >= small;
    if (params.harmWidth >= small) return hasFm(params) ? 66.666664f : 58.333332f;
    if (!hasFm(params)) return hasPartials ? 41.666668f : 33.333332f;
    return hasPartials && params.distAmount >= small ? 58.333332f : 50.0f;
}

ModalModel::Kernel ModalModel::chooseKernel(const ModalParams& params) {
    const bool isNarrow = params.harmWidth < small, lacksPartials = params.harmLevel < small;
    if (isNarrow && !hasFm(params)) return lacksPartials ? FundamentalPlain : MonoPlain;
    if (isNarrow && lacksPartials) return FundamentalFm;
    // Width only detunes and delays the partials above the fundamental, so without them one
    // channel is enough.
    if (isNarrow || lacksPartials) return params.distAmount < small ? MonoFmClean : MonoFm;
    return hasFm(params) ? StereoFm : StereoPlain;
}

void ModalModel::setup(float newPeriod, const ModalParams& newParams, float pitchRatio) {
    params = newParams;
    period = newPeriod;
    kernel = chooseKernel(params);
    setupPartials();
    shaper.setup(1.5f, false);
    // 480 Hz at a sample rate of 48 kHz is 0.01. The pitch starts at pitchAmount times this and
    // approaches it in renderKernel.
    targetFrequency = pitchRatio * params.frequency * period;
    currentFrequency = targetFrequency * params.pitchAmount;
    ratioMorph = fm1Phase = fm2Phase = noiseValue = elapsed = 0.0f;
    // The amount is squared, so twice the setting modulates four times as deep; at 48 kHz an
    // amount of 1 gives 0.336.
    fm1Level = 7e-6f / period * params.fm1.amount * params.fm1.amount;
    fm2Level = 7e-6f / period * params.fm2.amount * params.fm2.amount;
    // Beyond Nyquist the noise filter would be unstable.
    const float cutoff =
        std::min(std::min(pitchRatio * params.frequency * params.fm2.ratio, 22000.0f) * period, 0.5f);
    // Close to 2 pi times the cutoff while that is low, and about 0.93 at the limit of 0.5, so
    // each step of the filter stays short of its input.
    noiseCoefficient = ((cutoff * cutoff - cutoff) * 17.7f + 6.2831855f) * cutoff;
    fade = DrumFadeIn::over(params.fadeTime, period);
}

void ModalModel::setupPartials() {
    // Places 0 to 5 are the left channel and 6 to 11 the right. Group 0 holds the left partials 0
    // to 3, group 2 the right ones, and group 1 partials 4 and 5 of both, so a single channel
    // needs only groups 0 and 1.
    constexpr int32_t partialOfLane[12] = {0, 1, 2, 3, 4, 5, 4, 5, 0, 1, 2, 3};
    for (int32_t place = 0; place < 12; ++place) {
        Group& group = groups[place / 4];
        const int32_t lane = place % 4, partial = partialOfLane[place];
        const bool isRight = place >= 6;
        const float detune =
            isRight ? params.harmWidth * rightDetune[partial] + 1.0f - params.harmWidth : 1.0f;
        // The right channel gets each level one step of its decay later.
        const float level = params.harmLevel * std::pow(params.harmHigh, float(partial)) *
                            (isRight ? params.harmDecay : 1.0f);
        // The fundamental starts at its peak of 1, where the click ends, and never decays here;
        // the others start at 0.
        group.phases[lane] = partial == 0 ? 0.75f : 0.0f;
        group.levels[lane] = partial == 0 ? 1.0f : level;
        group.decays[lane] = partial == 0 ? 1.0f : params.harmDecay;
        group.startRatios[lane] = startRatioTable[params.spectrum][partial] * detune;
        group.harmonicRatios[lane] = harmonicRatioTable[params.spectrum][partial] * detune;
    }
}

// The click may end inside a block: the pointers have moved on and the kernel fills the remaining
// frames. An attackTime of 0 skips the loop and its division. The spike is only read during the
// click, so it begins to relax afterwards.
void ModalModel::render(float* left, float* right, int32_t frames) {
    // The attack is a short click, during which nothing oscillates.
    for (; frames > 0 && elapsed < params.attackTime; --frames, elapsed += period)
        *left++ = *right++ = attackCurve(elapsed / params.attackTime) * params.spike.value * nextGain();

    switch (kernel) {
        case StereoFm:
            return renderKernel<Partials::Stereo, true, true>(left, right, frames);
        case StereoPlain:
            return renderKernel<Partials::Stereo, false, true>(left, right, frames);
        case MonoFm:
            return renderKernel<Partials::Mono, true, true>(left, right, frames);
        case MonoFmClean:
            return renderKernel<Partials::Mono, true, false>(left, right, frames);
        case MonoPlain:
            return renderKernel<Partials::Mono, false, true>(left, right, frames);
        case FundamentalFm:
            return renderKernel<Partials::Fundamental, true, true>(left, right, frames);
        case FundamentalPlain:
            return renderKernel<Partials::Fundamental, false, true>(left, right, frames);
    }
}

inline float ModalModel::nextGain() {
    // Moves the fade on, so it must be called exactly once a frame.
    return fade.next() * params.spike.compensation * params.level;
}

// The factor for the frequencies of all partials.
inline float ModalModel::nextModulation() {
    noiseValue += (whiteNoise() - noiseValue) * noiseCoefficient;
    // The shape blends a sine with filtered noise here, and a sine with its cube for the first
    // modulator.
    const float second =
        ((1.0f - params.fm2.shape) * polySine(fm2Phase) + params.fm2.shape * noiseValue) * fm2Level;
    const float sine = polySine(fm1Phase);
    const float first = ((1.0f - params.fm1.shape) * sine + params.fm1.shape * sine * sine * sine) * fm1Level;

    const auto increment = [this](const ModalParams::Modulator& modulator) {
        return (modulator.pitchTrack ? currentFrequency : targetFrequency) * modulator.ratio;
    };
    fm2Phase = wrapped(fm2Phase + increment(params.fm2));
    fm1Phase = wrapped(fm1Phase + increment(params.fm1) * (params.fm2ToFm1 ? second + 1.0f : 1.0f));
    // With levels of 0.5 and 0.25 at their peaks the factor is 1.75, or 1.5 if the second
    // modulator only bends the speed of the first. Deep modulation can make it negative, which
    // runs the phases backwards.
    return (params.fm2ToFm1 ? 0.0f : second) + first + 1.0f;
}

template <ModalModel::Partials partials, bool hasModulators, bool hasShaper>
void ModalModel::renderKernel(float* __restrict left, float* __restrict right, int32_t frames) {
    // Groups beyond the count stand still, so a hit can't return to them later without a jump;
    // updateKernel never adds groups.
    constexpr int32_t groupCount = int32_t(partials) + 1;
    for (int32_t i = 0; i < frames; ++i) {
        const float fundamental = hasModulators ? currentFrequency * nextModulation() : currentFrequency;
        Float4 waves[3] = {};
        for (int32_t g = 0; g < groupCount; ++g) {
            Group& group = groups[g];
            // Read before the phases move, so the first frame is at the phases from setupPartials.
            const Float4 sines = polySine(group.phases);
            waves[g] = (hasShaper ? shaper.processSymmetric(sines, params.distAmount) : sines) * group.levels;
            group.levels *= group.decays;
            const Float4 ratios = (1.0f - ratioMorph) * group.startRatios + ratioMorph * group.harmonicRatios;
            group.phases = wrapped(group.phases + ratios * fundamental);
        }
        const auto sum = [](Float4 low, float high) { return sumOfLanes(low) + high; };
        const float gain = params.spike.next() * nextGain();
        left[i] = gain * (partials == Partials::Fundamental ? waves[0][0]
                                                            : sum(waves[0], waves[1][0] + waves[1][1]));
        // Takes the left fundamental for the right channel too, so that it stays exactly in the
        // centre.
        waves[2][0] = waves[0][0];
        right[i] = partials == Partials::Stereo ? gain * sum(waves[2], waves[1][2] + waves[1][3]) : left[i];

        ratioMorph += (1.0f - ratioMorph) * params.harmonizeSpeed;
        currentFrequency += (targetFrequency - currentFrequency) * params.pitchDecay;
        // These levels fall in every kernel, even one that doesn't use them, because updateKernel
        // judges by them.
        fm1Level *= params.fm1.decay;
        fm2Level *= params.fm2.decay;
        params.distAmount *= params.distDecay;
    }
}

void ModalModel::updateKernel() {
    const bool arePartialsAlive = groups[0].levels[1] > 1e-4f;  // the loudest of them
    const bool isFmOver = fm1Level < 1e-5f && fm2Level < 1e-5f;
    // Once the partials have faded, only the fundamental is left to compute, with modulators until
    // both have died away. FundamentalPlain is final.
    if (kernel != FundamentalPlain && (!arePartialsAlive || kernel == FundamentalFm))
        kernel = isFmOver ? FundamentalPlain : FundamentalFm;
    else if (kernel == MonoFm && params.distAmount < 1e-5f)
        kernel = MonoFmClean;
    else if (kernel == StereoFm && isFmOver)
        kernel = StereoPlain;

    // Ends the endless decay before the values become denormal, which would be slow.
    for (float* level : {&fm1Level, &fm2Level, &params.distAmount})
        if (*level < 1e-8f) *level = 0.0f;
    // Lanes 1 to 3 are silenced for good, while the fundamental keeps its level of 1.
    if (!arePartialsAlive) groups[0].levels = Float4{1.0f, 0.0f, 0.0f, 0.0f};
}

}  // namespace Zel::H3M
