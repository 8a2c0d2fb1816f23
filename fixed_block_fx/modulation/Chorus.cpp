/*
 * Mixes the input with several moving reads of a delay line that also takes back part of their
 * sum. For each block, the LFO gives one target, DelayOffsets spreads it into an offset for each
 * frame, and the voices add it to the delay, each with its own factors. The voice types supply the
 * reads and the ranges that updateParam applies, so a new one needs the same constants and
 * methods.
 */
#include <cmath>

#include "fixed_block_fx/common/DelayLine.h"
#include "fixed_block_fx/common/Lfo.h"
#include "fixed_block_fx/frame/Describe.h"
#include "fixed_block_fx/modulation/DelayOffsets.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Delay, Amount, Width, Feedback, Rate };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f}, {"Delay", UnitPercent, 0, 4, 20, 0, 100, 1.0f},
    {"Amount", UnitPercent, 0, 5, 80, 0, 100, 1.0f},   {"Width", UnitPercent, 0, 5, 80, 0, 100, 1.0f},
    {"Feedback", UnitPercent, 0, 5, 50, 0, 100, 1.0f}, {"Rate", UnitPercent, 0, 6, 10, 0, 100, 1.0f},
};

using Line = DelayLine<Frame, 16384>;

// One voice for each output: it reads at an age of its own, on its own side or on the other.
Frame readOwnSide(const Line& line, Frame ages) {
    return Frame{line.readAtAge(ages[0])[0], line.readAtAge(ages[1])[1]};
}

Frame readOtherSide(const Line& line, Frame ages) {
    return Frame{line.readAtAge(ages[0])[1], line.readAtAge(ages[1])[0]};
}

struct FourVoices {
    // Four voices in phase add up to 4 times the signal, so a feedback of at most 0.2 keeps the
    // loop gain at 0.8, below 1.
    static constexpr float amountRange = 0.35f, lowestAmount = 0.1f, maxFeedback = 0.2f;

    void reset() {}

    // The crossed voice subtracts the offset, so its pitch falls while that of the others rises.
    // It also sets the shortest age: with a delay of 880 and an offset of 520, the first output
    // reads at 0.35 * 880 - 0.52 * 520 = 37.6 samples.
    Frame read(const Line& line, float delay, Frame offset) {
        return readOwnSide(line, delay + offset) +
               readOwnSide(line, Frame{0.84f, 0.89f} * offset + Frame{0.76f, 0.82f} * delay) +
               readOwnSide(line, Frame{0.74f, 0.76f} * offset + Frame{0.58f, 0.52f} * delay) +
               readOtherSide(line, Frame{0.35f, 0.42f} * delay - Frame{0.52f, 0.51f} * offset);
    }
};

struct TwoVoices {
    static constexpr float amountRange = 0.8f, lowestAmount = 0.2f, maxFeedback = 0.5f;

    void reset() {
        // A NaN or an infinity would stay in the recursive filter for good, so a reset clears the
        // state in that case.
        if (!std::isfinite(lowpassed[0] + lowpassed[1])) lowpassed = Frame{};
    }

    Frame read(const Line& line, float delay, Frame offset) {
        const Frame own = readOwnSide(line, delay + offset);
        const Frame other = readOtherSide(line, Frame{0.75f, 0.73f} * delay - Frame{0.36f, 0.3f} * offset);
        // The weights add up to 1 at low frequencies. The filtered sum is also what the feedback
        // returns, so each repeat gets darker.
        return lowpassed = (0.7f * own + 0.3f * other) * 0.4f + lowpassed * 0.6f;
    }

    Frame lowpassed = {};  // carries on through a reset
};

// Adds delayed voices to the input, which two LFOs a quarter cycle apart detune. Their ages stay between 37
// and 3900 samples.
template <class Voices>
struct Chorus : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Delay) target = (target * 56.689342f + 19.954649f) * 44.1f;  // 880 to 3380 samples
        if (index == Amount) target = target * Voices::amountRange + Voices::lowestAmount;
        // A depth of 8 to 520 samples, so the voices still move a little at 0.
        if (index == Width) target = target * 512.0f + 8.0f;
        if (index == Feedback) target *= Voices::maxFeedback;
        if (index == Rate) lfo.setRate(target);
    }

    void reset() {
        line.reset();
        lfo.reset();
        delayOffsets = {};
        voices.reset();
    }

    void process(StereoBlock& block) {
        const float delay = smooth(Delay), amount = smooth(Amount), feedback = smooth(Feedback);
        const StereoBlock offsets = delayOffsets.next(lfo.next(syncBlock) * smooth(Width));
        StereoBlock wet;
        for (int n = 0; n < blockFrames; ++n) {
            // The voices read before the new frame is written, because that frame needs their sum
            // for its feedback.
            const Frame sum = voices.read(line, delay, offsets[n]);
            line.write(sum * feedback + block[n]);
            wet[n] = sum * amount + block[n];
        }
        mixDryWet(block, wet, smooth(DryWet));
    }

    FreeLfo lfo{{.rightPhase = 0.25f, .rateRange = 0.3f}};
    DelayOffsets delayOffsets;
    Voices voices;
    Line line;
};

}  // namespace

constexpr EffectDescriptor chorus4Voice = describe<Chorus<FourVoices>, parameters>("Chorus 4-voice");
constexpr EffectDescriptor chorus2Voice = describe<Chorus<TwoVoices>, parameters>("Chorus 2-voice");

}  // namespace Zel::FixedBlock
