#pragma once

#include <array>

#include "engine/blocks/smoothing/ChangeRamp.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Rewires a 5.1 sound: each channel plays any one of the six, or nothing.
class ChannelRouter final : public H3Effect {
public:
    ChannelRouter(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { OutL, OutR, OutLs, OutRs, OutC, OutLFE, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    // For each channel the one that it plays, counted from 1; 0 for none.
    using Routing = std::array<int32_t, parameterCount>;
    static int32_t getLayout(const Routing& routing, int32_t inputFlags);
    Routing getWantedRouting() const;

    Routing routing = {};
    Routing previous = {};  // fades out
    ChangeRamp fade;
};

}  // namespace Zel::H3M
