#include "engine/blocks/modulators/RandomModulator.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

constinit const RandomModulatorSettings RandomModulator::defaults;

void RandomModulatorSettings::setParameter(int32_t index, float value) {
    switch (index) {
        case Mode:
            mode = SharedTypes::timeMode.toStep(value);
            break;
        case Polarity:
            polarity = SharedTypes::polarity.toStep(value);
            break;
        case Rate:
            beats = 0.5f * noteLengths[SharedTypes::noteValueLongFirst.toStep(value)];
            milliseconds = SharedTypes::fallingTime.toPlain(value);
            break;
        case Drift:
            drift = value;
            break;
        case Decay:
            decay = smoothingFrequency(value);
            break;
        case Fade:
            fade = value;
            break;
        case Smooth:
            smoothing = smoothingFrequency(value);
            break;
    }
}

const kxParameterType* RandomModulatorSettings::getParameterType(int32_t index) const {
    if (index != Rate) return nullptr;
    if (mode == Sync || mode == BeatSync) return &SharedTypes::noteValueLongFirst;
    return &SharedTypes::fallingTime;
}

void RandomModulator::draw() {
    switch (settings->polarity) {
        case RandomModulatorSettings::Bipolar:
            value = whiteNoise();
            break;
        case RandomModulatorSettings::Up:
            value = whiteNoiseUnipolar();
            break;
        default:
            value = -whiteNoiseUnipolar();
            break;
    }
}

float RandomModulator::start(const RandomModulatorSettings& newSettings, const ModulatorStart& note) {
    *this = RandomModulator();
    settings = &newSettings;
    controlRate = note.controlRate;
    draw();
    output = value;
    fade.start(settings->fade, 1.0f / controlRate, note.legato);
    return getValue();
}

float RandomModulator::copyFrom(const RandomModulator& other) {
    *this = other;
    return getValue();
}

void RandomModulator::setRateModulation(float modulation) {
    const bool synced = settings->mode == RandomModulatorSettings::Sync ||
                        settings->mode == RandomModulatorSettings::BeatSync;
    rateMultiplier = synced ? syncedRateMultiplier(modulation) : freeRateMultiplier(modulation);
}

void RandomModulator::driftBy(float amount) {
    const float noise = whiteNoise(), drift = amount * settings->drift * noise;
    rateFactor = noise > 0.0f ? (1.0f + drift) * rateFactor : rateFactor / (1.0f - drift);
    rateFactor = std::clamp(0.75f * rateFactor + 0.25f, 0.02f, 50.0f);
}

void RandomModulator::tickAlone(float increment) {
    phase += increment;
    if (phase <= 1.0f) return;
    phase -= std::floor(phase);
    draw();
    driftBy(4.0f);
    if (settings->mode == RandomModulatorSettings::Sync) {  // whole ratios keep it near the beat
        rateFactor = rateFactor < 1.0f ? 1.0f / std::round(1.0f / rateFactor) : std::round(rateFactor);
    }
}

void RandomModulator::tickWithSong(double songPosition, double beatsPerTick) {
    const double interval = double(clockMultiplier) * settings->beats / rateMultiplier;
    if (std::trunc((songPosition - beatsPerTick) / interval) == std::trunc(songPosition / interval)) return;
    draw();
    driftBy(2.0f);
    clockMultiplier = rateFactor > 3.0f     ? 4.0f
                      : rateFactor > 1.5f   ? 2.0f
                      : rateFactor < 0.33f  ? 0.25f
                      : rateFactor < 0.666f ? 0.5f
                                            : 1.0f;
}

float RandomModulator::tick(double songPosition, double tempo) {
    fade.next();
    if (settings->isPerNote()) return getValue();
    const float controlPeriod = 1.0f / controlRate;
    if (settings->decay >= 0.1f) value *= 1.0f - modulatorCoefficient(settings->decay * controlPeriod);
    output += (value - output) * smoothingCoefficient(settings->smoothing, controlPeriod);

    const double beatsPerTick = tempo / (double(controlRate) * 60.0);
    const float rate = rateMultiplier * rateFactor;
    if (settings->mode == RandomModulatorSettings::Time) {
        tickAlone(rate * controlPeriod * 1000.0f / settings->milliseconds);
    } else if (settings->mode == RandomModulatorSettings::Sync) {
        tickAlone(rate * float(beatsPerTick) / settings->beats);
    } else {
        tickWithSong(songPosition, beatsPerTick);
    }
    return getValue();
}

}  // namespace Zel::H3M
