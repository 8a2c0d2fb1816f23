#pragma once

#include <array>
#include <span>

#include "engine/instruments/classic/scratcher/ScratchCurve.h"

namespace Zel::H3M {

// A pattern that a new Scratcher has on one of its keys.
struct DefaultScratch {
    int32_t key;
    const char* name;
    std::span<const ScratchCurve::Point> position;
    std::span<const ScratchCurve::Point> fade;
};

extern const std::array<DefaultScratch, 3> defaultScratches;

}  // namespace Zel::H3M
