#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/core/H3AudioBuffer.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/spectral/SpectralOverlapFFT.h"

namespace Zel::H3M {

// Gates a sound in its spectrum: keeps what lies in a range of frequencies and levels, lets parts of it drop
// out at random, leaves only the overtones of the note that was last played, and pulls the sides apart.
class Spectral final : public H3Effect {
public:
    Spectral(kxDSP_Parent* owner, H3ProcessContext* context);

    const void* getProperty(uint32_t code, int32_t* size) override;  // "ltcy": its latency in samples
    bool prepare(H3ProcessContext* context) override;                // message thread, audio stopped
    bool handleEvent(const H3Event& event) override;         // audio; patches send it none, an owner may
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == Rate; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override { snapSmoothers(mix, gain); }

    enum Parameter : int32_t {
        MinFreq,
        MaxFreq,
        MinLev,
        MaxLev,
        Attack,
        Release,
        Dissolve,
        Sync,
        Rate,
        Stereo,
        StereoLP,
        Mix,
        Gain,
        Harm,
        HarmOn,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo syncedRate;

    bool isSynced() const { return getParameter(Sync) >= 0.5f; }
    float toHalfBins(float hz) const;
    void updateRate();
    void updateDelink();

    SpectralSettings settings;
    SpectralOverlapFFT analysers[2] = {{settings, 0}, {settings, 1}};
    H3AudioBuffer wet[2];
    DelayRing dry[2];
    BlockSmoother mix, gain{1.0f};
    float noteHz = 220.0f;
};

}  // namespace Zel::H3M
