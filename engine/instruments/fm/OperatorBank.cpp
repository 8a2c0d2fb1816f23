#include "engine/instruments/fm/OperatorBank.h"

#include <bit>
#include <cmath>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

namespace {

using Int4 = int32_t __attribute__((vector_size(16)));
using Uint4 = uint32_t __attribute__((vector_size(16)));

constexpr float oneCycle = 0x1p32f;  // in phase units

inline float magnitude(float x) {
    return std::fabs(x);
}
inline Float4 magnitude(Float4 x) {
    return Float4(Int4(x) & 0x7FFFFFFF);
}

// The sine of a phase from -0.5 to 0.5 cycles, exact to 6e-8. Both halves of the wave are one polynomial in
// the parabola that has the same zeros.
template <class Number>
inline Number sineOfCycle(Number phase) {
    const Number wave = phase * (0.5f - magnitude(phase));
    const Number height = magnitude(wave);
    const Number square = height * height;  // in pairs, to keep the way of the feedback short
    return wave * ((12.566344f + 50.269582f * height) + square * (71.19333f + 56.144804f * height));
}

// Leaves out whole cycles.
inline float wrapCycles(float phase) {
    constexpr float roundingBias = 0x1.8p23f;  // floats of this size have no fraction left
    return phase - ((phase + roundingBias) - roundingBias);
}

inline float cyclesOf(uint32_t phase) {
    return float(int32_t(phase)) * (1.0f / oneCycle);
}

}  // namespace

const FmAlgorithm fmAlgorithms[fmAlgorithmCount] = {
    {{0b0010, 0b0100, 0b1000}, 0b0001, 1.0f},         // 4 > 3 > 2 > 1
    {{0b0010, 0b1100, 0b0000}, 0b0001, 1.0f},         // 3 and 4 > 2 > 1
    {{0b1010, 0b0100, 0b0000}, 0b0001, 1.0f},         // 3 > 2 > 1, 4 > 1
    {{0b0110, 0b0000, 0b1000}, 0b0001, 1.0f},         // 4 > 3 > 1, 2 > 1
    {{0b0010, 0b0000, 0b1000}, 0b0101, 0.70710678f},  // 4 > 3, 2 > 1
    {{0b1000, 0b1000, 0b1000}, 0b0111, 0.57735027f},  // 4 > 1, 2 and 3
    {{0b0000, 0b0000, 0b1000}, 0b0111, 0.57735027f},  // 4 > 3, 2, 1
    {{0b0000, 0b0000, 0b0000}, 0b1111, 0.5f},         // all heard
};

void OperatorBank::setFrequency(int32_t index, float cyclesPerSample) {
    operators[index].increment = uint32_t(cyclesPerSample * oneCycle);
}

void OperatorBank::setGain(int32_t index, float gain, int32_t frames) {
    operators[index].gain.aim(gain, frames);
}

void OperatorBank::setFeedback(float amount, int32_t frames) {
    constexpr float most = 0.28f * oneCycle;  // from 0.32 on it breaks into a squeal at a third of the rate
    feedback.aim(0.5f * amount * most, frames);
}

void OperatorBank::render(std::span<OperatorBank* const> banks, const FmAlgorithm& algorithm, int32_t frames,
                          Sound* sounds) {
    OperatorBank* withFeedback[4];
    float* outputs[4];
    size_t count = 0;
    for (size_t voice = 0; voice < banks.size(); ++voice) {
        OperatorBank& bank = *banks[voice];
        bank.soundedBits = 0;
        if (bank.feedback.isZero() || bank.operators[topOperator].gain.isZero()) continue;
        bank.soundedBits = 1 << topOperator;
        withFeedback[count] = &bank;
        outputs[count++] = sounds[voice][topOperator];
    }
    if (count > 0) renderWithFeedback({withFeedback, count}, frames, outputs);
    for (size_t voice = 0; voice < banks.size(); ++voice)
        banks[voice]->renderOthers(algorithm, frames, sounds[voice]);
}

// Each output depends on the two before it, so a lane is a voice here, not a sample.
void OperatorBank::renderWithFeedback(std::span<OperatorBank* const> banks, int32_t frames,
                                      float* const* outputs) {
    Uint4 phase = {}, increment = {};
    Float4 gain = {}, gainStep = {}, amount = {}, amountStep = {}, last = {}, secondLast = {};
    for (size_t lane = 0; lane < banks.size(); ++lane) {
        const OperatorBank& bank = *banks[lane];
        const Operator& top = bank.operators[topOperator];
        phase[lane] = top.phase;
        increment[lane] = top.increment;
        gain[lane] = top.gain.value;
        gainStep[lane] = top.gain.step;
        amount[lane] = bank.feedback.value;
        amountStep[lane] = bank.feedback.step;
        last[lane] = bank.previous[0];
        secondLast[lane] = bank.previous[1];
    }
    Float4 rendered[longestChunk];
    for (int32_t i = 0; i < frames; ++i) {
        const Float4 bend = (last + secondLast) * amount;
        const Int4 bent = Int4(phase + Uint4(__builtin_convertvector(bend, Int4)));
        secondLast = last;
        last = sineOfCycle(__builtin_convertvector(bent, Float4) * (1.0f / oneCycle)) * gain;
        rendered[i] = last;
        phase += increment;
        gain += gainStep;
        amount += amountStep;
    }
    for (size_t lane = 0; lane < banks.size(); ++lane) {
        for (int32_t i = 0; i < frames; ++i) outputs[lane][i] = rendered[i][lane];
        banks[lane]->previous[0] = last[lane];
        banks[lane]->previous[1] = secondLast[lane];
    }
}

void OperatorBank::renderOthers(const FmAlgorithm& algorithm, int32_t frames, Sound& sound) {
    for (int32_t index = topOperator; index >= 0; --index) {
        const Operator& op = operators[index];
        if (sounded(index) || op.gain.isZero()) continue;
        soundedBits |= uint8_t(1 << index);

        unsigned modulators = algorithm.modulators[index] & soundedBits;
        if (modulators == 0) {
            renderOperator(op, frames, sound[index]);
            continue;
        }
        const float* modulation = sound[std::countr_zero(modulators)];
        alignas(16) float sum[longestChunk];
        if (modulators &= modulators - 1; modulators != 0) {  // no operator has more than two
            const float* second = sound[std::countr_zero(modulators)];
            for (int32_t i = 0; i < frames; ++i) sum[i] = modulation[i] + second[i];
            modulation = sum;
        }
        renderOperator(op, frames, modulation, sound[index]);
    }
    for (Operator& op : operators) {
        op.phase += uint32_t(frames) * op.increment;
        op.gain.advance(frames);
    }
    feedback.advance(frames);
}

void OperatorBank::renderOperator(const Operator& op, int32_t frames, float* output) {
    const auto [phase, increment, gain] = op;
    for (int32_t i = 0; i < frames; ++i)
        output[i] = sineOfCycle(cyclesOf(phase + uint32_t(i) * increment)) * gain.at(i);
}

void OperatorBank::renderOperator(const Operator& op, int32_t frames, const float* __restrict modulation,
                                  float* __restrict output) {
    constexpr float depth = 2.0f;  // cycles
    const auto [phase, increment, gain] = op;
    for (int32_t i = 0; i < frames; ++i) {
        const float bent = cyclesOf(phase + uint32_t(i) * increment) + depth * modulation[i];
        output[i] = sineOfCycle(wrapCycles(bent)) * gain.at(i);
    }
}

}  // namespace Zel::H3M
