#pragma once

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"
#include "engine/effects/common/Seam.h"

namespace Zel::H3M {

// Rounds peaks off by one of three curves, and keeps what comes out below full scale. A curve acts as a gain
// for each sample, so both sides can share it, and it can recover slowly like that of a limiter.
class SoftClipper final : public H3Effect {
public:
    SoftClipper(kxDSP_Parent* owner, H3ProcessContext* context);

    // Level meters and "rmet", what the curve takes away, in dB / 100. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Drive,
        Shape,
        PostGain,
        Mix,
        OutLevel,
        ADAA,
        StereoLink,
        ReleaseMode,
        ReleaseTime,
        TruePeakLim,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    struct Side {
        float gain = 1.0f;                // of the curve
        float plainGain = 1.0f;           // the same without anti-aliasing
        double driven = 0.0, area = 0.0;  // last input of the curve, and its integral up to there
        float input = 0.0f;               // last one, before the drive
        float clipped[2] = {};            // last two results
    };

    float gainAt(float driven) const;
    float averageGain(Side& side, float driven) const;
    void updateGain(Side& side, float x, float driveNow) const;
    float clip(Side& side, float x, float scale) const;
    float peakOf(Side& side, float clipped) const;
    void limit(float peak);
    void startAntialiasing();

    int32_t shape = 0;
    float knee = 0.5f;  // the drive below which quiet sound keeps its level
    bool antialiases = false, antialiasingStarts = false;
    bool linksSides = false;
    bool recovers = false;
    bool seesTruePeaks = false;
    float releaseCoefficient = 1.0f;
    BlockSmoother drive, postLevel, outputLevel, wet, dry;

    Biquad emphasis;  // compensates the loss of highs from anti-aliasing
    Side left, right;
    float limiterGain = 1.0f, limiterRecovery = 0.0f;

    LevelMeters levels;
    ReductionMeter reduction;
    Seam seam;  // for the curve, the anti-aliasing and the stereo link
};

}  // namespace Zel::H3M
