/*
 * Copies the input block, darkens the copy with four low-pass sections in series, passes it
 * through the hold stage and mixes it with the dry input. The filter comes first so that less
 * treble is left to alias when the hold lowers the rate. The targets that process reads have
 * already been converted by updateParam.
 */
#include <array>

#include "fixed_block_fx/common/RateReducer.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

constexpr EffectParameter resamplerParameters[] = {
    {"DryWet", UnitWetShare, 0, 1, 100, 0, 100, 1.0f},
    {"Rate", UnitPercent, 0, 2, 0, 0, 100, 1.0f},
    {"Decim", UnitPercent, 0, 3, 0, 0, 100, 1.0f},
};

// A gentler hold stage behind an eight-pole low-pass, which "Rate" opens.
struct ResamplerState : Effect {
    enum Parameter { DryWet, Rate, Decimation };

    // Two poles that take four steps for each frame. The output is inverted.
    struct Section {
        // A constant input settles with the band at 0 and the low at minus the input. The chain
        // has four sections, so the inversions cancel and the wet signal keeps its polarity.
        Frame next(Frame input, float coefficient) {
            for (int step = 0; step < 4; ++step) {
                sectionLow = sectionLow - sectionBand * coefficient;
                sectionBand = ((input + sectionLow) - sectionBand) * coefficient + sectionBand;
            }
            return sectionLow;
        }

        Frame sectionBand = {}, sectionLow = {};
    };

    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Rate) target = target * 0.45f + 0.05f;
        if (index == Decimation) target = holdStep(target * 0.4f);
    }

    void reset() {
        sections = {};
        hold = {};
    }

    void process(StereoBlock& block) {
        StereoBlock wet = block;
        for (Frame& frame : wet)
            for (Section& section : sections) frame = section.next(frame, paramTarget[Rate]);
        hold.process(wet, paramTarget[Decimation]);
        mixDryWet(block, wet, smooth(DryWet));
    }

    std::array<Section, 4> sections;
    HoldStage hold;
};

}  // namespace

constexpr EffectDescriptor resampler = describe<ResamplerState, resamplerParameters>("Resampler");

}  // namespace Zel::FixedBlock
