#pragma once

#include <cstdint>

#include "engine/util/AudioThreadLocal.h"

namespace Zel::H3M {

namespace Detail {
extern KYT9_AUDIO_THREAD_LOCAL uint32_t whiteNoiseState;  // 23 bits; 0 until the thread's first value
uint32_t seedWhiteNoise();

inline uint32_t nextWhiteNoise() {
    if (whiteNoiseState == 0) whiteNoiseState = seedWhiteNoise();
    return whiteNoiseState = whiteNoiseState * 48271u & 0x7FFFFFu;
}
}  // namespace Detail

// White noise with a state for each thread, never the same twice.
inline float whiteNoise() {  // -1 to below 1
    return float(Detail::nextWhiteNoise()) * 0x1p-22f - 1.0f;
}
inline float whiteNoiseUnipolar() {  // 0 to below 1
    return float(Detail::nextWhiteNoise()) * 0x1p-23f;
}
void fillWhiteNoise(float* buffer, int32_t count);  // as whiteNoise

// Makes this thread's noise repeatable, for tests. The seed is odd.
inline void setWhiteNoiseState(uint32_t state) {
    Detail::whiteNoiseState = (state | 1u) & 0x7FFFFFu;
}

// A small generator that its user owns and may reseed.
class SimpleNoise {
public:
    SimpleNoise() = default;
    explicit SimpleNoise(uint16_t seed) : state(seed) {}

    float nextBipolar() { return float(next()) * float(65537.0 / 0x1p31) - 1.0f; }  // -1 to 1
    float nextUnipolar() { return float(next()) * float(65537.0 / 0x1p32); }        // 0 to 1
    void setState(uint16_t newState) { state = newState; }

private:
    uint16_t next() { return state = uint16_t(state * 13709u + 13849u); }

    uint16_t state = 1234;
};

}  // namespace Zel::H3M
