#include "engine/effects/rhythm/Pumper.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float lowestShape = 0.01f;
constexpr int32_t shapeInterval = 20;  // samples between two points of the release curve
constexpr double longAgo = 1e6;        // samples

const kxParameterTypeBiSquared shiftType{-100.0f, 100.0f, "%.1f", "ms"};
}  // namespace

const kxParameterInfo Pumper::parameters[] = {
    {Depth, "Depth", 0, 0.8f, "Depth", &SharedTypes::percent},
    {AttackTime, "AttackTime", 0, 0.05f, "Attack Time", &SharedTypes::percent},
    {HoldTime, "HoldTime", 0, 0.1f, "Hold Time", &SharedTypes::percent},
    {ReleaseTime, "ReleaseTime", 0, 0.6f, "Release Time", &SharedTypes::percent},
    {ReleaseShape, "ReleaseShape", 0, 0.1f, "Release Shape", &SharedTypes::percent},
    {Shift, "Shift", 0, 0.5f, "Trigger Offset", &shiftType},
    {Speed, "Speed", 0, 0.3f, "Speed", &pulseDivisions.type, nullptr, ParameterFlags::character},
};

Pumper::Pumper(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const void* Pumper::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case 8:
            return changes.read(size);
        case 9:
        case code("cPos"):
            return position.read(size);
        default:
            return H3Effect::getProperty(property, size);
    }
}

bool Pumper::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    untilTrigger = 22050.0;  // unless the song starts before
    sinceTrigger = longAgo;
    floor = wantedFloor;
    gain = shape = 1.0f;
    enter(Rest);
    position.set(0.0f);
    return true;
}

void Pumper::notify(uint32_t flags, double jump) {
    const bool hasMoved = flags & (Transport::stopped | Transport::started) || std::fabs(jump) > 0.01;
    if (!hasMoved && !(flags & Transport::tempoChanged)) return;
    // Where the song goes on just before a beat whose early trigger has passed, the trigger comes at once.
    const double early = hasMoved ? std::min(shift, 0.0) : 0.0;
    untilTrigger = std::max(samplesToBeat(early - shift - 0.5) + early - 0.5, 0.0);
    if (hasMoved) sinceTrigger = longAgo;
}

void Pumper::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const auto setSeconds = [&](Stage which, float seconds) { rates[which] = 1.0f / (seconds * sampleRate); };
    switch (index) {
        case Depth:
            wantedFloor = (1.0f - value) * (1.0f - value);
            break;
        case AttackTime:
            setSeconds(Duck, (value + 0.01f) * 0.1f);
            break;
        case HoldTime:
            setSeconds(Hold, (value * value + 0.001f) * 0.5f);
            break;
        case ReleaseTime:
            setSeconds(Release, value * value + 0.01f);
            break;
        case ReleaseShape:
            releaseExponent = std::pow(100.0f, value);
            break;
        case Shift:
            shift = double(shiftType.toPlain(value)) * 0.001 * double(sampleRate);
            return;
        case Speed:
            cyclesPerBeat = pulseDivisions.at(value);
            return;
        default:
            return;
    }
    changes.add(1);
}

// From a moment of the song to the next beat of the pump, more than 0.
double Pumper::samplesToBeat(double samplesFromBlockStart) const {
    double beats = songPosition(*context) + samplesFromBlockStart * context->beatsPerSample;
    if (beats < 0.0) beats = wrap(beats, barLength(*context));  // a pre-roll counts in whole bars
    const double period = 1.0 / double(cyclesPerBeat);
    return (period - wrap(beats, period)) * context->samplesPerBeat;
}

void Pumper::trigger() {
    floor = wantedFloor;
    range = gain - floor;  // the fall starts where the last rise was
    shape = 1.0f;
    stage = Duck;
    progress = 0.0f;
    sinceTrigger = 0.0;
    position.set(0.0f);
}

void Pumper::enter(Stage next) {
    stage = next;
    progress = 0.0f;
    range = 1.0f - (next == Hold ? gain : floor);
    untilShapeStep = 0;
}

float Pumper::nextGain() {
    switch (stage) {
        case Duck:
            shape = std::pow(lowestShape, progress);
            break;
        case Hold:
            shape = lowestShape;
            break;
        case Release:
            if (--untilShapeStep < 0) {
                untilShapeStep = shapeInterval - 1;
                const float left = std::max(1.0f - progress - rates[Release] * shapeInterval, 0.0f);
                shapeStep = (std::pow(lowestShape, std::pow(left, releaseExponent)) - shape) / shapeInterval;
            }
            shape += shapeStep;
            break;
        case Rest:  // the end of a quick release may still be a step away
            shape = std::min(shape + 0.01f, 1.0f);
            return gain = floor + shape * range;
    }
    gain = floor + shape * range;
    progress += rates[stage];
    if (progress >= 1.0f) enter(Stage(stage + 1));
    return gain;
}

void Pumper::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (!(*flags & ProcessFlag::inputSilent)) *flags &= ~ProcessFlag::outputSilent;
    const double shortest = 0.1 / double(cyclesPerBeat);  // beats from one trigger to another
    for (int32_t i = 0; i < frames; ++i) {
        if (untilTrigger < 0.5) {
            if (sinceTrigger * context->beatsPerSample > shortest) trigger();
            untilTrigger = samplesToBeat(i - shift + 0.5) + 0.5;
        }
        const float level = nextGain();
        out[0][offset + i] = in[0][offset + i] * level;
        out[1][offset + i] = in[1][offset + i] * level;
        untilTrigger -= 1.0;
        sinceTrigger += 1.0;
    }
    position.add(float(frames) * inverseSampleRate);
}

}  // namespace Zel::H3M
