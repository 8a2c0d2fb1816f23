#include "engine/effects/distortion/SaturationFilter.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float fadeSeconds = 0.03f;

const kxParameterTypeString characterType{"DCF|VCF"};
const kxParameterTypeString responseType{
    "LP4|LP3|LP2|LP1|BP2|BP4|HP2_LP1|HP3_LP1|HP4|HP3|HP2|HP1|BR2|BR4|BR2_LP1|BR2_LP2|HP1_BR2|BP2_BR2|HP1_LP2|"
    "HP1_LP3|AP3|AP3_LP1|HP1_AP3"};
const kxParameterTypeString distortionType{"Resample|Bit Crush|Rectify|Hard Clip|Distort|Overdrive"};
const kxParameterTypeFloat driveType{0, 12, "%.1f", "dB"};
const kxParameterTypeExp cutoffType{55, 20000, "Hz"};
const kxParameterTypeExp resonanceType{0.707f, 20, "", "%.1f"};
}  // namespace

const kxParameterInfo SaturationFilter::parameters[] = {
    {FilterType, "FilterType", 0, 0.0f, "Filter Mode", &characterType, nullptr, ParameterFlags::character},
    {FilterAlgorithm, "FilterAlgorithm", 0, 0.0f, "Filter Type", &responseType, nullptr,
     ParameterFlags::character},
    {DistortionMode, "DistortionMode", 0, 1.0f, "Saturation Type", &distortionType, nullptr,
     ParameterFlags::character},
    {DistortionGain, "DistortionGain", 0, 0.0f, "Saturation Drive", &driveType},
    {CutoffFrequency, "CutoffFrequency", 0, 1.0f, "Cutoff Frequency", &cutoffType},
    {ResonanceFactor, "ResonanceFactor", 0, 0.1f, "Resonance", &resonanceType},
    {OutputGain, "OutputGain", 0, 1.0f, "Output Gain", &SharedTypes::levelTable},
};

SaturationFilter::SaturationFilter(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool SaturationFilter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    snapSmoothers(outputGain, drive, resonance);
    isSmoothing = false;
    startFilters();
    return true;
}

void SaturationFilter::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case FilterType:
            wanted.character = characterType.toStep(value);
            return;
        case FilterAlgorithm:
            wanted.response = responseType.toStep(value);
            return;
        case DistortionMode:
            wanted.distortion = distortionType.toStep(value);
            return;
        case DistortionGain:
            drive.set(value);
            isSmoothing = true;
            return;
        case CutoffFrequency:
            tuneFilters();
            return;
        case ResonanceFactor:
            resonance.set(value);
            isSmoothing = true;
            return;
        case OutputGain:  // presets rely on half the decibels that it shows
            outputGain.set(value);
            isSmoothing = true;
            return;
        default:
            return;
    }
}

void SaturationFilter::tuneFilters() {
    const float f = cutoffType.toPlain(getParameter(CutoffFrequency)) / sampleRate;
    forEachFilter([&](auto& filter) { filter.setCutoff(f * f * f); });
}

void SaturationFilter::updateResonance(float amount) {
    forEachFilter([=](auto& filter) { filter.setResonance(amount); });
}

// Fresh filters get the wanted modes, and fade in.
void SaturationFilter::startFilters() {
    applied = wanted;
    for (Side& side : sides) {
        side = {};
        side.dcf.prepare(inverseSampleRate);
        side.vcf.setSamplePeriod(inverseSampleRate);
    }
    forEachFilter([this](auto& filter) {
        filter.setResponse(applied.response);
        filter.setDistortion(applied.distortion);
    });
    tuneFilters();
    updateResonance(resonance.get());
    for (Side& side : sides) {
        side.dcf.applyPendingModes();
        side.vcf.applyModes();
    }
    updateDrive(drive.get());
    fade = 0.0f;
    fadeStep = 1.0f / (fadeSeconds * sampleRate);
}

void SaturationFilter::updateDrive(float amount) {
    for (Side& side : sides) {
        side.dcf.setDrive(amount);
        side.dcf.updateDistortion();
        side.vcf.setDrive(amount);
        side.vcf.applyDistortionMode();
    }
}

void SaturationFilter::advanceFade() {
    fade += fadeStep;
    if (fade < 0.0f) startFilters();
    if (fade > 1.0f) {
        fade = 1.0f;
        fadeStep = 0.0f;
    }
}

void SaturationFilter::rest(int32_t) {
    snapSmoothers(outputGain, drive, resonance);
    isSmoothing = false;
    if (applied != wanted) startFilters();
}

void SaturationFilter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (applied != wanted && fadeStep >= 0.0f) fadeStep = -1.0f / (fadeSeconds * sampleRate);
    if (isSmoothing) isSmoothing = beginChanges(smoothingCoefficient, outputGain, drive, resonance);
    for (Side& side : sides) {
        side.dcf.applyPendingModes();
        side.vcf.applyModes();
    }
    updateDrive(drive.get());
    updateResonance(resonance.get());

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (fadeStep != 0.0f) advanceFade();
        const float driveNow = drive.next(), gain = outputGain.next() * fade;
        if (isSmoothing) {
            updateDrive(driveNow);
            updateResonance(resonance.next());
        }
        for (int channel = 0; channel < 2; ++channel) {
            Side& side = sides[channel];
            const float x = in[channel][i];
            out[channel][i] =
                gain * (applied.character == 0 ? side.dcf.processSample(x) : side.vcf.process(x));
        }
    }
    keepTail(out, frames, *flags, offset);
}

void SaturationFilter::processFrame(float** in, float** out) {
    if (isSmoothing) {
        isSmoothing = beginChanges(smoothingCoefficient, outputGain, drive, resonance);
        outputGain.next();
        updateDrive(drive.next());
        updateResonance(resonance.next());
    }
    for (int channel = 0; channel < 2; ++channel)
        out[channel][0] = sides[channel].vcf.processSampleSmoothed(in[channel][0]);
}

}  // namespace Zel::H3M
