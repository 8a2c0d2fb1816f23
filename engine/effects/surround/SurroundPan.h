/*
 * A panner with five sources: spreadDivergence works out how one channel is shared among the five,
 * and place puts these shares on the ring for the base class.
 */
#pragma once

#include "engine/effects/surround/SurroundPanner.h"

namespace Zel::H3M {

// Reshapes a 5.1 field: each channel can spread to its neighbours.
class SurroundPan final : public SurroundPanner {
public:
    SurroundPan(kxDSP_Parent* owner, H3ProcessContext* context);

private:
    enum Parameter : int32_t {
        LRCmix,
        FrontDivergence,
        RearDivergence,
        FrontRearDivergence,
        // Four parameters of its own plus the eight shared ones: 12, the number of rows in the
        // table.
        parameterCount = FrontRearDivergence + 1 + sharedParameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    void place(float turn, SpeakerGains* sources) const override;
    std::array<float, 5> spreadDivergence(int32_t channel) const;
};

}  // namespace Zel::H3M
