#pragma once

#include "engine/blocks/oscillators/BlepRing.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/core/H3Event.h"
#include "engine/voices/H3Voice.h"

namespace Zel::H3M {

// What the parameters and controllers of VocalCords mean to its voices.
struct VocalCordsSettings {
    static constexpr int32_t tickSamples = 32;

    int32_t changes = 0;  // goes up when a voice must work out its brightness again
    float inverseSampleRate = 0.0f;
    int32_t octave = 0;
    float scoop = 1.0f;  // frequency ratio, up to 1
    float jitter = 0.0f;
    float vibratoStep = 0.0f;  // radians per tick
    float vibratoDepth = 0.0f;
    float pressureVibratoDepth = 0.0f;
    float bright = 0.0f;  // this and the next two: natural logarithms of a cutoff ratio
    float keyToBright = 0.0f;
    float velocityToBright = 0.0f;
    float velocityToLevel = 0.0f;
    float breath = 0.0f;
    float buzz = 0.0f;
    float nose = 0.0f;
    float bodyCoefficient = 0.0f;
    float pressure = 0.0f;  // 0 to 1
    float bendRatio = 1.0f;
};

// One singer: a glottal pulse train whose pitch swings into the note like a damped spring, with breath noise
// and the filters of nose and body. Audio thread.
class VocalCordsVoice : public H3Voice {
public:
    // attackRate: per second, also of the release.
    void start(const H3Event& note, const VocalCordsSettings& settings, float attackRate);
    void retune(const H3Event& note, const VocalCordsSettings& settings);  // glides, without a new attack
    void release(const VocalCordsSettings& settings);
    void releaseQuickly(const VocalCordsSettings& settings);

    // Adds to both channels, and returns whether the voice still sounds.
    bool render(const VocalCordsSettings& settings, float* left, float* right, int32_t frames);

private:
    void updateBrightness(const VocalCordsSettings& settings);
    void followPitch(const VocalCordsSettings& settings);
    void renderRun(const VocalCordsSettings& settings, float* left, float* right, int32_t frames);

    ControlTick tick{VocalCordsSettings::tickSamples};
    int32_t seenChanges = 0;
    float semitones = 0.0f;  // from middle C
    float velocitySquared = 0.0f;

    float noteFrequency = 0.0f;  // this and the next: cycles per sample
    float frequency = 0.0f;
    float pitchVelocity = 0.0f;
    float vibratoPhase = 0.0f;  // -pi to pi

    // All that changes with each sample, but for the ring of pulses.
    struct Throat {
        float pulsePhase = 0.0f;  // falls from 1 to 0
        float glottis = 0.0f;
        float voiced = 0.0f;
        float noiseLow = 0.0f;
        float noseLow = 0.0f;
        float noseBand = 0.0f;
        float body = 0.0f;
        float gain = 0.0f;
    };
    Throat throat;
    BlepRing pulses;
    float brightnessTarget = 0.0f;  // this and the next: low-pass coefficients
    float brightness = 0.0f;
    float gainTarget = 0.0f;
    float gainRate = 0.0f;  // per sample
};

}  // namespace Zel::H3M
