/*
 * Plays one voice of the doubler from the shared ring. Once a block, update() may pick a new
 * random pitch and delay; for each sample, render() then moves the tap by the drift and, when this
 * has carried it away from the wanted delay, crossfades to another place some periods of the lead
 * away. Whether the voice is heard is a separate fade, which setWanted() starts and render()
 * carries out.
 */
#include "engine/effects/pitch/VocalDoublerVoice.h"

#include <algorithm>

#include "engine/core/Noise.h"

namespace Zel::H3M {

void VocalDoublerVoice::reset(bool alwaysSharp, float newSampleRate, bool sounds) {
    isSharp = alwaysSharp;
    sampleRate = newSampleRate;
    crossfade = 0.058f * sampleRate;
    start();
    std::copy_n(targetGains, 2, gains);
    fadeGain = sounds ? 1.0f : 0.0f;
    fadeStep = 0.0f;
}

void VocalDoublerVoice::start() {
    tap.reset();
    drift = 0.0f;
    isStarting = true;
    pitchInterval.start(0.4f * sampleRate);
    delayInterval.start(0.2f * sampleRate);
}

void VocalDoublerVoice::setWanted(bool isWanted) {
    // A voice that is still fading out keeps its tap and just turns round; only a silent one
    // starts anew.
    if (isWanted && !isSounding()) start();
    fadeStep = (isWanted ? 1.0f : -1.0f) / crossfade;
}

void VocalDoublerVoice::update(int32_t frames, const DoublerVariation& variation) {
    const float furthest = isSharp ? variation.sharpest : variation.flattest;
    if (isStarting) {
        isStarting = false;
        driftTarget = furthest;
        delay = variation.longestDelay;
    }
    if (pitchInterval.isOver(frames)) {
        const float next = whiteNoiseUnipolar() * variation.wanderWidth * furthest;
        driftTarget = furthest == 0.0f ? 0.0f : driftTarget + (next - driftTarget) * variation.wanderSpeed;
    }
    if (drift == 0.0f) drift = driftTarget;
    // Goes a share of the way that grows with the block, 441 / 1763 or a quarter at 44.1 kHz, and
    // at most all of it, so that a long block can't overshoot.
    drift += (driftTarget - drift) * std::min(float(frames) / (0.04f * sampleRate - 1.0f), 1.0f);
    if (delayInterval.isOver(frames)) delay = (whiteNoiseUnipolar() * 0.99f + 0.01f) * variation.longestDelay;
}

void VocalDoublerVoice::render(const DelayRing& ring, const PeriodDetector& detector, float& left,
                               float& right) {
    tap.move(drift);
    const float longest = float(ring.getLength() - 2);
    if (tap.isSplicing() && (tap.fade >= 1.0f || tap.delay < 0.0f || tap.delay > longest))
        tap.finishSplice(drift);
    if (!tap.isSplicing()) keepNearDelay(detector, longest);
    const float sound = tap.play(
        drift, [&](float position) { return readInterpolatedTap(ring, position, 0.5f * (1.0f + drift)); });

    if (fadeStep != 0.0f) {
        fadeGain = std::clamp(fadeGain + fadeStep, 0.0f, 1.0f);
        if (fadeGain == 0.0f || fadeGain == 1.0f) fadeStep = 0.0f;
    }
    for (int side = 0; side < 2; ++side) gains[side] += (targetGains[side] - gains[side]) * 0.1f;
    left += gains[0] * fadeGain * sound;
    right += gains[1] * fadeGain * sound;
}

// Starts a crossfade to another period when the tap has strayed from its delay.
void VocalDoublerVoice::keepNearDelay(const PeriodDetector& detector, float longest) {
    const float period = detector.getPeriod();
    // A crossfade uses up drift * crossfade samples of delay, so it must start while these are
    // left: with a drift of 0.05 and 2558 samples, as soon as the delay is below 0.06 * 2558 =
    // 153.
    const bool catchesUp = drift > 0.0f && tap.delay < (drift + 0.01f) * crossfade;  // with the lead
    if (tap.delay < delay || catchesUp) {
        spliceBack(period, longest);
    } else if (isSharp) {
        const float patient = std::max(period, detector.getSinceCrossing());
        const float latest = std::max(0.01f * sampleRate, patient) + delay;
        if (tap.delay > latest) spliceForward(patient, latest, detector.getShortest());
    } else {
        spliceForward(period, delay, detector.getShortest());
    }
}

void VocalDoublerVoice::spliceBack(float period, float longest) {
    // The drift is added because play() takes it off before the first read of the second tap.
    float next = tap.delay + period + drift;
    for (int i = 0; i < 4 && next < delay; ++i) next += period;
    float length = crossfade;
    // With 100 samples left and a drift of 0.05, a full crossfade of 2558 would need 128. It is
    // cut to 0.9 * 100 / 0.05 = 1800, which uses 90. The loop below gives the second tap room for
    // twice that way, and needs a period above 0 to end.
    if (drift > 0.0f && tap.delay < drift * crossfade) length = 0.9f * tap.delay / drift;
    while (next < 2.0f * length * drift) next += period;
    tap.splice(std::min(next, longest), length);
}

void VocalDoublerVoice::spliceForward(float period, float latest, float shortest) {
    float next = tap.delay - period + drift;
    for (int i = 0; i < 4 && next > latest; ++i) next -= period;
    tap.splice(next > 0.0f ? next : shortest, crossfade);
}

}  // namespace Zel::H3M
