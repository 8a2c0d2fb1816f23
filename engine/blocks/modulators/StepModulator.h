#pragma once

#include "engine/blocks/modulators/ModulatorTiming.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

// What all voices of a step modulator share.
class StepModulatorSettings {
public:
    static constexpr int32_t mostSteps = 16;
    enum Parameter : int32_t {
        Preset,
        Sync,
        Speed,
        SpeedContinuous,
        SpeedDrift,
        Trigger,
        Smooth,
        Fade,
        StepCount,
        LoopMode,
        LoopStart,
        LoopEnd,
        FirstStepLength,
        FirstStepShape,  // and alternately those of the other steps
        parameterCount = FirstStepLength + 2 * mostSteps
    };

    void setParameter(int32_t index, float value);  // audio
    // Null where the type is always the same. The names of the presets depend on their bank.
    const kxParameterType* getParameterType(int32_t index, bool namedPresets) const;
    TriggerMode getTriggerMode() const { return triggerMode; }

private:
    friend class StepModulator;

    struct Step {
        float beats = 1.0f;          // when synced
        float milliseconds = 10.0f;  // otherwise
        int32_t shape = 0;
    };
    enum Loop : int32_t { WhileHeld = 20, Endless = 21 };  // below: times

    void setSpeed(float value);

    Step steps[mostSteps];
    int32_t stepCount = 1;
    int32_t loopStart = 1, loopEnd = 1;  // from 1
    int32_t loopMode = 0;
    float speedValue = 0.5f;  // 0..1
    float speed = 1.0f;
    bool speedContinuous = false;
    bool synced = false;
    float drift = 0.0f;
    float smoothing = 50.0f;  // Hz
    float fade = 0.5f;
    TriggerMode triggerMode = TriggerMode::Free;
    // Notify the voices that something has changed.
    uint32_t changes = 0;
    uint32_t speedChanges = 0;
};

// Plays up to 16 shapes one after another, some of them in a loop. Each voice has one. All of it runs on the
// audio thread; each call that returns a number returns the current value, -1 to 1.
class StepModulator {
public:
    float start(const StepModulatorSettings& settings,
                const ModulatorStart& note);     // the settings outlive the note
    float copyFrom(const StepModulator& other);  // syncs to another one
    void setRateModulation(float modulation);    // -1..1
    void release() { released = true; }          // ends a loop that lasts while the note is held
    float tick(double tempo);

    static float shapeValue(int32_t shape, float position);  // position: 0..1

private:
    static const StepModulatorSettings defaults;

    float lengthOf(int32_t index) const;  // at normal speed; beats when synced, else milliseconds
    void startAtSong(double position);    // in the same unit
    void startAnywhere();
    float incrementAt(float speed, double tempo) const;
    float snapped(float speed) const;
    void nextStep(double tempo);

    const StepModulatorSettings* settings = &defaults;
    float controlRate = 44100.0f / 32.0f;
    bool synced = false;  // as it was at the start
    bool legato = false;
    bool released = false;
    bool finished = false;
    int32_t step = 0;
    float position = 0.0f;  // in the step, 0..1
    float increment = 0.0f;
    float output = 0.0f;
    int32_t loops = 0;
    float driftedSpeed = 1.0f;
    float rateMultiplier = 1.0f;
    bool rateChanged = false;
    uint32_t changesSeen = 0, speedChangesSeen = 0;
    ModulatorFade fade;
};

// Rises from 0 to 1 in the shape of a quarter of a sine.
float stepCurve(float x);
// The musical ratio from 1/32 to 32 at or below a speed; 1 for slower ones.
float snapToSpeedRatio(float speed);

}  // namespace Zel::H3M
