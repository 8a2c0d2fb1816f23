#include <array>

#include "fixed_block_fx/common/RateReducer.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

// The step of the hold stage: 1 at a depth of 0.
float holdStep(float depth) {
    const float square = (1.0f - depth) * (1.0f - depth);
    return square * square;
}

template <int32_t defaultWet, int32_t defaultDecimation, int32_t defaultBits>
constexpr EffectParameter decimatorParameters[] = {
    {"DryWet", UnitWetShare, 0, 1, defaultWet, 0, 100, 1.0f},
    {"Decim", UnitPercent, 0, 2, defaultDecimation, 0, 100, 1.0f},
    {"BitReduc", UnitPercent, 0, 2, defaultBits, 4, 32, 1.0f},
};

// Holds samples for up to 625 frames, and cuts their word length. Nothing is smoothed.
struct DecimatorState : Effect {
    enum Parameter { DryWet, Decimation, Bits };

    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Decimation) target = holdStep(target * 0.8f);
        if (index == Bits) target *= 100.0f;  // rounding makes 5, 10, 15, 20, 23, 27 and 30 one bit less
    }

    void reset() { hold = {}; }

    void process(StereoBlock& block) {
        StereoBlock wet = block;
        hold.process(wet, paramTarget[Decimation]);
        reduceBits(wet, int(paramTarget[Bits]));
        mixDryWet(block, wet, paramTarget[DryWet]);
    }

    HoldStage hold;
};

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

constexpr EffectDescriptor decimator = describe<DecimatorState, decimatorParameters<100, 0, 32>>("Decimator");
constexpr EffectDescriptor sp1200Ring =
    describe<DecimatorState, decimatorParameters<92, 6, 8>>("SP1200 ring");
constexpr EffectDescriptor resampler = describe<ResamplerState, resamplerParameters>("Resampler");

}  // namespace Zel::FixedBlock
