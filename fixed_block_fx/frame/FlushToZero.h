#pragma once

#include <cstdint>

#if defined(__SSE__)
#include <xmmintrin.h>
#endif

namespace Zel::FixedBlock {

// While it lives, this thread treats denormals as 0: fading tails would slow down on them.
class FlushToZero {
public:
    FlushToZero(const FlushToZero&) = delete;

#if defined(__SSE__)
    FlushToZero() { _mm_setcsr(callersMode | _MM_FLUSH_ZERO_ON | denormalsAreZero); }
    ~FlushToZero() { _mm_setcsr(callersMode); }

private:
    static constexpr uint32_t denormalsAreZero = 0x40;
    const uint32_t callersMode = _mm_getcsr();
#elif defined(__aarch64__)
    FlushToZero() {
        asm volatile("mrs %0, fpcr" : "=r"(callersMode));
        asm volatile("msr fpcr, %0" : : "r"(callersMode | 1 << 24) : "memory");
    }
    ~FlushToZero() { asm volatile("msr fpcr, %0" : : "r"(callersMode) : "memory"); }

private:
    uint64_t callersMode;
#else
    FlushToZero() {}
#endif
};

}  // namespace Zel::FixedBlock
