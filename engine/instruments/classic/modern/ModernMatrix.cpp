/*
 * Reduces the rows of both modulation matrices to a list of active ones and runs their sources
 * into the destinations. updateActiveRows() does the slow work ahead of time: it reads the
 * parameters, bends the depths and decides by kindOf() how each row acts. apply() then only walks
 * the list, in matrix and row order, and changes the destinations in place. The list goes stale
 * when a parameter it was built from changes, so it must be rebuilt before the next apply().
 */
#include "engine/instruments/classic/modern/ModernMatrix.h"

#include <algorithm>
#include <cmath>

#include "engine/modulation/ModulationAmounts.h"

namespace Zel::H3M::Modern {

namespace {

namespace D = Destination;
namespace S = Source;

constexpr int32_t electricShape = 15;

// Maps the choices of a row's control source, which have their own order, to Source: choice 5 is
// Velocity, which is 16 there.
constexpr int32_t controlSources[] = {S::None, S::Macro1, S::Macro2,   S::Macro3,     S::Macro4, S::Velocity,
                                      S::Key,  S::Wheel,  S::Pressure, S::Expression, S::Env1,   S::Env2,
                                      S::Env3, S::Slope,  S::Lfo1,     S::Lfo2,       S::Mod1,   S::Mod2};

// Includes both ends. The tests built on it depend on the order of the enums in the header, so a
// new entry inside a range joins that group.
constexpr bool isWithin(int32_t x, int32_t first, int32_t last) {
    return x >= first && x <= last;
}
constexpr bool isMacro(int32_t source) {
    return isWithin(source, S::Macro1, S::Macro4);
}
constexpr bool swingsBothWays(int32_t source) {
    return source == S::Slope || isWithin(source, S::Lfo1, S::Mod2);
}
constexpr bool isGain(int32_t destination) {
    return destination == D::Amp || isWithin(destination, D::Osc1Mix, D::FeedbackMix) ||
           destination == D::Filter1Mix || destination == D::Filter2Mix || destination == D::PostMix;
}

// Whether envelopes scale this shape parameter. Stored sounds rely on the second matrix's odd choice.
bool isElectricLevel(int32_t matrix, int32_t destination, const Values& values) {
    const bool second = values.step(Parameter::Shape2) == electricShape;
    if (matrix == 1) return second && destination == D::Osc1P1 + 3;
    return (second && destination == D::Osc2P1) ||
           (values.step(Parameter::Shape1) == electricShape && destination == D::Osc1P1);
}

}  // namespace

Matrix::Kind Matrix::kindOf(int32_t matrix, int32_t source, int32_t destination, const Values& values) {
    // Gains are multiplied, so that a source at rest can silence them. Sources that swing around 0
    // are added instead.
    if (isGain(destination))
        return isMacro(source) ? Kind::ScaleAroundCentre : swingsBothWays(source) ? Kind::Add : Kind::Scale;
    if (destination == D::Pitch || destination == D::Osc1Pitch || destination == D::Osc2Pitch) {
        if (isWithin(source, S::SeqControl1, S::SeqNote)) return Kind::Semitones;
        return source == S::Slope ? Kind::WidePitch : Kind::Pitch;
    }
    if (isWithin(destination, D::Cutoff, D::Cutoff2)) return Kind::Cutoff;
    // The first matrix lets the rates of the random modulators go down to -1. In the second they
    // fall through to Add, which stops at 0.
    if (isWithin(destination, D::Lfo1Rate, matrix == 0 ? D::Random2Rate : D::Mod2Rate))
        return Kind::AddBipolar;
    if (isWithin(source, S::Env1, S::Env3) && isElectricLevel(matrix, destination, values))
        return Kind::Scale;
    return Kind::Add;
}

void Matrix::updateActiveRows(const Values& values) {
    namespace F = MatrixField;
    activeCount = 0;
    for (int32_t matrix = 0; matrix < 2; ++matrix) {
        const int32_t first = Parameter::Matrix1 + matrix * F::count;
        for (int32_t number = 0; number < F::rows; ++number) {
            const int32_t row = first + number;
            // A row needs its own switch and that of its group: rows 0 to 4 share the first, 5 to
            // 9 the second, and the rest the third.
            if (!values.isOn(row + F::On) || !values.isOn(first + F::GroupOn + std::min(number / 5, 2)))
                continue;
            const int32_t source = values.step(row + F::Source),
                          destination = values.step(row + F::Destination);
            if (source == S::None || destination == D::None) continue;
            const float depth = values.bipolar(row + F::Depth);
            // The power gives fine control near the centre: half depth becomes 0.18. It is taken
            // of the size alone, since a negative base with a fractional exponent gives NaN, and
            // the sign is put back after it.
            rows[activeCount++] = {source,
                                   destination,
                                   kindOf(matrix, source, destination, values),
                                   std::copysign(std::pow(std::abs(depth), 2.5f), depth),
                                   controlSources[values.step(row + F::ControlSource)],
                                   values.bipolar(row + F::ControlAmount)};
        }
    }
}

void Matrix::apply(const Sources& sources, Destinations& destinations) const {
    // Rows beyond activeCount may be left over from an earlier list.
    for (const Row& row : std::span(rows).first(activeCount)) row.apply(sources, destinations);
}

void Matrix::applyAtStart(const Sources& sources, Destinations& destinations) const {
    for (const Row& row : std::span(rows).first(activeCount)) {
        const int32_t to = row.destination;
        if (isMacro(row.source) &&
            (to == D::UnisonDelay || to == D::Env1Attack || to == D::Env2Attack || to == D::Env3Attack))
            row.apply(sources, destinations);
    }
}

float Matrix::Row::controlledDepth(const Sources& sources) const {
    if (control == S::None) return depth;
    const float value = sources[size_t(control)];
    if (isMacro(control)) {
        // A macro adds to the size of the depth and cannot flip its sign: depth -0.2 with amount
        // 0.5 and the macro at 0.6 gives -0.5.
        const float size = std::clamp(std::abs(depth) + controlAmount * value, 0.0f, 1.0f);
        return depth >= 0.0f ? size : -size;
    }
    const float x = std::clamp(swingsBothWays(control) ? 0.5f * (value + 1.0f) : value, 0.0f, 1.0f);
    // Other controls can only reduce the depth. At amount 0.5 a control at 0 leaves half of it and
    // a control at 1 leaves all; a negative amount reverses the control, and amount 0 ignores it.
    return depth * (((controlAmount < 0.0f ? 1.0f - x : x) - 1.0f) * std::abs(controlAmount) + 1.0f);
}

void Matrix::Row::apply(const Sources& sources, Destinations& destinations) const {
    const float amount = controlledDepth(sources), signal = sources[size_t(source)];
    float& value = destinations[size_t(destination)];
    switch (kind) {
        case Kind::Add:
        case Kind::AddBipolar:
            // Clamped after every row, so the order of rows matters once a limit is reached.
            value = std::clamp(value + amount * signal, kind == Kind::Add ? 0.0f : -1.0f, 1.0f);
            break;
        case Kind::Scale: {
            const float x = std::clamp(amount > 0.0f ? signal : -signal, 0.0f, 1.0f);
            // For a positive amount, the signal's square fades the gain: at amount 0.5, signal 0
            // gives a factor of 0.5, signal 0.5 gives 0.625 and signal 1 gives 1.
            value *= (x * x - 1.0f) * std::abs(amount) + 1.0f;
            break;
        }
        case Kind::ScaleAroundCentre: {
            const float x = std::clamp(signal + 1.0f, 0.0f, 2.0f);
            // A signal of 0 leaves the gain alone. At amount 1, a signal of -1 mutes it and 1
            // doubles it; a negative amount swaps the two.
            value *= (x <= 1.0f ? x * x - 1.0f : (x - 1.0f) * (x - 1.0f)) * amount + 1.0f;
            break;
        }
        case Kind::Pitch:
        case Kind::WidePitch:
            // The destination is a frequency ratio, so octaves are multiplied in: full amount and
            // signal reach 4 octaves, or 7 for the slope.
            value *= std::exp2((kind == Kind::Pitch ? 4.0f : 7.0f) * amount * signal);
            break;
        case Kind::Cutoff:
            value += cutoffRangeOf(amount) * signal;
            break;
        case Kind::Semitones:
            // The signal is rounded to one of 48 steps around 24 before the amount scales it: 0.75
            // gives 36 - 24 = 12 semitones, a ratio of 2 at full amount.
            value = std::exp2((std::trunc(48.0f * signal + 0.5f) - 24.0f) * amount / 12.0f);
            break;
    }
}

}  // namespace Zel::H3M::Modern
