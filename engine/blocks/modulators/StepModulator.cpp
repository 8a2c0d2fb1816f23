#include "engine/blocks/modulators/StepModulator.h"

#include <algorithm>
#include <iterator>

#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeFloat stepTime{10.0f, 1000.0f, "%.0f ms", ""};

constexpr float speedRatios[] = {1 / 32.0f, 1 / 24.0f, 1 / 16.0f, 1 / 12.0f, 1 / 8.0f, 1 / 6.0f, 0.25f,
                                 1 / 3.0f,  0.5f,      2 / 3.0f,  1.0f,      1.5f,     2.0f,     3.0f,
                                 4.0f,      6.0f,      8.0f,      12.0f,     16.0f,    24.0f,    32.0f};

int32_t toStepNumber(float value) {
    return 1 + std::min(int32_t(15.0f * value + 0.5f), 15);
}

}  // namespace

constinit const StepModulatorSettings StepModulator::defaults;

void StepModulatorSettings::setSpeed(float value) {
    speedValue = value;
    speed = (speedContinuous ? SharedTypes::lfoRateModulation : SharedTypes::steppedLfoRateModulation)
                .toPlain(value);
    ++speedChanges;
}

void StepModulatorSettings::setParameter(int32_t index, float value) {
    ++changes;
    switch (index) {
        case Preset:
            break;
        case Sync:
            synced = value > 0.5f;
            break;
        case Speed:
            setSpeed(value);
            break;
        case SpeedContinuous:
            speedContinuous = value > 0.5f;
            setSpeed(speedValue);
            break;
        case SpeedDrift:
            drift = value;
            break;
        case Trigger:
            triggerMode = TriggerMode(SharedTypes::triggerMode.toStep(value));
            break;
        case Smooth:
            smoothing = smoothingFrequency(value);
            break;
        case Fade:
            fade = value;
            break;
        case StepCount:
            stepCount = toStepNumber(value);
            break;
        case LoopMode:
            loopMode = SharedTypes::repeatCount.toStep(value);
            break;
        case LoopStart:
            loopStart = toStepNumber(value);
            break;
        case LoopEnd:
            loopEnd = toStepNumber(value);
            break;
        default: {
            if (index < FirstStepLength || index >= parameterCount) return;
            Step& step = steps[(index - FirstStepLength) / 2];
            if ((index - FirstStepLength) % 2 != 0) {
                step.shape = SharedTypes::stepPattern.toStep(value);
            } else {
                step.beats = 0.5f * noteLengths[22 - SharedTypes::noteValueShortFirst.toStep(value)];
                step.milliseconds = stepTime.toPlain(value);
            }
        }
    }
}

const kxParameterType* StepModulatorSettings::getParameterType(int32_t index, bool namedPresets) const {
    if (index == Preset) return namedPresets ? &SharedTypes::stepShape : &SharedTypes::pattern;
    if (index == Speed) {
        return speedContinuous ? &SharedTypes::lfoRateModulation : &SharedTypes::steppedLfoRateModulation;
    }
    if (index < FirstStepLength || index >= parameterCount || index % 2 != 0) return nullptr;
    if (synced) return &SharedTypes::noteValueShortFirst;
    return &stepTime;
}

float stepCurve(float x) {
    const float half = 0.5f * x, square = half * half;
    return 3.047619f * half * (1.0f - 1.5f * square + 0.5f * square * square);
}

float snapToSpeedRatio(float speed) {
    if (speed < speedRatios[0]) return 1.0f;
    return *(std::upper_bound(std::begin(speedRatios), std::end(speedRatios), speed) - 1);
}

// The shapes in the order of SharedTypes::stepPattern: of each curve those from 0
// to 1, from -1 to 0 and from -1 to 1.
float StepModulator::shapeValue(int32_t shape, float x) {
    switch (shape) {
        case 1:
            return 1.0f;
        case 2:
            return -1.0f;
        case 3:
            return x;
        case 4:
            return x - 1.0f;
        case 5:
            return 2.0f * x - 1.0f;
        case 6:
            return 1.0f - x;
        case 7:
            return -x;
        case 8:
            return 1.0f - 2.0f * x;
        case 9:
            return stepCurve(x);
        case 10:
            return stepCurve(x) - 1.0f;
        case 11:
            return 2.0f * stepCurve(x) - 1.0f;
        case 12:
            return stepCurve(1.0f - x);
        case 13:
            return stepCurve(1.0f - x) - 1.0f;
        case 14:
            return 2.0f * stepCurve(1.0f - x) - 1.0f;
        case 15:
            return 1.0f - stepCurve(x);
        case 16:
            return -stepCurve(x);
        case 17:
            return 1.0f - 2.0f * stepCurve(x);
        case 18:
            return 1.0f - stepCurve(1.0f - x);
        case 19:
            return -stepCurve(1.0f - x);
        case 20:
            return 1.0f - 2.0f * stepCurve(1.0f - x);
        case 21:
            return x < 0.125f ? 1.0f : 0.0f;
        case 22:
            return x < 0.125f ? 1.0f : -1.0f;
        case 23:
            return x < 0.125f ? -1.0f : 0.0f;
        case 24:
            return x < 0.125f ? -1.0f : 1.0f;
        case 25:
            return x < 0.25f ? 1.0f : 0.0f;
        case 26:
            return x < 0.25f ? 1.0f : -1.0f;
        case 27:
            return x < 0.25f ? -1.0f : 0.0f;
        case 28:
            return x < 0.25f ? -1.0f : 1.0f;
        default:
            return 0.0f;
    }
}

float StepModulator::lengthOf(int32_t index) const {
    const auto& step = settings->steps[index];
    return synced ? step.beats : step.milliseconds;
}

float StepModulator::incrementAt(float speed, double tempo) const {
    const float perSecond = synced ? float(tempo) / 60.0f : 1000.0f;
    return perSecond / controlRate * speed / lengthOf(step);
}

float StepModulator::snapped(float speed) const {
    speed = std::clamp(speed, 0.02f, 50.0f);
    return settings->speedContinuous ? speed : snapToSpeedRatio(speed);
}

void StepModulator::startAtSong(double songPosition) {
    double total = 0.0;
    for (int32_t i = 0; i < settings->loopEnd; ++i) total += lengthOf(i) / settings->speed;
    double rest = positionInCycle(songPosition, total);
    for (int32_t i = 0; i < settings->loopEnd; ++i) {
        const double length = lengthOf(i) / settings->speed;
        if (rest < length) {
            step = i;
            position = float(rest / length);
            return;
        }
        rest -= length;
    }
}

void StepModulator::startAnywhere() {
    const int32_t first = settings->loopStart - 1;
    step = first + int32_t(whiteNoiseUnipolar() * float(settings->loopEnd - first));
    position = whiteNoiseUnipolar();
}

float StepModulator::start(const StepModulatorSettings& newSettings, const ModulatorStart& note) {
    *this = StepModulator();
    settings = &newSettings;
    controlRate = note.controlRate;
    synced = settings->synced;
    legato = note.legato;
    if (settings->triggerMode == TriggerMode::BeatSync) {
        startAtSong(synced ? note.songPosition : note.songPosition / note.tempo * 60000.0);
    } else if (settings->triggerMode == TriggerMode::Free && note.randomStart) {
        startAnywhere();
    }
    driftedSpeed = settings->speed;
    increment = incrementAt(driftedSpeed, note.tempo);
    output = smoothingCoefficient(settings->smoothing, 1.0f / controlRate) *
             shapeValue(settings->steps[step].shape, position);
    changesSeen = settings->changes;
    speedChangesSeen = settings->speedChanges;
    fade.start(settings->fade, 1.0f / controlRate, legato);
    return output * fade.getGain();
}

float StepModulator::copyFrom(const StepModulator& other) {
    *this = other;
    if (!legato) fade.start(settings->fade, 1.0f / controlRate, legato);
    return output * fade.getGain();
}

void StepModulator::setRateModulation(float modulation) {
    const float multiplier = freeRateMultiplier(modulation);
    if (multiplier == rateMultiplier) return;
    rateMultiplier = multiplier;
    rateChanged = true;
}

void StepModulator::nextStep(double tempo) {
    ++step;
    const float noise = whiteNoise(), drift = 2.0f * settings->drift * noise;
    driftedSpeed = noise > 0.0f ? (1.0f + drift) * driftedSpeed : driftedSpeed / (1.0f - drift);
    driftedSpeed = 0.25f * settings->speed + 0.75f * driftedSpeed;

    const int32_t mode = settings->loopMode;
    const bool loopsOn = mode == StepModulatorSettings::Endless ||
                         (mode == StepModulatorSettings::WhileHeld ? !released : loops < mode);
    if (loopsOn && step >= settings->loopEnd) {
        ++loops;
        step = settings->loopStart - 1;
    }
    if (step >= settings->stepCount) {
        finished = true;
        return;
    }
    const float newIncrement = incrementAt(snapped(driftedSpeed * rateMultiplier), tempo);
    position = std::min((position - 1.0f) / increment * newIncrement, 1.0f);
    increment = newIncrement;
}

float StepModulator::tick(double tempo) {
    const float gain = fade.next();
    if (finished) return gain * output;
    output += (shapeValue(settings->steps[step].shape, position) - output) *
              smoothingCoefficient(settings->smoothing, 1.0f / controlRate);
    position += increment;
    if (position > 1.0f) nextStep(tempo);
    if (!finished && (changesSeen != settings->changes || rateChanged)) {
        if (speedChangesSeen != settings->speedChanges) driftedSpeed = settings->speed;
        speedChangesSeen = settings->speedChanges;
        changesSeen = settings->changes;
        rateChanged = false;
        increment = incrementAt(snapped(driftedSpeed * rateMultiplier), tempo);
    }
    return gain * output;
}

}  // namespace Zel::H3M
