#pragma once

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/reverb/AnimatedReverbTank.h"
#include "engine/effects/dynamics/Compressor.h"
#include "engine/effects/pitch/PitchShifter.h"
#include "engine/effects/reverb/DenseStart.h"
#include "engine/effects/reverb/TankReverb.h"

namespace Zel::H3M {

// A tail that never stands still. It can grow octaves above and below, and a compressor lets it bloom.
class AnimatedReverb final : public TankReverb<AnimatedReverbTank> {
public:
    enum Parameter : int32_t {
        Mode = commonCount,
        ModRate,
        ModDepth,
        LowCut,
        HighCut,
        Octaves,
        OctavesMix,
        Threshold,
        Attack,
        Release,
        parameterCount
    };

    AnimatedReverb(kxDSP_Parent* owner, H3ProcessContext* context);

    void idle() override;                                    // message thread
    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    // An octave of the tail.
    struct Octave {
        PitchShifter shifter;
        BlockSmoother gain{0.0f};
        int32_t delay = 0;         // of the shifter, in frames
        int32_t silentFrames = 0;  // until it has forgotten what it played before

        void add(float* const* channels, int32_t frames, float smoothingSpeed);
    };

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;

    Biquad lowCut, highCut;
    DenseStart<> denseStart;
    Octave up, down;
    Compressor compressor;
};

}  // namespace Zel::H3M
