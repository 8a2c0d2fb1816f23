#pragma once

#include <cstdint>

namespace Zel::H3M::OBSynth {

// An envelope whose stages all follow one of two fixed curves. It can loop, or run once whatever the key
// does. Audio thread.
class CurveEnvelope {
public:
    enum Model : int32_t { Parabola, SmoothStep };  // "OB8" and "OBX"
    enum Mode : int32_t { Adsr, Loop, OneShot };

    struct Settings {
        int32_t mode = Adsr;
        float delay = 0.0f, attack = 0.0f, decay = 0.0f, release = 0.0f;  // seconds
        float sustain = 1.0f;
        float timeScale = 1.0f;
    };

    void startEnvelope(int32_t newModel, const Settings& settings, float sampleRate);
    void updateEnvelope(const Settings& settings, float sampleRate);  // re-times the running stage
    void keyUp();
    void releaseEnvelope(int32_t samples);  // whatever the mode
    void renderEnvelope(float* out, int32_t count);

    float getLevel() const { return lastOutput; }
    bool isAttacking() const { return stage <= Attack; }  // or has yet to begin it
    bool isSustaining() const { return stage == Sustain; }
    bool isFinished() const { return finished; }

private:
    enum Stage : int32_t { Delay, Attack, Decay, Sustain, Release };

    void beginCycle();
    void beginStage(Stage next, int32_t samples);
    void fitCurveToStage();
    void advanceStage();

    int32_t model = Parabola;
    int32_t mode = Adsr;
    int32_t lengths[5] = {};  // samples, by stage
    float sustain = 0.0f;

    Stage stage = Release;
    int32_t remaining = 0;  // the stage ends when it drops below 0
    float phase = 0.0f;     // 0 to 1 through the stage
    float increment = 0.0f;
    float scale = 0.0f, offset = 0.0f;  // of the curve
    float lastOutput = 0.0f;
    bool gate = false;
    bool finished = true;
};

}  // namespace Zel::H3M::OBSynth
