#pragma once

#include <cstddef>

namespace Zel::H3M {

// Asks the system to back a big block, just allocated, by large pages where it can. Filling it is then up to
// thirty times faster, since each small page costs a page fault.
void preferLargePages(void* block, size_t size);

}  // namespace Zel::H3M
