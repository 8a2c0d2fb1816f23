#include "engine/instruments/fm/OperatorBank.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <type_traits>

#include "engine/blocks/maths/Interleaved.h"
#include "engine/instruments/fm/ChunkKernel.h"

namespace Zel::H3M {

namespace {

inline float magnitude(float x) {
    return std::fabs(x);
}
template <class Floats>
inline Floats magnitude(Floats x) {
    using Ints = typename Simd<sizeof x / sizeof(float)>::Ints;
    return Floats(Ints(x) & 0x7FFFFFFF);
}

// The sine of a phase from -0.5 to 0.5 cycles, accurate to 6e-8. Both halves of the wave are one polynomial
// in the parabola that has the same zeros.
template <class Number>
inline Number sineOfCycle(Number phase) {
    const Number wave = phase * (0.5f - magnitude(phase));
    const Number height = magnitude(wave);
    const Number square = height * height;  // in pairs, to keep the feedback's dependency chain short
    return wave * ((12.566344f + 50.269582f * height) + square * (71.19333f + 56.144804f * height));
}

// Wraps a phase by removing whole cycles.
inline float wrapCycles(float phase) {
    constexpr float roundingBias = 0x1.8p23f;  // floats of this size have no fraction left
    return phase - ((phase + roundingBias) - roundingBias);
}

}  // namespace

const FmAlgorithm fmAlgorithms[fmAlgorithmCount] = {
    {{0b0010, 0b0100, 0b1000}, 0b0001, 1.0f},             // 4 > 3 > 2 > 1
    {{0b0010, 0b1100, 0b0000}, 0b0001, 1.0f},             // 3 and 4 > 2 > 1
    {{0b1010, 0b0100, 0b0000}, 0b0001, 1.0f, {3, 1, 2}},  // 3 > 2 > 1, 4 > 1
    {{0b0110, 0b0000, 0b1000}, 0b0001, 1.0f},             // 4 > 3 > 1, 2 > 1
    {{0b0010, 0b0000, 0b1000}, 0b0101, 0.70710678f},      // 4 > 3, 2 > 1
    {{0b1000, 0b1000, 0b1000}, 0b0111, 0.57735027f},      // 4 > 1, 2 and 3
    {{0b0000, 0b0000, 0b1000}, 0b0111, 0.57735027f},      // 4 > 3, 2, 1
    {{0b0000, 0b0000, 0b0000}, 0b1111, 0.5f},             // all carriers
};

// The top operators of several voices. Each output depends on the two before it, so a SIMD lane is a voice
// here, not a sample.
template <class Vector>
struct OperatorBank::FeedbackLanes {
    using Floats = typename Vector::Floats;
    using Ints = typename Vector::Ints;
    using Uints = typename Vector::Uints;

    void load(size_t lane, const OperatorBank& bank, int32_t steps) {
        const Operator& top = bank.operators[topOperator];
        phase[lane] = top.phase;
        increment[lane] = top.increment;
        gain[lane] = top.gain.value;
        gainStep[lane] = top.gain.step / float(steps);
        amount[lane] = bank.feedback.value;
        amountStep[lane] = bank.feedback.step / float(steps);
        last[lane] = bank.previous[0];
        secondLast[lane] = bank.previous[1];
    }
    void save(size_t lane, OperatorBank& bank) const {
        bank.previous[0] = last[lane];
        bank.previous[1] = secondLast[lane];
    }

    // The operator's sine. Its gain counts for the feedback only.
    Floats next() {
        const Floats bend = (last + secondLast) * (amount * gain);
        const Ints bent = Ints(phase + Uints(__builtin_convertvector(bend, Ints)));
        secondLast = last;
        last = sineOfCycle(__builtin_convertvector(bent, Floats) * (1.0f / oneCycle));
        phase += increment;
        gain += gainStep;
        amount += amountStep;
        return last;
    }

    Uints phase, increment;
    Floats gain, gainStep, amount, amountStep, last, secondLast;
};

// A step has to wait long for the one before it; a second vector of voices is computed in that time.
template <class Vector, size_t vectorCount, int32_t steps>
void OperatorBank::renderSideBySide(OperatorBank* const* banks, size_t count, bool isCarrier, int32_t frames,
                                    Wave* const* waves) {
    constexpr size_t width = Vector::width;
    FeedbackLanes<Vector> lanes[vectorCount] = {};
    for (size_t voice = 0; voice < count; ++voice)
        lanes[voice / width].load(voice % width, *banks[voice], steps);
    Interleaved<vectorCount * width, longestChunk> rendered[steps];
    for (int32_t i = 0; i < frames; ++i)
        for (int32_t step = 0; step < steps; ++step)
            for (size_t k = 0; k < vectorCount; ++k) {
                const auto gain = lanes[k].gain, sine = lanes[k].next();
                rendered[step].set(i, isCarrier ? sine : sine * gain, k * width);
            }
    for (int32_t step = 0; step < steps; ++step) {
        float* rows[vectorCount * width];
        for (size_t voice = 0; voice < count; ++voice)
            rows[voice] = (*waves[voice])[step] + CarrierDecimator::memory;
        rendered[step].writeTo(rows, count, frames);
    }
    for (size_t voice = 0; voice < count; ++voice) lanes[voice / width].save(voice % width, *banks[voice]);
}

template <class Vector, int32_t steps>
void OperatorBank::renderFeedback(std::span<OperatorBank* const> banks, bool isCarrier, int32_t frames,
                                  Wave* waves) {
    OperatorBank* chosen[mostVoices];
    Wave* outputs[mostVoices];
    size_t count = 0;
    for (size_t voice = 0; voice < banks.size(); ++voice) {
        OperatorBank& bank = *banks[voice];
        bank.hasFeedback = !bank.feedback.isZero() && !bank.operators[topOperator].gain.isZero();
        if (!bank.hasFeedback) continue;
        chosen[count] = &bank;
        outputs[count++] = &waves[voice];
    }
    for (size_t first = 0; first < count; first += 2 * Vector::width) {
        const size_t size = std::min(count - first, 2 * Vector::width);
        if (size > Vector::width)
            renderSideBySide<Vector, 2, steps>(chosen + first, size, isCarrier, frames, outputs + first);
        else
            renderSideBySide<Vector, 1, steps>(chosen + first, size, isCarrier, frames, outputs + first);
    }
}

void OperatorBank::start(const FmAlgorithm& algorithm, int32_t steps) {
    if (steps == 1) return;
    constexpr int32_t frames = longestChunk;
    for (Operator& op : operators)
        op.phase = uint32_t((CarrierDecimator::delay - frames) * steps) * op.increment;
    OperatorBank* const banks[] = {this};
    Sound unheard[1];
    render(banks, algorithm, steps, frames, unheard);
}

void OperatorBank::render(std::span<OperatorBank* const> banks, const FmAlgorithm& algorithm, int32_t steps,
                          int32_t frames, Sound* sounds) {
    const auto renderAll = [&]<int32_t steps>(std::integral_constant<int32_t, steps>) {
        runChunkKernel(frames, [&]<class Vector>(Vector, int32_t frames) {
            alignas(32) Wave tops[mostVoices];
            renderFeedback<Vector, steps>(banks, algorithm.carriers >> topOperator & 1, frames, tops);
            for (size_t voice = 0; voice < banks.size(); ++voice)
                banks[voice]->renderVoice<steps>(algorithm, frames, tops[voice], sounds[voice]);
            for (OperatorBank* const bank : banks) bank->advance(steps, frames);
        });
    };
    if (steps == 4)
        renderAll(std::integral_constant<int32_t, 4>());
    else if (steps == 2)
        renderAll(std::integral_constant<int32_t, 2>());
    else
        renderAll(std::integral_constant<int32_t, 1>());
}

template <int32_t steps>
void OperatorBank::renderVoice(const FmAlgorithm& algorithm, int32_t frames, Wave& top, Sound& sound) {
    alignas(32) Wave waves[topOperator];
    int32_t rows = 1;
    if (needsSteps) rows = steps;
    const uint8_t before = soundedBits;
    soundedBits = 0;
    for (int32_t index = topOperator; index >= 0; --index) {
        const Operator& op = operators[index];
        if (op.gain.isZero()) continue;
        const Wave* modulators[2] = {};  // no operator has more
        unsigned bits = algorithm.modulators[index] & soundedBits;
        for (int32_t i = 0; bits != 0; ++i, bits &= bits - 1) {
            const int32_t modulator = std::countr_zero(bits);
            modulators[i] = modulator == topOperator ? &top : &waves[modulator];
        }
        soundedBits |= uint8_t(1 << index);

        Wave& wave = index == topOperator ? top : waves[index];
        const bool isRendered = index == topOperator && hasFeedback;
        const bool isSine = !modulators[0] && !isRendered && op.increment < uint32_t(0.4f * oneCycle) / steps;
        if (algorithm.carriers >> index & 1) {
            const int32_t ownRows = isSine ? 1 : rows;
            if (!isRendered) renderWave<steps>(op, ownRows, frames, modulators, wave);
            renderCarrier<steps>(index, wave, ownRows, frames, !(before >> index & 1), sound[index]);
        } else if (!isRendered) {
            renderWave<steps>(op, rows, frames, modulators, wave);
            for (int32_t row = 0; row < rows; ++row) {
                float* const samples = wave[row] + CarrierDecimator::memory;
                const float gain = op.gain.value + op.gain.step * float(row) / float(steps);
                for (int32_t i = 0; i < frames; ++i) samples[i] *= gain + op.gain.step * float(i);
            }
        }
    }
}

// The carrier's gain comes last, so that it is not late.
template <int32_t steps>
void OperatorBank::renderCarrier(int32_t index, Wave& wave, int32_t rows, int32_t frames, bool begins,
                                 float* output) {
    const float* source = wave[0] + CarrierDecimator::memory;
    alignas(32) float room[longestChunk];
    if constexpr (steps > 1) {
        if (begins) decimators[index].restart();
        source = decimators[index].process(wave, rows, frames, room);
    }
    for (int32_t i = 0; i < frames; ++i) output[i] = source[i] * operators[index].gain.at(i);
}

template <int32_t steps>
void OperatorBank::renderWave(const Operator& op, int32_t rows, int32_t frames, const Wave* const* modulators,
                              Wave& __restrict wave) {
    constexpr float depth = 2.0f;  // cycles
    constexpr int32_t memory = CarrierDecimator::memory;
    const uint32_t stride = steps * op.increment;
    for (int32_t row = 0; row < rows; ++row) {
        float* __restrict const output = wave[row] + memory;
        const uint32_t phase = op.phase + uint32_t(row) * op.increment;
        if (!modulators[0]) {
            for (int32_t i = 0; i < frames; ++i)
                output[i] = sineOfCycle(cyclesOf(phase + uint32_t(i) * stride));
            continue;
        }
        const float* modulation = (*modulators[0])[row] + memory;
        alignas(32) float sum[longestChunk];
        if (modulators[1]) {
            const float* const second = (*modulators[1])[row] + memory;
            for (int32_t i = 0; i < frames; ++i) sum[i] = modulation[i] + second[i];
            modulation = sum;
        }
        for (int32_t i = 0; i < frames; ++i)
            output[i] =
                sineOfCycle(wrapCycles(cyclesOf(phase + uint32_t(i) * stride) + depth * modulation[i]));
    }
}

void OperatorBank::advance(int32_t steps, int32_t frames) {
    for (Operator& op : operators) {
        op.phase += uint32_t(frames * steps) * op.increment;
        op.gain.advance(frames);
    }
    feedback.advance(frames);
}

}  // namespace Zel::H3M
