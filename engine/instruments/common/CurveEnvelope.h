#pragma once

#include <cstdint>

namespace Zel::H3M {

// Rises from 0 to 1 while x does: a polynomial whose coefficients add up to 1.
struct RisingCurve {
    // A bend of 0.5 is straight, less starts fast, more starts slowly.
    static constexpr RisingCurve bent(float bend) {
        const float p = 2.0f - 2.0f * bend, q = 2.0f * bend - 1.0f;  // p x + q x^2, applied twice
        return {p * p, p * q * (1.0f + p), 2.0f * p * q * q, q * q * q};
    }
    constexpr float at(float x) const { return x * (first + x * (second + x * (third + x * fourth))); }

    float first = 1.0f, second = 0.0f, third = 0.0f, fourth = 0.0f;  // by the power of x
};

// An envelope with a curve for each stage. It can loop, or run once whatever the key does. It steps at
// whatever rate its owner chooses. Audio thread.
class CurveEnvelope {
public:
    enum Mode : int32_t { Adsr, Loop, OneShot };

    struct Settings {
        int32_t mode = Adsr;
        int32_t delay = 0, attack = 0, decay = 0, release = 0;  // steps
        float sustain = 1.0f;
        // From the level before to the one after.
        RisingCurve attackCurve = {}, decayCurve = {}, releaseCurve = {};
    };

    void startEnvelope(const Settings& newSettings);
    void updateEnvelope(const Settings& newSettings);  // re-times the running stage
    void keyUp();
    void releaseEnvelope(int32_t steps, const RisingCurve& curve);  // whatever the settings are or become

    void renderEnvelope(float* out, int32_t count);
    float next();

    float getLevel() const { return output; }
    // The stage without its curve: up from 0 in the attack, down to 0 in decay and release.
    float getRampValue() const;
    bool isAttacking() const { return stage <= Attack; }  // or has yet to begin it
    // At its sustain level, or in the decay to it.
    bool settlesAtSustain() const {
        return stage == Sustain || (stage == Decay && settings.mode == Adsr && gate);
    }
    bool isFinished() const { return stage == Finished; }

private:
    enum Stage : int32_t { Delay, Attack, Decay, Sustain, Release, FadeOut, Finished };

    void beginCycle();
    void beginStage(Stage next, int32_t steps);
    void advanceStage();
    int32_t stageLength() const;
    RisingCurve stageCurve() const;

    Settings settings;
    Stage stage = Finished;
    int32_t remaining = 0;  // the stage ends when it drops below 0
    float phase = 1.0f;     // 0 to 1 through the stage
    float increment = 0.0f;
    float from = 0.0f, to = 0.0f;  // the levels of the stage
    float output = 0.0f;
    bool gate = false;
};

}  // namespace Zel::H3M
