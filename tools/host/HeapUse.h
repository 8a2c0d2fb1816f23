#pragma once

#include <malloc.h>

#include <cstdint>

// Bytes that the whole program has allocated and not freed.
inline int64_t heapUse() {
    const auto use = mallinfo2();
    return int64_t(use.uordblks + use.hblkhd);
}
