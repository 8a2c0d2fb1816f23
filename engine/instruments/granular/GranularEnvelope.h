#pragma once

#include <cstdint>

#include "engine/blocks/smoothing/LinearRamp.h"

namespace Zel::H3M::Granular {

// Bends x from 0 to 1: a curve of 0.5 is straight, less starts fast, more starts slowly.
constexpr float bendCurve(float x, float curve) {
    const auto once = [curve](float a) { return 2.0f * curve * a * (a - 1.0f) + (2.0f - a) * a; };
    return once(once(x));
}

// An envelope with an adjustable curve for each stage. It can loop, or run once whatever the key does. It
// steps at whatever rate its owner chooses. Audio thread.
class GranularEnvelope {
public:
    enum Mode : int32_t { Adsr, Loop, OneShot };

    struct Settings {
        int32_t mode = Adsr;
        int32_t delay = 0, attack = 0, decay = 0, release = 0;  // steps
        float sustain = 1.0f;
        float attackCurve = 0.5f, decayCurve = 0.5f, releaseCurve = 0.5f;
    };

    void start(const Settings& newSettings);
    void update(const Settings& newSettings);  // re-times the running stage
    void keyUp();
    void fadeOut(int32_t steps);  // whatever the settings are or become

    void render(float* out, int32_t count);
    float next();

    float getRampValue() const { return ramp.value; }  // the stage's straight line, before curve and scaling
    float getLevel() const { return output; }
    bool isAttacking() const { return stage <= Attack; }  // or has yet to begin it
    bool isFinished() const { return stage == Finished; }

private:
    enum Stage : int32_t { Delay, Attack, Decay, Sustain, Release, FadeOut, Finished };
    // output = offset + scale * bendCurve(ramp, curve)
    struct Shape {
        float offset, scale, curve;
    };

    void beginCycle();
    void beginStage(Stage next, float from, float to, int32_t steps);
    void beginRelease(Stage next, int32_t steps);
    void advanceStage();
    int32_t stageLength() const;
    Shape stageShape() const;

    Settings settings;
    Stage stage = Finished;
    LinearRamp ramp;
    int32_t remaining = 0;  // the stage ends when it drops below 0
    float output = 0.0f;
    float releaseLevel = 0.0f;
    bool gate = false;
};

}  // namespace Zel::H3M::Granular
