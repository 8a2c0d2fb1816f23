#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/pitch/PeriodDetector.h"
#include "engine/effects/pitch/VocalDoublerVoice.h"

namespace Zel::H3M {

// Up to eight more singers who sing what the lead sings, each a little detuned and delayed, from left to
// right.
class VocalDoubler final : public H3Effect {
public:
    VocalDoubler(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { VoiceNum, Pitch, PitchSpeed, Delay, Spread, LeadVol, DoubVol, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    void layoutVoices();

    DelayRing ring;
    PeriodDetector detector;
    DoublerVariation variation;
    VocalDoublerVoice voices[8];
    BlockSmoother leadLevel{1.0f}, doublerLevel{1.0f};
    float leadRight = 1.0f;  // gain; the lead leaves the right side to a single double
    float leadRightTarget = 1.0f;
};

}  // namespace Zel::H3M
