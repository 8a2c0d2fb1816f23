#pragma once

#include <cmath>

#include "plugin/signals/Property.h"

namespace Zel {

// Converts between a handle's value and its position along an axis, both from 0 to 1. A handle with one axis
// passes its value range as min and max, and one with two axes passes the axis's extent in pixels.
class HandleValueMapper {
public:
    virtual ~HandleValueMapper() = default;

    virtual float toPosition(float value, float min, float max) const = 0;
    virtual float toValue(float position, float min, float max) const = 0;
};

class InvertingHandleValueMapper final : public HandleValueMapper {
public:
    float toPosition(float value, float, float) const override { return 1.0f - value; }
    float toValue(float position, float, float) const override { return 1.0f - position; }
};

class SquareHandleValueMapper final : public HandleValueMapper {
public:
    float toPosition(float value, float, float) const override { return value * value; }
    float toValue(float position, float, float) const override { return std::sqrt(position); }
};

// The position is the gain that remains at the bottom of the dip.
class PumperDepthHandleValueMapper final : public HandleValueMapper {
public:
    float toPosition(float value, float, float) const override { return (1.0f - value) * (1.0f - value); }
    float toValue(float position, float, float) const override { return 1.0f - std::sqrt(position); }
};

// Puts the value 0.5 at a movable centre, and is linear on either side of it.
class RecentreHandleValueMapper final : public HandleValueMapper {
public:
    float toPosition(float value, float min, float max) const override {
        const float c = centre.get();
        return value >= 0.5f ? c + (max - c) * (value - 0.5f) * 2.0f : min + (c - min) * value * 2.0f;
    }
    float toValue(float position, float min, float max) const override {
        const float c = centre.get();
        if (position >= c) return max == c ? 0.5f : 0.5f + (position - c) * 0.5f / (max - c);
        return c == min ? 0.0f : (position - min) * 0.5f / (c - min);
    }

    Property<float> centre{0.5f};
};

}  // namespace Zel
