#pragma once

#include "engine/core/kxDSP.h"

namespace Zel::H3M {

// Passes audio through: a node that groups other parts of a patch.
class H3Part final : public kxDSP {
public:
    using kxDSP::kxDSP;

    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override {
        if (!(*flags & ProcessFlag::inputSilent)) *flags &= ~ProcessFlag::outputSilent;
    }
};

}  // namespace Zel::H3M
