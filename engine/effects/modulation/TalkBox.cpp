#include "engine/effects/modulation/TalkBox.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/effects/common/MixLaw.h"
#include "engine/effects/modulation/TalkBoxVowels.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr const char* vowelNames[] = {"OO", "OU", "AU", "AH", "AA", "AE", "EA",
                                      "EE", "EH", "ER", "UH", "OH", "OO"};
constexpr float vowelCount = 12.9f;
constexpr int32_t longestPiece = 64;  // frames that are rendered in one go

const TalkBox::kxParameterTypeVowel vowelType;
const kxParameterTypeFloat formantType{-12, 12};
const kxParameterTypeString waveType{"Sine|Tri|Saw|Square|S&H|Random"};
const kxParameterTypeExp timeType{0.1f, 10, "s", "%.1f"};
}  // namespace

const kxParameterInfo TalkBox::parameters[] = {
    {Vowel, "Vowel", 0, 0.3f, "Vowel", &vowelType},
    {Formant, "Formant", 0, 0.5f, "Formant Shift", &formantType},
    {LfoSync, "LfoSync", 0, 0.0f, "LFO Sync", &SharedTypes::onOff},
    {LfoRate, "LfoRate", 0, 0.5f, "LFO Rate", &SharedTypes::lfoRate},
    {LfoWave, "LfoWave", 0, 0.0f, "LFO Wave", &waveType},
    {LfoDepth, "LfoDepth", 0, 0.5f, "LFO Depth", &SharedTypes::biPercent},
    {EnvThresh, "EnvThresh", 0, 0.5f, "Env Thresh", &SharedTypes::deepThreshold},
    {EnvAttack, "EnvAttack", 0, 0.33f, "Env Attack", &timeType},
    {EnvRelease, "EnvRelease", 0, 0.33f, "Env Release", &timeType},
    {EnvDepth, "EnvDepth", 0, 0.5f, "Env Depth", &SharedTypes::biPercent},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
};
const kxParameterInfo TalkBox::syncedRate = variant(parameters[LfoRate], &lfoDivisions.type);

ShortText TalkBox::kxParameterTypeVowel::formatValue(float x) const {
    return vowelNames[int32_t(std::clamp(x, 0.0f, 1.0f) * vowelCount)];
}

float TalkBox::kxParameterTypeVowel::parseText(std::string_view text, float current) const {
    for (int i = 0; i < 12; ++i)
        if (text.starts_with(vowelNames[i])) return (float(i) + 0.5f) / vowelCount;
    return kxParameterTypeFloat::parseText(text, current);
}

TalkBox::TalkBox(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const kxParameterInfo* TalkBox::getParameterInfo(int32_t index) const {
    return index == LfoRate && isSynced() ? &syncedRate : H3Effect::getParameterInfo(index);
}

const void* TalkBox::getProperty(uint32_t property, int32_t* size) {
    return property == 12 ? position.read(size) : H3Effect::getProperty(property, size);
}

bool TalkBox::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tick.prepare(sampleRate);
    reapplyParameters();
    rounding.setState(9999);
    lfo.reset();
    const LatticeShape& shape = mouthShapes[int32_t(vowel * mouthShapeCount) % mouthShapeCount];
    gain = shape.gain;
    std::copy(std::begin(shape.reflections), std::end(shape.reflections), reflections.begin());
    for (LatticeFilter& mouth : mouths) {
        mouth.setup(reflections.data(), int32_t(reflections.size()), &gain,
                    LatticeSpacing(sampleRate).samples);
        mouth.clear();
    }
    rest(0);
    return true;
}

void TalkBox::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const float bipolar = value - 0.5f;
    const auto slowness = [&] { return 1.0f - std::exp(-std::exp(10.0f - 9.0f * value) / sampleRate); };
    switch (index) {
        case Vowel:
            vowel = value;
            position.set(value);
            return;
        case Formant:
            formantShift =
                (0.66f * value + 0.67f) * (LatticeSpacing(sampleRate).isFor48kHz ? 0.91875f : 1.0f);
            return;
        case LfoSync:
            notifyObserver(ObserverCode::infoChanged, LfoRate);
            return;
        case LfoDepth:
            lfoDepth = 4.0f * bipolar * std::fabs(bipolar);
            return;
        case EnvThresh:
            threshold = std::exp((value - 1.0f) * 6.9f);
            return;
        case EnvAttack:
            attack = slowness();
            return;
        case EnvRelease:
            release = slowness();
            return;
        case EnvDepth:
            envelopeDepth = std::fabs(bipolar) < 1e-8f ? 1e-8f : bipolar;
            return;
        case Mix:
            mix.set(wetGain(value));
            return;
        default:
            return;
    }
}

// Its list of waves has no Morse.
void TalkBox::beginLfo() {
    const int32_t step = waveType.toStep(getParameter(LfoWave));
    lfo.begin(*context, SongLfo::Wave(step < SongLfo::Morse ? step : step + 1), getParameter(LfoRate),
              isSynced());
}

// While the sound is loud, the envelope keeps away from the vowel.
void TalkBox::moveEnvelope() {
    if (peak > threshold)
        envelope += std::min(attack, 4.0f * peak * attack) * (1e-8f - envelope);
    else
        envelope += (envelopeDepth - envelope) * release;
    peak *= 0.9f;
}

void TalkBox::moveMouth() {
    moveEnvelope();
    const float wanted = lfo.next(tick.getPeriod()) * lfoDepth + vowel + envelope + 8.0f;
    const float at = wanted - std::floor(wanted);
    position.set(at);

    auto row = int32_t(at * mouthShapeCount);  // rounded randomly, so that the vowels blend
    if (at * mouthShapeCount - float(row) > rounding.nextUnipolar()) ++row;
    const LatticeShape& shape = mouthShapes[row % mouthShapeCount];
    const float speed = 1000.0f / sampleRate;
    gain += (shape.gain - gain) * speed;
    for (size_t n = 0; n < reflections.size(); ++n) {
        const float shifted = float(n) * formantShift;
        const auto i = size_t(shifted);
        const float* k = shape.reflections;
        const float target = i <= 18 ? k[i] + (k[i + 1] - k[i]) * (shifted - float(i)) : k[19];
        reflections[n] += (target - reflections[n]) * speed;
    }
}

void TalkBox::rest(int32_t frames) {
    beginLfo();
    lfo.skip(frames);
    peak = envelope = 0.0f;
    mix.snap();
}

void TalkBox::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginLfo();
    mix.begin(smoothingCoefficient);

    const int32_t end = offset + frames;
    for (int32_t i = offset; i < end;) {
        if (tick.next()) moveMouth();
        const int32_t count = 1 + tick.skip(std::min(end - i, longestPiece) - 1);
        speak(in, out, i, count);
        i += count;
    }
}

void TalkBox::speak(float** in, float** out, int32_t offset, int32_t frames) {
    const float *left = in[0] + offset, *right = in[1] + offset;
    float wet[2][longestPiece];
    for (int32_t i = 0; i < frames; ++i) {
        wet[0][i] = left[i] + 1e-8f;
        wet[1][i] = right[i] + 1e-8f;
        peak = std::max(peak, std::fabs(wet[0][i] + wet[1][i]));
    }
    for (int channel = 0; channel < 2; ++channel) mouths[channel].process(wet[channel], frames, 1);
    for (int32_t i = 0; i < frames; ++i) {
        const float mixNow = mix.next(), dryLeft = left[i], dryRight = right[i];
        out[0][offset + i] = dryLeft + (wet[0][i] - dryLeft) * mixNow;
        out[1][offset + i] = dryRight + (wet[1][i] - dryRight) * mixNow;
    }
}

}  // namespace Zel::H3M
