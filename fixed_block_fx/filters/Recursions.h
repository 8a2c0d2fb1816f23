#pragma once

#include <array>
#include <cmath>
#include <cstdint>

#include "fixed_block_fx/common/Numeric.h"
#include "fixed_block_fx/filters/FilterState.h"

namespace Zel::FixedBlock {

// The recursions from which FilterState.cpp makes all kernels. A constructor reads the filter's coefficients,
// `words` counts the state words of a channel, and `step` turns one element, a float or a Frame, into
// another. The grouping of every sum and product is part of the sound.
struct Recursion {
    static constexpr int coefficientWords = 0;  // words of `work` in front of each channel's state
};

struct FirstOrderAllpass : Recursion {
    static constexpr int words = 2;
    explicit FirstOrderAllpass(const FilterState& filter) : a(filter.freqCoef) {}

    template <class Element>
    Element step(std::array<Element, words>& state, Element x) const {
        auto& [lastOutput, lastInput] = state;
        lastOutput = lastInput - (lastOutput - x) * a;
        lastInput = x;
        return lastOutput;
    }

    float a;
};

// Each output follows from the one two elements back, so the processor can overlap even and odd elements.
struct OnePoleLowpass : Recursion {
    static constexpr int words = 3;
    explicit OnePoleLowpass(const FilterState& filter) : a(filter.freqCoef) {}

    template <class Element>
    Element step(std::array<Element, words>& state, Element x) const {
        auto& [olderOutput, lastOutput, lastInput] = state;
        const Element y = (((1.0f - a) * a) * lastInput + x * a) + ((1.0f - a) * (1.0f - a)) * olderOutput;
        olderOutput = lastOutput;
        lastOutput = y;
        lastInput = x;
        return y;
    }

    float a;
};

struct OnePoleHighpass : Recursion {
    static constexpr int words = 1;
    explicit OnePoleHighpass(const FilterState& filter) : pole(filter.freqCoef) {}

    template <class Element>
    Element step(std::array<Element, words>& state, Element x) const {
        return firstOrderHighPass(x, state[0], pole);
    }

    float pole;
};

// A two-pole state-variable section. It advances twice for each element.
struct Stage {
    Stage() = default;
    Stage(float freqCoef, float dampCoef, float normCoef)
        : g(freqCoef), k(dampCoef), inputGain(g * normCoef), decay(1.0f - (k + g) * inputGain) {}
    explicit Stage(const FilterState& filter) : Stage(filter.freqCoef, filter.dampCoef, filter.normCoef) {}

    template <class Element>
    void advance(Element& band, Element& low, Element input) const {
        const Element oldBand = band;
        band = (input - low) * inputGain + decay * oldBand;
        low = low + g * oldBand;
    }

    template <class Element>
    void advanceFlushed(Element& band, Element& low, Element input) const {
        const Element oldBand = band;
        band = flushTiny(flushTiny(input - low) * inputGain + decay * oldBand);
        low = flushTiny(low + g * oldBand);
    }

    float g, k, inputGain, decay;
};

enum class Tap { Low, High, Band, Notch, Peak };

// Stages in series, each fed with the tap of the one before. With a mean, the first of the two steps gets a
// running mean of the input. The state holds the band values, the low values, then the mean.
template <Tap tap, int stages, bool hasMean = tap != Tap::Low || stages == 1>
struct StageCascade : Recursion {
    static constexpr int words = 2 * stages + hasMean;
    explicit StageCascade(const FilterState& filter) : stage(filter) {}

    template <class Element>
    Element step(std::array<Element, words>& state, Element x) const {
        Element first = x;
        if constexpr (hasMean) first = state.back() = (x + state.back()) * 0.5f;
        halfStep(state, first);
        return halfStep(state, x);
    }

    template <class Element>
    Element halfStep(std::array<Element, words>& state, Element input) const {
        for (int i = 0; i < stages; ++i) {
            const Element output = tapOf(state[i], state[stages + i], input);
            stage.advance(state[i], state[stages + i], input);
            input = output;
        }
        return input;
    }

    template <class Element>
    Element tapOf(Element band, Element low, Element input) const {
        if constexpr (tap == Tap::Low) return low;
        if constexpr (tap == Tap::High) return (input - stage.k * band) - low;
        if constexpr (tap == Tap::Band) return band;
        if constexpr (tap == Tap::Notch) return input - stage.k * band;
        if constexpr (tap == Tap::Peak) return input + band;
    }

    Stage stage;
};

// Two low-pass stages with a cubic curve between them, which adds even and odd harmonics to loud signals.
struct ShapedLowpass : Recursion {
    static constexpr int words = 4;
    explicit ShapedLowpass(const FilterState& filter) : stage(filter) {}

    template <class Element>
    Element step(std::array<Element, words>& state, Element x) const {
        halfStep(state, x);
        return halfStep(state, x);
    }

    template <class Element>
    Element halfStep(std::array<Element, words>& state, Element x) const {
        auto& [band1, band2, low1, low2] = state;
        const Element z = low1, output = low2;
        stage.advance(band1, low1, x);
        stage.advance(band2, low2, (z * 0.08672371f * z * z) + ((z * 0.36067376f * z) + z));
        return output;
    }

    Stage stage;
};

// One-pole stages in series with feedback around them, in units of 2^-30. Word i - 1 holds the value of stage
// i divided by g^i. The last word holds that of the last stage as a whole number, so a tail ends in exact
// zeros.
template <int stages>
struct Ladder : Recursion {
    static constexpr int words = stages;
    explicit Ladder(const FilterState& filter)
        : decay(1.0f - filter.freqCoef), feedback(filter.dampCoef), lastGain(filter.freqCoef) {
        for (int i = 1; i < stages; ++i) lastGain *= filter.freqCoef;
    }

    template <class Element>
    Element step(std::array<Element, words>& state, Element x) const {
        halfStep(state, x * 0x1p30f);
        return halfStep(state, x * 0x1p30f) * 0x1p-30f;
    }

    template <class Element>
    Element halfStep(std::array<Element, words>& state, Element x) const {
        state[0] = decay * state[0] + x + feedback * state.back();
        for (int i = 1; i < stages - 1; ++i) state[i] = decay * state[i] + state[i - 1];
        const Element output = lastGain * state[stages - 2] + decay * state.back();
        state.back() = wholeNumber(output);
        return output;
    }

    // Saturates at a signal of 2, which also limits self-oscillation. NaN gives 0.
    static float wholeNumber(float x) {
        if (std::abs(x) <= largest) [[likely]]
            return float(int32_t(x));
        return x == x ? std::copysign(largest, x) : 0.0f;
    }

    static Frame wholeNumber(Frame x) {
        using Integers = int32_t __attribute__((vector_size(8)));
        if (std::abs(x[0]) <= largest && std::abs(x[1]) <= largest) [[likely]]
            return __builtin_convertvector(__builtin_convertvector(x, Integers), Frame);
        return Frame{wholeNumber(x[0]), wholeNumber(x[1])};
    }

    static constexpr float largest = 2147483520.0f;  // the last float that fits into an int32_t
    float decay, feedback, lastGain;
};

// Band-pass stages in parallel, mixed by their weights. Both channels use the coefficients in front of the
// left channel's state, which holds the band values, then the low values.
template <const auto& weights>
struct FormantBank {
    static constexpr int formants = int(std::size(weights));
    static constexpr int coefficientWords = 2 * formants;
    static constexpr int words = 2 * formants;

    explicit FormantBank(const FilterState& filter) {
        for (int i = 0; i < formants; ++i)
            stages[i] = Stage(filter.work[i], filter.dampCoef, filter.work[formants + i]);
    }

    template <class Element>
    Element step(std::array<Element, words>& state, Element x) const {
        Element sum = {};
        halfStep(state, x);
        for (int i = 0; i < formants; ++i) sum += state[i] * weights[i];
        halfStep(state, x);
        return sum;
    }

    template <class Element>
    void halfStep(std::array<Element, words>& state, Element x) const {
        for (int i = 0; i < 3; ++i) stages[i].advanceFlushed(state[i], state[formants + i], x);
        if constexpr (formants == 4) stages[3].advance(state[3], state[formants + 3], x);
    }

    std::array<Stage, formants> stages;
};

// Makes a shelf of a low-pass or a high-pass, and a bell of a band-pass.
template <class Inner>
struct AddedToInput : Inner {
    explicit AddedToInput(const FilterState& filter) : Inner(filter), gain(filter.gain) {}

    template <class Element>
    Element step(std::array<Element, Inner::words>& state, Element x) const {
        return x + Inner::step(state, x) * gain;
    }

    float gain;
};

}  // namespace Zel::FixedBlock
