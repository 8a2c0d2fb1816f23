/*
 * Runs an echo through a resonant filter and a soft clipper, with a constant design that turns the
 * same loop into a high-pass or a low-pass delay. The read time glides toward its target sample by
 * sample, so a change of time bends the pitch. Filter and clipper come before both the output and
 * the write, so even the first repeat is coloured once.
 */
#include <algorithm>

#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/delays/DelayTime.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Time, Feedback, Cutoff, Res };

template <int32_t defaultTime, int32_t defaultCutoff, int32_t defaultRes>
constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 50, 0, 100, 1.0f},
    {"Time", UnitMilliseconds, 0, 1, defaultTime, 2, 2000, 1.0f},
    {"Feedbk", UnitPercent, 0, 2, 50, 0, 100, 1.0f},
    {"Cutoff", UnitPercent, 0, 3, defaultCutoff, 0, 100, 1.0f},
    {"Res", UnitPercent, 0, 4, defaultRes, 0, 100, 1.0f},
};

struct Design {
    FilterType type;
    float lowestCutoff, cutoffRange;
    float maxResonance, maxFeedback;
    // How much feedback one unit of resonance takes away. At the highest resonance of thinning
    // that is 1.8 * 0.25 = 0.45, which leaves 0.55 of a full feedback; darkening gives up nothing.
    float feedbackLostToResonance;
};

constexpr Design thinning = {
    FilterType::Highpass, 0.44667342f, 0.49649322f, 0.25f, 1.0f, 1.8f};  // 10 Hz to 10 kHz
constexpr Design darkening = {
    FilterType::Ladder4, 0.66199094f, 0.33099547f, 0.7f, 1.3f, 0.0f};  // 200 Hz to 20 kHz

// An echo with a resonant filter and the soft clipper in its loop.
template <const Design& design>
struct FilteredDelay : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        // With darkening this reaches 1.3, and the clipper is what keeps such a loop bounded.
        if (index == Feedback) target *= design.maxFeedback;
        if (index == Cutoff) target = target * design.cutoffRange + design.lowestCutoff;
        if (index == Res) target *= design.maxResonance;
    }

    void reset() {
        line.reset();
        initFilterState(filter, design.type, 1, Channels::Stereo);
    }

    void snapParams() { time = paramTarget[Time]; }

    void process(StereoBlock& block) {
        StereoBlock echo = line.readAtAges(smoothDelayTime(time, paramTarget[Time], sampleSmoothing));
        filter.tune(smooth(Cutoff), smooth(Res));
        filter.run(echo);
        asymmetricSoftClip(samplesOf(echo));
        // Without the lower bound, a feedback of 0.2 less a loss of 0.45 would be -0.25 and send
        // the echoes back inverted.
        const float feedback =
            std::max(0.0f, smooth(Feedback) - design.feedbackLostToResonance * filter.resonance);
        line.writeDelayBlock(addScaled(block, echo, feedback));
        mixDryWet(block, echo, smooth(DryWet));
    }

    double time = 0.0;  // in samples
    FilterState filter;
    PlainLine<Frame> line;
};

}  // namespace

// The numbers are the default time in ms, cutoff and resonance. A cutoff of 33 is about 98 Hz
// here, and 50 is 2 kHz in the low-pass version.
constexpr EffectDescriptor delayHp = describe<FilteredDelay<thinning>, parameters<100, 33, 33>>("Delay HP");
constexpr EffectDescriptor delayLp = describe<FilteredDelay<darkening>, parameters<500, 50, 20>>("Delay LP");

}  // namespace Zel::FixedBlock
