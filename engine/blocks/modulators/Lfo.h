#pragma once

#include "engine/blocks/modulators/ModulatorTiming.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

// What all voices of an LFO share.
class LfoSettings {
public:
    enum Parameter : int32_t { Sync, Rate, Shape, Trigger, Fade };

    void setParameter(int32_t index, float value);  // audio
    // Of Rate, which depends on Sync; null for the others.
    const kxParameterType* getParameterType(int32_t index) const;
    TriggerMode getTriggerMode() const { return triggerMode; }

private:
    friend class Lfo;

    bool synced = false;
    float rate = 1.0f;    // Hz, when not synced
    float period = 2.0f;  // beats, when synced
    int32_t shape = 0;
    TriggerMode triggerMode = TriggerMode::Free;
    float fade = 0.5f;
};

// A slow wave from -1 to 1 that modulates other parameters. Each voice has one. All of it runs on the audio
// thread; each call that returns a number returns the current value.
class Lfo {
public:
    float start(const LfoSettings& settings, const ModulatorStart& note);  // the settings outlive the note
    float copyFrom(const Lfo& other);          // syncs to another LFO, with a fade of its own
    void setRateModulation(float modulation);  // -1..1
    // For an LFO that runs on from note to note. One that a note started keeps Sync as it was then.
    void followSync() { synced = settings->synced; }
    float tick(double tempo);
    void skip(int32_t ticks, double tempo);  // without fading: for an LFO that others only copy

    static float shapeValue(int32_t shape, float phase);  // phase: 0..1

private:
    static const LfoSettings defaults;

    const LfoSettings* settings = &defaults;
    float controlPeriod = 32.0f / 44100.0f;  // seconds
    bool synced = false;                     // as it was at the start
    bool legato = false;
    float phase = 0.0f;
    float value = 0.0f;
    float rateMultiplier = 1.0f;
    ModulatorFade fade;
};

}  // namespace Zel::H3M
