#pragma once

#include "engine/effects/chains/SynthMultiCore.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// The first version: an equaliser of three bands, and meters.
class SynthMulti final : public SynthMultiCore {
public:
    SynthMulti(kxDSP_Parent* owner, H3ProcessContext* context);

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // 81: ends the echoes. Audio.
    // "envF": the input envelope. "trig": 1 for a while after the feedback made room for a new phrase. The
    // meters of LevelMeters. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    LevelMeters meters;
};

}  // namespace Zel::H3M
