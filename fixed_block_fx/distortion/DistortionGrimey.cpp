/*
 * Cuts a band out of the input with two resonant filters, then clips it with a curve that one
 * control bends. Center and Width are turned into a lower and an upper edge, and the filters run
 * one after the other between them. Reset gives them no cutoff, so process tunes both before it
 * runs them.
 */
#include <algorithm>

#include "fixed_block_fx/distortion/KneeClipper.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Drive, Grime, Center, Width, Res, Output };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f}, {"Drive", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Grime", UnitPercent, 0, 0, 50, 1, 99, 1.0f},     {"Center", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Width", UnitPercent, 0, 0, 50, 0, 100, 1.0f},    {"Res", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Output", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
};

// From 20 Hz at 0 to 20 kHz at 1.
float cutoffOfEdge(float edge) {
    // Center and Width together can leave the scale. A center of 0.8 and a width of 0.5 ask for
    // 0.3 and 1.3, which become about 159 Hz and 20 kHz.
    return std::clamp(edge, 0.0f, 1.0f) * 0.49649322f + 0.49649322f;
}

// A band with resonant edges into a clipper that "Grime" makes harder and more asymmetric.
struct DistortionGrimeyState : Effect {
    void updateParam(int32_t index) {
        if (index == Drive) paramTarget[index] = paramTarget[index] * 64.0f + 0.5f;
    }

    void reset() {
        oversampler = {};
        initFilterState(edgeHighPass, FilterType::Highpass, 1, Channels::Stereo);
        initFilterState(edgeLowPass, FilterType::Lowpass, 1, Channels::Stereo);
    }

    void process(StereoBlock& block) {
        const float resonance = smooth(Res), grime = smooth(Grime);
        edgeHighPass.tune(cutoffOfEdge(paramTarget[Center] - paramTarget[Width]), resonance);
        edgeLowPass.tune(cutoffOfEdge(paramTarget[Center] + paramTarget[Width]), resonance);
        StereoBlock wet = block;
        edgeHighPass.run(wet);
        edgeLowPass.run(wet);
        // The range of 1 to 99 in the table keeps the softness between 0.01 and 0.99, within what
        // the clipper takes. At a grime of 0.5 the levels are 0.5 and 0.4, with knees of 0.25 to
        // 0.75 and 0.2 to 0.6.
        const KneeClipper grimeyClip({0.5f, 1.0f - grime}, {0.5f - 0.2f * grime, 1.0f - grime});
        oversampler.process(wet, smooth(Drive, driveSmoothing), grimeyClip);
        mixDryWet(block, scaled(wet, smooth(Output)), smooth(DryWet));
    }

    Oversampler oversampler;
    FilterState edgeHighPass, edgeLowPass;
};

}  // namespace

constexpr EffectDescriptor distortionGrimey =
    describe<DistortionGrimeyState, parameters>("Distortion Grimey");

}  // namespace Zel::FixedBlock
