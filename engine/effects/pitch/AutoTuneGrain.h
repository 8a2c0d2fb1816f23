#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Zel::H3M {

// One period of a voice that repeats at any speed. Empty at first, and then silent.
class AutoTuneGrain {
public:
    void setup(float sampleRate) {  // message thread
        overlap = int32_t(0.001f * sampleRate);
        samples.assign(size_t(0.1f * sampleRate) + 2, 0.0f);
        period = 0;
        ratio = speed = 1.0f;
        recordedHz = 0.0f;
    }

    // Copies a period that begins delay samples back in the history, and a little more for the loop's wrap.
    void record(const float* history, float delay, int32_t newPeriod, float newRecordedHz) {
        period = newPeriod;
        recordedHz = newRecordedHz;
        ratio = speed = 1.0f;
        position = 0.0f;
        hasWrapped = false;
        const auto whole = int32_t(delay);
        const float fraction = delay - float(whole);
        for (int32_t i = 0; i < period + overlap + 2; ++i) {
            const float before = history[std::max(whole - i, 0)];
            const float after = history[std::max(whole - i - 1, 0)];
            samples[i] = after + (before - after) * fraction;
        }
    }
    void setPitch(float newRatio, float newSpeed) {
        ratio = newRatio;
        speed = newSpeed;
    }

    float next() {
        if (period == 0) return 0.0f;
        const auto whole = int32_t(position);
        const float fraction = position - float(whole);
        float sound = read(whole, fraction);
        if (hasWrapped && position < float(overlap))
            sound += (read(period + whole, fraction) - sound) * (1.0f - position / float(overlap));
        position += speed;
        if (position >= float(period)) {
            position -= float(period);
            hasWrapped = true;
        }
        return sound;
    }

    int32_t getPeriod() const { return period; }        // samples
    float getRatio() const { return ratio; }            // of the target pitch to the recorded one
    float getRecordedHz() const { return recordedHz; }  // 0 without a pitch

private:
    float read(int32_t index, float fraction) const {
        return samples[index] + (samples[index + 1] - samples[index]) * fraction;
    }

    std::vector<float> samples;
    int32_t period = 0;
    int32_t overlap = 0;
    float ratio = 1.0f;
    float speed = 1.0f;  // differs from the ratio where the formants are preserved
    float position = 0.0f;
    bool hasWrapped = false;
    float recordedHz = 0.0f;
};

}  // namespace Zel::H3M
