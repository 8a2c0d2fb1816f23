#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// The step per sample with which a value moves towards its target in this block. Once it is close, it snaps
// to the target and the step is 0.
inline float smoothingStep(float& current, float target, float coefficient) {
    const float step = (target - current) * coefficient;
    if (!(std::fabs(step) < 1e-6f)) return step;
    current = target;
    return 0.0f;
}

// A value that follows its target without a click: linear within a block, exponential from block to block.
//
//     beginSmoothers(smoothingCoefficient, dry, wet);  // at the start of a block
//     ... dry.next() for each sample, or dry.at(i) and then dry.advance(frames)
//
// What is computed from the value asks whether it has changed:
//
//     if (cutoff.beginChange(smoothingCoefficient)) designFilter();
class BlockSmoother {
public:
    BlockSmoother() = default;
    explicit BlockSmoother(float value) : current(value), target(value) {}

    void set(float newTarget) { target = newTarget; }
    void snap() {
        current = target;
        step = 0.0f;
    }
    void snapTo(float value) {
        target = value;
        snap();
    }
    void startFrom(float value) {  // moves from there to the target
        current = value;
        step = 0.0f;
    }

    // Starts a block. speed below 1 lets the value follow more slowly.
    void begin(float coefficient, float speed = 1.0f) {
        step = smoothingStep(current, target, coefficient) * speed;
    }
    // Starts a block too, and returns whether the value has changed since the last one began or changes now.
    // That includes the block in which it arrives, however slowly the target moved.
    bool beginChange(float coefficient, float speed = 1.0f) {
        const float before = current, lastStep = step;
        begin(coefficient, speed);
        return step != 0.0f || lastStep != 0.0f || current != before;
    }
    void hold() { step = 0.0f; }
    // One step of a one-pole smoother, for values that move with each sample or ControlTick, without blocks.
    float approach(float coefficient) { return current += (target - current) * coefficient; }

    float next() { return current += step; }
    void fill(float* values, int32_t frames) {  // with what as many calls of next return
        if (step == 0.0f) {
            std::fill_n(values, frames, current);
            return;
        }
        BlockSmoother moving = *this;  // a copy stays in registers
        for (int32_t i = 0; i < frames; ++i) values[i] = moving.next();
        current = moving.current;
    }
    float at(int32_t i) const {
        return current + step * float(i + 1);
    }  // as the i-th call of next would return
    void advance(int32_t frames) { current += step * float(frames); }

    float get() const { return current; }
    float getTarget() const { return target; }
    float getStep() const { return step; }
    // For delay times in samples: they stop a little off their target, which nobody hears, because their
    // steps get too small for a float before they arrive.
    bool beginDelay(float coefficient, float speed = 1.0f) {
        if (isFarFromTarget()) return beginChange(coefficient, speed);
        hold();
        return false;
    }
    bool isFarFromTarget() const { return std::fabs(target - current) > 0.001f * current + 0.1f; }

private:
    float current = 0.0f;
    float target = 0.0f;
    float step = 0.0f;  // per sample
};

// Starts a block for several values.
template <class... Smoothers>
void beginSmoothers(float coefficient, Smoothers&... smoothers) {
    (smoothers.begin(coefficient), ...);
}
// The same, for values of which others are computed; returns whether any has changed.
template <class... Smoothers>
bool beginChanges(float coefficient, Smoothers&... smoothers) {
    return (int(smoothers.beginChange(coefficient)) | ...);
}
template <class... Smoothers>
void snapSmoothers(Smoothers&... smoothers) {
    (smoothers.snap(), ...);
}

}  // namespace Zel::H3M
