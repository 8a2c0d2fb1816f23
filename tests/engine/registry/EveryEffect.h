#pragma once

#include <vector>

#include "engine/registry/DspRegistry.h"

// The names of all effects of the registry, for tests that run once for each.
inline std::vector<const char*> everyEffect() {
    using namespace Zel::H3M;
    std::vector<const char*> names;
    for (const DspTypeEntry& entry : dspTypeList())
        if (entry.kind == DspKind::Effect || entry.kind == DspKind::EventEffect) names.push_back(entry.name);
    return names;
}
