#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

namespace Zel::H3M {

// Smooths parameters and controllers. Each change starts and ends softly, so that even a jump from one end to
// the other is heard as a quick move and not as a click. Audio.
class ParameterSmoothers {
public:
    explicit ParameterSmoothers(int32_t count) : values(size_t(count)), moving(size_t(count)) {}

    void setTickRate(float ticksPerSecond) {
        constexpr float seconds = 0.007f;  // of each of the two smoothers
        coefficient = 1.0f - std::exp(-1.0f / (seconds * ticksPerSecond));
    }

    float get(int32_t index) const { return values[size_t(index)].current; }
    void set(int32_t index, float target) {
        Value& value = values[size_t(index)];
        value.target = target;
        if (value.moves || target == value.current) return;
        value.moves = true;
        moving[size_t(movingCount++)] = index;
    }
    void jump(int32_t index, float target) {
        Value& value = values[size_t(index)];
        value.target = value.between = value.current = target;
    }

    // Advances by one control tick and calls changed(index, value) for each value that moved.
    template <class Changed>
    void tick(Changed&& changed) {
        int32_t left = 0;
        for (int32_t i = 0; i < movingCount; ++i) {
            const int32_t index = moving[size_t(i)];
            Value& value = values[size_t(index)];
            value.between += (value.target - value.between) * coefficient;
            value.current += (value.between - value.current) * coefficient;
            value.moves = std::fabs(value.target - value.current) > 1e-5f ||
                          std::fabs(value.target - value.between) > 1e-5f;
            if (value.moves)
                moving[size_t(left++)] = index;
            else
                value.between = value.current = value.target;
            changed(index, value.current);
        }
        movingCount = left;
    }

    // Snaps all values to their targets.
    template <class Changed>
    void finish(Changed&& changed) {
        for (int32_t i = 0; i < movingCount; ++i) {
            Value& value = values[size_t(moving[size_t(i)])];
            value.moves = false;
            value.between = value.current = value.target;
            changed(moving[size_t(i)], value.current);
        }
        movingCount = 0;
    }

private:
    struct Value {
        float target = 0.0f;
        float between = 0.0f;
        float current = 0.0f;
        bool moves = false;
    };

    std::vector<Value> values;
    std::vector<int32_t> moving;  // indices
    int32_t movingCount = 0;
    float coefficient = 1.0f;
};

}  // namespace Zel::H3M
