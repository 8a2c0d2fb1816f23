/*
 * Turns the louder channel of each frame into an envelope, derives gains from it, and applies them
 * with the make-up gain to a copy of the input. The gains are computed before the optional
 * degrading, which works on that copy only. The mix comes last, so the make-up gain raises the wet
 * share alone.
 */
#include "fixed_block_fx/common/Detectors.h"
#include "fixed_block_fx/common/OnePoleCoefficients.h"
#include "fixed_block_fx/common/RateReducer.h"
#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/dynamics/GainComputer.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Attack, Release, Threshold, Ratio, Oldskool, Output };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 1, 100, 0, 100, 1.0f}, {"Attack", UnitPercent, 0, 3, 50, 0, 100, 1.0f},
    {"Rels", UnitPercent, 0, 4, 50, 0, 100, 1.0f},     {"Thresh", UnitPercent, 0, 5, 0, -50, 0, 1.0f},
    {"Ratio", UnitPercent, 0, 6, 1, 1, 20, 1.0f},      {"Oldskool", UnitSwitch, 0, 6, 0, 0, 1, 1.0f},
    {"Output", UnitGain, 0, 8, 0, -6, 24, 1.0f},
};

// A plain hard-knee compressor. "Oldskool" sends the sound through 12 bits at half the sample rate, while the
// detector still listens to the clean input.
struct BusCompressorState : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Attack) target = poleFromTime(target, onePoleCoefficients.bus.attack);
        if (index == Release) target = poleFromTime(target, onePoleCoefficients.bus.release);
        if (index == Threshold) target = levelOfSetting(target);
        // From here on the slot holds a slope, not a ratio, and process smooths and passes on
        // that. The other three conversions replace their settings in the same way.
        if (index == Ratio) target = slopeOfRatio(target);
    }

    void reset() {
        detector = {};
        hold = {};
        // At 44.1 kHz the halved rate is 22050 Hz, and half of that is this cutoff, the highest
        // frequency such a rate can carry.
        initFilterState(lowpass, FilterType::Lowpass, 1, Channels::Stereo, positionOfHz(11025.0f));
    }

    void process(StereoBlock& block) {
        MonoBlock envelope = louderOf(block);
        detector.follow(envelope, smooth(Attack), smooth(Release));
        const MonoBlock gains = GainComputer(smooth(Threshold), smooth(Ratio)).gainsFor(envelope);

        StereoBlock wet = block;
        if (paramTarget[Oldskool] >= 0.5f) degrade(wet);
        const float makeUp = smooth(Output);
        // Left and right get the same gain, so compression doesn't shift the stereo image.
        for (int n = 0; n < blockFrames; ++n) wet[n] *= makeUp * gains[n];
        mixDryWet(block, wet, smooth(DryWet));
    }

    void degrade(StereoBlock& block) {
        reduceBits(block, 12);
        // The hold adds images above the cutoff, which is why the low-pass has to follow it.
        hold.process(block, 0.5f);
        block[0] += 1e-16f;  // keeps denormals out of the filter
        lowpass.run(block);
        asymmetricSoftClip(samplesOf(block));
    }

    CompressorDetector detector;
    HoldStage hold;
    FilterState lowpass;
};

}  // namespace

constexpr EffectDescriptor busCompressor = describe<BusCompressorState, parameters>("Bus Compressor");

}  // namespace Zel::FixedBlock
