/*
 * Implements an echo whose feedback loop runs through a soft clipper, a low-pass and a high-pass,
 * in a plain and a tempo-synced form. Each block is read from the delay line first, then clipped,
 * added to the dry input, filtered and written back. The delay time either glides for each frame
 * or, in the synced form without a ramp, changes at once with a crossfade where needed.
 */
#include <type_traits>
#include <utility>

#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/delays/DelayTime.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

// These index `paramTarget` in the order of the table rows. The plain table has no row for Ramp,
// so only the synced form may read that value.
enum Parameter { DryWet, Time, Feedback, Ramp };

constexpr EffectParameter plainParameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 50, 0, 100, 1.0f},
    {"Time", UnitMilliseconds, 0, 0, 100, 2, 2000, 1.0f},
    {"Feedbk", UnitPercent, 0, 0, 25, 0, 100, 1.0f},
};

constexpr EffectParameter syncParameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 50, 0, 100, 1.0f},
    {"Time", UnitDivision, 0, 0, 9, 6, 14, 1.0f},
    {"Feedbk", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Ramp", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
};

// A bucket-brigade echo: band-limited, saturating, and bending in pitch when its time changes. Feedback above
// 1 oscillates at the level of the clipper. The synced form clips only what it feeds back.
template <bool followsTempo>
struct AnalogDelay : Effect {
    static constexpr bool synced = followsTempo;

    void updateParam(int32_t index) {
        // At a converted value of 1, the synced loop gain is 1.4, and the plain one is 0.99 * 1.2
        // = 1.188 with the factor in `process`.
        if (index == Feedback) paramTarget[index] *= synced ? 1.4f : 0.99f;
        if (index == Ramp) paramTarget[index] = rampPole(paramTarget[index]);
    }

    void reset() {
        line.reset();
        initFilterState(lowpass, FilterType::Ladder4, 1, Channels::Stereo, positionOfHz(7000.0f));
        initFilterState(highpass, FilterType::Highpass, 1, Channels::Stereo, positionOfHz(120.0f));
    }

    // Starts at the target, so that no glide from an old time is heard. The synced form needs a
    // valid `syncBlock` here already.
    void snapParams() { time = targetTime(); }

    void process(StereoBlock& block) {
        // Reading before writing works because the line keeps delays longer than one block.
        const StereoBlock echo = readEcho();
        StereoBlock clipped = echo;
        asymmetricSoftClip(samplesOf(clipped));
        StereoBlock input = addScaled(block, clipped, smooth(Feedback) * (synced ? 1.0f : 1.2f));
        lowpass.run(input);
        highpass.run(input);
        line.writeDelayBlock(input);
        // The mix overwrites the dry block, so it has to follow the computation of the loop input.
        mixDryWet(block, synced ? echo : clipped, smooth(DryWet));
    }

    float targetTime() const {
        return synced ? lengthOfDivision(*syncBlock, paramTarget[Time]) : paramTarget[Time];
    }

    StereoBlock readEcho() {
        const float target = targetTime();
        if constexpr (synced) {
            if (!rampSmooths(paramTarget[Ramp])) {
                // The exchange leaves `time` at the new target, so a ramp that is turned on later
                // glides from the delay in use.
                const float from = float(std::exchange(time, target));
                return needsCrossfade(from, target) ? readCrossfaded(line, from, target)
                                                    : line.readDelayBlock(target);
            }
        }
        // An age of its own for each frame moves the read position steadily, which bends the pitch
        // during a glide.
        return line.readAtAges(smoothDelayTime(time, target, synced ? paramTarget[Ramp] : sampleSmoothing));
    }

    double time = 0.0;  // in samples
    FilterState lowpass, highpass;
    std::conditional_t<synced, SyncedLine<Frame>, PlainLine<Frame>> line;
};

}  // namespace

constexpr EffectDescriptor delayAnalog = describe<AnalogDelay<false>, plainParameters>("Delay Analog");
constexpr EffectDescriptor delayAnalogSync = describe<AnalogDelay<true>, syncParameters>("Delay Analog Sync");

}  // namespace Zel::FixedBlock
