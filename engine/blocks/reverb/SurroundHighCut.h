#pragma once

#include <array>
#include <cstdint>

#include "engine/blocks/filters/FirstOrder.h"

namespace Zel::H3M {

// Low-pass filters the input of a surround reverb.
class SurroundHighCut {
public:
    void setCutoff(float x) {  // fraction of Nyquist
        for (auto& filter : filters) filter.setFrequency(x);
    }
    void process(const std::array<float*, 5>& channels, int32_t count) {  // audio, in place
        for (size_t k = 0; k < filters.size(); ++k) {
            auto filter = filters[k];  // a copy stays in registers
            for (int32_t i = 0; i < count; ++i) channels[k][i] = filter.process(channels[k][i]);
            filters[k] = filter;
        }
    }

private:
    std::array<FirstOrderLowPass<>, 5> filters;
};

}  // namespace Zel::H3M
