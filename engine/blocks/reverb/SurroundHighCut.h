#pragma once

#include <array>
#include <cstdint>

#include "engine/blocks/filters/FirstOrder.h"

namespace Zel::H3M {

// Dulls what goes into a surround reverb.
class SurroundHighCut {
public:
    void setCutoff(float x) {  // fraction of half the sample rate
        for (auto& filter : filters) filter.setFrequency(x);
    }
    void process(const std::array<float*, 5>& channels, int32_t count) {  // audio, in place
        for (size_t k = 0; k < filters.size(); ++k) {
            for (int32_t i = 0; i < count; ++i) channels[k][i] = filters[k].process(channels[k][i]);
        }
    }

private:
    std::array<FirstOrderLowPass<>, 5> filters;
};

}  // namespace Zel::H3M
