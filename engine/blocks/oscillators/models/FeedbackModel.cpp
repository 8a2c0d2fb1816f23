/*
 * Drives a delay of one period with a mix of triangle, saw and pulse, and feeds it back together
 * with a second, low-passed echo of its own output. update() only stores settings and flags the
 * lengths; the next tick() sets them, since it knows the pitch, so between updates the delays do
 * not follow pitch changes. In tick() both lines are read before they are written, and the
 * crossfade moves them from the old length to the new.
 */
#include "engine/blocks/oscillators/models/FeedbackModel.h"

#include <iterator>

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

void FeedbackModel::Delay::clear() {
    std::fill(std::begin(line), std::end(line), 0.0f);
}

void FeedbackModel::Delay::restart() {
    writeIndex = 0;
    from = to = Tap();
}

void FeedbackModel::Delay::setLength(float samples) {
    // Leaves room for the tap and its neighbour within the line.
    samples = std::clamp(samples, 2.0f, float(length - 2));
    const auto whole = int32_t(samples);
    // The old tap stays readable, so that read() can fade from it to the new one.
    from = to;
    to.index = (writeIndex + whole) % length;
    to.fraction = samples - float(whole);
}

float FeedbackModel::Delay::readAt(const Tap& tap) const {
    return line[tap.index] + (line[tap.index + 1] - line[tap.index]) * tap.fraction;
}

float FeedbackModel::Delay::read(float crossfade) const {
    return (1.0f - crossfade) * readAt(from) + crossfade * readAt(to);
}

void FeedbackModel::Delay::write(float x) {
    line[writeIndex] = x;
    // The extra element repeats the first, so readAt() can take index + 1 without wrapping.
    if (writeIndex == 0) line[length] = x;
    // The taps move along with the write position, which keeps their distance, and thus the delay,
    // constant. Higher indices hold older samples.
    for (int32_t* index : {&writeIndex, &from.index, &to.index})
        *index = *index == 0 ? length - 1 : *index - 1;
}

void FeedbackModel::start(float newSampleRate, float startPhase) {
    sampleRate = newSampleRate;
    gainCoefficient = onePoleCoefficient(2.0f / sampleRate);
    dc.setFrequency(10.0f / sampleRate);
    dc.clear();
    triangle.start(startPhase);
    sawPhase = pulsePhase = startPhase;
    sawPending = pulsePending = 0.0f;
    pulseHigh = startPhase <= 0.5f;
    string.clear();
    string.restart();
    echo.restart();
    crossfade = 1.0f;
    lengthsChanged = true;
    loopState = 0.0f;
}

void FeedbackModel::update(const ModelSettings& settings) {
    const float position = 2.0f * settings.p1 - 1.0f;  // triangle, saw, pulse
    // The three weights add up to 1: p1 = 0.25 gives half triangle and half saw.
    triangleWeight = std::max(-position, 0.0f);
    sawWeight = 1.0f - std::abs(position);
    pulseWeight = std::max(position, 0.0f);
    pulseWidth = settings.p2;
    echoPosition = settings.p3;
    fixedEchoLength = sampleRate / exponentialValue(settings.p3, 100.0f, 2000.0f);
    feedback.set(settings.p4);
    if (settings.noteStart) feedback.snap();
    loopCoefficient =
        onePoleCoefficient((20000.0f * settings.p5 * settings.p5 * settings.p5 + 100.0f) / sampleRate);
    tracking = settings.p6;
    lengthsChanged = true;
}

void FeedbackModel::updateLengths(float increment) {
    const float period = 1.0f / std::max(increment, lowestIncrement);
    string.setLength(period);
    // With full tracking the echo lasts between half a period and a whole one.
    echo.setLength((1.0f - tracking) * fixedEchoLength + tracking * (0.5f * echoPosition + 0.5f) * period);
    crossfade = 0.0f;
    lengthsChanged = false;
}

// Both waves run from 0 to 1, band-limit their steps over two samples (polyBLEP), with one sample of latency.
float FeedbackModel::nextSaw(float increment) {
    // The sample held back from the last call can still be corrected if the step falls right after
    // it.
    float now = sawPending;
    sawPhase += increment;
    sawPending = sawPhase;
    if (sawPhase >= 1.0f) {
        sawPhase -= 1.0f;
        // The time since the step, in samples. With an increment of 0.1 and a phase of 0.03 after
        // the wrap it is 0.3: the sample before loses 0.045 and the one after gains 0.245.
        const float since = sawPhase / increment;
        now -= 0.5f * since * since;
        sawPending = sawPhase + 0.5f * (1.0f - since) * (1.0f - since);
    }
    return now;
}

float FeedbackModel::nextPulse(float increment) {
    // Keeps the two edges at least two samples apart, so that their corrections do not overlap.
    const float width = std::clamp(pulseWidth, 2.0f * increment, 1.0f - 2.0f * increment);
    float now = pulsePending;
    float correction = 0.0f;
    pulsePhase += increment;
    if (pulseHigh != (pulsePhase >= width)) {
        const float since = (pulsePhase - width) / increment;
        // The state can also differ because the width has moved or the voice has just started. If
        // the edge is then more than a sample away, the state is changed without a correction.
        if (since >= -1.0f && since <= 1.0f) {
            correction = -0.5f * (1.0f - since) * (1.0f - since);
            now += 0.5f * since * since;
        }
        pulseHigh = pulsePhase >= width;
    }
    if (pulsePhase >= 1.0f) {
        pulseHigh = false;
        pulsePhase -= 1.0f;
        const float since = pulsePhase / increment;
        correction += 0.5f * (1.0f - since) * (1.0f - since);
        now -= 0.5f * since * since;
    }
    pulsePending = (pulsePhase < width ? 0.0f : 1.0f) + correction;
    return now;
}

float FeedbackModel::tick(float frequency, float&, float&) {
    feedback.approach(gainCoefficient);
    const float noteIncrement = frequency / sampleRate;
    if (lengthsChanged) updateLengths(noteIncrement);

    // The upper limit also keeps the bounds of the pulse width in order: at 0.25 both are 0.5.
    const float increment = std::clamp(noteIncrement, lowestIncrement, 0.25f);
    const float wave =
        0.5f * ((2.0f * nextPulse(increment) - 1.0f) * pulseWeight +
                (2.0f * nextSaw(increment) - 1.0f) * sawWeight + triangle.tick(increment) * triangleWeight);

    // The fade between two lengths takes 32 samples.
    crossfade = std::min(crossfade + 1.0f / 32.0f, 1.0f);
    const float out = dc.process(string.read(crossfade));
    loopState += (echo.read(crossfade) - loopState) * loopCoefficient;
    echo.write(out);
    // The string's own gain runs from 0.5 to 1 with the feedback, and the echo comes on top. The
    // clamp below bounds the loop when the sum exceeds 1.
    const float fedBack = (0.5f * feedback.get() + 0.5f) * out + feedback.get() * loopState + wave;
    string.write(std::clamp(fedBack, -0.5f, 0.5f));
    return out;
}

}  // namespace Zel::H3M
