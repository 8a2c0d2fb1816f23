#pragma once

#include "engine/blocks/filters/MultimodeLadderFilter.h"
#include "engine/blocks/filters/SaturatingLadderFilter.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A synthesizer's filter with a distortion after it, in two characters. Another character, response or
// distortion is switched while the output is faded out.
class SaturationFilter final : public H3Effect {
public:
    SaturationFilter(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    // One sample of each side through the filters of character VCF, at their own level. Audio.
    void processFrame(float** in, float** out) override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        FilterType,
        FilterAlgorithm,
        DistortionMode,
        DistortionGain,
        CutoffFrequency,
        ResonanceFactor,
        OutputGain,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    struct Modes {
        int32_t character = 0, response = 0, distortion = 0;
        bool operator==(const Modes&) const = default;
    };
    struct Side {
        SaturatingLadderFilter dcf;
        MultimodeLadderFilter vcf;
    };

    template <class Change>
    void forEachFilter(Change change) {
        for (Side& side : sides) {
            change(side.dcf);
            change(side.vcf);
        }
    }
    void tuneFilters();
    void startFilters();
    void updateDrive(float amount);
    void updateResonance(float amount);
    void advanceFade();

    Modes wanted, applied;
    BlockSmoother outputGain, drive, resonance;
    bool isSmoothing = false;
    float fade = 0.0f, fadeStep = 0.0f;
    Side sides[2];
};

}  // namespace Zel::H3M
