/*
 * Multiplies a high-passed copy of the input by a gain that rises with detected attacks and
 * decays, clips it softly and mixes it with the untouched input. The detector hears the louder
 * channel, and its one gain serves both, so the stereo balance holds until the clipper. Settings
 * are scaled when they change and smoothed in each block.
 */
#include "fixed_block_fx/common/Detectors.h"
#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Attack, Release, Output };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f},
    {"Attack", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Release", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Output", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
};

// Raises the attacks and the decays of a sound by separate amounts, and clips the result softly.
struct TransientShaperState : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Attack) target *= 24.0f;
        if (index == Release) target *= 16.0f;
        // Maps 0 to 1 onto 0.125 to 1, so the lowest setting doesn't mute the wet path; the
        // default of 50 gives 0.4375 + 0.125 = 0.5625.
        if (index == Output) target = target * 0.875f + 0.125f;
    }

    void reset() {
        detector.reset();
        initFilterState(highpass, FilterType::Highpass, 2, Channels::Stereo, positionOfHz(10.0f));
    }

    void process(StereoBlock& block) {
        const float attack = smooth(Attack), release = smooth(Release), output = smooth(Output);
        StereoBlock wet = block;
        highpass.run(wet);
        const Transients transients = detector.detectTransients(louderOf(wet));
        for (int n = 0; n < blockFrames; ++n) {
            // Without a transient the gain is 1. At the default Attack of 0.5 * 24 = 12, a
            // detected attack of 0.25 makes it 4.
            const float gain = (transients.decay[n] * release + transients.attack[n] * attack) + 1.0f;
            wet[n] = (gain * wet[n]) * output;
        }
        asymmetricSoftClip(samplesOf(wet));
        mixDryWet(block, wet, smooth(DryWet));
    }

    TransientDetector detector;
    FilterState highpass;
};

}  // namespace

constexpr EffectDescriptor transientShaper = describe<TransientShaperState, parameters>("Transient Shaper");

}  // namespace Zel::FixedBlock
