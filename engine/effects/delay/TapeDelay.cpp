/*
 * Imitates tape by moving the point where the delay lines are read and by saturating what is read
 * in three bands. For each run, makeWet adds the drift of wow and flutter to the offset of the
 * motor, reads the echoes ahead at these shifts, and sends them through record. The result is both
 * heard and written back, so each repeat is saturated once more. When the time changes, the taps
 * jump and the motor's offset hides the jump, then shrinks to zero as a bend in pitch.
 */
#include "engine/effects/delay/TapeDelay.h"

#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/maths/WideSimd.h"
#include "engine/blocks/shapers/CubicClip.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat driveType{-12, 24, "%+.1f", "dB"};
}

const kxParameterInfo TapeDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(9), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.5f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.45f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.5f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.3f, "Mix", &SharedTypes::percent},
    {Drive, "Drive", 0, 0.5f, "Drive", &driveType, "How hot the tape is recorded"},
    {Wobble, "Wobble", 0, 0.4f, "Wobble", &SharedTypes::percent, "How unsteadily the tape runs"},
    {PingPong, "PingPong", 0, 0.0f, "Ping-Pong", &SharedTypes::onOff, "Echoes change sides"},
};

// Starts from a fresh state, in which countdown is 1, so the first call of next picks a target at
// once. At 44100 Hz, 0.8 Hz gives a new target about every 22050 samples.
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
    // Two smoothers in a row: the first turns the jumps of the target into slopes, the second
    // rounds the corners where those slopes begin.
    first += (aim - first) * speed;
    second += (first - second) * speed;
    return second;
}

void TapeMotor::prepare(float sampleRate) {
    // At such low frequencies inertia comes out roughly four times approach, which is close to
    // critical damping: the offset settles quickly with hardly any swing past zero.
    approach = onePoleCoefficient(2.0f / sampleRate);
    inertia = onePoleCoefficient(8.0f / sampleRate);
}

float TapeMotor::nextOffset() {
    // From now on setDelay turns a new time into an offset instead of taking it at once.
    runs = true;
    if (offset == 0.0f) return 0.0f;
    // The pitch rises by two octaves at most, and falls by one.
    speed += (std::clamp(-offset * approach, -3.0f, 0.5f) - speed) * inertia;
    offset += speed;
    // The approach gets ever slower and would not quite arrive, so the rest is dropped once it is
    // too small to matter.
    if (std::fabs(offset) < 0.01f) offset = speed = 0.0f;
    return offset;
}

TapeDelay::TapeDelay(kxDSP_Parent* owner, H3ProcessContext* context, bool hasStrongFeedback)
    : DelayEffect(owner, context, parameters, parameterCount, hasStrongFeedback) {}

void TapeDelay::build() {
    DelayEffect::build();
    lowSplit.reset();
    lowSplit.setFrequency(300.0 / (0.5 * sampleRate));
    highSplit.reset();
    highSplit.setFrequency(3000.0 / (0.5 * sampleRate));
    motor.prepare(sampleRate);
    wow.prepare(0.8f, sampleRate);
    flutter.prepare(7.0f, sampleRate);
}

void TapeDelay::settle() {
    DelayEffect::settle();
    snapSmoothers(drive, wobble);
    motor.settle();
}

void TapeDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == Drive) drive.set(decibelsToGain(driveType.toPlain(value)));
    // Squared for finer control at the low end: 0.4 gives 0.16 * 0.002 * 44100, about 14 samples,
    // and a full knob gives 2 ms.
    if (index == Wobble) wobble.set(value * value * 0.002f * sampleRate);
}

void TapeDelay::updateTimes() {
    DelayEffect::updateTimes();
    core.jumpToTimes();
    // Rounded to whole samples as the taps are, so that offset and jump cancel out. Going from
    // 22050 to 22100 leaves an offset of -50: the echo is still read at 22050 and glides from
    // there.
    motor.setDelay(std::floor(delayOf(Time) + 0.5f));
}

// Highs reach the limits of the tape at a lower level than the rest, lows at a higher one. The bands are put
// together again before the next split: only then does their sum stay flat, repeat after repeat.
void TapeDelay::record(float* left, float* right, int32_t frames) {
    float gains[longestRun], headrooms[longestRun];
    drive.fill(gains, frames);
    for (int32_t i = 0; i < frames; ++i) headrooms[i] = 1.0f / gains[i];
    // The clipper sees 1 when x is share / gain. With a drive gain of 2 that is 1.0 for the lows,
    // 0.5 for the rest and 0.25 for the highs. Afterwards the gain is taken out again, so drive
    // changes the saturation more than the loudness.
    const auto saturate = [&](float* x, float share) {  // of the headroom
        for (int32_t i = 0; i < frames; ++i)
            x[i] = clipCubic(x[i] * (gains[i] / share)) * (headrooms[i] * share);
    };

    float lows[2][longestRun];  // the rest stays in left and right
    auto split = lowSplit;      // a copy stays in registers
    for (int32_t i = 0; i < frames; ++i) {
        const auto bands = split.split(Double2{left[i], right[i]});
        lows[0][i] = float(bands.low[0]);
        lows[1][i] = float(bands.low[1]);
        left[i] = float(bands.high[0]);
        right[i] = float(bands.high[1]);
    }
    // The filter state has to go back, or the next piece would continue from an old state and
    // click.
    lowSplit = split;
    for (float* side : lows) saturate(side, 2.0f);
    for (float* side : {left, right}) saturate(side, 1.0f);

    Double2 belowHighs[longestRun];  // the highs stay in left and right
    split = highSplit;
    for (int32_t i = 0; i < frames; ++i) {
        // The second split gets the saturated sum, so the highs are clipped twice: first along
        // with the middle, then by themselves at half the headroom.
        const auto bands = split.split(Double2{lows[0][i], lows[1][i]} + Double2{left[i], right[i]});
        belowHighs[i] = bands.low;
        left[i] = float(bands.high[0]);
        right[i] = float(bands.high[1]);
    }
    highSplit = split;
    for (float* side : {left, right}) saturate(side, 0.5f);
    for (int32_t i = 0; i < frames; ++i) {
        left[i] = float(belowHighs[i][0] + left[i]);
        right[i] = float(belowHighs[i][1] + right[i]);
    }
}

void TapeDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    beginSmoothers(smoothingSpeed(), drive, wobble);
    // These arrays hold longestRun values, which is the most frames that one call may bring.
    float shifts[longestRun], lowestShift = 0.0f;
    wobble.fill(shifts, frames);
    for (int32_t i = 0; i < frames; ++i) {
        shifts[i] = shifts[i] * (wow.next() + 0.1f * flutter.next()) + motor.nextOffset();
        // The lowest shift brings the echo closest to the write position, and so limits how many
        // frames can be read before they are written.
        lowestShift = std::min(lowestShift, shifts[i]);
    }

    const int32_t piece = core.getLongestRun(lowestShift);
    runWithWidestSimd([&](auto) {
        // Each piece is written before the next is read, so a delay shorter than the run still
        // hears its own repeats: 64 frames with a piece of 24 go as 24, 24 and 16. The loop relies
        // on a piece of at least 1.
        for (int32_t done = 0; done < frames; done += piece) {
            const int32_t count = std::min(frames - done, piece);
            float left[longestRun], right[longestRun];
            core.readAhead(shifts + done, left, right, count);
            record(left, right, count);
            for (int32_t i = 0; i < count; ++i)
                core.write({channels[0][done + i], channels[1][done + i]}, {left[i], right[i]});
            // The input in these channels has been written to the lines by now, so the echoes may
            // replace it.
            std::copy_n(left, count, channels[0] + done);
            std::copy_n(right, count, channels[1] + done);
        }
    });
}

}  // namespace Zel::H3M
