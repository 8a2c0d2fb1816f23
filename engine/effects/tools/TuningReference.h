#pragma once

#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A steady tone to tune by: any note, for any concert pitch.
class TuningReference final : public H3Effect {
public:
    TuningReference(kxDSP_Parent* owner, H3ProcessContext* context);

    bool setProperty(uint32_t code, const void* data,
                     int32_t size) override;           // audio: a disabled patch is silent
    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    enum Parameter : int32_t { Reference, Note, Level, On, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    float getIncrement() const;

    float phase = 0.0f;  // -1 to 1
    float amplitude = 0.0f;
};

}  // namespace Zel::H3M
