/*
 * Splits the driven input into four parallel bands, clips them apart from each other, and clips
 * their sum once more. Because a band meets its first clipper alone, a loud bass doesn't squash
 * the treble there; the bands only meet in the second. The filters are the only state of its own
 * that the effect carries from block to block.
 */
#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Drive, Output, FirstBand = 4 };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f}, {"Drive", UnitPercent, 0, 1, 50, 0, 100, 1.0f},
    {"Output", UnitPercent, 0, 9, 50, 0, 100, 1.0f},   {"", UnitEmpty, 1, 8, 0, 0, 1, 1.0f},
    {"Low", UnitPercent, 1, 4, 50, 0, 100, 1.0f},      {"Lo-Mid", UnitPercent, 1, 5, 50, 0, 100, 1.0f},
    {"High-Mid", UnitPercent, 1, 6, 50, 0, 100, 1.0f}, {"High", UnitPercent, 1, 7, 50, 0, 100, 1.0f},
};

constexpr int bandCount = 4;
constexpr float bandHz[bandCount] = {50.0f, 180.0f, 3000.0f, 7000.0f};
constexpr float bandResonance[bandCount] = {0.1f, 0.05f, 0.075f, 0.05f};

// Clips four bands, each by itself, and then their sum. It doesn't oversample.
struct DistortionFuzzState : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Drive) target = target * 4.0f + 0.125f;
        // A curve that is fine at low settings: 50 gives 0.25 + 0.125 = 0.375, and 100 gives 1.25.
        if (index == Output) target = target * target + 0.25f * target;
        // Relies on the bands being the last parameters: one added after them would be multiplied
        // as well. The default 50 becomes a gain of 8.
        if (index >= FirstBand) target *= 16.0f;
    }

    void reset() {
        for (int i = 0; i < bandCount; ++i)
            initFilterState(filters[i], FilterType::Bandpass, 1, Channels::Stereo, positionOfHz(bandHz[i]),
                            bandResonance[i]);
    }

    void process(StereoBlock& block) {
        const StereoBlock driven = scaled(block, smooth(Drive, driveSmoothing));
        StereoBlock sum = {};
        for (int i = 0; i < bandCount; ++i) {
            // Starts from the driven input for each band, not from the band before. At the
            // defaults it is 2.125 * 8 = 17 times the input.
            StereoBlock band = scaled(driven, smooth(FirstBand + i));
            filters[i].run(band);
            asymmetricSoftClip(samplesOf(band));
            for (int n = 0; n < blockFrames; ++n) sum[n] += band[n];
        }
        asymmetricSoftClip(samplesOf(sum));
        mixDryWet(block, scaled(sum, smooth(Output)), smooth(DryWet));
    }

    FilterState filters[bandCount];
};

}  // namespace

constexpr EffectDescriptor distortionFuzz = describe<DistortionFuzzState, parameters>("Distortion Fuzz");

}  // namespace Zel::FixedBlock
