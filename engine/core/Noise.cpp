#include "engine/core/Noise.h"

#include <atomic>
#include <chrono>

namespace Zel::H3M {

KYT9_AUDIO_THREAD_LOCAL uint32_t Detail::whiteNoiseState = 0;

// Doesn't use std::random_device: the first value may be needed on the audio thread. An even seed would
// shorten the period.
uint32_t Detail::seedWhiteNoise() {
    static std::atomic<uint32_t> threads = 0;
    const auto ticks = uint32_t(std::chrono::steady_clock::now().time_since_epoch().count());
    const uint32_t mixed = (ticks ^ threads.fetch_add(0x9E3779B9u, std::memory_order_relaxed)) * 2654435761u;
    return (mixed >> 9) | 1u;
}

void fillWhiteNoise(float* buffer, int32_t count) {
    if (count <= 0) return;
    buffer[0] = whiteNoise();                  // which seeds the state
    uint32_t state = Detail::whiteNoiseState;  // a copy can stay in a register
    for (int32_t i = 1; i < count; ++i) {
        state = state * 48271u & 0x7FFFFFu;
        buffer[i] = float(state) * 0x1p-22f - 1.0f;
    }
    Detail::whiteNoiseState = state;
}

}  // namespace Zel::H3M
