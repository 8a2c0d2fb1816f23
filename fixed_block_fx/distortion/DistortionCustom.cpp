/*
 * Sends a copy of the input through three bell filters in series, clips it with a separate curve
 * for each half-wave, and mixes it with the dry sound. The bells stand before the clipper, so a
 * boost pushes its band further into the curve. Their positions are fixed at reset, while gains,
 * curve and levels are taken anew in each block.
 */
#include "fixed_block_fx/common/Bell.h"
#include "fixed_block_fx/distortion/KneeClipper.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

constexpr int bandCount = 3;
// Starts the clipper settings at 4 because slots 2 and 3 are empty in the table. Output follows
// the bands, so it is 11 with three of them.
enum Parameter {
    DryWet,
    Drive,
    PositiveSoft = 4,
    PositiveClip,
    NegativeSoft,
    NegativeClip,
    FirstBand,
    Output = FirstBand + bandCount
};

// The default softness lies below its minimum, and acts as that.
constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f},
    {"Drive", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"", UnitEmpty, 0, 7, 0, 0, 0, 1.0f},
    {"", UnitEmpty, 0, 7, 0, 0, 0, 1.0f},
    {"+Soft", UnitPercent, 0, 0, 2, 5, 75, 1.0f},
    {"+Clip", UnitPercent, 0, 0, 25, 5, 50, 1.0f},
    {"-Soft", UnitPercent, 0, 0, 2, 5, 75, 1.0f},
    {"-Clip", UnitPercent, 0, 0, 25, 5, 50, 1.0f},
    {"Low", UnitFilterGain, 1, 1, 0, -180, 180, 0.1f},
    {"Mid", UnitFilterGain, 1, 1, 0, -180, 180, 0.1f},
    {"High", UnitFilterGain, 1, 1, 0, -180, 180, 0.1f},
    {"Output", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
};

constexpr float bandHz[bandCount] = {120.0f, 400.0f, 3000.0f};
constexpr float bandResonance[bandCount] = {0.2f, 0.1f, 0.2f};

// Three bells into a clipper whose curve the musician shapes.
struct DistortionCustomState : Effect {
    void updateParam(int32_t index) {
        // Runs from 0.5 to 64.5, with 32.5 at the default.
        if (index == Drive) paramTarget[index] = paramTarget[index] * 64.0f + 0.5f;
    }

    void reset() {
        oversampler = {};
        for (int i = 0; i < bandCount; ++i)
            initFilterState(bells[i], FilterType::PeakingEQ, 1, Channels::Stereo, positionOfHz(bandHz[i]),
                            bandResonance[i]);
    }

    void process(StereoBlock& block) {
        StereoBlock wet = block;
        for (int i = 0; i < bandCount; ++i) {
            setBellGain(bells[i], smooth(FirstBand + i));
            bells[i].run(wet);
        }
        // A side takes its level first and its softness second, the reverse of the order of the
        // parameters. With a clip of 0.25 and a softness of 0.05, the knee reaches 0.0125 to
        // either side of 0.25. The minimum of 5 in the table keeps the level above 0, as the
        // clipper requires.
        const KneeClipper customClip({smooth(PositiveClip), smooth(PositiveSoft)},
                                     {smooth(NegativeClip), smooth(NegativeSoft)});
        oversampler.process(wet, smooth(Drive, driveSmoothing), customClip);
        mixDryWet(block, scaled(wet, smooth(Output)), smooth(DryWet));
    }

    Oversampler oversampler;
    FilterState bells[bandCount];
};

}  // namespace

constexpr EffectDescriptor distortionCustom =
    describe<DistortionCustomState, parameters>("Distortion Custom");

}  // namespace Zel::FixedBlock
