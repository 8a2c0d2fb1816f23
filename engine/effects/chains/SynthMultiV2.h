#pragma once

#include "engine/effects/chains/SynthMultiCore.h"

namespace Zel::H3M {

// The second version: an equaliser of four bands with cuts, and a make-up gain for the compressor. At first
// all of it is off.
class SynthMultiV2 final : public SynthMultiCore {
public:
    SynthMultiV2(kxDSP_Parent* owner, H3ProcessContext* context);

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // 97: ends the echoes. Audio.
    // "omtl": the input envelope. "omtr", "trig" and 1100: 1 for a while after the feedback made room for a
    // new phrase. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
};

}  // namespace Zel::H3M
