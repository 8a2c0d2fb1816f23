#pragma once

#include <cstdint>

#if defined(__SSE__)
#include <xmmintrin.h>
#endif

namespace Zel::H3M {

// Flushes denormals to zero on this thread while it lives: they would slow down decaying filters and delays.
class FlushToZero {
public:
    FlushToZero() : before(read()) { write(before | flag); }
    ~FlushToZero() { write(before); }
    FlushToZero(const FlushToZero&) = delete;

private:
#if defined(__SSE__)
    using Mode = uint32_t;
    static constexpr Mode flag = 0x8040;  // results and inputs
    static Mode read() { return _mm_getcsr(); }
    static void write(Mode mode) { _mm_setcsr(mode); }
#elif defined(__aarch64__)
    using Mode = uint64_t;
    static constexpr Mode flag = 1 << 24;
    static Mode read() {
        Mode mode;
        asm volatile("mrs %0, fpcr" : "=r"(mode));
        return mode;
    }
    static void write(Mode mode) { asm volatile("msr fpcr, %0" : : "r"(mode)); }
#else
    using Mode = uint32_t;
    static constexpr Mode flag = 0;
    static Mode read() { return 0; }
    static void write(Mode) {}
#endif

    const Mode before;
};

}  // namespace Zel::H3M
