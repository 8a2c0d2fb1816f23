/*
 * Plays tempo-synced echoes from up to four positions on one stereo line, whose distance from the
 * write position wavers with two slow oscillators. Every block takes the length of the division
 * anew, modulates it, and reads the line in one of two ways: with a time that glides sample by
 * sample, or with a jump or crossfade. Both ways keep their place in the same time member, so a
 * change of Ramp carries on from where the other left off. The echo is then filtered and clipped
 * before it is both heard and fed back.
 */
#include "fixed_block_fx/common/Lfo.h"
#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/delays/DelayTime.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

constexpr int headCount = 4;
enum Parameter { DryWet, Time, Feedback, Ramp, Head, Tone = Head + headCount, Spread, WowFlutter };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 50, 0, 100, 1.0f},  {"Time", UnitDivision, 0, 1, 9, 6, 14, 1.0f},
    {"Feedbk", UnitPercent, 0, 2, 50, 0, 100, 1.0f},   {"Ramp", UnitPercent, 0, 3, 50, 0, 100, 1.0f},
    {"Head1", UnitPercent, 0, 4, 100, 0, 100, 1.0f},   {"Head2", UnitPercent, 0, 5, 0, 0, 100, 1.0f},
    {"Head3", UnitPercent, 0, 6, 0, 0, 100, 1.0f},     {"Head4", UnitPercent, 0, 7, 0, 0, 100, 1.0f},
    {"Tone", UnitPercent, 0, 8, 50, 0, 100, 1.0f},     {"Spread", UnitPercent, 0, 9, 50, 0, 100, 1.0f},
    {"WowFlut", UnitPercent, 0, 11, 50, 0, 100, 1.0f},
};

// A tape echo with wow, flutter and four playback heads. The delay of each head is that of the one before
// times the spread.
struct DelayTapeSyncState : Effect {
    static constexpr bool synced = true;

    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        // Reaches 1.2, so the loop can gain with each pass. The soft clipper in process bounds the
        // echo before that factor is applied.
        if (index == Feedback) target *= 1.2f;
        if (index == Ramp) target = rampPole(target);
        // Runs from 0.25 to 1. The setting 50 gives 0.625, so a first head at 10000 samples puts
        // the others at about 6250, 3906 and 2441.
        if (index == Spread) target = target * 0.75f + 0.25f;
        if (index == WowFlutter) target *= 0.05f;
    }

    void reset() {
        line.reset();
        initFilterState(lowpass, FilterType::Ladder4, 1, Channels::Stereo);
        initFilterState(highpass, FilterType::Highpass, 0, Channels::Stereo);
        slowLfo.phase = fastLfo.phase = 0.0f;
    }

    void snapParams() { time = lengthOfDivision(*syncBlock, paramTarget[Time]); }

    void process(StereoBlock& block) {
        const float length = lengthOfDivision(*syncBlock, paramTarget[Time]);
        // The depth is at most 0.05, so with both oscillators at 1 the length grows by 0.05 * 0.5,
        // or 2.5 percent.
        const float modulated =
            length * (1.0f + smooth(WowFlutter) * (0.4f * slowLfo.next() + 0.1f * fastLfo.next()));
        StereoBlock echo =
            rampSmooths(paramTarget[Ramp]) ? readSmoothing(modulated) : readSwitching(modulated, length);

        // One control moves both edges of the band, and a higher tone widens it: at 0.5 the
        // low-pass is near 8 kHz and the high-pass near 95 Hz.
        const float tone = smooth(Tone);
        lowpass.tune(tone * 0.099639565f + 0.8773085f);  // 4 to 16 kHz
        highpass.tune(0.6911337f - tone * 0.16549774f);  // 300 to 30 Hz
        lowpass.run(echo);
        highpass.run(echo);
        asymmetricSoftClip(samplesOf(echo));
        // Has to come before the mix, which overwrites the dry input that the line needs.
        line.writeDelayBlock(addScaled(block, echo, smooth(Feedback)));
        mixDryWet(block, echo, smooth(DryWet));
    }

    // Only this way of reading follows a change of "Spread".
    StereoBlock readSmoothing(float target) {
        StereoBlock sum = {};
        Block<double> ages = smoothDelayTime(time, target, paramTarget[Ramp]);
        for (int head = 0; head < headCount; ++head) {
            // The ages build up from head to head, so this step can't be skipped for a silent
            // head: the heads after it would play too late.
            if (head > 0) spreadAges(ages);
            const float level = smooth(Head + head);
            if (level != 0.0f) sum = addScaled(sum, line.readAtAges(ages), level);
        }
        return sum;
    }

    void spreadAges(Block<double>& ages) {
        float& spread = paramCurrent[Spread];
        for (double& age : ages) {
            // Settles at 0.999 of the target, and gets there within a few samples. A target of
            // 0.625 ends at 0.624375.
            spread = 0.001f * spread + 0.999f * (paramTarget[Spread] * 0.999f);
            age *= spread;
        }
    }

    // The time that is kept is the unmodulated one, so deep wow makes every block a crossfade.
    StereoBlock readSwitching(float target, float unmodulated) {
        StereoBlock sum = {};
        float from = float(time), to = target;
        // Decided once, from the first head. The later heads follow it even where the spread has
        // shrunk their own distance below the limit.
        const bool crossfades = needsCrossfade(from, to);
        for (int head = 0; head < headCount; ++head) {
            const float level = smooth(Head + head);
            if (level != 0.0f)
                sum = addScaled(sum, crossfades ? readCrossfaded(line, from, to) : line.readDelayBlock(to),
                                level);
            from *= paramCurrent[Spread];
            to *= paramCurrent[Spread];
        }
        time = unmodulated;
        return sum;
    }

    double time = 0.0;                           // of the first head, in samples
    LfoState slowLfo = {.blockStep = 9.6e-4f};   // wow, 0.66 Hz
    LfoState fastLfo = {.blockStep = 0.01152f};  // flutter, 7.9 Hz
    FilterState lowpass, highpass;
    SyncedLine<Frame> line;
};

}  // namespace

constexpr EffectDescriptor delayTapeSync = describe<DelayTapeSyncState, parameters>("Delay Tape Sync");

}  // namespace Zel::FixedBlock
