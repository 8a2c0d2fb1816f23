/*
 * Renders the seven generators as one stream of events. Time advances in cycles of the master, and
 * whenever it passes the next wrap, an impulse is spread over the coming samples in the pending
 * buffer and the following wrap is scheduled. The integrator then reads one pending value per
 * sample. The impulse table is built once and shared by all oscillators.
 */
#include "engine/instruments/classic/h3synth/SuperAnalogOscillator.h"

#include <algorithm>
#include <numbers>
#include <numeric>

#include "engine/blocks/spectral/MinimumPhase.h"
#include "engine/core/Noise.h"

namespace Zel::H3M {

namespace {
// Added to a period of 1 after scaling by the spread. At the largest spread, 2, the shortest
// period is 1 - 0.555 = 0.445, so wrap times still move forward.
constexpr float periodOffsets[] = {-0.2775f, 0.04995f, 0.17205f, -0.06105f, 0.2775f, -0.160025f};
}

// A sinc with its cutoff at Nyquist, under a Blackman window.
SuperAnalogOscillator::ImpulseTable::ImpulseTable() {
    using std::numbers::pi;
    constexpr int32_t length = taps * phases;
    ComplexSignal impulse(16 * length);
    for (int32_t i = 0; i < length; ++i) {
        const double angle = pi * (i - length / 2) / phases, turn = 2.0 * pi * i / length;
        const double window = 0.42 - 0.5 * std::cos(turn) + 0.08 * std::cos(2.0 * turn);
        impulse[size_t(i)] = float(window * (angle == 0.0 ? 1.0 : std::sin(angle) / angle));
    }
    makeMinimumPhase(impulse, 1e-7f / phases);
    for (int32_t phase = 0; auto& row : rows) {
        // Row p takes every 64th point from p on. The extra row 64 is row 0 one tap later, which
        // lets addImpulse interpolate beyond phase 63.
        for (int32_t tap = 0; tap < taps; ++tap) row[tap] = impulse[size_t(tap * phases + phase)].real();
        const auto sum = float(std::accumulate(row, row + taps, 0.0));
        // With equal sums, a jump reaches the same height wherever it falls between two samples.
        for (float& value : row) value /= sum;
        ++phase;
    }
}

const SuperAnalogOscillator::ImpulseTable& SuperAnalogOscillator::getImpulseTable() {
    static const ImpulseTable table;
    return table;
}

SuperAnalogOscillator::SuperAnalogOscillator() {
    for (float& wrapTime : wrapTimes) wrapTime = whiteNoiseUnipolar();
}

void SuperAnalogOscillator::addImpulse(const ImpulseTable& table, float samplesAgo, float height) {
    // A jump 0.26 samples ago gives position 16.64: row 16 gets 0.36 of the height and row 17 gets
    // 0.64. At 1.0, phase stays 63 and row 64 gets everything, so phase + 1 stays inside the
    // table.
    const float position = std::min(samplesAgo, 1.0f) * phases;
    const int32_t phase = std::min(int32_t(position), phases - 1);
    const float later = height * (position - float(phase)), earlier = height - later;
    for (int32_t tap = 0; tap < taps; tap += 4) {
        float* const target = pending + readIndex + tap;
        storeFloat4(target, loadFloat4(target) + earlier * loadFloat4(table.rows[phase] + tap) +
                                later * loadFloat4(table.rows[phase + 1] + tap));
    }
}

void SuperAnalogOscillator::scheduleNextWrap(float spread) {
    // Each master wrap takes one cycle off all times, which keeps them small and precise. Times
    // below 1 stay as they are: at the first wrap these are the random starting phases.
    if (nextGenerator == master) {
        time -= 1.0f;
        for (float& wrapTime : wrapTimes)
            if (wrapTime >= 1.0f) wrapTime -= 1.0f;
    }
    const float* const earliest = std::ranges::min_element(wrapTimes);
    nextWrapTime = std::min(*earliest, 1.0f);
    nextGenerator = *earliest < 1.0f ? int32_t(earliest - wrapTimes) : master;
    // nextWrapTime already holds the wrap that is due, so the generator's entry can move on to the
    // one after it. With a spread of 0.25, generator 0 advances by 1 - 0.069 = 0.931 cycles.
    if (nextGenerator != master) wrapTimes[nextGenerator] += 1.0f + periodOffsets[nextGenerator] * spread;
}

void SuperAnalogOscillator::render(const ImpulseTable& table, const Settings& settings,
                                   std::span<Float4> frames, int32_t lane) {
    const float increment = std::min(settings.cyclesPerSample, 0.4f);
    // Detune 1 gives a spread of 0.25. Negative detune counts as none, since squaring would make
    // it positive.
    const float spread =
        settings.detune > 0.0f ? std::min(0.25f * settings.detune * settings.detune, 2.0f) : 0.0f;
    const float sawLevel = 1.0f - settings.shape, subLevel = settings.sub * settings.sub;
    // Seven jumps per cycle need seven falls. The spread adds to that because shortened periods
    // gain more wraps than equally lengthened ones lose. The squares need no fall, as their steps
    // alternate in sign.
    const float fall = increment * (0.2243f * spread * spread + 7.0f) * sawLevel;  // balances the saws' jumps
    const float leak = 1.0f - increment;
    float wave = output;
    for (Float4& frame : frames) {
        time += increment;
        // Several generators can wrap within one sample. At an increment of 0 time stands still,
        // so the loop isn't entered and nothing is divided by 0.
        while (time > nextWrapTime) {
            float &square = squareSteps[nextGenerator], &sub = subSteps[nextGenerator];
            addImpulse(table, (time - nextWrapTime) / increment, sub * subLevel + square + sawLevel);
            // The square changes sign at each wrap and the sub at every second one, which gives
            // periods of two and four wraps.
            square = -square;
            if (square > 0.0f) sub = -sub;
            scheduleNextWrap(spread);
        }
        wave = wave * leak + (pending[readIndex] - fall);
        frame[lane] = 0.5f * wave;
        if (++readIndex == taps) {
            readIndex = 0;
            std::copy_n(pending + taps, taps, pending);
            std::fill_n(pending + taps, taps, 0.0f);
        }
    }
    output = wave;
}

}  // namespace Zel::H3M
