#pragma once

#include <array>

#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Ten sliders, an octave apart. Each band is a resonator of its own, and their outputs are summed.
class GraphicEQ final : public H3Effect {
public:
    GraphicEQ(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { FirstBand = 0, LastBand = 9, Output, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    // A value for each band, and one for the output after them, in SIMD vectors of four.
    using Lanes = std::array<float, 12>;
    struct Side {
        float previous = 0.0f, beforeThat = 0.0f;  // inputs
        float low = 0.0f;                          // what lies below the lowest band
        Lanes rings{}, ringsBefore{};
    };

    void designBank();
    void updateWeight(int32_t index);
    float processChannel(Side& side, float x) const;

    Lanes feedback1{}, feedback2{};  // of the last output and the one before
    Lanes weights{}, targets{}, scales{};
    float weightSmoothing = 0.0f;
    size_t nextWeight = Output;  // one of them moves in each sample
    float lowGain = 0.0f, lowCoefficient = 0.0f;
    Side left, right;
};

}  // namespace Zel::H3M
