#pragma once

#include <cstdint>

namespace Zel::H3M {

// The stages of an envelope, in their order.
enum class EnvelopeStage : int32_t { Attack, Hold, Decay, Sustain, Release, QuickRelease, Ended };

// The settings of one envelope of an instrument, shared by its voices: delay, attack, hold, decay, a sustain
// that may fade up or down, release. Read and written on the audio side.
class EnvelopeParams {
public:
    // In the order in which instruments list their envelope parameters.
    // clang-format off
    enum Parameter : int32_t {
        InitLevel, Attack, AttackVel, AttackCurve, AttackLevel, Hold, HoldVel, HoldCurve, HoldLevel,
        Decay, DecayVel, DecayCurve, Sustain, SustainVel, Release, ReleaseVel, ReleaseCurve, ReleaseKey,
        EnvKeytrack, VelSens, VelCurve, Sync,
        Overlap = 24,  // the time in which a stolen voice falls silent
        Fade = 26,     // of the sustain: down below 0.5, up above it, slowest near 0.5
        FadeCurve, Delay
    };
    // clang-format on
    void setParameter(int32_t parameter, float x);  // others than these change nothing

    void setSampleRate(float ticksPerSecond) { controlRate = ticksPerSecond; }
    // What synced times are multiplied by: two beats in seconds.
    void setTempoScale(float scale) { tempoScale = scale; }

private:
    friend class EnvelopeState;

    struct Stage {
        float time;      // 0..1, see H3EnvelopeTime
        float velocity;  // -1..1: taken off the time for the softest notes
        float curve;     // 0.5 is linear
        float level;     // at its end
    };

    Stage& at(EnvelopeStage stage) { return stages[int32_t(stage)]; }
    const Stage& at(EnvelopeStage stage) const { return stages[int32_t(stage)]; }
    void setFade(float x);
    bool hasFade() const { return at(EnvelopeStage::Sustain).level >= 0.0f; }
    float levelOfVelocity(float velocity) const;

    int32_t changes = 1;
    float controlRate = 44100.0f;
    float tempoScale = 1.0f;
    bool sync = false;
    Stage stages[6] = {{0.0f, 0.0f, 0.5f, 1.0f},  {0.0f, 0.0f, 0.0f, 1.0f}, {0.5f, 0.0f, 0.0f, 0.0f},
                       {0.0f, 0.0f, 0.0f, -1.0f},  // the fade of the sustain; a level below 0 is none
                       {0.1f, 0.0f, 0.0f, 0.0f},  {0.05f, 0.0f, 0.0f, 0.0f}};
    float initialLevel = 0.0f;
    float sustain = 1.0f;  // square root of the level
    float sustainVelocity = 0.0f;
    float keyTracking = 0.0f;
    float releaseKeyTracking = 0.0f;
    float delaySeconds = 0.0f;
    float softestLog = -2.7631f;  // ln of the level of the softest notes: 24 dB below the loudest
    int32_t velocityCurve = 2;
};

// One envelope of one voice. The instrument ticks it at its control rate
// and may free the voice once it ended.
class EnvelopeState {
public:
    // Both return the level. Key tracking multiplies times by e^(key * tracking).
    float start(const EnvelopeParams& settings, float velocity, float key);
    float tick();

    // Forced: within the short time of Overlap, and even when latched.
    void release(bool force);
    // Lets the envelope run to its end however short the note is.
    void setLatched() { latched = true; }
    // Applies changed settings without a jump; called before tick.
    void refresh();

    EnvelopeStage getStage() const { return stage; }
    bool hasEnded() const { return stage == EnvelopeStage::Ended; }

    float timeOffsets[6] = {};  // added to the times of the stages as they start; modulation writes them
    float gate = 0.0f;          // 1 while the note is held

private:
    bool isDelayed() const { return elapsedTicks < delayTicks; }
    float level() const { return isDelayed() ? 0.0f : target + span * float(position); }
    float levelOf(EnvelopeStage stage) const;
    double ticksOf(EnvelopeStage stage) const;
    void setCurve(double ticks);
    void rampFrom(float from, float to);
    void enterStage(EnvelopeStage next);
    void enterSustain();
    void enterRelease();
    void end();

    const EnvelopeParams* params = nullptr;
    int32_t seenChanges = 0;
    EnvelopeStage stage = EnvelopeStage::Ended;
    bool latched = false;
    float velocityOffset = 0.0f;  // velocity - 1
    float velocityLevel = 1.0f;
    float key = 0.0f;
    float keyTime = 1.0f;  // what key tracking makes of the times
    float delayTicks = 0.0f;
    float elapsedTicks = 0.0f;  // of the delay

    // The level is target + span * position. The position goes from 1 to 0, in steps of
    // position * multiplier + increment.
    float target = 0.0f;
    float span = 0.0f;
    double position = 1.0;  // double, since a stage may last a million ticks
    double multiplier = 1.0;
    double increment = 0.0;
};

}  // namespace Zel::H3M
