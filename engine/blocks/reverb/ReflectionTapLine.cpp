#include "engine/blocks/reverb/ReflectionTapLine.h"

#include <algorithm>

#include "engine/blocks/maths/WideSimd.h"

namespace Zel::H3M {

void ReflectionTapLine::setLength(int32_t samples) {
    length = samples;
    ringSize = samples + blockSize;
    ring.setSize(ringSize, blockSize, true);
    writeIndex = 0;
}

void ReflectionTapLine::clear() {
    std::fill_n(ring.get(), ringSize + blockSize, 0.0f);
    writeIndex = 0;
}

void ReflectionTapLine::updateTaps(const ReflectionPattern& pattern, float rate, float spread,
                                   int32_t preDelay, int32_t newFeedDelay) {
    before = now;
    now.feedDelay = std::min(preDelay + newFeedDelay, getLongestDelay());
    for (int tap = 0; tap < ReflectionPattern::taps; ++tap) {
        now.delays[tap] =
            std::min(preDelay + int32_t(pattern.seconds[tap] * rate * spread), getLongestDelay());
        now.gains[tap] = pattern.gains[tap];
    }
}

void ReflectionTapLine::write(const float* signal, int32_t count) {
    float* data = ring.get();
    const int32_t end = writeIndex + count;
    for (int32_t i = 0; i < count; ++i) data[writeIndex + i] = signal[i] + 1e-18f;  // keeps denormals out
    if (end > ringSize) std::copy(data + ringSize, data + end, data);
    if (writeIndex < blockSize) {
        std::copy(data + writeIndex, data + std::min(end, blockSize), data + ringSize + writeIndex);
    }
}

const float* ReflectionTapLine::readFrom(int32_t delay) const {
    const int32_t index = writeIndex - delay;
    return ring.get() + (index < 0 ? index + ringSize : index);
}

void ReflectionTapLine::sum(const Taps& taps, float* reflections, int32_t count) const {
    const float* from[ReflectionPattern::taps];
    for (int tap = 0; tap < ReflectionPattern::taps; ++tap) from[tap] = readFrom(taps.delays[tap]);
    runWithWidestSimd([&](auto) {
        for (int32_t i = 0; i < count; ++i) {
            float sum = 0.0f;
            for (int tap = 0; tap < ReflectionPattern::taps; ++tap) sum += from[tap][i] * taps.gains[tap];
            reflections[i] = sum;
        }
    });
}

void ReflectionTapLine::process(float* signal, float* reflections, const float* sharesOfBefore,
                                int32_t count) {
    write(signal, count);
    if (reflections) sum(now, reflections, count);
    std::copy_n(readFrom(now.feedDelay), count, signal);
    if (sharesOfBefore) {
        float old[blockSize];
        if (reflections) {
            sum(before, old, count);
            for (int32_t i = 0; i < count; ++i)
                reflections[i] += sharesOfBefore[i] * (old[i] - reflections[i]);
        }
        const float* oldFeed = readFrom(before.feedDelay);
        for (int32_t i = 0; i < count; ++i) signal[i] += sharesOfBefore[i] * (oldFeed[i] - signal[i]);
    }
    writeIndex += count;
    if (writeIndex >= ringSize) writeIndex -= ringSize;
}

}  // namespace Zel::H3M
