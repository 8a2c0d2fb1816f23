#include "fixed_block_fx/filters/Coefficients.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <numbers>

#include "fixed_block_fx/filters/FrequencyScale.h"

namespace Zel::FixedBlock {

namespace {

double radiansOfHz(double hz) {
    return 2.0 * std::numbers::pi * hz / sampleRate;
}

double radiansAt(double position) {
    return radiansOfHz(hzAtPosition(position));
}

// The limit keeps the pole inside the unit circle at the top of the scale.
double highpassPoleAt(double position) {
    const double tangent = std::tan(radiansOfHz(std::min(hzAtPosition(position), 22000.0)) / 2.0);
    return (1.0 - tangent) / (1.0 + tangent);
}

void setStageCoefficients(FilterState* filter, float position, float stageQuality) {
    filter->dampCoef = 1.0f / stageQuality;
    filter->freqCoef = stageTable.interpolate(position);
    const float half = filter->freqCoef * 0.5f;
    filter->normCoef = 1.0f / ((half + filter->dampCoef) * half + 1.0f);
}

// A ladder stores the value of stage i divided by freqCoef to the power i. Those words are rescaled with the
// coefficient, or a rising cutoff would multiply the stage values and make the filter burst.
void setLadderFrequency(FilterState* filter, int stages, float freqCoef) {
    const float ratio = filter->freqCoef / freqCoef;
    filter->freqCoef = freqCoef;
    if (ratio == 0.0f) return;  // the first update after set-up
    float factor = 1.0f;
    for (int i = 0; i < stages - 1; ++i) {
        factor *= ratio;
        filter->work[i] *= factor;
        if (filter->stereo) filter->work[stages + i] *= factor;
    }
}

// A formant lies at the position cutoff * scale + offset.
struct Formant {
    float scale, offset;
};

// The first words of `work` get the frequency coefficients of all formants, the next ones their normalisers.
void updateFormantCoefficients(FilterState* filter, std::initializer_list<Formant> formants) {
    size_t word = 0;
    for (const Formant& formant : formants) {
        const float position = filter->cutoff * formant.scale + formant.offset;
        setStageCoefficients(filter, position, qualityOf(filter->resonance));
        filter->work[word] = filter->freqCoef;
        filter->work[formants.size() + word] = filter->normCoef;
        ++word;
    }
}

}  // namespace

double onePoleFeedback(double radiansPerSample) {
    const double cosine = std::cos(radiansPerSample);
    return 2.0 - cosine - std::sqrt((3.0 - cosine) * (1.0 - cosine));
}

[[gnu::init_priority(101)]] const LookupTable allpassTable([](double x) { return -highpassPoleAt(x); });
[[gnu::init_priority(101)]] const LookupTable onePoleLowTable([](double x) {
    return 1.0 - onePoleFeedback(radiansAt(x));
});
[[gnu::init_priority(101)]] const LookupTable onePoleHighTable(highpassPoleAt);
// Stages and ladders take two steps for each sample, so their laws are those of twice the sample rate.
[[gnu::init_priority(101)]] const LookupTable stageTable([](double x) {
    return 2.0 * std::tan(radiansAt(x) / 4.0);
});
// With this law both ladders are stable up to a resonance of 0.85 at every cutoff. With a sine or a tangent
// they are unstable at high cutoffs.
[[gnu::init_priority(101)]] const LookupTable ladderTable([](double x) {
    return 1.0 - std::exp(-radiansAt(x) / 2.0);
});

void updateAllpassCoefficients(FilterState* filter) {
    filter->freqCoef = allpassTable.interpolate(filter->cutoff);
}

void updateOnePoleLowCoefficients(FilterState* filter) {
    filter->freqCoef = onePoleLowTable.interpolate(filter->cutoff);
}

void updateOnePoleHighCoefficients(FilterState* filter) {
    filter->freqCoef = onePoleHighTable.interpolate(filter->cutoff);
}

// The Qs of a cascade's stages multiply to the Q of the whole.
void updateStageCoefficients1(FilterState* filter) {
    setStageCoefficients(filter, filter->cutoff, qualityOf(filter->resonance));
}

void updateStageCoefficients2(FilterState* filter) {
    setStageCoefficients(filter, filter->cutoff, std::sqrt(qualityOf(filter->resonance)));
}

void updateStageCoefficients3(FilterState* filter) {
    setStageCoefficients(filter, filter->cutoff, std::pow(qualityOf(filter->resonance), 0.33333334f));
}

void updateStageCoefficients4(FilterState* filter) {
    setStageCoefficients(filter, filter->cutoff, std::pow(qualityOf(filter->resonance), 0.25f));
}

void updateLadder4Coefficients(FilterState* filter) {
    const float base = ladderTable.interpolate(filter->cutoff);
    setLadderFrequency(filter, 4, base * 0.9702825f);
    filter->dampCoef = (filter->resonance * -4.5f) * (base * 0.75f + 1.0f);
}

void updateLadder3Coefficients(FilterState* filter) {
    const float g = ladderTable.interpolate(filter->cutoff) * 0.5537245f;
    setLadderFrequency(filter, 3, g);
    filter->dampCoef = ((filter->resonance * -9.099999f) * (g + 1.0f)) * (g + 1.0f);
}

void updateFormantACoefficients(FilterState* filter) {
    updateFormantCoefficients(
        filter, {{0.25594932f, 0.5914941f}, {0.24909891f, 0.66634834f}, {0.20553306f, 0.73469955f}});
}

void updateFormantBCoefficients(FilterState* filter) {
    updateFormantCoefficients(
        filter, {{0.27372262f, 0.49649322f}, {0.37958482f, 0.5426263f}, {0.3268074f, 0.61635923f}});
}

void updateFormant4Coefficients(FilterState* filter) {
    constexpr float scale = 0.28874126f;
    updateFormantCoefficients(
        filter, {{scale, 0.49649322f}, {scale, 0.5754557f}, {scale, 0.6121712f}, {scale, 0.63635504f}});
}

}  // namespace Zel::FixedBlock
