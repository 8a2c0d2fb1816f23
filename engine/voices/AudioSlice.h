#pragma once

#include <cstdint>

#include "engine/core/Codes.h"

namespace Zel::H3M {

// Frames of a block that an instrument renders at once.
struct AudioSlice {
    float** inputs;
    float** outputs;
    int32_t* flags;      // see ProcessFlag
    int32_t offset;      // of the first frame in the buffers
    int32_t frames;      // at least 1
    int32_t played = 0;  // frames of the block before this slice

    float* left() const { return outputs[0] + offset; }
    float* right() const { return outputs[1] + offset; }
    void setSounding() const { *flags &= ~ProcessFlag::outputSilent; }
    AudioSlice part(int32_t start, int32_t count) const {
        return {inputs, outputs, flags, offset + start, count, played + start};
    }
};

}  // namespace Zel::H3M
