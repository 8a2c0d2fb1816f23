/*
 * Bends a skewed triangle through a chain of shapers: a blend of two neighbouring shaping tables,
 * a rippled curve, a one-pole low-pass and a folding curve. The result is mixed with a sine drawn
 * from a second, plain triangle. The tables are built at compile time, so `tick` only looks them
 * up and interpolates. `update` sets the smoother targets and holds back the bending for high
 * notes to limit aliasing; it needs the sample rate from `start`.
 */
#include "engine/blocks/oscillators/models/WaveshaperModel.h"

#include <array>
#include <cstdint>

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/ConstantMaths.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {

using ConstantMaths::Point;

// Shaping tables: -1 to 1 in 256 steps, odd.
using ShapingTable = std::array<float, 257>;

template <class Shape>
constexpr ShapingTable drawShaping(Shape shape) {
    ShapingTable table{};
    for (size_t i = 1; i <= 128; ++i) {
        // The offset keeps the number positive while it is cut to an integer, so negative values
        // round to the nearest step too: -10.6 becomes 32757.9, then 32757, which is -11.
        const auto steps = int32_t(shape(double(i)) + 32768.5) - 32768;  // of 16 bits
        table[128 + i] = float(steps) / 32768.0f;
        table[128 - i] = -table[128 + i];
    }
    return table;
}

constexpr Point plateaus[] = {
    {0, 0},       {1, 5895},    {2, 7846},    {4, 10019},   {8, 12127},   {16, 13892},
    {24, 14720},  {32, 15230},  {40, 15597},  {48, 15890},  {56, 16145},  {64, 16384},
    {72, 16622},  {80, 16877},  {88, 17170},  {96, 17537},  {104, 18047}, {112, 18875},
    {120, 20640}, {124, 22748}, {127, 26872}, {128, 32767},
};
// Rises to its peak near 88 and returns to 0 at 128, so the loudest input folds back to nothing.
constexpr Point hump[] = {
    {0, 0},      {8, 627},     {16, 2454},   {24, 5324},  {32, 8990},  {40, 13136},
    {48, 17404}, {56, 21428},  {64, 24861},  {72, 27407}, {80, 28846}, {88, 29056},
    {96, 28018}, {104, 22039}, {112, 11327}, {120, 2752}, {128, 0},
};

constexpr double arcSineShape(double i) {  // 0.5 + asin(2 i / 128 - 1) / pi, found by bisection
    double low = 0.0, high = 1.0;
    // Thirty halvings narrow the result to less than a billionth, far finer than the 16-bit steps
    // it is rounded to.
    for (int step = 0; step < 30; ++step) {
        const double middle = (low + high) / 2.0;
        (ConstantMaths::sine(ConstantMaths::pi * (middle - 0.5)) < 2.0 * i / 128.0 - 1.0 ? low : high) =
            middle;
    }
    return 32767.0 * high;
}

// The order is the path of the first knob. The straight line has to stay in the middle, at index
// 2, because that is where high notes are drawn to.
constinit const ShapingTable shapingTables[] = {
    drawShaping([](double i) { return ConstantMaths::curveThrough(plateaus, i); }),
    drawShaping(arcSineShape),
    drawShaping([](double i) { return 32767.0 * i / 128.0; }),
    drawShaping([](double i) { return ConstantMaths::curveThrough(hump, i); }),
    drawShaping([](double i) { return 32767.0 * ConstantMaths::sine(1.5 * ConstantMaths::pi * i / 128.0); }),
};

// Curves: -1 to 1 in 512 steps, odd, and a little beyond.
using Curve = std::array<float, 516>;

constexpr Curve drawCurve(std::span<const Point> points, float beyond1, float beyond2) {
    Curve curve{};
    for (size_t i = 0; i <= 256; ++i) {
        curve[256 + i] = float(ConstantMaths::curveThrough(points, double(i)));
        curve[256 - i] = -curve[256 + i];
    }
    // `readCurve` reads up to two entries past its position: for 0.5 that is 513 and 514, beyond
    // the drawn range.
    curve[513] = beyond1;
    curve[514] = curve[515] = beyond2;
    return curve;
}

constexpr Point ripples[] = {
    {0, 0},        {1, 0.0783},  {16, 0.7793},  {32, 0.0337},  {48, -0.503},  {64, 0.2024},
    {80, 0.6923},  {96, 0.4557}, {112, 0.4033}, {128, 0.6793}, {144, 0.8257}, {160, 0.826},
    {176, 0.8561}, {192, 0.911}, {208, 0.9436}, {224, 0.9625}, {240, 0.9809}, {256, 0.9981},
};
constexpr Point folds[] = {
    {0, 0},         {1, 0.0964},    {16, 0.6202},   {32, -0.2577},  {48, -0.6101},  {64, 0.2501},
    {80, 0.4319},   {96, -0.5893},  {112, -0.5065}, {128, 0.3604},  {144, 0.1921},  {160, -0.6557},
    {176, -0.8303}, {192, -0.9036}, {208, -0.944},  {224, -0.9695}, {240, -0.9871}, {256, -1.0},
};
constinit const Curve rippledCurve = drawCurve(ripples, 0.9990f, 1.0f);
constinit const Curve foldingCurve = drawCurve(folds, -1.0007f, -1.0014f);

float readShaping(const ShapingTable& table, float x) {
    // Scaling by 127 instead of 128 leaves room at both ends: -1 lands on 1 and 1 on 255, so an
    // input slightly beyond doesn't wrap round.
    const float at = x * 127.0f + 128.0f;
    const auto whole = int32_t(at);
    const float fraction = at - float(whole);
    const auto index = size_t(whole & 255);
    return table[index] + (table[index + 1] - table[index]) * fraction;
}

// Reads one entry late: the sound of this model includes the small offset that this brings.
float readCurve(const Curve& curve, float x) {  // x: -0.5 to 0.5
    const float at = (x + 0.5f) * 512.0f;
    const auto whole = int32_t(at);
    const auto index = size_t(whole);
    return curve[index + 1] + (curve[index + 2] - curve[index + 1]) * (at - float(whole));
}

// How much a note of this increment may be shaped: 1 for low ones, 0 once its nth harmonic of `reach` would
// alias.
float bendingAllowed(float increment, float reach, float harmonic) {
    const float start = 0.5f / harmonic;
    // With a harmonic of 16 the start is 0.03125. An increment of 0.01 at a reach of 3 gives 0.03
    // and full shaping; 0.05 gives 0.15, which leaves 0.747, cubed about 0.42. At 0.5 nothing is
    // left.
    const float allowed = std::clamp(1.0f - (increment * reach - start) / (0.5f - start), 0.0f, 1.0f);
    return allowed * allowed * allowed;
}

}  // namespace

void WaveshaperModel::start(float newSampleRate, float startPhase) {
    sampleRate = newSampleRate;
    // The smoothers move on clock ticks and not on samples, so the coefficient is worked out for a
    // quarter of the sample rate.
    smoothing = onePoleCoefficient(5.0f / (sampleRate / 4.0f));
    skewed.start(startPhase);
    plain.start(startPhase);
    filtered = 0.0f;
    clock.restart();
}

void WaveshaperModel::update(const ModelSettings& settings) {
    const float increment = settings.frequency / sampleRate;
    const float reach = std::abs(settings.p2 - 0.5f) * 5.0f + 3.0f;
    const float tableBending = bendingAllowed(increment, reach, 16.0f);
    // Three times the reach, so the drives are held back at lower notes than the table is.
    const float driveBending = bendingAllowed(increment, 3.0f * reach, 12.0f);
    // Staying below 4 keeps the index at 3 or less, so that the table after it exists. With no
    // bending allowed this comes to about 2, the straight line.
    table.set(((settings.p1 - 0.5f) * tableBending + 0.5f) * 3.9999f);
    // Ends at 0.49, which keeps an input of -1 to 1 inside the half cycle either way that
    // `readCurve` accepts. At 0 a drive of 0.03 remains, so the signal doesn't vanish.
    drive1.set(settings.p3 * 0.46f * driveBending + 0.03f);
    drive2.set(settings.p5 * 0.46f * driveBending + 0.03f);
    mix.set(settings.p6 * settings.p6);
    skew.set(0.49f * settings.p2 + 0.5f);
    filterCoefficient.set(onePoleCoefficient(exponentialValue(settings.p4, 100.0f, 20000.0f) / sampleRate));
    clock.restart();
    if (settings.noteStart) {
        for (BlockSmoother* smoother : {&table, &drive1, &drive2, &mix, &skew, &filterCoefficient})
            smoother->snap();
    }
}

float WaveshaperModel::tick(float frequency, float&, float&) {
    if (clock.next()) {
        for (BlockSmoother* smoother : {&table, &drive1, &drive2, &mix, &skew, &filterCoefficient})
            smoother->approach(smoothing);
    }
    const float increment = std::clamp(frequency / sampleRate, lowestIncrement, 0.25f);
    // Gives each slope of the triangle at least two samples: an increment of 0.1 allows 0.2 to
    // 0.8. The cap of 0.25 on the increment is needed here, as above it the lower bound would pass
    // the upper one.
    skew.startFrom(std::clamp(skew.get(), 2.0f * increment, 1.0f - 2.0f * increment));
    const float bent = skewed.tick(increment, skew.get());
    const float triangle = plain.tick(increment);

    const auto index = size_t(table.get());
    const float lower = readShaping(shapingTables[index], bent);
    const float upper = readShaping(shapingTables[index + 1], bent);
    const float shaped = lower + (upper - lower) * (table.get() - float(index));
    // The low-pass sits between the two curves, so it takes the edge off the ripples before they
    // are folded again.
    filtered += (readCurve(rippledCurve, shaped * drive1.get()) - filtered) * filterCoefficient.get();
    const float folded = readCurve(foldingCurve, filtered * drive2.get());
    // A triangle from -1 to 1 sweeps the phase from 0.25 to 0.75 and back, which turns it into a
    // sine of the same pitch.
    const float sine = sineAt(triangle * 0.25f + 0.5f);
    return (sine + (folded - sine) * mix.get()) * 0.7f;
}

}  // namespace Zel::H3M
