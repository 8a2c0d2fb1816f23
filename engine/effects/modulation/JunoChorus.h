#pragma once

#include "engine/effects/H3Effect.h"
#include "engine/effects/modulation/JunoChorusCore.h"

namespace Zel::H3M {

// The chorus of the J106 as an effect. While it is on, it works on the mono sum of its input.
class JunoChorus final : public H3Effect {
public:
    JunoChorus(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio thread

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;
    void rest(int32_t) override;

    enum Parameter : int32_t { Mode1, Mode2, Noise, DryWetMix, parameterCount };
    static const kxParameterInfo parameters[parameterCount];
    static constexpr int32_t longestChunk = 128;

    void renderChunk(float* left, float* right, int32_t frames, bool isInputSilent);

    JunoChorusCore core;
    float stereoShare = 1.0f;  // of the input's side signal, which fades out as the chorus fades in
};

}  // namespace Zel::H3M
