#include "engine/effects/chains/SynthMultiV2.h"

#include "engine/effects/eq/FourBandEQ.h"

namespace Zel::H3M {

SynthMultiV2::SynthMultiV2(kxDSP_Parent* owner, H3ProcessContext* context)
    : SynthMultiCore(owner, context, SynthMultiParameters::second,
                     std::make_unique<FourBandEQ>(owner, context)) {}

bool SynthMultiV2::setProperty(uint32_t property, const void*, int32_t) {
    if (property != 97) return false;
    delay.clear();
    return true;
}

const void* SynthMultiV2::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("omtl"):
            return delay.readEnvelope(size);
        case code("omtr"):
        case code("trig"):
        case 1100:
            return delay.readAutoClear(size);
        default:
            *size = 0;
            return nullptr;
    }
}

}  // namespace Zel::H3M
