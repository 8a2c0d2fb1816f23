/*
 * Sums the wheels into a short mono buffer at the bank's rate, then reads that buffer at the
 * wanted speed. Render calls mix whenever the buffer runs out, and mix lets addGroup add each
 * group that can be heard. The ramp is stored as its target, its step and the frames left, so the
 * present weight is derived from these three wherever it is needed.
 */
#include "engine/instruments/classic/organ/Tonewheels.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

static_assert(std::endian::native == std::endian::little, "the frames of a bank are read as they are stored");

void Tonewheels::setWeights(const Weights& newWeights, int32_t rampFrames) {
    for (size_t group = 0; group < targets.size(); ++group) {
        for (size_t wheel = 0; wheel < targets[group].size(); ++wheel) {
            float& step = steps[group][wheel];
            // A ramp cut short continues from where it is. With target 100, step 1 and 40 frames
            // left, the present weight is 60, and a new target of 0 in 30 frames gives a step of
            // -2. This needs the old target and rampLeft, which are replaced only after the loops.
            const float present = targets[group][wheel] - step * float(rampLeft);
            step = rampFrames > 0 ? (newWeights[group][wheel] - present) / float(rampFrames) : 0.0f;
        }
    }
    targets = newWeights;
    rampLeft = rampFrames;
}

void Tonewheels::addGroup(const TonewheelBank::Loop& loop, size_t group, GroupWeights* sums,
                          int32_t frames) const {
    const GroupWeights target = targets[group], step = steps[group];
    int32_t position = positions[group];
    for (int32_t i = 0; i < frames; ++i) {
        int16_t wheels[TonewheelBank::wheelsPerGroup];
        // Copied because the bytes needn't be aligned for 16-bit access.
        std::memcpy(wheels, loop.bytes + size_t(position) * TonewheelBank::frameBytes, sizeof wheels);
        // Counts down to 0 and stays there, which holds the weight at its target once the ramp
        // ends within the block.
        const auto stepsAhead = float(std::max(rampLeft - i, 0));
#pragma GCC unroll 1  // leaves the loop to the vectoriser
        for (size_t wheel = 0; wheel < target.size(); ++wheel)
            sums[i][wheel] += (target[wheel] - step[wheel] * stepsAhead) * float(wheels[wheel]);
        if (++position == loop.frames) position = 0;
    }
}

void Tonewheels::mix(const TonewheelBank& bank, int32_t frames) {
    GroupWeights sums[capacity];
    std::fill_n(sums, frames, GroupWeights{});
    for (size_t group = 0; group < targets.size(); ++group) {
        // A group whose targets are all zero must still be added while it fades out.
        const bool isFading = rampLeft > 0 && steps[group] != GroupWeights{};
        if (isFading || targets[group] != GroupWeights{}) addGroup(bank.loops[group], group, sums, frames);
        // Silent groups turn too, so a key joins its wheels where they would have been.
        positions[group] = (positions[group] + frames) % bank.loops[group].frames;
    }
    for (int32_t i = 0; i < frames; ++i)
        mixed[i] = 1e-9f * sumOfLanes(loadFloat4(&sums[i][0]) + loadFloat4(&sums[i][4]));
    rampLeft = std::max(rampLeft - frames, 0);
    mixedCount = frames;
    readIndex = 0;
}

// Each output frame is the sum of two linear interpolations, half a frame apart.
bool Tonewheels::render(const TonewheelBank& bank, float speed, float* left, float* right, int32_t frames) {
    bool hasSounded = false;
    for (int32_t i = 0; i < frames; ++i) {
        float sum = 0.0f;
        for (int32_t half = 0; half < 2; ++half) {
            // Takes as many bank frames as the phase has passed: none at low speeds, several at
            // high ones.
            for (phase += 0.5f * speed; phase > 1.0f; phase -= 1.0f) {
                // Mixing no further than this block needs lets the next key sound at once.
                if (readIndex == mixedCount)
                    mix(bank, std::min(int32_t(float(frames - i) * speed) + 1, capacity));
                previous = next;
                next = mixed[readIndex++];
            }
            sum += previous + (next - previous) * phase;
        }
        left[i] += sum;
        right[i] += sum;
        hasSounded |= sum != 0.0f;
    }
    return hasSounded;
}

}  // namespace Zel::H3M
