#include "engine/effects/chains/SynthMulti.h"

#include "engine/effects/eq/ThreeBandEQ.h"

namespace Zel::H3M {

SynthMulti::SynthMulti(kxDSP_Parent* owner, H3ProcessContext* context)
    : SynthMultiCore(owner, context, SynthMultiParameters::first,
                     std::make_unique<ThreeBandEQ>(owner, context)) {}

bool SynthMulti::setProperty(uint32_t property, const void*, int32_t) {
    if (property != 81) return false;
    delay.clear();
    return true;
}

const void* SynthMulti::getProperty(uint32_t property, int32_t* size) {
    if (property == code("envF")) return delay.readEnvelope(size);
    if (property == code("trig")) return delay.readAutoClear(size);
    return meters.getProperty(property, size);
}

void SynthMulti::rest(int32_t frames) {
    SynthMultiCore::rest(frames);
    meters.clear();
}

void SynthMulti::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    meters.addInput(in[0] + offset, in[1] + offset, frames);
    SynthMultiCore::render(in, out, frames, flags, offset);
    meters.addOutput(out[0] + offset, out[1] + offset, frames);
}

}  // namespace Zel::H3M
