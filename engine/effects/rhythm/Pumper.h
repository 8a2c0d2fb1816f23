#pragma once

#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ReadOut.h"

namespace Zel::H3M {

// Ducks the sound on every beat as if a bass drum pressed it down, and lets it rise again until the next one.
class Pumper final : public H3Effect {
public:
    Pumper(kxDSP_Parent* owner, H3ProcessContext* context);

    // 8: changes with the curve that an editor draws. 9 or "cPos": seconds since the trigger. Message thread.
    const void* getProperty(uint32_t property, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void notify(uint32_t flags, double jump) override;       // audio
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    enum Parameter : int32_t {
        Depth,
        AttackTime,
        HoldTime,
        ReleaseTime,
        ReleaseShape,
        Shift,
        Speed,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    enum Stage { Duck, Hold, Release, Rest };

    double samplesToBeat(double samplesFromBlockStart) const;
    void trigger();
    float nextGain();
    void enter(Stage next);

    double untilTrigger = 0.0;  // samples
    double sinceTrigger = 0.0;  // samples
    float cyclesPerBeat = 1.0f;
    double shift = 0.0;  // samples from the beat to the trigger

    Stage stage = Rest;
    float progress = 0.0f;  // of the stage, 0 to 1
    float rates[4] = {};    // of the stages, per sample
    float releaseExponent = 1.0f;

    // The gain is floor + shape x range. Shape runs from 1 down to almost 0 and back.
    float shape = 1.0f, shapeStep = 0.0f;
    int32_t untilShapeStep = 0;  // samples
    float floor = 0.0f, wantedFloor = 0.0f;
    float range = 1.0f;
    float gain = 1.0f;

    CountReadOut changes;  // of the curve that an editor draws
    ReadOut position;      // seconds since the trigger
};

}  // namespace Zel::H3M
