#include <array>
#include <cmath>

#include "fixed_block_fx/common/AllpassChain.h"
#include "fixed_block_fx/common/LookupTable.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Frequency, Async, PanA = 5, PanB, GainA = 9, GainB };

constexpr EffectParameter empty = {"", UnitEmpty, 0, 7, 0, 0, 0, 1.0f};
constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f},
    {"Frequency", UnitPercent, 0, 3, 0, -1000, 1000, 1.0f},
    {"Async", UnitPercent, 0, 3, 0, 0, 1000, 1.0f},
    empty,
    empty,
    {"A Pan", UnitPercent, 0, 2, 0, 0, 100, 1.0f},
    {"B Pan", UnitPercent, 0, 2, 100, 0, 100, 1.0f},
    empty,
    empty,
    {"A Gain", UnitPercent, 0, 2, 75, 0, 100, 1.0f},
    {"B Gain", UnitPercent, 0, 2, 75, 0, 100, 1.0f},
    empty,
};

// Cycles per 16 samples, by the square of the control: the shift is 2756.25 Hz * ("Frequency" / 1000)^2.
[[gnu::init_priority(101)]] const LookupTable shiftRateTable([](double position) { return position; });

constexpr size_t sections = 6;

std::array<float, sections> allpassCoefficients(const std::array<double, sections>& angles) {
    std::array<float, sections> coefficients;
    for (size_t i = 0; i < sections; ++i)
        coefficients[i] = (1.0f - float(std::sin(angles[i]))) / float(std::cos(angles[i]));
    return coefficients;
}

// A Hilbert pair: the second chain lags the first by close to 90 degrees.
[[gnu::init_priority(101)]] const std::array<float, sections> allpassCoef1 =
    allpassCoefficients({1.3669244050979614, 0.3982546329498291, 0.12121794372797012, 0.0369977168738842,
                         0.011149358935654163, 0.0028780850116163492});
[[gnu::init_priority(101)]] const std::array<float, sections> allpassCoef2 =
    allpassCoefficients({0.7282754778862, 0.2194676697254181, 0.06698513776063919, 0.020388465374708176,
                         0.0059402030892670155, 0.0008562183938920498});

// A sine whose frequency, which may be negative, follows its target by sampleSmoothing.
struct Oscillator {
    float next(float targetStep) {
        const float value = float(std::sin(double(6.2831855f * phase)));
        step = smoothTowards(step, targetStep, sampleSmoothing);
        phase += step;
        if (phase >= 1.0f) phase -= 1.0f;
        if (phase <= -1.0f) phase += 1.0f;
        return value;
    }

    float phase = 0.0f;
    float step = 0.0f;  // cycles per sample
};

// Moves every partial by the same number of hertz: up in sideband A and down in sideband B. "Async" slows the
// second oscillator, so that the sidebands leak into each other.
struct FrequencyShifterState : Effect {
    void updateParam(int32_t index) {
        if (index != Async) return;
        if (paramTarget[Async] == 0.0f && paramCurrent[Async] != 0.0f) restoreQuadrature();
        paramCurrent[Async] = paramTarget[Async];
    }

    void reset() {
        initFilterState(lowpass, FilterType::Lowpass, 4, Channels::Stereo, positionOfHz(10000.0f));
        chain1 = chain2 = {};
        oscillatorA = oscillatorB = {};
        restoreQuadrature();
    }

    void process(StereoBlock& block) {
        // The gains are those of the previous block's smoothing step.
        const Frame gainsA = sidebandGains(PanA, GainA), gainsB = sidebandGains(PanB, GainB);
        for (int32_t index : {PanA, PanB, GainA, GainB}) smooth(index);

        const float control = paramTarget[Frequency];
        const float stepA =
            shiftRateTable.interpolate(control * 0.01f * control) * (control < 0.0f ? -0.0625f : 0.0625f);
        const float stepB = (1.0f - paramTarget[Async] * 0.05f) * stepA;

        StereoBlock filtered = block;
        lowpass.run(filtered);
        const StereoBlock leading = chain1.process(filtered, allpassCoef1);
        const StereoBlock lagging = chain2.process(filtered, allpassCoef2);
        const float wetShare = smooth(DryWet);
        for (int n = 0; n < blockFrames; ++n) {
            const Frame p = oscillatorA.next(stepA) * leading[n], q = oscillatorB.next(stepB) * lagging[n];
            const Frame shifted = (p - q) * gainsB + (q + p) * gainsA;
            block[n] = (wetShare * shifted) * 1.25f + (1.0f - wetShare) * block[n];
        }
    }

    Frame sidebandGains(Parameter pan, Parameter gain) const {
        return Frame{1.0f - paramCurrent[pan], paramCurrent[pan]} * (paramCurrent[gain] * 2.0f);
    }

    void restoreQuadrature() {
        oscillatorA.phase = 0.0f;
        oscillatorB.phase = 0.25f;
    }

    FilterState lowpass;
    AllpassChain<sections> chain1, chain2;
    Oscillator oscillatorA, oscillatorB;
};

}  // namespace

constexpr EffectDescriptor frequencyShifter =
    describe<FrequencyShifterState, parameters>("Frequency Shifter");

}  // namespace Zel::FixedBlock
