#pragma once

#include "engine/blocks/filters/DJFilter.h"
#include "engine/effects/delay/DelayEffect.h"
#include "engine/effects/delay/EchoCompressor.h"

namespace Zel::H3M {

// A delay for the crossfader hand: one knob filters the echoes, and a compressor keeps even full feedback
// under control.
class DJDelay final : public DelayEffect {
public:
    enum Parameter : int32_t { Filter = commonCount, Resonance, Squash, PingPong, parameterCount };

    DJDelay(kxDSP_Parent* owner, H3ProcessContext* context)
        : DelayEffect(owner, context, parameters, parameterCount), compressor(this, context) {}

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void makeWet(float* const* channels, int32_t frames) override;

    DJFilter filter;
    EchoCompressor compressor;  // of the feedback
};

}  // namespace Zel::H3M
