#pragma once

#include "engine/blocks/reverb/FourDiffusers.h"
#include "engine/blocks/reverb/ReverbTail.h"

namespace Zel::H3M {

// The tail of a stereo reverb: four diffusing lines in a loop.
class ReverbTank : public ReverbTail<AllpassDiffuser, 4> {
public:
    ReverbTank();

    // audio; replace the signal by its reverb. Left gets lines 1 and 3, right 2 and 4; or cross-paired 1 and
    // 4, 2 and 3.
    void process(float* left, float* right, int32_t count) { run<2, 3>(left, right, count); }
    void processCrossPaired(float* left, float* right, int32_t count) { run<3, 2>(left, right, count); }

private:
    template <int leftPartner, int rightPartner>
    void run(float* left, float* right, int32_t count);
    FourDiffusers::Outputs diffuseGliding(Float4 x);

    static const Room room;
};

}  // namespace Zel::H3M
