#pragma once

#include <algorithm>

#include "engine/blocks/filters/SteppedPeakFilter.h"
#include "engine/blocks/shapers/AntialiasedClipper.h"
#include "engine/blocks/shapers/TwiceRateClipper.h"
#include "engine/instruments/classic/analogue_poly/PolySettings.h"
#include "engine/instruments/common/MixerDrive.h"

namespace Zel::H3M::Poly {

// The stages of a voice behind its oscillators. Each has a `start` for a new voice, a `tick` for the control
// rate, which comes before the first sample, and a `process`. Audio thread.

// One step of a one-pole smoother, which ends on its target.
inline void follow(float& value, float target, float share) {
    value = std::abs(target - value) < 1e-6f ? target : value + (target - value) * share;
}

// The peaking EQ and the clipper of oscillator 2.
class VoiceEq {
public:
    void start(const Settings& settings);
    void tick(const Settings& settings, float frequencyOffset, float gainOffset);  // to the knobs' values

    // cyclesPerSample: of the oscillator, for key tracking.
    float process(float x, float cyclesPerSample) {
        if (isFlat) return clip(x);
        hz += (targetHz - hz) * smoothing;
        gain += (targetGain - gain) * smoothing;
        const float tracked = trackedHz(cyclesPerSample);
        usedHz += (tracked - usedHz) * trackingSpeed;
        if (peak.isDue()) redesign(tracked);
        return clip(peak.process(x));
    }

private:
    float trackedHz(float cyclesPerSample) const {
        return std::clamp((cyclesPerSample * 500.0f * keytrack + 1.0f - keytrack) * hz, 25.0f, 10000.0f);
    }
    void redesign(float tracked);
    float clip(float x) {
        const float y = x - dc;
        dc += y * 10.0f * smoothing;
        return clipper.process(y, drive) * (1.0f / 1.5f);
    }

    SteppedPeakFilter peak;
    TwiceRateClipper clipper{0.1f};
    bool isDesigned = false;
    bool isFlat = false;  // whatever its frequency
    float inverseRate = 0.0f;
    float smoothing = 0.0f;                           // per sample
    float frequencyValue = -1.0f, gainValue = -1.0f;  // of the targets
    float targetHz = 0.0f, hz = 0.0f, usedHz = 0.0f;
    float targetGain = 1.0f, gain = 1.0f;
    float keytrack = 0.0f;
    float trackingSpeed = 1.0f;  // below 1 while the oscillator is modulated at audio rate
    float drive = 1.0f, driveShare = 0.0f;
    float dc = 0.0f;
};

// Adds a clipped and asymmetric copy of the lows to the mix.
class DriveStage {
public:
    void start(const Settings& settings);
    void tick(const Settings& settings, float share) {
        follow(amount, settings.mixerDrive, share);
        follow(asymmetry, settings.mixerAsymmetry, share);
    }
    float process(float mix) {
        if (amount == 0.0f) return mix * 0.17f;
        return (mix + drive.distortionOf(mix + 1e-8f, amount, asymmetry)) * 0.17f;
    }

private:
    MixerDrive drive;
    float amount = 0.0f, asymmetry = 0.0f;
};

// Four poles, tapped anywhere between them, and a saturating band-pass that adds the resonance.
class VariableSlopeFilter {
public:
    void start(const Settings& settings) { slope = settings.slope; }
    void tick(const Settings& settings, float radiansPerSample, float share);

    // ratio: of the cutoff, for this sample.
    float process(float x, float noise, float ratio) {
        poleCoefficient += poleStep;
        bandCoefficient += bandStep;
        const float a = std::min(poleCoefficient * ratio, 1.0f),
                    g = std::min(bandCoefficient * ratio, bandLimit);
        taps[0] = x;
        for (int32_t i = 1; i <= 4; ++i) taps[i] += a * (taps[i - 1] - taps[i]);
        const float y = taps[tap] + tapFraction * (taps[tap + 1] - taps[tap]) + noise * 1e-5f;
        const float input = y * inputGain;
        // All of the voice waits for the way from one band to the next. Therefore the latest band reaches the
        // next one directly, and joins the low-pass afterwards.
        for (int32_t half = 0; half < 2; ++half) {
            const float direct = 1.0f - g * (damping + lowCoefficient);
            const float driven = band * direct + g * (input - low);
            low += lowCoefficient * band;
            lowCoefficient = g;
            const float limited = std::min(std::max(driven, -1.0f), 1.0f);
            band = limited - limited * limited * (limited * (1.0f / 3.0f));
        }
        return (y + band) * 12.0f;
    }

private:
    bool isTuned = false;
    float taps[5] = {};
    float slope = 0.0f;
    int32_t tap = 0;
    float tapFraction = 0.0f;
    float poleCoefficient = 0.0f, poleStep = 0.0f;
    float bandCoefficient = 0.0f, bandStep = 0.0f, bandLimit = 0.0f;
    float damping = 1.0f, inputGain = 0.0f;
    float band = 0.0f, low = 0.0f;  // low: without the latest band
    float lowCoefficient = 0.0f;    // with which the latest band joins it
};

// The gain, a saturation of the lows ("Amp Shape") and a DC blocker.
class Amplifier {
public:
    void start(const Settings& settings);
    void tick(const Settings& settings, float targetGain, float share);

    float process(float x) {
        gain += gainStep;
        const float amplified = x * gain;
        const float y = (shape == 0.0f ? amplified : saturationOf(amplified) * shape + amplified) - dc;
        dc += y * dcCoefficient;
        return y;
    }
    float getDc() const { return dc; }

private:
    float saturationOf(float x) {
        low += (x + 1e-8f - low) * lowCoefficient;
        const float clipped = clipper.process(5.0f * low - 0.1f);
        return 0.1f - 0.001f * cubic - cubic * clipped * clipped * clipped + clipped - low;
    }

    AntialiasedClipper clipper;
    float gain = 0.0f, gainStep = 0.0f;
    float shape = 0.0f, cubic = 0.0f;
    float low = 0.0f, lowCoefficient = 0.0f;
    float dc = 0.0f, dcCoefficient = 0.0f;
};

}  // namespace Zel::H3M::Poly
