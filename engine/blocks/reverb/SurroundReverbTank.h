#pragma once

#include "engine/blocks/reverb/AllpassDiffuser.h"
#include "engine/blocks/reverb/ReverbTail.h"

namespace Zel::H3M {

// The tail of a surround reverb: a diffusing line for each channel. The last one hears the others but not
// itself.
class SurroundReverbTank : public ReverbTail<AllpassDiffuser, 5> {
public:
    SurroundReverbTank();

    void process(const std::array<float*, 5>& channels,
                 int32_t count);  // audio; replaces the signal by its reverb

private:
    static const Room room;
};

}  // namespace Zel::H3M
