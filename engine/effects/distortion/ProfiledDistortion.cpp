#include "engine/effects/distortion/ProfiledDistortion.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/smoothing/EnvelopeSpeed.h"
#include "engine/core/Noise.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

namespace {
constexpr float fadeSeconds = 0.2f;

}  // namespace

ProfiledDistortion::ProfiledDistortion(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

bool ProfiledDistortion::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tick.prepare(sampleRate);
    varyCountdown = 1;
    controlSmoothing = onePoleCoefficient(float(tick.getPeriod()) / sampleRate);
    gainSmoothing = onePoleCoefficient(5.0f / sampleRate);
    for (SweptFilter* filter : {&highPass, &lowPass}) filter->prepare(sampleRate);
    reapplyParameters();
    for (SweptFilter* filter : {&highPass, &lowPass}) filter->settle();

    depth = 0.0f;  // the drive grows from a clean sound
    varyFactor = 1.0f;
    blend.startFrom(0.0f);
    fade = 0.0f;
    fadeStep = 4.0f / (fadeSeconds * sampleRate);
    snapSmoothers(mix, highPassBlend, smoothing);
    for (DistortionTubeStage& stage : stages) stage = {};
    for (DiodeSide& side : diodes) side = {};
    for (float* pair : {smoothed, copies}) pair[0] = pair[1] = 0.0f;
    applyModel(true);
    for (DistortionTubeStage& stage : stages) stage.snapGains();
    return true;
}

void ProfiledDistortion::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case DistMasterDrive:
        case DistDepthOffset:
            blend.set(getParameter(DistMasterDrive) * getParameter(DistDepthOffset));
            return;
        case DistModel:
            wantedModel = parameters[DistModel].type->toStep(value);
            return;
        case DistMix:
            mix.set(value);
            return;
        case DistSplitHP:
            highPass.setFrequency(std::max(plain(DistSplitHP), 30.0f));
            highPassBlend.set(std::min(20.0f * value, 1.0f));
            return;
        case DistSplitLP:
            lowPass.setFrequency(plain(DistSplitLP));
            return;
        case DistSmooth:
            smoothing.set(onePoleCoefficient(plain(DistSmooth) / sampleRate));
            return;
        default:
            hasNewSettings = true;
            return;
    }
}

float ProfiledDistortion::plain(int32_t index) const {
    return parameters[index].type->toPlain(getParameter(index));
}

void ProfiledDistortion::applyModel(bool reset) {
    model = wantedModel;
    for (DistortionTubeStage& stage : stages) stage.clear();
    for (int32_t i = 0; i < int32_t(std::size(models)); ++i) setParameter(DistTube1On + i, models[i][model]);
    updateSettings(reset);
}

void ProfiledDistortion::updateSettings(bool reset) {
    hasNewSettings = false;
    const auto square = [&](int32_t index) { return getParameter(index) * getParameter(index); };
    const float lowPassQ = std::max(plain(DistOutLPQ), 0.01f);
    for (int32_t i = 0; i < 3; ++i) {
        const int32_t later = i * (DistTube2On - DistTube1On);
        DistortionTubeStage& stage = stages[i];
        stage.isOn = getParameter(DistTube1On + later) > 0.5f;
        stage.drive = getParameter(DistTube1Drive + later);
        stage.setSoftness(getParameter(DistTube1Soft + later));
        stage.wantedBias = 2.0f * getParameter(DistTube1Bias + later) - 1.0f;
        const float release = 1.0f - getParameter(DistTube1VolComp + later);
        stage.compensation = release * release * release * 100.0f + 1.0f;
        stage.volume = square(DistTube1OutVol + later);
        stage.threshold = decibelsToGain(plain(DistTube1VolCompThresh + later));
        const bool hasLowPass = getParameter(DistTube1OutLPFreq + later) < 1.0f;
        stage.setLowPass(plain(DistTube1OutLPFreq + later), lowPassQ, sampleRate, hasLowPass, reset);
    }
    DistortionTubeStage& last = stages[2];
    last.mode =
        DistortionTubeStage::Mode(parameters[DistTube3Mode].type->toStep(getParameter(DistTube3Mode)));
    last.isRightDriven = getParameter(DistTube3SineStereo) > 0.5f;
    last.leak = 1.0f - onePoleCoefficient(plain(DistIntegratorLeak) / sampleRate);
    last.dcCoefficient = onePoleCoefficient(plain(DistTube3DiffHPFreq) / sampleRate);
    isOversampled = getParameter(DistOversample) > 0.5f && last.mode != DistortionTubeStage::Sine &&
                    last.mode != DistortionTubeStage::Vinyl && last.mode != DistortionTubeStage::Integrate;

    for (int i = 0; i < 2; ++i) {  // the right side follows a little faster
        const float softness = getParameter(DistTube3Soft) - 0.1f * float(i);
        diodes[i].envelopeCoefficient = envelopeSpeed(12.0f - 12.0f * softness, sampleRate);
    }
    diodeLowCoefficient = onePoleCoefficient(plain(DistTube3PostLoShelfFreq) / sampleRate);
    dcCoefficient = onePoleCoefficient(plain(DistDCFreq) / sampleRate);
    outputGain = 2.0f * square(DistOutGain);
    copyCoefficient = onePoleCoefficient(plain(DistAddLPFreq) / sampleRate);
    copyGain = 2.0f * square(DistAddLPGain);
    updateHighShelves(reset);
    updateLowShelves(reset);
    updateStageGains();
}

void ProfiledDistortion::updateHighShelves(bool reset) {
    const auto design = [&](Biquad& shelf, int32_t first) {  // frequency, gain and Q
        shelf.setHighShelf(plain(first), decibelsToGain(plain(first + 1)), std::max(plain(first + 2), 0.01f),
                           1.0f, sampleRate, reset);
    };
    design(preHighShelf, DistTube3PreHiShelfFreq);
    design(postHighShelf, DistTube3PostHiShelfFreq);
}

// At small depths they flatten out.
void ProfiledDistortion::updateLowShelves(bool reset) {
    const float link = getParameter(DistLowShelfMasterLink);
    const float amount = depth < link ? depth / link : 1.0f;
    const auto design = [&](Biquad& shelf, int32_t first) {
        shelf.setLowShelf(plain(first), decibelsToGain(amount * plain(first + 1)),
                          std::max(plain(first + 2), 0.01f), 1.0f, sampleRate, reset);
    };
    design(preLowShelf, DistTube3PreLoShelfFreq);
    design(postLowShelf, DistTube3PostLoShelfFreq);
    if (reset || stages[2].mode == DistortionTubeStage::Diodes)
        diodeHighPass.setHighpass(plain(DistTube3PreLoShelfFreq),
                                  std::max(plain(DistTube3PreLoShelfQ), 0.01f), 1.0f, sampleRate, reset);
}

// With several stages each one gets a larger share of the depth.
void ProfiledDistortion::updateStageGains() {
    int count = 0;
    for (const DistortionTubeStage& stage : stages) count += stage.isOn;
    const float share = std::pow(depth, 1.0f / float(std::max(count, 1)));
    for (DistortionTubeStage& stage : stages) stage.updateStageGains(share);
    const float square = depth * depth;
    diodeOutputCoefficient = onePoleCoefficient((square * square * 11500.0f + 500.0f) / sampleRate);
}

void ProfiledDistortion::updateControls() {
    if (depth == variedDepth) return;
    depth += (variedDepth - depth) * controlSmoothing;
    if (std::fabs(variedDepth - depth) < 1e-4f) depth = variedDepth;
    updateLowShelves(false);
    updateStageGains();
}

void ProfiledDistortion::varyDepth() {
    if (--varyCountdown <= 0) {
        varyFactor = 1.0f - whiteNoiseUnipolar() * 0.6f * getParameter(DistVary);
        varyCountdown = int32_t((0.8f * whiteNoiseUnipolar() + 0.4f) * sampleRate);
    }
    variedDepth = varyFactor * blend.getTarget();
}

void ProfiledDistortion::advanceFade() {
    fade += fadeStep;
    if (fade <= 0.0f) {
        fade = 0.0f;
        fadeStep = -fadeStep;
        applyModel(false);
    } else if (fade >= 1.0f) {
        fade = 1.0f;
        fadeStep = 0.0f;
    }
}

// While nothing of the effect is heard, changes apply at once.
void ProfiledDistortion::settle() {
    snapSmoothers(mix, highPassBlend, smoothing, blend);
    fade = 1.0f;
    fadeStep = 0.0f;
    highPass.settle();
    lowPass.settle();
    if (depth == blend.get() && model == wantedModel) return;
    depth = blend.get();
    if (model == wantedModel) {
        updateSettings(true);
    } else {
        applyModel(true);
    }
    for (DistortionTubeStage& stage : stages) stage.snapGains();
}

// The part of the input that is distorted.
void ProfiledDistortion::splitBand(const float* const* input, float (&band)[2][longestRun], int32_t frames) {
    SweptFilter high = highPass, low = lowPass;  // copies stay in registers
    for (int32_t i = 0; i < frames; ++i) {
        const float left = input[0][i], right = input[1][i], amount = highPassBlend.next();
        float l = left, r = right;
        high.process(l, r);
        l = left + amount * (l - left);
        r = right + amount * (r - right);
        low.process(l, r);
        band[0][i] = l;
        band[1][i] = r;
    }
    highPass = high;
    lowPass = low;
}

inline void ProfiledDistortion::playTube(DistortionTubeStage& stage, Samples& x) {
    stage.shape(x, blend.get(), false);
    stage.removeDc(x, dcCoefficient);
    stage.filter(x);
}

void ProfiledDistortion::playLastStage(Samples& x) {
    DistortionTubeStage& stage = stages[2];
    if (stage.mode == DistortionTubeStage::Diodes) {
        playDiodes(x);
        return;
    }
    preLowShelf.processStereo(x[0], x[1], x[0], x[1]);
    preHighShelf.processStereo(x[0], x[1], x[0], x[1]);
    const Samples clean = {x[0], x[1]};
    if (stage.mode == DistortionTubeStage::Vinyl) {
        playVinyl(x);
    } else {
        stage.shape(x, blend.get(), isOversampled);
    }
    stage.removeDc(x, dcCoefficient);
    postHighShelf.processStereo(x[0], x[1], x[0], x[1]);
    postLowShelf.processStereo(x[0], x[1], x[0], x[1]);
    stage.filter(x);
    if (stage.mode == DistortionTubeStage::Differentiate) {
        const float amount = std::min(2.0f * depth, 1.0f);
        for (int i = 0; i < 2; ++i) x[i] = clean[i] + amount * (x[i] - clean[i]);
    }
}

// A needle moves sideways for the mid signal and up and down for the side signal, and each direction distorts
// the other.
void ProfiledDistortion::playVinyl(Samples& x) {
    DistortionTubeStage& stage = stages[2];
    const float middle = 0.5f * (x[0] + x[1]);
    const float crosstalk = 2.0f * stage.getBias() * stage.drive * blend.get();
    Samples ways = {middle, 0.5f * (x[0] - x[1]) + std::fabs(middle) * middle * crosstalk};
    stage.shape(ways, blend.get(), isOversampled);
    x[0] = ways[0] + ways[1];
    x[1] = ways[0] - ways[1];
}

// Adds a square wave that is as loud as the sound and changes sign with its lowest tones.
void ProfiledDistortion::playDiodes(Samples& x) {
    DistortionTubeStage& stage = stages[2];
    const Samples clean = {x[0], x[1]};
    diodeHighPass.processStereo(x[0], x[1], x[0], x[1]);
    for (int i = 0; i < 2; ++i) {
        stage.levels[i] += (std::fabs(x[i]) + 1e-8f - stage.levels[i]) * diodes[i].envelopeCoefficient;
        x[i] = diodes[i].slow += (x[i] - diodes[i].slow) * 100.0f * inverseSampleRate;
    }
    stage.shape(x, blend.get(), isOversampled);
    const float gain = 6.0f * stage.volume * stage.drive * std::min(5.0f * depth, 1.0f);
    for (int i = 0; i < 2; ++i) {
        DiodeSide& side = diodes[i];
        side.low += (x[i] - side.low) * diodeLowCoefficient;
        side.output += (x[i] - side.low - side.output) * diodeOutputCoefficient;
        x[i] = clean[i] + gain * side.output;
    }
}

void ProfiledDistortion::rest(int32_t) {
    if (tick.next())  // the biases move in silence only, and slowly
        for (DistortionTubeStage& stage : stages) stage.moveBias(controlSmoothing);
    settle();
    for (DistortionTubeStage& stage : stages) stage.settleDc(blend.get());
}

void ProfiledDistortion::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (blend.get() == 0.0f && blend.getTarget() == 0.0f) {  // at depth 0 there is nothing to hear
        settle();
        for (int channel = 0; channel < 2; ++channel)
            if (in[channel] != out[channel]) std::copy_n(in[channel] + offset, frames, out[channel] + offset);
        return;
    }
    if (hasNewSettings) updateSettings(false);
    if (fadeStep == 0.0f && model != wantedModel) fadeStep = -1.0f / (fadeSeconds * sampleRate);
    beginSmoothers(smoothingCoefficient, mix, highPassBlend, smoothing);
    blend.begin(1.0f, 4.0f * inverseSampleRate);

    for (int32_t done = 0; done < frames; done += longestRun) {
        const int32_t start = offset + done;
        const float* const inputs[] = {in[0] + start, in[1] + start};
        float* const outputs[] = {out[0] + start, out[1] + start};
        renderRun(inputs, outputs, std::min(frames - done, longestRun));
    }
}

void ProfiledDistortion::renderRun(const float* const* in, float* const* out, int32_t frames) {
    float bands[2][longestRun];
    splitBand(in, bands, frames);
    for (int32_t i = 0; i < frames; ++i) {
        if (fadeStep != 0.0f) advanceFade();
        if (tick.next()) updateControls();
        varyDepth();
        const Samples input = {in[0][i], in[1][i]}, band = {bands[0][i], bands[1][i]};
        const float blendNow = blend.next(), smoothingNow = smoothing.next();
        const float amount = mix.next() * fade * std::min(10.0f * blendNow, 1.0f);

        Samples wet = {band[0], band[1]};
        for (DistortionTubeStage& stage : stages)
            if (stage.isOn) stage.moveGains(gainSmoothing);
        if (stages[0].isOn) playTube(stages[0], wet);
        if (stages[1].isOn) playTube(stages[1], wet);
        if (stages[2].isOn) playLastStage(wet);
        for (int channel = 0; channel < 2; ++channel) {
            copies[channel] += (input[channel] - copies[channel]) * copyCoefficient;
            smoothed[channel] += (wet[channel] - smoothed[channel]) * smoothingNow;
            const float distorted = outputGain * smoothed[channel] + copyGain * copies[channel];
            out[channel][i] = input[channel] + amount * (distorted - band[channel]);
        }
    }
}

}  // namespace Zel::H3M
