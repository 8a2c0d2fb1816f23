/*
 * Passes each changed parameter to the update that depends on it; derived reverbs supply those for
 * pre-delay and room.
 */
#include "engine/effects/reverb/ReverbEffect.h"

namespace Zel::H3M {

constinit const kxParameterTypeSquared ReverbEffect::preDelayType{0, 249, "%.1f", "ms"};
const kxParameterTypeSec ReverbEffect::timeType{0.3f, 20};
const kxParameterTypeExp ReverbEffect::bandTimeType{20, 500, "%", "%.0f"};

void ReverbEffect::setParameter(int32_t index, float value) {
    DryWetEffect::setParameter(index, value);
    switch (index) {
        case PreDelay:
            updatePreDelay();
            break;
        case RTimeMain:
        case RoomSize:
        case RTimeHigh:
            updateRoom();
            break;
        case Mix:
            // The level goes along, or turning the mix would lose the loudness correction from
            // setLevel.
            setMix(value, level);
            break;
    }
}

}  // namespace Zel::H3M
