#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A digital device that fails: a band of the sound stutters and is downsampled and bit-crushed, and all of it
// keeps changing.
class DigitalDistortion final : public H3Effect {
public:
    enum Parameter : int32_t {
        DigitalDepth,
        DigitalVary,
        DigitalBits,
        DigitalRate,
        DigitalStutter,
        DigitalStutterLen,
        DigitalInputHP,
        DigitalInputLP,
        DigitalWetLP,
        DigitalEnv,
        DigitalStereo,
        publicCount,
        DigitalDepthOffset = publicCount,  // scales DigitalDepth
        parameterCount
    };

    DigitalDistortion(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override { settle(); }

    static const kxParameterInfo parameters[parameterCount];

    // Plays a piece of the last moments again, several times, and then goes back to what comes in.
    struct Stutter {
        DelayRing line;
        int32_t length = 1, mostRepeats = 2;
        int32_t played = 0, repeats = 0;
        int32_t offset = 0, previousOffset = 0;  // behind the input, in samples
        float fade = 1.0f;                       // from the previous one

        float next(float x, float fadeStep);
        bool advance();  // whether it went back to the input
        void restart();
        void jumpTo(int32_t newOffset);
    };
    struct Side {
        float low = 0.0f, lower = 0.0f;  // the band lies between them
        Stutter stutter;
        float untilNext = 0.5f, held = 0.0f, dc = 0.0f;
        float smooth = 0.0f;
    };

    void settle();
    void wander();
    void updateControls();
    void updateFilters();
    float followInput(float left, float right);
    float reduce(Side& side, float x, bool isRough) const;

    BlockSmoother depth;
    float boost = 1.0f;  // lets depths above the middle reach full amount sooner
    float envelope = 0.0f, slowEnvelope = 0.0f, envelopeCoefficient = 0.0f;

    ControlTick tick, bitsTick, rateTick, lengthTick;
    float filterSmoothing = 0.0f, wanderSmoothing = 0.0f;  // for each control tick
    BlockSmoother bits, rate, length;
    BlockSmoother highPass, lowPass, wetLowPass;  // Hz
    float highPassCoefficient = 0.0f, lowPassCoefficient = 0.0f, wetCoefficient = 0.0f;

    float levels = 32768.0f, levelGain = 1.0f;
    float holdSamples = 1.0f;
    float fadeStep = 1.0f, dcCoefficient = 0.0f;
    Side sides[2];
};

}  // namespace Zel::H3M
