/*
 * Subtracts two moving taps of a delay line from each other, feeds part of the difference back
 * into the line and adds it to the input. An LFO value for each block, scaled by the width and
 * smoothed by DelayOffsets, moves the taps. The designs set the feedback limits, the wet gain and
 * whether the delay glides, and the LFO type decides between free and synced rates.
 */
#include <algorithm>
#include <array>

#include "fixed_block_fx/common/DelayLine.h"
#include "fixed_block_fx/common/Lfo.h"
#include "fixed_block_fx/frame/Describe.h"
#include "fixed_block_fx/modulation/DelayOffsets.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Rate, Feedback, Delay, Width };

// The rate must stay in the second row, as the enumerators above index the parameters.
constexpr std::array<EffectParameter, 5> parametersWith(EffectParameter rate) {
    return {{
        {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f},
        rate,
        {"Feedbk", UnitPercent, 0, 2, 0, -100, 100, 1.0f},
        {"Delay", UnitPercent, 0, 4, 20, 0, 100, 1.0f},
        {"Width", UnitPercent, 0, 5, 80, 0, 100, 1.0f},
    }};
}
constexpr auto freeParameters = parametersWith({"Rate", UnitPercent, 0, 6, 10, 0, 100, 1.0f});
constexpr auto syncParameters = parametersWith({"Rate", UnitDivision, 0, 4, 9, 1, 14, 1.0f});

struct Design {
    float maxFeedback;
    float feedbackTrim = 1.0f;
    bool outputsFeedback = false;  // the wet signal is what enters the line, so without feedback it is dry
    bool smoothsDelay = true;
};

// The difference of two taps can reach twice the signal, so a feedback of 0.45 gives a loop gain
// of up to 0.9. The limit must stay below 0.5 after the trim.
constexpr Design first = {.maxFeedback = 0.45f};
constexpr Design second = {.maxFeedback = 0.4f, .outputsFeedback = true, .smoothsDelay = false};
constexpr Design withTempo = {.maxFeedback = 0.4f, .feedbackTrim = 0.7f};

// Two taps move in opposite directions around the delay, and their difference is the comb signal.
template <const Design& design, class Lfo>
struct Flanger : Effect {
    static constexpr bool synced = Lfo::synced;

    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Rate) lfo.setRate(target);
        if (index == Feedback) target *= design.maxFeedback;
        if (index == Delay) target = target * 11.609978f * 44.1f;  // up to 512 samples
        if (index == Width) widthFactor = target * 0.98f;
        // The depth depends on both Delay and Width, so it is derived again at each call. With
        // both at their defaults, the delay is 0.2 * 512 = 102.4 samples and the depth 0.8 * 0.98
        // * 102.4 = 80.3. This overwrites the target of Width, so a new raw value must be
        // converted before a call for another index.
        paramTarget[Width] = widthFactor * paramTarget[Delay];
    }

    void reset() {
        line.reset();
        lfo.reset();
        delayOffsets = {};
    }

    void process(StereoBlock& block) {
        const float delay = design.smoothsDelay ? smooth(Delay) : paramTarget[Delay];
        const float feedback = smooth(Feedback) * design.feedbackTrim;
        const float combGain = design.outputsFeedback ? feedback : 0.707f;
        const StereoBlock offsets = delayOffsets.next(lfo.next(syncBlock) * smooth(Width));
        StereoBlock wet;
        for (int n = 0; n < blockFrames; ++n) {
            // At an offset of 0 both taps read the same place and cancel, which leaves the wet
            // signal dry.
            const Frame comb = readTap(delay - offsets[n]) - readTap(delay + offsets[n]);
            line.write(block[n] + feedback * comb);
            wet[n] = block[n] + combGain * comb;
        }
        mixDryWet(block, wet, smooth(DryWet));
    }

    // An age below 1 would read the place that is about to be written.
    Frame readTap(Frame ages) const {
        return Frame{line.readAtAge(std::max(ages[0], 1.0f))[0], line.readAtAge(std::max(ages[1], 1.0f))[1]};
    }

    float widthFactor = 0.0f;  // the depth as a share of the delay
    Lfo lfo{{.shape = synced ? lfoTriangle : lfoSine, .rightPhase = 0.25f, .rateRange = 0.5f}};
    DelayOffsets delayOffsets;
    DelayLine<Frame, 4096> line;
};

}  // namespace

constexpr EffectDescriptor flanger = describe<Flanger<first, FreeLfo>, freeParameters>("Flanger");
constexpr EffectDescriptor flanger2 = describe<Flanger<second, FreeLfo>, freeParameters>("Flanger 2");
constexpr EffectDescriptor flangerSync =
    describe<Flanger<withTempo, JumpingSyncedLfo>, syncParameters>("Flanger Sync");

}  // namespace Zel::FixedBlock
