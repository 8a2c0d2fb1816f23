#pragma once

#include "engine/effects/delay/DelayEffect.h"

namespace Zel::H3M {

// Clean echoes on the beat. They repeat on their own side, or play ping-pong between the sides.
class Delay final : public DelayEffect {
public:
    enum Parameter : int32_t { PingPong = commonCount, Ratio, parameterCount };

    Delay(kxDSP_Parent* owner, H3ProcessContext* context);

private:
    static const kxParameterInfo parameters[parameterCount];
};

}  // namespace Zel::H3M
