#include "engine/effects/distortion/Decimator.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/blocks/smoothing/EnvelopeSpeed.h"
#include "engine/core/Noise.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeSquared bitType{1, 16, "%.1f", "bit"};
const kxParameterTypeFloat clipType{0, 40, "%.1f", "dB"};
const kxParameterTypeExp rateType{500, 50000, "Hz"};
const kxParameterTypeExp filterType{0.125f, 2, "Fs", "%.3f"};
const kxParameterTypeString waveType{"Sine|Tri|Saw|Square|Morse|S&H|Random"};
const kxParameterTypeExp timeType{0.1f, 10, "s", "%.1f"};
const kxParameterTypeSquared biasType{0.001f, 0.5f, "%.2f", "lsb"};
}  // namespace

const kxParameterInfo Decimator::parameters[] = {
    {BitDepth, "BitDepth", 0, 1.0f, "Bit Depth", &bitType},
    {Clip, "Clip", 0, 0.0f, "Clip", &clipType},
    {Rectify, "Rectify", 0, 0.0f, "Rectify", &SharedTypes::percent},
    {Noise, "Noise", 0, 0.0f, "Noise Mod", &SharedTypes::percent},
    {SampleRate, "SampleRate", 0, 1.0f, "Sample Rate", &rateType},
    {AntiAlias, "AntiAlias", 0, 0.0f, "Anti-Alias", &SharedTypes::onOff},
    {PreFilter, "PreFilter", 0, 0.5f, "Pre", &filterType},
    {PostFilter, "PostFilter", 0, 0.75f, "Post", &filterType},
    {LfoSync, "LfoSync", 0, 0.0f, "LFO Sync", &SharedTypes::onOff},
    {LfoRate, "LfoRate", 0, 0.5f, "LFO Rate", &SharedTypes::lfoRate},
    {LfoWave, "LfoWave", 0, 0.0f, "LFO Wave", &waveType, nullptr, ParameterFlags::character},
    {LfoDepth, "LfoDepth", 0, 0.5f, "LFO Depth", &SharedTypes::biPercent},
    {EnvAttack, "EnvAttack", 0, 0.33f, "Env Attack", &timeType},
    {EnvRelease, "EnvRelease", 0, 0.33f, "Env Release", &timeType},
    {EnvDepth, "EnvDepth", 0, 0.5f, "Env Depth", &SharedTypes::biPercent},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
    {DcBias, "DcBias", 0, 0.5f, "DC Bias", &biasType},
};
const kxParameterInfo Decimator::syncedRate = variant(parameters[LfoRate], &lfoDivisions.type);

Decimator::Decimator(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

const kxParameterInfo* Decimator::getParameterInfo(int32_t index) const {
    return index == LfoRate && isSynced() ? &syncedRate : H3Effect::getParameterInfo(index);
}

bool Decimator::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    slowestFactor = sampleRate / 440.0f;
    dcCoefficient = 100.0f / sampleRate;
    tick.prepare(sampleRate);
    lfo.reset();
    untilNext = 0.5f;
    reapplyParameters();
    sides[0] = sides[1] = {};
    rest(0);
    seam.prepare(sampleRate);
    return true;
}

void Decimator::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case BitDepth:
            levels.set(std::exp(15.942f * value * value));
            return;
        case Clip:
            clipGain.set(std::exp(4.605f * value));
            return;
        case Rectify:
            rectify.set((value * value - value) * 0.66667f + value);
            return;
        case AntiAlias: {
            const bool wasSmooth = isSmooth;
            seam.change(isSmooth, SharedTypes::onOff.toStep(value) != 0);
            if (isSmooth && !wasSmooth) startSmoothing();
            return;
        }
        case LfoSync:
            notifyObserver(ObserverCode::infoChanged, LfoRate);
            return;
        case EnvAttack:
            attack = envelopeSpeed(10.0f - 9.0f * value, sampleRate);
            return;
        case EnvRelease:
            release = envelopeSpeed(10.0f - 9.0f * value, sampleRate);
            return;
        case Mix:
            mix.set(value);
            return;
        case DcBias:
            rounding = biasType.toPlain(value) + 100.0f;
            return;
        default:
            return;
    }
}

// The filters start at the level that is held, so that switching doesn't thump.
void Decimator::startSmoothing() {
    for (Side& side : sides) {
        side.pre.settle(side.held);
        side.post.settle(0.5f * side.held);
        side.steps.clear();
        side.lastFiltered = 2.0f * side.held;
        side.lastLevel = side.held;
    }
}

void Decimator::updateFactor() {
    loudness += (peak - loudness) * (peak > loudness ? attack : release);
    peak = 0.9f * peak + 1e-8f;

    const float lfoDepth = 2.0f * getParameter(LfoDepth) - 1.0f;
    const float loudnessDepth = getParameter(EnvDepth) - 0.5f;
    const float movement = lfo.next(tick.getPeriod()) * 4.60517f * lfoDepth * lfoDepth * lfoDepth +
                           loudness * 36.84136f * std::fabs(loudnessDepth) * loudnessDepth;
    factor = std::clamp(sampleRate / rateType.toPlain(getParameter(SampleRate)) * std::exp(-movement), 1.0f,
                        slowestFactor);

    const auto tune = [&](float setting) {
        return std::min(1.0f, std::exp((setting - 0.5f) * 2.7726f) * 3.2f / factor);
    };
    preCoefficient = tune(getParameter(PreFilter));
    postCoefficient = tune(getParameter(PostFilter));
}

void Decimator::beginLfo() {
    lfo.begin(*context, SongLfo::Wave(waveType.toStep(getParameter(LfoWave))), getParameter(LfoRate),
              isSynced());
}

void Decimator::beginBlock() {
    beginLfo();
    const bool gainMoves = clipGain.beginChange(smoothingCoefficient);
    beginSmoothers(smoothingCoefficient, mix, rectify, levels);
    isClipping = gainMoves || clipGain.getTarget() > 1.01f || getParameter(Noise) > 0.1f;
}

// The sides get opposite noise.
inline void Decimator::drawNoise(float gains[2]) const {
    const float noise = getParameter(Noise), depth = noise * noise;
    const float left = whiteNoiseUnipolar();
    const float right = left > 0.5f ? left - 0.5f : left + 0.5f;
    gains[0] = (1.0f + (left - 1.0f) * depth) * clipGain.get();
    gains[1] = (1.0f + (right - 1.0f) * depth) * clipGain.get();
}

inline float Decimator::makeLevel(float x, float gain, float scale) const {
    if (isClipping) {
        x *= gain;
        x = (std::fabs(x + 1.0f) - std::fabs(x - 1.0f)) * std::max(0.5f / clipGain.get(), 0.125f);
    }
    const float step = levels.get() < 4.0f ? 0.25f : 1.0f / levels.get();
    const float level = (std::trunc(scale * levels.get() * x + rounding) - rounding) * step;
    return level + (2.0f * std::fabs(level) - level) * rectify.get();
}

inline void Decimator::holdPlain(const float* input, float* wet) {
    peak = std::max(peak, std::fabs(input[0] + input[1]));
    if (tick.next()) updateFactor();
    const bool isDue = --untilNext < 0.0f;
    if (isDue) {
        untilNext += factor;
        float gains[2] = {};
        if (isClipping) drawNoise(gains);
        for (int i = 0; i < 2; ++i) sides[i].held = makeLevel(input[i], gains[i], 1.0f);
    }
    for (int i = 0; i < 2; ++i) wet[i] = sides[i].held;
}

void Decimator::SteepLowPass::settle(float x) {
    first = {x};
    second = {2.0f * x};
    previous = x;
}

inline float Decimator::SteepLowPass::process(float x, float coefficient) {
    first.process(x, coefficient, 1.0f);
    second.process(first.low + previous, 1.7f * coefficient, 0.32f);
    previous = first.low;
    return second.low;
}

inline void Decimator::holdSmoothly(const float* input, float* wet) {
    float filtered[2];
    for (int i = 0; i < 2; ++i) filtered[i] = sides[i].pre.process(input[i] + 1e-8f, preCoefficient);
    peak = std::max(peak, std::fabs(filtered[0] + filtered[1]));
    if (tick.next()) updateFactor();

    const bool isDue = --untilNext < 0.0f;
    float gains[2] = {};
    if (isDue && isClipping) drawNoise(gains);
    for (int i = 0; i < 2; ++i) {
        Side& side = sides[i];
        if (isDue) {  // interpolated between the last two samples
            const float x = filtered[i] + (filtered[i] - side.lastFiltered) * untilNext;
            const float level = makeLevel(x, gains[i], 0.5f);
            side.steps.addStep(-untilNext, level - side.lastLevel);
            side.lastLevel = level;
        }
        side.lastFiltered = filtered[i];
        side.held += side.steps.read() - side.held * dcCoefficient;
        wet[i] = side.post.process(0.5f * side.held, postCoefficient);
    }
    if (isDue) untilNext += factor;
}

void Decimator::rest(int32_t frames) {
    beginLfo();
    lfo.skip(frames);
    peak = loudness = 0.0f;
    snapSmoothers(mix, rectify, clipGain, levels);
}

void Decimator::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginBlock();

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float input[2] = {in[0][i], in[1][i]};
        for (BlockSmoother* smoother : {&clipGain, &rectify, &levels}) smoother->next();
        const float amount = mix.next();
        float wet[2];
        if (isSmooth) {
            holdSmoothly(input, wet);
        } else {
            holdPlain(input, wet);
        }
        seam.apply(wet[0], wet[1]);
        for (int channel = 0; channel < 2; ++channel) {
            sides[channel].dc += dcCoefficient * (wet[channel] - sides[channel].dc);
            out[channel][i] = input[channel] + (wet[channel] - sides[channel].dc - input[channel]) * amount;
        }
    }
}

}  // namespace Zel::H3M
