#pragma once

#include "engine/effects/surround/SurroundPanner.h"

namespace Zel::H3M {

// Spreads a stereo sound over a 5.1 field: each side has an image in front and one behind. What was on the
// other channels stays there.
class StereoSurroundPan final : public SurroundPanner {
public:
    StereoSurroundPan(kxDSP_Parent* owner, H3ProcessContext* context);

private:
    enum Parameter : int32_t {
        InputWidth,
        LeftRight,
        FrontRear,
        parameterCount = FrontRear + 1 + sharedParameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    void place(float turn, SpeakerGains* sources) const override;
};

}  // namespace Zel::H3M
