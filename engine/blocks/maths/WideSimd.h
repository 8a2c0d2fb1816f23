#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>

namespace Zel::H3M {

// The SIMD types of one width.
template <size_t laneCount>
struct Simd {
    static constexpr size_t width = laneCount;
    using Floats [[gnu::vector_size(4 * laneCount)]] = float;
    using Ints [[gnu::vector_size(4 * laneCount)]] = int32_t;
    using Uints [[gnu::vector_size(4 * laneCount)]] = uint32_t;
};

// Set once, when the program is loaded: whether the processor has AVX2. Tests clear it to run the other path.
// Relaxed: it guards no data, and both paths give the same bits.
extern std::atomic<bool> usesAvx2;

#if defined(__x86_64__)
// Inlines the kernel with all that it calls, so that all of it is compiled for AVX2. That leaves out fused
// multiply-add, which would round differently.
template <class Kernel>
[[gnu::target("avx2"), gnu::flatten]] void runWithAvx2(const Kernel& kernel) {
    kernel(Simd<8>());
}
#endif

// Calls kernel(Simd<8>()) where the processor has AVX2, and kernel(Simd<4>()) elsewhere. Loops that the
// compiler vectorises by itself get the same width, and Float4 takes fewer instructions there. Any thread.
template <class Kernel>
void runWithWidestSimd(const Kernel& kernel) {
#if defined(__x86_64__)
    if (usesAvx2.load(std::memory_order_relaxed)) return runWithAvx2(kernel);
#endif
    kernel(Simd<4>());
}

}  // namespace Zel::H3M
