#pragma once

#include "engine/blocks/reverb/AllpassDiffuser.h"
#include "engine/blocks/reverb/ReverbTail.h"

namespace Zel::H3M {

// The tail of a surround reverb: a diffusing line for each channel. The last channel feeds no other.
class SurroundReverbTank : public ReverbTail<AllpassDiffuser, 5> {
public:
    SurroundReverbTank();

    // Audio. Replaces the signal by its reverb.
    void process(const std::array<float*, 5>& channels, int32_t count);

private:
    static const Room room;
};

}  // namespace Zel::H3M
