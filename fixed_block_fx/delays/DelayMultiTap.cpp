/*
 * Plays three copies of the summed input at their own delay, level and pan, and feeds their sum
 * back into the one line they share. A block is read from the line first; then the new input plus
 * the scaled echo goes back in, and the output is mixed last, because the block still holds the
 * dry sound until then. The fades in the tap times carry over from block to block.
 */
#include <algorithm>

#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/delays/Damping.h"
#include "fixed_block_fx/delays/DelayTime.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

constexpr int tapCount = 3;
// The order must match the table below. Time, Pan and Gain each open a run of three slots, so
// Feedback is 4, Damping 8 and the last gain 11.
enum Parameter { DryWet, Time, Feedback = Time + tapCount, Pan, Damping = Pan + tapCount, Gain };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 50, 0, 100, 1.0f},
    {"Time 1", UnitMilliseconds, 0, 0, 100, 2, 2000, 1.0f},
    {"Time 2", UnitMilliseconds, 0, 0, 100, 2, 2000, 1.0f},
    {"Time 3", UnitMilliseconds, 0, 0, 100, 2, 2000, 1.0f},
    {"Feedbk", UnitPercent, 0, 0, 25, 0, 100, 1.0f},
    {"Pan 1", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Pan 2", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Pan 3", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Damping", UnitPercent, 0, 0, 100, 0, 100, 1.0f},
    {"Gain 1", UnitPercent, 0, 0, 25, 0, 100, 1.0f},
    {"Gain 2", UnitPercent, 0, 0, 25, 0, 100, 1.0f},
    {"Gain 3", UnitPercent, 0, 0, 25, 0, 100, 1.0f},
};

// Three panned taps on one mono line. All that enters the line is clipped and damped.
struct DelayMultiTapState : Effect {
    void updateParam(int32_t index) {
        // Converts the target in place, so it needs a freshly set value: run twice on a setting of
        // 100, it would leave 0.98 instead of 0.99.
        if (index == Feedback) paramTarget[index] *= 0.99f;
        if (index == Damping) paramTarget[index] = dampingCutoff(paramTarget[index]);
    }

    void reset() {
        line.reset();
        initFilterState(lowpass, FilterType::Lowpass, 0, Channels::Mono);
    }

    void snapParams() {
        for (int tap = 0; tap < tapCount; ++tap) timeFades[tap].snap(paramTarget[Time + tap]);
    }

    void process(StereoBlock& block) {
        StereoBlock echo = {};
        float gainSum = 0.0f;
        for (int tap = 0; tap < tapCount; ++tap) {
            const float gain = smooth(Gain + tap), pan = smooth(Pan + tap);
            timeFades[tap].stepDelayTimeFade(paramTarget[Time + tap]);
            const MonoBlock delayed = timeFades[tap].readDelayBlockFaded(line);
            for (int n = 0; n < blockFrames; ++n) echo[n] += (gain * delayed[n]) * Frame{1.0f - pan, pan};
            gainSum += gain;
        }

        // The pan weights of a tap add up to 1, so left plus right is the sum of the taps after
        // their gains. Three gains of 1 would triple the loop, hence 0.99 / 3 = 0.33 at full
        // feedback. The floor of 1 keeps low gains from raising the feedback, and rules out a
        // division by zero.
        const float feedback = smooth(Feedback) / std::max(gainSum, 1.0f);
        MonoBlock input;
        for (int n = 0; n < blockFrames; ++n)
            input[n] = (echo[n][0] + echo[n][1]) * feedback + (block[n][0] + block[n][1]);
        asymmetricSoftClip(input);
        lowpass.tune(paramTarget[Damping]);
        lowpass.run(input);
        line.writeDelayBlock(input);
        mixDryWet(block, echo, smooth(DryWet));
    }

    DelayTimeFade timeFades[tapCount];
    FilterState lowpass;
    PlainLine<float> line;
};

}  // namespace

constexpr EffectDescriptor delayMultiTap = describe<DelayMultiTapState, parameters>("Delay Multi-Tap");

}  // namespace Zel::FixedBlock
