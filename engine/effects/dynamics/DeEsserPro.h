#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// Turns the highs of a voice down where it hisses. It has a look-ahead of 5 ms.
class DeEsserPro final : public H3Effect {
public:
    DeEsserPro(kxDSP_Parent* owner, H3ProcessContext* context);

    // "envF": the detector's level; "omtl", "omtr": output levels; "rmet": the reduction in dB / 100. Message
    // thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override { snapSmoothers(level, listening); }

    enum Parameter : int32_t {
        DetectFreq,
        DetectMode,
        Audition,
        Threshold,
        Suppression,
        SupprFreq,
        Att,
        Rel,
        Level,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    void designDetector(bool reset);
    void designSuppression(bool reset);
    float nextGain(float left, float right);  // of the detector's input

    Biquad detector[2];
    Biquad lows;  // what is never turned down
    DelayRing delayLeft, delayRight;
    int32_t lookAhead = 0;  // samples

    BlockSmoother listening;  // 1 plays the detector's input
    float threshold = 1.0f;   // amplitude
    float lowestGain = 0.0f;
    float attackCoefficient = 1.0f, releaseCoefficient = 1.0f;
    float envelopeLeft = 0.0f, envelopeRight = 0.0f;
    float gain = 1.0f;
    int32_t holdLength = 0, holdCounter = 0;  // samples
    float releaseStep = 0.0f;
    BlockSmoother level;

    PeakMeter detected, outputLeft, outputRight;
    ReductionMeter reduction;
};

}  // namespace Zel::H3M
