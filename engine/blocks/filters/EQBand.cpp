#include "engine/blocks/filters/EQBand.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

#include "engine/blocks/filters/FirstOrder.h"

namespace Zel::H3M {

void EQBand::prepare(float newSampleRate) {
    sampleRate = std::max(32000.0f, newSampleRate);
    ramp.setSampleRate(sampleRate);
    ramp.finish();
    states = {};
    ringing = false;
    changes = {};
    setBand(0.5f, 1.0f, 0.0f, Off, false);
    changes.setDeferred(true);
}

void EQBand::setBand(float shareOfNyquist, float newDamping, float newGain, int32_t newType, bool newActive) {
    frequency = std::clamp(shareOfNyquist, 0.0001f, 0.999f);
    damping = std::clamp(newDamping, 0.0004f, 5.0f);
    gain = std::clamp(newGain, -48.0f, 48.0f);
    if (std::abs(gain) < 0.1f) gain = 0.0f;
    type = newType;

    const bool needsGain = type == Bell || type == LowShelf || type == HighShelf;
    const bool exists = type >= FirstOrderLowpass && type < Off;
    targetActive = newActive && exists && !(needsGain && gain == 0.0f);
    target = design(frequency, damping, gain, type);
    if (!targetActive) {
        // Transparent, with the poles of the design: any ringing decays by itself.
        target = {1.0f, -target[3], -target[4], target[3], target[4]};
    }
    changes.note();
    if (!changes.isDeferred()) settle();
}

void EQBand::settle() {
    states = {};
    ringing = false;
    if (isIdle()) return;
    changes.take();
    ramp.finish();
    current = next = target;
    active = nextActive = targetActive;
}

EQBand::Coefficients EQBand::design(double frequency, double damping, double gain, int32_t type) {
    const auto set = [](double b0, double b1, double b2, double a1, double a2) {
        return Coefficients{b0, b1, b2, a1, a2};
    };
    const double w = frequency * std::numbers::pi;
    const double c = std::cos(w), s = std::sin(w);
    switch (type) {
        case FirstOrderLowpass:
        case FirstOrderHighpass: {
            const double pole = firstOrderPole(frequency, 0.0);
            if (type == FirstOrderLowpass) return set((1 - pole) / 2, (1 - pole) / 2, 0, pole, 0);
            return set((1 + pole) / 2, -(1 + pole) / 2, 0, pole, 0);
        }
        case Lowpass:
        case Highpass: {
            const double a2 = (damping * s - 2) / (damping * s + 2);
            const double a1 = c * (1 - a2);
            const double b = type == Lowpass ? (1 - a1 - a2) / 4 : (1 + a1 - a2) / 4;
            return set(b, type == Lowpass ? 2 * b : -2 * b, b, a1, a2);
        }
        case Bell: {
            const double v = std::pow(10.0, gain / 20);
            const double k = damping * std::sin(w / 2);
            const double a2 = v > 1 ? (k - 1) / (k + 1) : (k - v) / (k + v);
            const double a1 = c * (1 - a2);
            const double h = (a2 + 1) / 2 * (v - 1);
            return set(1 + h, -a1, -(h + a2), a1, a2);
        }
        case LowShelf:
        case HighShelf: {
            const double a = std::pow(10.0, gain / 40);
            const double t = std::sqrt(a) * damping * s;
            // A high shelf is a low shelf seen from the other end of the spectrum.
            const double side = type == LowShelf ? 1 : -1;
            const double x = side * c;
            const double n = 1 / ((a + 1) + (a - 1) * x + t);
            return set(a * ((a + 1) - (a - 1) * x + t) * n, side * 2 * a * ((a - 1) - (a + 1) * x) * n,
                       a * ((a + 1) - (a - 1) * x - t) * n, side * 2 * ((a - 1) + (a + 1) * x) * n,
                       -((a + 1) + (a - 1) * x - t) * n);
        }
        default:
            return {};
    }
}

void EQBand::processStereo(float* left, float* right, int32_t frames) {
    process<1>({left, right}, frames);
}

void EQBand::processFive(float* const* channels, int32_t frames) {
    // The fifth is its own partner: both halves of its pair compute the same.
    process<3>({channels[0], channels[1], channels[2], channels[3], channels[4], channels[4]}, frames);
}

template <size_t pairs>
void EQBand::process(const std::array<float*, pairs * 2>& channels, int32_t frames) {
    std::array<State, pairs> state;
    std::copy_n(states.begin(), pairs, state.begin());
    const auto filterFrame = [&](int32_t i, double b0, double b1, double b2, double a1, double a2) {
        for (size_t pair = 0; pair < pairs; ++pair) {
            float *first = channels[pair * 2] + i, *second = channels[pair * 2 + 1] + i;
            auto& [s1, s2] = state[pair];
            const Double2 x{*first, *second};
            const Double2 y = b0 * x + s1;
            s1 = (b1 * x + s2) + a1 * y;
            s2 = b2 * x + a2 * y;
            *first = float(y[0]);
            *second = float(y[1]);
        }
    };

    if (ramp.isRunning()) {
        double g = between(ramp.get()).g;
        for (int32_t i = 0; i < frames; ++i) {
            const Sweep now = between(ramp.next());
            // A low cut that opens forgets the lows that it held back: they would be heard as a thump.
            const double kept = opensLowCut ? now.g / g : 1.0;
            g = now.g;
            for (size_t pair = 0; pair < pairs; ++pair) {
                state[pair].s1 *= kept;
                state[pair].s2 *= kept;
                float *first = channels[pair * 2] + i, *second = channels[pair * 2 + 1] + i;
                const Double2 y = now.process(state[pair], Double2{*first, *second});
                *first = float(y[0]);
                *second = float(y[1]);
            }
        }
        if (!ramp.isRunning()) {
            for (State& each : state) to.leave(each, next);
            current = next;
            active = nextActive;
        }
    } else {
        if (active || ringing) {
            const double b0 = current[0], b1 = current[1], b2 = current[2], a1 = current[3], a2 = current[4];
            for (int32_t i = 0; i < frames; ++i) filterFrame(i, b0, b1, b2, a1, a2);
        }
        if (changes.isPending()) {
            startRamp();
            for (State& each : state) from.enter(each, current);
        }
    }

    ringing = false;
    for (size_t pair = 0; pair < pairs; ++pair) {
        if (flush(state[pair])) ringing = true;
        states[pair] = state[pair];
    }
}

void EQBand::startRamp() {
    changes.take();
    next = target;
    nextActive = targetActive;
    from = Sweep::of(current);
    to = Sweep::of(next);
    // Nobody hears how an inactive band is tuned.
    Sweep& silent = active ? to : from;
    const Sweep& heard = active ? from : to;
    if (!active || !nextActive) {
        silent.g = heard.g;
        silent.damping = heard.damping;
    }
    opensLowCut = type == Highpass && to.g < from.g;
    ramp.start();
}

EQBand::Sweep EQBand::between(double x) const {
    x *= x * (3.0 - 2.0 * x);  // begins and ends without an edge
    return {std::lerp(to.g, from.g, x), std::lerp(to.damping, from.damping, x),
            std::lerp(to.input, from.input, x), std::lerp(to.band, from.band, x),
            std::lerp(to.low, from.low, x)};
}

EQBand::Sweep EQBand::Sweep::of(const Coefficients& c) {
    const auto [b0, b1, b2, a1, a2] = c;
    const double atNyquist = 1 + a1 - a2, scale = 4 / atNyquist;
    Sweep s;
    const double square = (1 - a1 - a2) / atNyquist;
    s.g = std::sqrt(square);
    s.damping = scale * (1 + a2) / (2 * s.g);
    s.input = (b0 - b1 + b2) / atNyquist;
    s.low = scale * (b1 + s.input * a1) / (2 * square);
    s.band = (scale * (b0 - s.input) - s.low * square) / s.g;
    return s;
}

Double2 EQBand::Sweep::process(State& state, Double2 x) const {
    const double a1 = 1 / (1 + g * (g + damping)), a2 = g * a1, a3 = g * a2;
    const Double2 rest = x - state.s2;
    const Double2 first = a1 * state.s1 + a2 * rest, second = state.s2 + a2 * state.s1 + a3 * rest;
    state.s1 = 2.0 * first - state.s1;
    state.s2 = 2.0 * second - state.s2;
    return input * x + band * first + low * second;
}

// How the state is heard in the next two samples of silence: of s1 and of s2 in the first, then in the
// second.
std::array<double, 4> EQBand::Sweep::ringing() const {
    State state{{1.0, 0.0}, {0.0, 1.0}};
    const Double2 first = process(state, Double2{}), second = process(state, Double2{});
    return {first[0], first[1], second[0], second[1]};
}

// The state changes its form so that the filter rings on as it did.
void EQBand::Sweep::enter(State& state, const Coefficients& c) const {
    const auto [a, b, d, e] = ringing();
    const double determinant = a * e - b * d, size = a * a + b * b;
    const Double2 first = state.s1, second = state.s2 + c[3] * state.s1;
    state = {};
    if (size < 1e-20) return;                    // an inactive band doesn't ring
    if (std::abs(determinant) < 1e-10 * size) {  // nor does a first-order filter need both states for it
        state = {first * (a / size), first * (b / size)};
        return;
    }
    state.s1 = (e * first - b * second) / determinant;
    state.s2 = (a * second - d * first) / determinant;
}

void EQBand::Sweep::leave(State& state, const Coefficients& c) const {
    const auto [a, b, d, e] = ringing();
    const Double2 first = a * state.s1 + b * state.s2, second = d * state.s1 + e * state.s2;
    state = {first, second - c[3] * first};
}

// Flushes inaudible state to zero; returns whether any is left.
bool EQBand::flush(State& state) const {
    const double inaudible = active || ramp.isRunning() ? 1e-15 : 1e-7;
    bool sounds = false;
    for (Double2* values : {&state.s1, &state.s2}) {
        for (int lane = 0; lane < 2; ++lane) {
            if (std::abs((*values)[lane]) < inaudible) (*values)[lane] = 0.0;
            if ((*values)[lane] != 0.0) sounds = true;
        }
    }
    return sounds;
}

bool EQBand::getMagnitudes(const float* frequencies, float* magnitudes, int32_t last) const {
    if (!targetActive) return false;
    const double scale = sampleRate <= 96000.0f ? 0.5 : 1.0;
    const auto [b0, b1, b2, a1, a2] = design(frequency * scale, damping, gain, type);
    for (int32_t i = 0; i <= last; ++i) {
        const auto z1 = std::polar(1.0, -std::numbers::pi * scale * frequencies[i]);
        const auto z2 = z1 * z1;
        magnitudes[i] = float(std::abs(double(b0) + double(b1) * z1 + double(b2) * z2) /
                              std::abs(1.0 - double(a1) * z1 - double(a2) * z2));
    }
    return true;
}

}  // namespace Zel::H3M
