#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Scatters short grains of what was played: each with its own delay, pitch, direction and pan. Fed back, they
// become clouds.
class GrainCloud final : public H3Effect {
public:
    GrainCloud(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        RateSync,  // kept in states; the rate is always in Hz
        Rate,
        Length,
        Attack,
        Direction,
        Probability,
        RandomPan,
        Pitch,
        RandomPitch,
        PitchQuantize,
        DelaySync,  // the same for delays
        Delay,
        RandomDelay,
        AltDelay,
        Feedback,
        FeedbackDelay,
        LowCut,
        HighCut,
        Mix,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    struct GrainCloudGrain {
        float envelope = 0.0f;  // 0 to 1 and back; sounds while it is above 0
        float envelopeStep = 0.0f, decayStep = 0.0f;
        float speed = 0.0f;  // 0.5 is normal; below 0 is backwards
        double delay = 0.0;  // samples
        float gains[2] = {};

        void play(const DelayRing* recording, float& left, float& right);
    };

    float samplesOf(Parameter time) const;
    void start(GrainCloudGrain& grain);
    float choosePitch() const;  // semitones
    bool choosesReverse() const;
    void tickGrains();

    DelayRing recording[2];  // the last 16 seconds, with the feedback
    DelayRing echo[2];       // what is fed back later
    GrainCloudGrain grains[8];
    int32_t nextGrain = 0;
    float untilGrain = 0.0f;   // in grains
    bool isAlternate = false;  // every second grain

    float grainRate = 0.0f;    // per sample
    float grainLength = 0.0f;  // samples
    float lowCut = 0.0f, highCut = 1.0f;
    float lows[2] = {}, filtered[2] = {};
    BlockSmoother dry, wet, feedback;
};

}  // namespace Zel::H3M
