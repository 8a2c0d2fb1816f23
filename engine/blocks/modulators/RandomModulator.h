#pragma once

#include "engine/blocks/modulators/ModulatorTiming.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

// What all voices of a random modulator share.
class RandomModulatorSettings {
public:
    enum Parameter : int32_t { Mode, Polarity, Rate, Drift, Decay, Fade, Smooth };

    void setParameter(int32_t index, float value);  // audio
    // Of Rate, which depends on Mode; null for the others.
    const kxParameterType* getParameterType(int32_t index) const;
    bool isPerNote() const { return mode == Note; }

private:
    friend class RandomModulator;
    enum Timing : int32_t { Time, Sync, BeatSync, Note };
    enum Range : int32_t { Bipolar, Up, Down };

    int32_t mode = Time;
    int32_t polarity = Bipolar;
    float beats = 1.0f;            // between two values, when synced
    float milliseconds = 1000.0f;  // otherwise
    float drift = 0.0f;
    float decay = 0.0f;       // Hz
    float smoothing = 50.0f;  // Hz
    float fade = 0.5f;
};

// Draws a new random value at intervals, or one for each note. Each voice has one. All of it runs on the
// audio thread; each call that returns a number returns the current value, -1 to 1.
class RandomModulator {
public:
    float start(const RandomModulatorSettings& settings,
                const ModulatorStart& note);       // the settings outlive the note
    float copyFrom(const RandomModulator& other);  // syncs to another one
    void setRateModulation(float modulation);      // -1..1
    float tick(double songPosition, double tempo);
    float getValue() const { return fade.getGain() * output; }

private:
    static const RandomModulatorSettings defaults;

    void draw();
    void driftBy(float amount);
    void tickAlone(float increment);
    void tickWithSong(double songPosition, double beatsPerTick);

    const RandomModulatorSettings* settings = &defaults;
    float controlRate = 44100.0f / 32.0f;
    float phase = 0.0f;
    float value = 0.0f;       // as drawn, then decaying
    float output = 0.0f;      // smoothed
    float rateFactor = 1.0f;  // of the drift
    float rateMultiplier = 1.0f;
    float clockMultiplier = 1.0f;
    ModulatorFade fade;
};

}  // namespace Zel::H3M
