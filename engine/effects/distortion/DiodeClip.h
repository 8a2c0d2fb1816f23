#pragma once

#include "engine/blocks/filters/EQBand.h"
#include "engine/blocks/filters/StateVariableFilter.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/core/H3AudioBuffer.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A square-wave fuzz: it is as loud as the sound, and changes sign with it.
class DiodeClip final : public H3Effect {
public:
    DiodeClip(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { InHP, EnvRate, OutHP, OutLP, Wide, Solo, Oversampling, Level, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    struct Side {
        float envelope = 1e-8f;
        float slow = 0.0f;  // the sound's lowest part, which decides on the sign
        float lastSign = 0.0f;
    };

    float makeSquare(int32_t channel, float x);

    float envelopeCoefficient = 0.0f, slowCoefficient = 0.0f;
    BlockSmoother level;
    BlockSmoother dry, rightSign;  // Solo and Wide
    EQBand inputHighPass[2], outputHighPass, outputLowPass;
    StateVariableFilter smoother;
    Side sides[2];
    H3AudioBuffer wet[2];
};

}  // namespace Zel::H3M
