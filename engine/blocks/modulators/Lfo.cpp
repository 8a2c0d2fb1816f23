#include "engine/blocks/modulators/Lfo.h"

#include <cmath>

#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

constinit const LfoSettings Lfo::defaults;

void LfoSettings::setParameter(int32_t index, float value) {
    switch (index) {
        case Sync:
            synced = value > 0.5f;
            break;
        case Rate:
            rate = SharedTypes::fastLfoRate.toPlain(value);
            period = noteLengths[SharedTypes::noteValueLongFirst.toStep(value)];
            break;
        case Shape:
            shape = SharedTypes::lfoShape.toStep(value);
            break;
        case Trigger:
            triggerMode = TriggerMode(SharedTypes::triggerMode.toStep(value));
            break;
        case Fade:
            fade = value;
            break;
    }
}

const kxParameterType* LfoSettings::getParameterType(int32_t index) const {
    if (index != Rate) return nullptr;
    if (synced) return &SharedTypes::noteValueLongFirst;
    return &SharedTypes::fastLfoRate;
}

float Lfo::shapeValue(int32_t shape, float phase) {
    const float ramp = 2.0f * phase - 1.0f;
    switch (shape) {
        case 1:
            return phase < 0.5f ? 4.0f * phase - 1.0f : 1.0f - 4.0f * (phase - 0.5f);
        case 2:
            return phase < 0.5f ? -1.0f : 1.0f;
        case 3:
            return ramp;
        case 4:
            return -ramp;
        default: {  // a sine, downwards first
            const float square = ramp * ramp;
            return 3.047619f * ramp * (1.0f - 1.5f * square + 0.5f * square * square);
        }
    }
}

float Lfo::start(const LfoSettings& newSettings, const ModulatorStart& note) {
    settings = &newSettings;
    controlPeriod = 1.0f / note.controlRate;
    synced = settings->synced;
    legato = note.legato;
    rateMultiplier = 1.0f;
    phase = 0.0f;
    if (settings->triggerMode == TriggerMode::BeatSync) {
        const double seconds = note.songPosition / note.tempo * 60.0;
        phase = synced ? float(positionInCycle(note.songPosition, settings->period)) / settings->period
                       : float(positionInCycle(seconds * settings->rate, 1.0));
    } else if (settings->triggerMode == TriggerMode::Free && note.randomStart) {
        phase = whiteNoiseUnipolar();
    }
    value = shapeValue(settings->shape, phase);
    fade.start(settings->fade, controlPeriod, legato);
    return value * fade.getGain();
}

float Lfo::copyFrom(const Lfo& other) {
    *this = other;
    legato = false;
    fade.start(settings->fade, controlPeriod, legato);
    return value * fade.getGain();
}

void Lfo::setRateModulation(float modulation) {
    rateMultiplier = settings->synced ? syncedRateMultiplier(modulation) : freeRateMultiplier(modulation);
}

float Lfo::tick(double tempo) {
    skip(1, tempo);
    return value * fade.next();
}

void Lfo::skip(int32_t ticks, double tempo) {
    const float rate = synced ? float(tempo) / 60.0f / settings->period : settings->rate;
    phase += rate * controlPeriod * rateMultiplier * float(ticks);
    if (phase < 0.0f || phase >= 1.0f) phase -= std::floor(phase);  // most ticks needn't wait for floor
    value = shapeValue(settings->shape, phase);
}

}  // namespace Zel::H3M
