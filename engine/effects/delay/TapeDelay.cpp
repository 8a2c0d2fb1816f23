#include "engine/effects/delay/TapeDelay.h"

#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/shapers/CubicClip.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat driveType{-12, 24, "%+.1f", "dB"};
}

const kxParameterInfo TapeDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &onOffType},
    {Time, "Time", 0, noteValue(9), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.5f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.45f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.5f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.3f, "Mix", &SharedTypes::percent},
    {Drive, "Drive", 0, 0.5f, "Drive", &driveType, "How hot the tape is recorded"},
    {Wobble, "Wobble", 0, 0.4f, "Wobble", &SharedTypes::percent, "How unsteadily the tape runs"},
    {PingPong, "PingPong", 0, 0.0f, "Ping-Pong", &onOffType, "Echoes change sides"},
};

void Drift::prepare(float hertz, float sampleRate) {
    *this = {};
    speed = onePoleCoefficient(hertz / sampleRate);
    period = int32_t(0.4f * sampleRate / hertz);
}

float Drift::next() {
    if (--countdown <= 0) {
        countdown = period;
        aim = noise.nextBipolar();
    }
    first += (aim - first) * speed;
    second += (first - second) * speed;
    return second;
}

TapeDelay::TapeDelay(kxDSP_Parent* owner, H3ProcessContext* context, bool hasStrongFeedback)
    : DelayEffect(owner, context, parameters, parameterCount, hasStrongFeedback) {}

void TapeDelay::build() {
    DelayEffect::build();
    lowSplit.reset();
    lowSplit.setFrequency(300.0 / (0.5 * sampleRate));
    highSplit.reset();
    highSplit.setFrequency(3000.0 / (0.5 * sampleRate));
    wow.prepare(0.8f, sampleRate);
    flutter.prepare(7.0f, sampleRate);
}

void TapeDelay::settle() {
    DelayEffect::settle();
    snapSmoothers(drive, wobble);
}

void TapeDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == Drive) drive.set(decibelsToGain(driveType.toPlain(value)));
    if (index == Wobble) wobble.set(value * value * 0.002f * sampleRate);
    if (index == PingPong) core.setPingPong(value >= 0.5f);
}

// Highs reach the limits of the tape at a lower level than the rest, lows at a higher one. The bands are put
// together again before the next split: only so their sum stays flat, round after round.
TapeDelay::Frame TapeDelay::record(Frame sound, float gain) {
    const float headroom = 1.0f / gain;
    const auto saturate = [&](Double2 x, float share) {  // of the headroom
        const float in = gain / share, out = headroom * share;
        return Double2{clipCubic(float(x[0]) * in) * out, clipCubic(float(x[1]) * in) * out};
    };
    const auto lows = lowSplit.split(Double2{sound.left, sound.right});
    const auto highs = highSplit.split(saturate(lows.low, 2.0f) + saturate(lows.high, 1.0f));
    const Double2 tape = highs.low + saturate(highs.high, 0.5f);
    return {float(tape[0]), float(tape[1])};
}

void TapeDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(glideSpeed());
    beginSmoothers(glideSpeed(), drive, wobble);
    for (int32_t i = 0; i < frames; ++i) {
        const float shift = wobble.next() * (wow.next() + 0.1f * flutter.next());
        const Frame echo = record(core.read({shift, shift}), drive.next());
        core.write({channels[0][i], channels[1][i]}, echo);
        channels[0][i] = echo.left;
        channels[1][i] = echo.right;
    }
}

}  // namespace Zel::H3M
