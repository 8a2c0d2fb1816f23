/*
 * Designs a band-limited step, writes it as text and reads that text back into two global tables.
 * A windowed sinc is made minimum-phase, then summed into a step. Both constructors take the
 * numbers in the order in which makeMinBlepText() writes them, so a change to one side needs the
 * same change on the other.
 */
#include "engine/blocks/oscillators/MinBlepTable.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/spectral/ComplexFft.h"
#include "engine/blocks/spectral/MinimumPhase.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {

constexpr double cornerShare = 0.9, valuesPerSample = 64.0, crossings = 22.0;
// Fewer than the 2 * 1564 + 1 = 3129 values that linearPhaseImpulse() writes.
constexpr int32_t valueCount = 3091;

// The modified Bessel function of order 0, by its power series.
double besselI0(double x) {
    // Each term is the one before times x * x / (4 * k * k). For x up to 9, the largest used here,
    // the last factor is about 0.024, so the rest can be left out.
    double sum = 1.0, term = 1.0;
    for (int k = 1; k < 30; ++k) sum += term *= x * x / (4.0 * k * k);
    return sum;
}

// A sinc under a Kaiser window.
ComplexSignal linearPhaseImpulse() {
    constexpr double beta = 9.0;
    constexpr auto half = int32_t(crossings * valuesPerSample / cornerShare);
    ComplexSignal impulse(largestFft);
    // The centre is moved to index half, so that the impulse starts at 0. At both ends position is
    // 1 or -1 and the root is 0.
    for (int32_t i = -half; i <= half; ++i) {
        const double angle = std::numbers::pi * i * cornerShare / valuesPerSample,
                     position = double(i) / half;
        const double sinc = i == 0 ? 1.0 : std::sin(angle) / angle;
        impulse[size_t(i + half)] = float(sinc * besselI0(beta * std::sqrt(1.0 - position * position)));
    }
    return impulse;
}

// The number that the first line starts with. Takes that line off the text.
float takeNumber(std::string_view& text) {
    // Without a line break the rest of the text is the line. Empty text, or a line that does not
    // parse, gives 0.
    const std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return parseFloat(line).value_or(0.0f);
}

}  // namespace

std::string makeMinBlepText() {
    ComplexSignal impulse = linearPhaseImpulse();
    makeMinimumPhase(impulse, 0.001f);  // a lower floor would delay the step
    std::vector<double> step(valueCount);
    double sum = 0.0;
    for (size_t i = 0; i < step.size(); ++i) step[i] = sum += impulse[i].real();

    const auto line = [](double value, const char* name) {
        return formatFixed(value, 1).string() + " % " + name + "\n ";
    };
    std::string text = line(cornerShare, "corner") + line(valuesPerSample, "oversampling") +
                       line(crossings, "nzc") + line(valueCount, "size");
    // What the cut-off tail would have added is spread over the step, so that it ends at 1.
    for (size_t i = 0; i < step.size(); ++i)
        text += formatFixed(step[i] + (1.0 - sum) * double(i) / (valueCount - 1), 8).string() + "\n ";
    // Drops the space meant for a next line; the last line break stays.
    text.pop_back();
    return text;
}

MinBlepTableQZ::MinBlepTableQZ(std::string_view text) {
    corner = takeNumber(text);
    oversampling = takeNumber(text);
    zeroCrossings = takeNumber(text);
    twiceZeroCrossings = 2.0f * zeroCrossings;
    const float size = takeNumber(text);
    while (float(values.size() + 1) <= size && !text.empty()) values.push_back(takeNumber(text));
}

MinBlepTable::MinBlepTable(std::string_view text) {
    const MinBlepTableQZ table(text);
    corner = table.corner;
    oversampling = table.oversampling;
    zeroCrossings = table.zeroCrossings;
    // 44 with 29 fraction bits needs more than 32 bits.
    twiceZeroCrossings = int64_t(table.twiceZeroCrossings * 0x1p29f);
    for (const float value : table.values) values.push_back(int32_t(value * 0x1p25f));
}

// Initialisers of globals in other source files must not read these two, as the order between
// files is not fixed.
const MinBlepTable minBlepTable{makeMinBlepText()};
const MinBlepTableQZ minBlepTableQZ{makeMinBlepText()};

}  // namespace Zel::H3M
