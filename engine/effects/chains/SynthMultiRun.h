#pragma once

#include <cstdint>

namespace Zel::H3M {

// Some frames on their way through the sections of a SynthMulti.
struct SynthMultiRun {
    static constexpr int32_t longest = 64;
    using Bus = float[2][longest];  // left and right

    int32_t frames = 0;
    Bus dry;      // after the effects at the front
    Bus pitched;  // the same with its pitch-shifted copy
    Bus echoes;
    Bus reverb;               // first what it is made of, then the reverb
    float envelope[longest];  // the input envelope
};

}  // namespace Zel::H3M
