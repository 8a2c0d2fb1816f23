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
        return Coefficients{float(b0), float(b1), float(b2), float(a1), float(a2)};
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
        for (int32_t i = 0; i < frames; ++i) {
            const float x = ramp.next();
            for (size_t k = 0; k < current.size(); ++k) current[k] = x * delta[k] + next[k];
            filterFrame(i, current[0], current[1], current[2], current[3], current[4]);
        }
        if (!ramp.isRunning()) {
            current = next;
            active = nextActive;
        }
    } else {
        if (active || ringing) {
            const double b0 = current[0], b1 = current[1], b2 = current[2], a1 = current[3], a2 = current[4];
            for (int32_t i = 0; i < frames; ++i) filterFrame(i, b0, b1, b2, a1, a2);
        }
        if (changes.isPending()) startRamp();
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
    for (size_t k = 0; k < current.size(); ++k) delta[k] = current[k] - next[k];
    ramp.start();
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
