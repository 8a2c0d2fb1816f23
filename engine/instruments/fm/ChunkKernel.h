#pragma once

#include <cstdint>

#include "engine/blocks/maths/WideSimd.h"
#include "engine/instruments/fm/OperatorBank.h"

namespace Zel::H3M {

// Calls kernel(simd, frames) as runWithWidestSimd does. Most chunks last from one control tick to the next,
// so the kernel is compiled a second time for that length: its loops are then unrolled and have no remainder.
template <class Kernel>
void runChunkKernel(int32_t frames, const Kernel& kernel) {
    if (frames == OperatorBank::longestChunk)
        runWithWidestSimd([&](auto simd) { kernel(simd, OperatorBank::longestChunk); });
    else
        runWithWidestSimd([&](auto simd) { kernel(simd, frames); });
}

}  // namespace Zel::H3M
