#include "engine/effects/rhythm/Stutter.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/modulators/SongTime.h"
#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/NoteValues.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr std::string_view notes = "1/64|1/32T|1/64D|1/32|1/16T|1/32D|1/16|1/8T|1/16D|1/8|1/4T|1/8D|1/4";
const kxParameterTypeString noteType{notes};
constexpr auto noteBeats = beatsOfNotes<countOfNotes(notes)>(notes);
const kxParameterTypeString stepsType{"2|3|4|5|6|7|8|10|12|14|16|20|24|28|32|40|48|56|64"};
constexpr int32_t stepCounts[] = {2, 3, 4, 5, 6, 7, 8, 10, 12, 14, 16, 20, 24, 28, 32, 40, 48, 56, 64};

const kxParameterTypeSquared timeType{10.0f, 1000.0f, "%.0f", "ms"};
const kxParameterTypeExp decayType{0.05f, 100.0f, "s"};
const kxParameterTypeFloat volumeType{-12.0f, 6.0f, "%.1f", "dB"};
}  // namespace

const kxParameterInfo Stutter::parameters[] = {
    {IntervalLength, "IntervalLength", 0, 0.5f, "Interval", &timeType},
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {NumSteps, "NumSteps", 0, 0.18f, "Steps", &stepsType},
    {Width, "Width", 0, 0.0f, "Pan Mod", &SharedTypes::percent},
    {Length, "Length", 0, 1.0f, "Step Length", &SharedTypes::percent},
    {Sweep, "Sweep", 0, 0.5f, "Pitch Mod", &SharedTypes::biPercent},
    {Freeze, "Freeze", 0, 0.0f, "Freeze", &SharedTypes::onOff},
    {Decay, "Decay", 0, 0.65f, "Freeze Decay", &decayType},
    {FreezeVol, "FreezeVol", 0, 0.6f, "Freeze Vol", &volumeType},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
};
const kxParameterInfo Stutter::syncedInterval = variant(parameters[IntervalLength], &noteType);

Stutter::Stutter(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const kxParameterInfo* Stutter::getParameterInfo(int32_t index) const {
    return index == IntervalLength && isSynced() ? &syncedInterval : H3Effect::getParameterInfo(index);
}

bool Stutter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    const auto longest = int32_t(1.1f * sampleRate);
    for (DelayRing* ring : {&live[0], &live[1], &frozen[0], &frozen[1]}) ring->prepare(longest + 1);
    tailLength = longest;
    reapplyParameters();
    snapSmoothers(wet, dry);
    current = previous = {};
    blend = 1.0f;
    blendStep = 0.0f;
    frozenLength = 0;
    updateTiming(0);
    untilInterval = untilStep = 0.0;
    std::fill_n(&lows[0][0], 4, 0.0f);
    lowCut = onePoleCoefficient(100.0f * inverseSampleRate);
    return true;
}

void Stutter::notify(uint32_t, double) {
    hasChanged = true;
}

void Stutter::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == Mix) {
        dry.set(dryGain(value));
        wet.set(0.5f * wetGain(value));  // the rings read with a gain of 2
    } else {
        hasChanged = true;
    }
    if (index == Sync) notifyObserver(ObserverCode::infoChanged, IntervalLength);
}

bool Stutter::followsGrid() const {
    return isSynced() && noteBeats[size_t(noteType.toStep(getParameter(IntervalLength)))] > 0.25;
}

// Longer note values end on the grid of the song. No interval is longer than a second.
void Stutter::updateTiming(int32_t samplesFromBlockStart) {
    const float value = getParameter(IntervalLength);
    const double rate = sampleRate;
    if (isSynced()) {
        const double samplesPerBeat = context->samplesPerBeat > 0.0 ? context->samplesPerBeat : 0.5 * rate;
        double beats = noteBeats[size_t(noteType.toStep(value))];
        while (beats * samplesPerBeat > rate) beats *= 0.5;
        if (followsGrid()) {
            const double position = songPosition(*context) + samplesFromBlockStart * context->beatsPerSample;
            const double passed = wrap(position, beats);
            beats += passed > 0.5 * beats ? beats - passed : -passed;
            if (beats * samplesPerBeat > rate) beats *= 0.5;
        }
        interval = float(beats * samplesPerBeat);
    } else {
        interval = timeType.toPlain(value) * 0.001f * sampleRate;
    }
    steps = stepCounts[stepsType.toStep(getParameter(NumSteps))];
    stepLength = interval / float(steps);
    fadeLength = std::min(0.8f * stepLength, 0.004f * sampleRate);
    gatePoint = stepLength * 0.99f * (1.0f - getParameter(Length));
    gateStep = 1.0f / std::min(0.4f * stepLength, fadeLength);
    stepDecay = std::pow(0.01f, stepLength / (sampleRate * decayType.toPlain(getParameter(Decay))));
    isMirrored = false;
}

void Stutter::startInterval(int32_t samplesFromBlockStart) {
    const bool freezes = getParameter(Freeze) > 0.5f;
    if (followsGrid() || (hasChanged && !freezes)) updateTiming(samplesFromBlockStart);
    if (!freezes) hasChanged = false;

    startVoice();
    if (current.isFrozen && !freezes) frozenLength = 0;  // a gap in time lies before what comes now
    current.isFrozen = freezes;
    if (freezes) {
        current.delay = frozenDelay();
        current.frozenVolume = decibelsToGain(volumeType.toPlain(getParameter(FreezeVol)));
    } else {
        current.delay = current.bend = 0.0f;
        current.frozenLevel = current.frozenVolume = 1.0f;
    }
    step = 0;
    untilStep = stepLength;
    untilInterval += interval;
    keepBehindRecording();
}

void Stutter::startStep() {
    startVoice();
    ++step;
    untilStep += stepLength;
    const float value = 2.0f * getParameter(Sweep) - 1.0f;
    current.bend += std::exp2(5.0f / 12.0f * value * std::fabs(value)) - 1.0f;
    if (current.isFrozen) {
        current.frozenLevel *= stepDecay;
        if (current.frozenLevel < 1e-6f) current.frozenLevel = 0.0f;
    }
    current.delay = current.isFrozen ? frozenDelay() : float(step) * stepLength;
    keepBehindRecording();
}

// The voice that sounded fades out under the new one.
void Stutter::startVoice() {
    previous = current;
    blend = 0.0f;
    blendStep = 1.0f / fadeLength;
    current.gate = current.fade = 1.0f;
    current.fadeStep = 0.0f;
    isMirrored = !isMirrored;
    const float width = getParameter(Width);
    current.gains[isMirrored] = 1.0f - width;
    current.gains[!isMirrored] = 1.0f + 0.5f * width;
}

// A step that plays faster than the recording fades out before it has caught up with it.
void Stutter::keepBehindRecording() {
    if (current.bend <= -1.0f) {
        current.bend = -1.0f;
        current.gate = 0.0f;
    }
    const float approach = current.bend + (current.isFrozen ? 1.0f : 0.0f);  // samples per sample
    if (current.delay >= (stepLength + fadeLength) * approach) return;
    const float samplesLeft = current.delay / (current.bend + 1.0f) - 1.0f;
    if (samplesLeft > 5.0f)
        current.fadeStep = -1.0f / samplesLeft;
    else
        current.fade = 0.0f;
}

float Stutter::Voice::read(const DelayRing& ring, int side) const {
    const float level = fade * frozenLevel * frozenVolume * gate * gains[side];
    if (level == 0.0f) return 0.0f;
    const float place = std::clamp(delay, 0.0f, float(ring.getLength() - 1));
    const float width = std::min(0.5f + 0.5f * bend, 2.0f);  // beyond it the highs would get ever louder
    return level * ring.readSpread(place, width);
}

float Stutter::nextWet(int side) {
    const auto play = [&](const Voice& voice) {
        return voice.read(voice.isFrozen ? frozen[side] : live[side], side);
    };
    float wave = blend * play(current);
    if (blend < 1.0f) wave += (1.0f - blend) * play(previous);
    float* low = lows[side];
    low[0] += (wave - low[0]) * lowCut;
    low[1] += (low[0] - low[1]) * lowCut;
    return wave - low[1];
}

void Stutter::record(float left, float right) {
    live[0].push(left);
    live[1].push(right);
    if (current.isFrozen) return;
    frozen[0].push(left);
    frozen[1].push(right);
    frozenLength = std::min(frozenLength + 1, frozen[0].getLength() - 1);
}

void Stutter::rest(int32_t) {
    snapSmoothers(wet, dry);
}

void Stutter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, wet, dry);
    for (int32_t i = 0; i < frames; ++i) {
        const float input[2] = {in[0][offset + i], in[1][offset + i]};
        record(input[0], input[1]);
        if (untilInterval < 0.5)
            startInterval(i);
        else if (untilStep < 0.1 && step + 1 < steps)
            startStep();

        if (untilStep < double(gatePoint)) current.gate = std::max(current.gate - gateStep, 0.0f);
        blend = std::min(blend + blendStep, 1.0f);
        const float wetLevel = wet.next(), dryLevel = dry.next();
        for (int side = 0; side < 2; ++side)
            out[side][offset + i] = wetLevel * nextWet(side) + dryLevel * input[side];

        for (Voice* voice : {&current, &previous}) {
            voice->fade = std::max(voice->fade + voice->fadeStep, 0.0f);
            const bool isHeld = voice->isFrozen && current.isFrozen;  // its recording stands still
            voice->delay -= voice->bend + (isHeld ? 1.0f : 0.0f);
        }
        untilInterval -= 1.0;
        untilStep -= 1.0;
    }
    if (current.isFrozen && current.frozenLevel > 0.0f) stayAwake();
}

}  // namespace Zel::H3M
