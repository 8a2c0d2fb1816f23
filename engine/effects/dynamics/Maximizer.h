#pragma once

#include <array>
#include <atomic>
#include <vector>

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// Makes sound as loud as it gets: drives it into a look-ahead limiter. The lows can be folded to mono on the
// way.
class Maximizer final : public H3Effect {
public:
    Maximizer(kxDSP_Parent* owner, H3ProcessContext* context);

    // "LAH5" fixes a look-ahead of about 2.4 ms, once. "limt" turns the maximizer into a plain limiter for
    // good, with other ranges for Threshold and Ceiling. Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    // Level meters; "iRMt" and "RMmt": loudness before and after; "rmet": the strongest reduction in dB /
    // 100; "ltcy": the latency in samples, an int32, which also fixes it like "LAH5". Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Threshold, Ceiling, LookAhead, Release, Knee, LowMono, parameterCount };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo limiterThreshold, limiterCeiling;

    static constexpr int32_t parts = 8;  // of the look-ahead

    // The gain that keeps peaks below 1, decided for an eighth of the look-ahead at a time.
    class PeakGain {
    public:
        void reset(int32_t longestHalfWave);  // samples
        void rest();
        void setLength(int32_t samples) { nextLength = samples; }  // from the next part on
        void setRelease(float coefficient) { releaseTarget = coefficient; }
        void setKnee(float offset) { knee = offset; }

        static constexpr int32_t longestRun = 64;
        // Fills gains that fall in time for a peak which is 8 parts away, and returns the lowest.
        float decide(const float* left, const float* right, float* gains, int32_t frames);
        // For the time in which the delay and the parts differ in length: limits the delayed sound itself.
        void startGuard(int32_t samples) { guardedSamples = samples; }
        bool isGuarding() const { return guardedSamples > 0 || guardGain < 1.0f; }
        float nextGuard(float peak);

    private:
        static constexpr std::array<float, parts> weights = {
            0.055393588f, 0.19825074f, 0.39358607f, 0.606414f, 0.8017492f, 0.9446064f, 1.0f, 1.0f};

        float decideShort(const float* left, const float* right, float* gains, int32_t frames);
        void endPart();
        float changeFor(float loudest) const;
        void listenForCrossing(float sum);
        float follow(float wanted);

        std::array<float, parts> reductions{};  // of the parts to come, the next one first; 0 is none
        int32_t length = 1, nextLength = 1;
        int32_t position = 0;
        float peak = 0.0f;  // of this part
        float ramp = 1.0f, step = 0.0f;
        float gain = 1.0f;
        float release = 0.0f, releaseTarget = 0.0f;
        float previousSum = 0.0f;
        int32_t sinceCrossing = 0, longestHalfWave = 1000;  // samples
        int32_t guardedSamples = 0;
        float guardGain = 1.0f;
        float knee = 0.0f;  // 1 always reduces a little
    };

    int32_t getPartLength(float lookAheadValue) const;
    void updateLevels();
    void settleLatency();
    void setFromOutside(int32_t index, float value);
    void applyWaitingParameters();
    void maximize(const float* inLeft, const float* inRight, float* outLeft, float* outRight, int32_t frames);
    void drive(const float* inLeft, const float* inRight, float* left, float* right, int32_t frames);
    float decideGains(const float* left, const float* right, int32_t frames);
    void limit(float* outLeft, float* outRight, int32_t frames);
    float limitWhileDelayChanges(float* outLeft, float* outRight, int32_t frames);

    std::atomic<bool> limiterMode = false;
    std::atomic<bool> parametersWait = false;  // the message thread stored some; the audio side applies them
    bool latencySettled = false;               // message thread

    BlockSmoother driveGain, ceiling;
    float lowMonoCoefficient = 0.0f;
    float side[2] = {};  // filter states

    DelayRing delayLeft, delayRight;
    int32_t delay = 8, nextDelay = 8, wantedDelay = 8;  // samples; crossfades from the first to the second
    float fade = 0.0f;

    PeakGain peakGain;
    std::vector<float> gains;  // of this block

    LevelMeters levels;
    RmsMeter inputLoudness, outputLoudness;
    ReductionMeter reduction;
    int32_t latency = 0;  // the last result
};

}  // namespace Zel::H3M
