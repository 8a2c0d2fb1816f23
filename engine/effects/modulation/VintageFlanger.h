#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A vintage flanger, whose feedback clips on one side of the wave. Headroom says where.
class VintageFlanger final : public H3Effect {
public:
    // With strong feedback, it self-oscillates at the top of the knob.
    VintageFlanger(kxDSP_Parent* owner, H3ProcessContext* context, bool hasStrongFeedback = true);

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // audio
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t { Rate, Depth, Feedback, Headroom, Mix, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    float wantedDelay() const { return (phase > 0.5f ? 1.0f - phase : phase) * range + shortest; }

    const bool hasStrongFeedback;
    float phase = 0.0f;                   // 0 to 1
    float increment = 0.0f;               // cycles per sample
    float shortest = 0.0f, range = 0.0f;  // of the delay, in samples; half the range is used
    float delay = 0.0f;                   // samples; follows the sweep softly

    DelayRing rings[2];
    TwoPole<> feedbackFilter;  // its band feeds back
    float feedbackLow = 0.0f;
    float feedbackGain = 0.0f;
    float floor = 0.0f;  // where the feedback clips, below 0
    BlockSmoother inputGain, mix;
};

}  // namespace Zel::H3M
