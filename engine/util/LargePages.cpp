/*
 * Passes the kernel a hint about the whole pages inside a block; on other systems than Linux it
 * does nothing.
 */
#include "engine/util/LargePages.h"

#ifdef __linux__
#include <sys/mman.h>
#endif

#include <cstdint>

namespace Zel::H3M {

void preferLargePages(void* block, size_t size) {
#ifdef __linux__
    constexpr uintptr_t smallPage = 4096, largePage = 2 << 20;
    // madvise needs a page-aligned start. Rounding it up and the end down keeps the hint off
    // memory that the block shares with its neighbours.
    const uintptr_t start = (reinterpret_cast<uintptr_t>(block) + smallPage - 1) / smallPage * smallPage;
    const uintptr_t end = (reinterpret_cast<uintptr_t>(block) + size) / smallPage * smallPage;
    // NOLINTNEXTLINE(performance-no-int-to-ptr): the address only goes to the kernel.
    if (end >= start + largePage) madvise(reinterpret_cast<void*>(start), end - start, MADV_HUGEPAGE);
#endif
}

}  // namespace Zel::H3M
