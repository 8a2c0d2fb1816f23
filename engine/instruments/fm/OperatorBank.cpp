#include "engine/instruments/fm/OperatorBank.h"

#include <algorithm>
#include <bit>
#include <cmath>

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
    {{0b0010, 0b0100, 0b1000}, 0b0001, 1.0f},         // 4 > 3 > 2 > 1
    {{0b0010, 0b1100, 0b0000}, 0b0001, 1.0f},         // 3 and 4 > 2 > 1
    {{0b1010, 0b0100, 0b0000}, 0b0001, 1.0f},         // 3 > 2 > 1, 4 > 1
    {{0b0110, 0b0000, 0b1000}, 0b0001, 1.0f},         // 4 > 3 > 1, 2 > 1
    {{0b0010, 0b0000, 0b1000}, 0b0101, 0.70710678f},  // 4 > 3, 2 > 1
    {{0b1000, 0b1000, 0b1000}, 0b0111, 0.57735027f},  // 4 > 1, 2 and 3
    {{0b0000, 0b0000, 0b1000}, 0b0111, 0.57735027f},  // 4 > 3, 2, 1
    {{0b0000, 0b0000, 0b0000}, 0b1111, 0.5f},         // all carriers
};

// The top operators of several voices. Each output depends on the two before it, so a SIMD lane is a voice
// here, not a sample.
template <class Vector>
struct OperatorBank::FeedbackLanes {
    using Floats = typename Vector::Floats;
    using Ints = typename Vector::Ints;
    using Uints = typename Vector::Uints;

    void load(size_t lane, const OperatorBank& bank) {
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
    void save(size_t lane, OperatorBank& bank) const {
        bank.previous[0] = last[lane];
        bank.previous[1] = secondLast[lane];
    }

    Floats next() {
        const Floats bend = (last + secondLast) * amount;
        const Ints bent = Ints(phase + Uints(__builtin_convertvector(bend, Ints)));
        secondLast = last;
        last = sineOfCycle(__builtin_convertvector(bent, Floats) * (1.0f / oneCycle)) * gain;
        phase += increment;
        gain += gainStep;
        amount += amountStep;
        return last;
    }

    Uints phase, increment;
    Floats gain, gainStep, amount, amountStep, last, secondLast;
};

// A frame has to wait long for the one before it; a second vector of voices is computed in that time.
template <class Vector, size_t vectorCount>
void OperatorBank::renderSideBySide(OperatorBank* const* banks, size_t count, int32_t frames,
                                    float* const* outputs) {
    constexpr size_t width = Vector::width;
    FeedbackLanes<Vector> lanes[vectorCount] = {};
    for (size_t voice = 0; voice < count; ++voice) lanes[voice / width].load(voice % width, *banks[voice]);
    Interleaved<vectorCount * width, longestChunk> rendered;
    for (int32_t i = 0; i < frames; ++i)
        for (size_t k = 0; k < vectorCount; ++k) rendered.set(i, lanes[k].next(), k * width);
    rendered.writeTo(outputs, count, frames);
    for (size_t voice = 0; voice < count; ++voice) lanes[voice / width].save(voice % width, *banks[voice]);
}

template <class Vector>
void OperatorBank::renderFeedback(std::span<OperatorBank* const> banks, int32_t frames, Sound* sounds) {
    OperatorBank* chosen[mostVoices];
    float* outputs[mostVoices];
    size_t count = 0;
    for (size_t voice = 0; voice < banks.size(); ++voice) {
        OperatorBank& bank = *banks[voice];
        bank.soundedBits = 0;
        if (bank.feedback.isZero() || bank.operators[topOperator].gain.isZero()) continue;
        bank.soundedBits = 1 << topOperator;
        chosen[count] = &bank;
        outputs[count++] = sounds[voice][topOperator];
    }
    for (size_t first = 0; first < count; first += 2 * Vector::width) {
        const size_t size = std::min(count - first, 2 * Vector::width);
        if (size > Vector::width)
            renderSideBySide<Vector, 2>(chosen + first, size, frames, outputs + first);
        else
            renderSideBySide<Vector, 1>(chosen + first, size, frames, outputs + first);
    }
}

void OperatorBank::render(std::span<OperatorBank* const> banks, const FmAlgorithm& algorithm, int32_t frames,
                          Sound* sounds) {
    runChunkKernel(frames, [&]<class Vector>(Vector, int32_t frames) {
        renderFeedback<Vector>(banks, frames, sounds);
        // An operator waits for its modulators, but not for other voices: so these are the inner loop.
        for (int32_t index = topOperator; index >= 0; --index)
            for (size_t voice = 0; voice < banks.size(); ++voice)
                banks[voice]->renderWithoutFeedback(index, algorithm, frames, sounds[voice]);
        for (OperatorBank* const bank : banks) bank->advance(frames);
    });
}

void OperatorBank::renderWithoutFeedback(int32_t index, const FmAlgorithm& algorithm, int32_t frames,
                                         Sound& sound) {
    const Operator& op = operators[index];
    if (sounded(index) || op.gain.isZero()) return;
    soundedBits |= uint8_t(1 << index);

    unsigned modulators = algorithm.modulators[index] & soundedBits;
    if (modulators == 0) return renderOperator(op, frames, sound[index]);
    const float* modulation = sound[std::countr_zero(modulators)];
    alignas(32) float sum[longestChunk];
    if (modulators &= modulators - 1; modulators != 0) {  // no operator has more than two
        const float* second = sound[std::countr_zero(modulators)];
        for (int32_t i = 0; i < frames; ++i) sum[i] = modulation[i] + second[i];
        modulation = sum;
    }
    renderOperator(op, frames, modulation, sound[index]);
}

void OperatorBank::advance(int32_t frames) {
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
