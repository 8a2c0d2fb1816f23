/*
 * Turns blocks of rectified levels into envelopes, and splits an envelope into its attack and
 * decay parts. The followers overwrite the block and carry their last value into the next one. The
 * transient path runs through the opto path, then compares the resulting envelope with two
 * low-passed copies of it. The resets set up these low-passes, so they come before the first
 * block.
 */
#include "fixed_block_fx/common/Detectors.h"

#include <algorithm>

#include "fixed_block_fx/common/OnePoleCoefficients.h"
#include "fixed_block_fx/filters/FrequencyScale.h"

namespace Zel::FixedBlock {

void CompressorDetector::follow(MonoBlock& levels, float attackPole, float releasePole) {
    float value = envelope;
    for (float& level : levels) level = value = followLevel(value, level, attackPole, releasePole);
    envelope = value;
}

void CompressorDetector::followOpto(MonoBlock& levels, float attackPole, float releasePole) {
    const float slowest = onePoleCoefficients.opto.release.slow;
    const float fallback = onePoleCoefficients.opto.attack.fast;
    float value = envelope;
    for (float& level : levels) {
        // The distance is negative on a rise, so subtracting it raises the pole: from 0 towards a
        // level of 1, an attack pole of 0.9 becomes 0.906.
        const float distance = value - level;
        float pole = distance > 0.0f ? releasePole - distance * 0.0004f : attackPole - distance * 0.006f;
        // Without the cap a large jump could push the pole past 1, and the envelope would run away
        // from the level.
        pole = pole < 0.6f ? fallback : std::min(slowest, pole);
        level = value = smoothTowards(value, level, pole);
    }
    envelope = value;
}

void CompressorDetector::pickPeaks(MonoBlock& levels) {
    for (float& level : levels) {
        const float x = level;
        const bool falls = prevLevel > x;
        // From a fresh state, levels of 1, 3, 2 give 0, 0, 3, as a peak is known only once the
        // level drops. After a fall the comparison is with the previous level, so a lower peak can
        // replace a higher one.
        if (x > (falling ? prevLevel : risingPeak)) risingPeak = x;
        if (falls && !falling) heldPeak = risingPeak;
        falling = falls;
        prevLevel = x;
        level = heldPeak;
    }
}

void OptoDetector::reset() {
    detector = {};
    initFilterState(envelopeLowpass, FilterType::Lowpass, 1, Channels::Mono, positionOfHz(2390.0f));
}

void OptoDetector::follow(MonoBlock& levels, float attackPole, float releasePole) {
    detector.pickPeaks(levels);
    // Held peaks change in steps, which the low-pass rounds off before the follower sees them.
    envelopeLowpass.run(levels);
    detector.followOpto(levels, attackPole, releasePole);
}

void TransientDetector::reset() {
    detector.reset();
    initFilterState(fastEnvelopeLowpass, FilterType::Lowpass, 0, Channels::Mono, 0.49363399f);  // 19 Hz
    initFilterState(slowEnvelopeLowpass, FilterType::Lowpass, 0, Channels::Mono, 0.40899318f);  // 6 Hz
}

Transients TransientDetector::detectTransients(MonoBlock levels) {
    detector.follow(levels, onePoleCoefficients.opto.attack.fast, onePoleCoefficients.opto.release.fast);
    MonoBlock fast = levels, slow = levels;
    fastEnvelopeLowpass.run(fast);
    slowEnvelopeLowpass.run(slow);
    Transients transients;
    for (int n = 0; n < blockFrames; ++n) {
        transients.attack[n] = std::max(0.0f, levels[n] - 0.96f * fast[n]);
        transients.decay[n] = std::max(0.0f, 1.28f * slow[n] - levels[n]);
    }
    return transients;
}

}  // namespace Zel::FixedBlock
