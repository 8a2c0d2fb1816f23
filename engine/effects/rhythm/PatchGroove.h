#pragma once

#include "engine/blocks/modulators/GrooveOffset.h"
#include "engine/core/kxDSP.h"

namespace Zel::H3M {

// The swing that the owner of an effect gives to all that plays in it.
class PatchGroove : public GrooveOffset {
public:
    // At every call of an effect's idle; polls twice a second. Message thread.
    void follow(kxDSP_Parent* owner) {
        if (--countdown > 0 || !owner) return;
        countdown = 10;
        int32_t size = 0;
        const void* offsets = owner->getProperty(code("grve"), &size);
        if (size >= int32_t(16 * sizeof(float))) setGroove(static_cast<const float*>(offsets));
    }

private:
    int32_t countdown = 1;
};

}  // namespace Zel::H3M
