/*
 * Builds five echo effects from one template, which differ in the channels they carry, in how the
 * sides feed each other and in where the time comes from. A block reads its echo from the line,
 * filters a copy of it, and writes that copy back together with the input. The listener gets the
 * unfiltered echo, so the first repeat is as bright as the input and the third has passed the
 * low-pass twice. The line, the filter and the fades hold the state between blocks, and snapParams
 * has to set the fades before the first read if that is to start at the wanted time.
 */
#include <type_traits>

#include "fixed_block_fx/delays/Damping.h"
#include "fixed_block_fx/delays/DelayTime.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

constexpr EffectParameter dryWet = {"DryWet", UnitWetShare, 0, 0, 50, 0, 100, 1.0f};
constexpr EffectParameter damping = {"Damping", UnitPercent, 0, 0, 100, 0, 100, 1.0f};

constexpr EffectParameter plainParameters[] = {
    dryWet,
    {"Time", UnitMilliseconds, 0, 0, 100, 2, 2000, 1.0f},
    {"Feedbk", UnitPercent, 0, 0, 25, 0, 100, 1.0f},
    damping,
};

constexpr EffectParameter pingPongParameters[] = {
    dryWet,
    {"Time L", UnitMilliseconds, 0, 0, 100, 2, 2000, 1.0f},
    {"Time R", UnitMilliseconds, 0, 0, 100, 2, 2000, 1.0f},
    {"Feedbk", UnitPercent, 0, 0, 25, 0, 100, 1.0f},
    damping,
};

// The time is the number of a division, counted from 1: the default 9 picks entry 8 of the
// caller's lengths.
constexpr EffectParameter syncParameters[] = {
    dryWet,
    {"Time", UnitDivision, 0, 0, 9, 6, 14, 1.0f},
    {"Feedbk", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    damping,
};

enum class Routing { Mono, Stereo, PingPong };
enum class Timing { Milliseconds, Synced };

// A clean echo whose repeats each pass a low-pass once more. In ping-pong each side has its own time, and
// feeds the other.
template <Routing routing, Timing timing>
struct FeedbackDelay : Effect {
    static constexpr bool synced = timing == Timing::Synced;
    static constexpr bool mono = routing == Routing::Mono;
    static constexpr int timeCount = routing == Routing::PingPong ? 2 : 1;
    // Stands inside the template because the second time of ping-pong shifts what follows:
    // Feedback is 3 there and 2 elsewhere. It has to agree with the table that is passed to
    // describe.
    enum Parameter { DryWet, Time, Feedback = Time + timeCount, Damping };
    using Element = std::conditional_t<mono, float, Frame>;

    void updateParam(int32_t index) {
        if (index == Feedback) paramTarget[index] *= 0.99f;
        if (index == Damping) paramTarget[index] = dampingCutoff(paramTarget[index]);
    }

    void reset() {
        line.reset();
        initFilterState(lowpass, FilterType::Lowpass, 0, mono ? Channels::Mono : Channels::Stereo);
    }

    void snapParams() {
        for (int side = 0; side < timeCount; ++side) timeFades[side].snap(requestedDelay(side));
    }

    void process(StereoBlock& block) {
        const Block<Element> echo = readEcho();
        Block<Element> damped = echo;
        lowpass.tune(paramTarget[Damping]);
        lowpass.run(damped);
        // Swaps the sides after the filter, so each filter channel keeps to its own side. With 100
        // ms left and 200 ms right, a sound on the left is heard there at 100 ms, on the right at
        // 300 ms and on the left again at 400 ms.
        if constexpr (routing == Routing::PingPong)
            for (Frame& frame : damped) frame = Frame{frame[1], frame[0]};
        line.writeDelayBlock(addScaled(inputOf(block), damped, smooth(Feedback)));
        mixDryWet(block, echo, smooth(DryWet));
    }

    float requestedDelay(int side) const {
        // Asked for in every block, so a change in the caller's division lengths starts a fade
        // without any change of a setting.
        return synced ? lengthOfDivision(*syncBlock, paramTarget[Time]) : paramTarget[Time + side];
    }

    Block<Element> readEcho() {
        for (int side = 0; side < timeCount; ++side) timeFades[side].stepDelayTimeFade(requestedDelay(side));
        Block<Element> echo = timeFades[0].readDelayBlockFaded(line);
        if constexpr (routing == Routing::PingPong) {
            const StereoBlock right = timeFades[1].readDelayBlockFaded(line);
            // Both reads deliver whole frames. The left side is taken from the first time and the
            // right from the second.
            for (int n = 0; n < blockFrames; ++n) echo[n] = Frame{echo[n][0], right[n][1]};
        }
        return echo;
    }

    static Block<Element> inputOf(const StereoBlock& block) {
        if constexpr (mono)
            return meanOf(block);
        else
            return block;
    }

    DelayTimeFade timeFades[timeCount];
    FilterState lowpass;
    // A synced time is clamped to the limits of SyncedLine, so it needs that line; the plain one
    // has a quarter of its room.
    std::conditional_t<synced, SyncedLine<Element>, PlainLine<Element>> line;
};

}  // namespace

constexpr EffectDescriptor delayMono =
    describe<FeedbackDelay<Routing::Mono, Timing::Milliseconds>, plainParameters>("Delay Mono");
constexpr EffectDescriptor delayStereo =
    describe<FeedbackDelay<Routing::Stereo, Timing::Milliseconds>, plainParameters>("Delay Stereo");
constexpr EffectDescriptor delayPingPong =
    describe<FeedbackDelay<Routing::PingPong, Timing::Milliseconds>, pingPongParameters>("Delay Ping Pong");
constexpr EffectDescriptor delayMonoSync =
    describe<FeedbackDelay<Routing::Mono, Timing::Synced>, syncParameters>("Delay Mono Sync");
constexpr EffectDescriptor delaySync =
    describe<FeedbackDelay<Routing::Stereo, Timing::Synced>, syncParameters>("Delay Sync");

}  // namespace Zel::FixedBlock
