/*
 * Turns what a control sends into values for its destination, and finds the links of a control in
 * a sorted list. evaluate runs on the audio side and leaves the last value in sourceValue, which
 * Toggle reads at its next press and relativeOffset reads from other threads. That value stands
 * alone, so relaxed atomic access is enough.
 */
#include "engine/patch/H3Assignment.h"

#include <algorithm>

namespace Zel::H3M {

int32_t H3AssignControl::count(H3AssignSource kind) {
    switch (kind) {
        case H3AssignSource::CC:
            return 132;
        case H3AssignSource::Edit:
            return 6;
        case H3AssignSource::Keyswitch:
            return 32;
        case H3AssignSource::DrumPad:
            return 16;
        case H3AssignSource::AutoLane:
            return 12;
    }
    // Reached by a number that is no known kind, for which exists is then false.
    return 0;
}

float H3Assignment::evaluate(float value) {
    if (!active) return noChange;
    const bool released = value < 0.0f;
    // A min above max turns the control around: with 1 to 0, a value of 0.25 gives 0.75.
    const float scaled = min + (max - min) * value;
    const auto remember = [this](float newValue, float result) {
        sourceValue.store(newValue, std::memory_order_relaxed);
        return result;
    };
    switch (mode) {
        case H3AssignMode::Linear:
            return remember(value, scaled);
        case H3AssignMode::Switch:
            return remember(value, value < 0.5f ? min : max);
        // Passed on without the range, which relativeOffset applies when the offset is asked for.
        case H3AssignMode::Relative:
            return remember(value, value);
        case H3AssignMode::Current:
            return released ? noChange : remember(1.0f, max);
        case H3AssignMode::Trigger:
            return released ? remember(0.0f, noChange) : remember(1.0f, max);
        case H3AssignMode::Toggle: {
            if (released) return noChange;
            // The exact comparison works because toggling stores just 0 and 1. The initial 0.5
            // counts as off, so the first press gives max.
            const bool wasOn = sourceValue.load(std::memory_order_relaxed) == 1.0f;
            return wasOn ? remember(0.0f, min) : remember(1.0f, max);
        }
        case H3AssignMode::Held:
            return released ? remember(0.0f, min) : remember(1.0f, max);
        case H3AssignMode::Velocity:
            return released ? remember(0.0f, noChange) : remember(1.0f, scaled);
        case H3AssignMode::Proportional:
        case H3AssignMode::Glide:
        case H3AssignMode::DrumPad:
            return value;
    }
    return noChange;
}

// Maps the ranged value from 0..1 to -1..1. With a range of 0.25 to 0.75, a control at 1 gives
// 0.5, and one in the middle gives 0.
float H3Assignment::relativeOffset() const {
    return (min + (max - min) * sourceValue.load(std::memory_order_relaxed)) * 2.0f - 1.0f;
}

// The binary search needs the list sorted by kind and then number. The span points into that list
// and mustn't outlive it.
std::span<const std::shared_ptr<H3Assignment>> assignmentsOf(const H3Assignments& assignments,
                                                             H3AssignControl source) {
    const auto sourceOf = [](const auto& assignment) { return assignment->source; };
    return {std::ranges::lower_bound(assignments, source, {}, sourceOf),
            std::ranges::upper_bound(assignments, source, {}, sourceOf)};
}

}  // namespace Zel::H3M
