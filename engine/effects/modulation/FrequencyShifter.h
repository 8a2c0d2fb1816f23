#pragma once

#include "engine/blocks/oscillators/Phases.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/spectral/HilbertTransformer.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Moves every frequency by the same number of hertz, so that harmonies turn into
// bells, or slowly beat when it is little.
class FrequencyShifter final : public H3Effect {
public:
    FrequencyShifter(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Mode, Freq, Feedback, Mix, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    enum Direction : int32_t { Up, Down, UpAndDown, Stereo };
    struct Side {
        HilbertTransformer splitter;
        float last = 0.0f, dc = 0.0f;
    };

    void takeDirection();
    float shift(Side& side, float x, const QuadratureOscillator::Outputs& carrier, float sign) const;

    Direction direction = Up, wantedDirection = Up;  // it changes when the wet sound has faded out
    QuadratureOscillator carrier;
    Side sides[2];
    BlockSmoother feedback;
    BlockSmoother mix;
};

}  // namespace Zel::H3M
