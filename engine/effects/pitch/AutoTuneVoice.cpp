/*
 * Retunes a voice with two grains that take turns, each recorded from one period of the input
 * history. tick counts down to the next analysis, which has the tracker find a period, records it
 * into the grain that is not current, asks the user for the note and swaps the two; tick then
 * crossfades. The time between analyses sets the new pitch. setup has to come before setRange,
 * which needs the sample rate, and the sources before the first tick, which analyses at once.
 */
#include "engine/effects/pitch/AutoTuneVoice.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

namespace {
constexpr int32_t lockedFrom = 10;  // periods

// How fast a grain plays whose formants are preserved: at its own speed, but with the pitch where that moves
// by more than 10 semitones.
float speedForFormants(float ratio) {
    // A ratio of 1.5 stays below the threshold and leaves the speed at 1; 2 gives 1 + 0.24 * 1 =
    // 1.24, and from about 2.63 on the speed is the ratio itself.
    const float distance = std::max(ratio, 1.0f / ratio) - 1.8f;
    return 1.0f + std::clamp(1.2f * distance, 0.0f, 1.0f) * (ratio - 1.0f);
}
}  // namespace

void AutoTuneVoice::setup(float newSampleRate, float humanizeSeconds) {
    sampleRate = newSampleRate;
    tracker.setup(sampleRate);
    for (AutoTuneGrain& grain : grains) grain.setup(sampleRate);
    lock = current = countdown = hop = 0;
    fade = correction = 1.0f;
    fadeStep = delay = humanizePhase = 0.0f;
    humanizeStep = humanizeSeconds > 0.0f ? 1.0f / (sampleRate * humanizeSeconds) : 0.0f;
}

void AutoTuneVoice::setSources(AutoTuneVoiceUser* newUser, int32_t newIndex,
                               const PitchTrackingInput* newInput) {
    user = newUser;
    index = newIndex;
    input = newInput;
}

void AutoTuneVoice::setRange(float lowestHz, float highestHz) {
    tracker.setRange(lowestHz, highestHz);
    baseDelay = 2.0f * sampleRate / lowestHz + 10.0f;
}

void AutoTuneVoice::setDetection(int32_t strictness) {
    constexpr float thresholds[][2] = {{0.4f, 0.6f}, {0.7f, 1.1f}, {0.85f, 1.3f}, {1.0f, 1.5f}, {1.1f, 1.6f}};
    if (strictness < 0 || strictness >= int32_t(std::size(thresholds))) return;
    enoughConfidence = thresholds[strictness][0];
    fullConfidence = thresholds[strictness][1];
    tracker.setLeastPeak(0.3f * enoughConfidence);
}

float AutoTuneVoice::tick() {
    humanizePhase += humanizeStep;
    if (humanizePhase > 1.0f) humanizePhase -= 1.0f;
    if (--countdown <= 0) analyse();

    fade += fadeStep;
    if (fade >= 1.0f) {
        fade = 1.0f;
        fadeStep = 0.0f;
    }
    const float newer = grains[current].next();
    if (fade == 1.0f) return newer;
    const float older = grains[1 - current].next();
    return older + (newer - older) * fade;
}

// Takes the next period from the input and decides how it sounds.
void AutoTuneVoice::analyse() {
    AutoTuneGrain& playing = grains[current];
    AutoTuneGrain& next = grains[1 - current];
    const bool wasLocked = lock == lockedFrom;

    // Has to come first: it accounts for the last hop with the ratio and correction of the last
    // period, which are replaced below.
    bool hasJumped = keepNearCentre(playing);
    PeriodTracker::Period period = tracker.find(*input, delay, wasLocked ? playing.getPeriod() / 4 : 0);
    if (period.length == 0) {
        lock = 0;
        period.length = int32_t(sampleRate / 300.0f);
    } else {
        // A middling confidence needs ten periods in a row to lock, but it keeps a lock that
        // exists, as the count stays at ten.
        lock = period.confidence <= enoughConfidence ? 0
               : period.confidence > fullConfidence  ? lockedFrom
                                                     : std::min(lock + 1, lockedFrom);
        if (delay < 0.001f * sampleRate + float(period.length)) {
            // Too close to the newest sample, the point goes back by one true period, so the wave
            // keeps its phase.
            delay += float(period.length) / period.correction;
            hasJumped = true;
        }
    }
    correction = period.correction;

    const bool isLocked = lock == lockedFrom;
    const float hz = correction * sampleRate / float(period.length);
    next.record(input->getFull(), delay, period.length, isLocked ? hz : 0.0f);
    hop = int32_t(0.9f * float(period.length));
    if (isLocked) {
        tracker.follow(hz);
        const float detune = 1.0f + (humanizePhase - 0.5f) * 2.0f * tuneHumanize;
        // The user gets the detuned frequency, but the ratio is taken from hz itself, so the
        // detuning is heard even if the user returns what it was given.
        const float target = user->correctPitch(index, true, detune * hz, 1000.0f / hz);
        retune(next, target / hz);
        // The older grain still sounds during the crossfade, so it moves to the same target from
        // its own frequency: 200 Hz towards 220 is 1.1. One recorded without a lock has 0 Hz and
        // is left alone.
        if (playing.getRecordedHz() > 0.0f) {
            const float ratio = target / playing.getRecordedHz();
            if (std::fabs(ratio / playing.getRatio() - 1.0f) < 1.2f) retune(playing, ratio);
        }
        // A period of 200 samples at a ratio of 1.25 is followed by the next after 160.
        hop = std::max(int32_t(float(period.length) / next.getRatio() + 0.5f), 1);
    } else {
        tracker.widen();
        user->correctPitch(index, false, 0.0f, 0.0f);
    }

    current = 1 - current;
    countdown = hop;
    fade = 0.0f;
    fadeStep = 1.0f / std::max(crossfadeLength(wasLocked, hasJumped), 1.0f);
}

// The point where periods are taken moves with what has been played; it returns by whole periods.
bool AutoTuneVoice::keepNearCentre(const AutoTuneGrain& playing) {
    const float centre = baseDelay + 0.1f * sampleRate * timeHumanize * humanizePhase;
    const auto period = float(playing.getPeriod());
    // In a hop of 160 samples a ratio of 1.25 plays 200, so the point comes 40 closer to the
    // newest one.
    delay -= float(hop) * (playing.getRatio() - 1.0f);
    const float distance = delay - centre;
    if (std::fabs(distance) <= period) return false;
    const float step = period / correction;
    delay -= std::copysign(step, distance);
    // One period was not enough, so it gives up the phase and jumps; the caller lengthens the
    // crossfade for either move.
    if (std::fabs(delay - centre) > period) delay = centre;
    return true;
}

void AutoTuneVoice::retune(AutoTuneGrain& grain, float ratio) const {
    grain.setPitch(ratio, keepsFormants ? formantFactor * speedForFormants(ratio) : ratio);
}

// Samples from the last grain to this one.
float AutoTuneVoice::crossfadeLength(bool wasLocked, bool hasJumped) const {
    const bool isLocked = lock == lockedFrom;
    const auto length = float(hop);
    const float shortest = 0.001f * sampleRate;
    // A lock can only be lost to 0, so the short fade is for one just gained.
    if (isLocked != wasLocked) return lock == 0 ? std::max(0.5f * length, shortest) : sampleRate / 6000.0f;
    if (hasJumped) return std::max(0.5f * length, shortest);
    if (!isLocked) return 1.0f;
    if (grains[0].getRatio() == 1.0f && grains[1].getRatio() == 1.0f) return 0.5f * shortest;
    return keepsFormants ? 0.5f * length : std::max(0.25f * length, shortest);
}

}  // namespace Zel::H3M
