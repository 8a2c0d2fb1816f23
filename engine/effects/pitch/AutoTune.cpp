#include "engine/effects/pitch/AutoTune.h"

#include <cmath>
#include <cstring>

namespace Zel::H3M {

namespace {
const kxParameterTypeExp timeType{1, 1000, "ms", "%.0f"};
const kxParameterTypeString detectionType{"Unworried|Default|Selective|Picky|Blind"};

constexpr const char* noteNames[] = {"A", "A#", "B", "C", "C#", "D", "D#", "E", "F", "F#", "G", "G#"};
}  // namespace

const kxParameterInfo AutoTune::parameters[] = {
    {RetuneTime, "RetuneTime", 0, 0.5f, "Retune Time", &timeType},
    {Detection, "Detection", 0, 0.33f, "Detection", &detectionType},
    {Range, "Range", 0, 0.5f, "Voice Range", &vocalRangeType},
    {Key, "Key", 0, 0.0f, "Key", &vocalKeyType},
    {Scale, "Scale", 0, 0.08f, "Scale", &vocalScaleType},
    {Reference, "Reference", 0, 0.5f, "Reference", &vocalReferenceType},
};

AutoTune::AutoTune(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const void* AutoTune::getProperty(uint32_t property, int32_t* size) {
    if (property == code("tune")) return shownShift.read(size);
    if (property != code("note")) return H3Effect::getProperty(property, size);
    const int32_t shown = note.load(std::memory_order_relaxed);
    const char* name = shown < 0 ? "-" : noteNames[shown];
    *size = int32_t(std::strlen(name));
    return name;
}

bool AutoTune::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    constexpr float seconds = 0.1f;
    tailLength = int32_t(seconds * sampleRate);
    input.prepare(sampleRate, seconds);
    voice.setup(sampleRate);
    voice.setSources(this, 0, &input);
    reapplyParameters();
    presence.setHighShelf(8000.0f, 1.224f, 0.7f, 1.0f, sampleRate, true);
    slide = {};
    lastCorrection = 0.0f;
    note = -1;
    shownShift.set(0.0f);
    return true;
}

void AutoTune::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case RetuneTime:
            slideTime.set(timeType.toPlain(value));
            break;
        case Detection:
            voice.setDetection(detectionType.toStep(value));
            break;
        case Range: {
            const VocalRange& range = vocalRanges[vocalRangeType.toStep(value)];
            voice.setRange(range.lowestHz, range.highestHz);
            break;
        }
        case Key:
            key = vocalKeyType.toStep(value);
            break;
        case Scale:
            scale = vocalScaleType.toStep(value);
            break;
        case Reference:
            reference = vocalReferenceType.toPlain(value);
            break;
        default:
            break;
    }
}

void AutoTune::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    for (int32_t i = offset; i < offset + frames; ++i) {
        input.push(0.5f * (in[0][i] + in[1][i]));
        out[0][i] = out[1][i] = presence.process(voice.tick());
    }
}

float AutoTune::correctPitch(int32_t, bool isVoiced, float hz, float milliseconds) {
    if (!isVoiced) {
        slide = {0.5f * slide.shift};
        lastCorrection = 0.0f;
        note.store(-1, std::memory_order_relaxed);
        shownShift.set(0.0f);
        return hz;
    }
    const float pitch = 12.0f * std::log2(hz / reference);  // semitones
    lastCorrection = chooseCorrection(pitch);
    slide.approach(lastCorrection, milliseconds, slideTime);
    const auto target = int32_t(std::lround(pitch + lastCorrection));
    note.store((target % 12 + 12) % 12, std::memory_order_relaxed);
    shownShift.set(std::clamp(slide.shift, -1.0f, 1.0f));
    return hz * std::exp2(slide.shift / 12.0f);
}

// Semitones to the nearest note of the scale. Halfway between two, the voice stays with
// the one that it has been pulled to.
float AutoTune::chooseCorrection(float pitch) const {
    const auto nearest = int32_t(std::lround(pitch));
    const float lean = pitch - float(nearest);
    const int32_t neighbour = lean < 0.0f ? -1 : 1;
    const float first = float(correctionInScale(scale, nearest - key)) - lean;
    const float second = float(neighbour + correctionInScale(scale, nearest + neighbour - key)) - lean;
    const auto distance = [&](float correction) {
        const bool keepsDirection = correction * lastCorrection > 0.0f;
        return std::max(std::fabs(correction) - (keepsDirection ? 0.2f : 0.0f), 0.0f);
    };
    return distance(second) < distance(first) ? second : first;
}

}  // namespace Zel::H3M
