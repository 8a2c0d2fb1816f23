#pragma once

#include "engine/blocks/reverb/AllpassChain.h"
#include "engine/blocks/reverb/EarlyReflections.h"
#include "engine/effects/character/DoubleVibrato.h"
#include "engine/effects/eq/FourBandEQ.h"
#include "engine/effects/reverb/ReverbEffect.h"

namespace Zel::H3M {

// A vast, soft space for pads: long early reflections, a tail that can open slowly and is modulated in pitch,
// with an equaliser and a compressor after it.
class AlgorithmicReverb final : public ReverbEffect {
public:
    enum Parameter : int32_t {
        Room = commonCount,
        Early,
        Diffusion,
        ModRate,
        ModDepth,
        Squash,
        LowGain,
        MidGain,
        MidFreq,
        HighGain,
        LowCut,
        HighCut,
        parameterCount
    };

    AlgorithmicReverb(kxDSP_Parent* owner, H3ProcessContext* context);

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;
    void updatePreDelay() override;
    void updateRoom() override;
    void forward(int32_t index);  // to the effects inside
    void smoothSettings(int32_t frames);
    void playTail(float& left, float& right);

    EarlyReflections reflections;
    // Two pairs: what leaves the first goes through the second, and back into the other side of the first.
    AllpassChain chains[2][2];
    DoubleVibrato vibratos[2];  // after each pair
    float backLeft = 0.0f, backRight = 0.0f;
    BlockSmoother feedback;   // of each pair
    BlockSmoother place;      // in the chains, where the tail is tapped
    BlockSmoother diffusion;  // coefficient
    BlockSmoother dulling;    // Hz, of the low-passes in the chains
    BlockSmoother early;      // gain

    FourBandEQ equaliser;
    Compressor compressor;
};

}  // namespace Zel::H3M
