/*
 * Follows the level of the input and steers a band-pass with it, then mixes the filtered copy with
 * the dry input. Each block first becomes a mono envelope, which is scaled and then smoothed by
 * the detector, and the frame loop sets the cutoff from it. The detector and the filter carry
 * their states from block to block until a reset.
 */
#include "fixed_block_fx/common/Detectors.h"
#include "fixed_block_fx/common/OnePoleCoefficients.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Res, Attack, Release, Center, Sensitivity };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f}, {"Res", UnitPercent, 0, 1, 75, 0, 100, 1.0f},
    {"Attack", UnitPercent, 0, 2, 30, 0, 100, 1.0f},   {"Rels", UnitPercent, 0, 3, 30, 0, 100, 1.0f},
    {"Center", UnitPercent, 0, 4, 50, 0, 100, 1.0f},   {"Sens", UnitPercent, 0, 4, 50, 0, 100, 1.0f},
};

// A band-pass that the level of the louder channel moves from 40 Hz up to 15 kHz, frame by frame.
struct AutoWahState : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Res) target *= 0.8f;
        if (index == Attack) target = poleFromTime(target, onePoleCoefficients.wah.attack);
        if (index == Release) target = poleFromTime(target, onePoleCoefficients.wah.release);
        // Shifts the envelope by -0.5 to 0.5. At -0.5 the cutoff stays at its lowest until the
        // envelope passes 0.5.
        if (index == Center) target -= 0.5f;
        if (index == Sensitivity) target = target * 16.0f + 0.25f;
    }

    void reset() {
        detector = {};
        initFilterState(filter, FilterType::Bandpass, 1, Channels::Stereo);
    }

    void process(StereoBlock& block) {
        MonoBlock envelope = scaled(louderOf(block), paramTarget[Sensitivity]);
        detector.follow(envelope, paramTarget[Attack], paramTarget[Release]);
        StereoBlock wet = block;
        filter.resonance = paramTarget[Res];
        for (int n = 0; n < blockFrames; ++n) {
            // With a shift of 0 and an envelope of 0.4, the position is 0.4 * 0.426 + 0.546 =
            // 0.717.
            filter.cutoff =
                clampOrLowest(paramTarget[Center] + envelope[n], 0.0f, 1.0f) * 0.42599636f + 0.546313f;
            // The coefficients must follow the new cutoff before the frame is filtered.
            filter.updateCoefficients(&filter);
            filter.processElement(&filter, &samplesOf(wet)[2 * n]);
        }
        mixDryWet(block, wet, smooth(DryWet));
    }

    CompressorDetector detector;
    FilterState filter;
};

}  // namespace

constexpr EffectDescriptor autoWah = describe<AutoWahState, parameters>("Auto Wah");

}  // namespace Zel::FixedBlock
