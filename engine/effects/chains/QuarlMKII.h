#pragma once

#include "engine/blocks/filters/SweptFilter.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/chains/BypassableEffect.h"
#include "engine/effects/character/DigitalDistortion.h"
#include "engine/effects/character/DoubleVibrato.h"
#include "engine/effects/character/ProfiledEQ.h"
#include "engine/effects/character/VinylNoise.h"
#include "engine/effects/character/VolumeMods.h"
#include "engine/effects/common/Meters.h"
#include "engine/effects/distortion/ProfiledDistortion.h"

namespace Zel::H3M {

// Makes a sound old or broken: six effects in series, which one knob brings in together, and filters after
// them. To the outside the effects' parameters follow its own in one list.
class QuarlMKII final : public H3Effect {
public:
    enum Parameter : int32_t {
        VibOn,
        DistOn,
        DigitalOn,
        NoiseOn,
        VolOn,
        EQOn,
        GlobalDepth,
        GlobalGain,
        GlobalHP,
        GloablLP,
        GlobalWidth,
        ownCount
    };

    QuarlMKII(kxDSP_Parent* owner, H3ProcessContext* context);

    const void* getProperty(uint32_t code, int32_t* size) override {  // message thread
        return meters.getProperty(code, size);
    }
    bool prepare(H3ProcessContext* context) override;  // message
    void idle() override;                              // message

    int32_t getParameterCount(bool includeHidden) const override;
    void setParameter(int32_t index, float value) override;  // audio
    float getParameter(int32_t index) const override;
    void resetParametersToDefaults() override;  // those of the effects in the chain
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;
    bool alwaysRenders() const override { return true; }  // its noise may sound without input

    static const kxParameterInfo parameters[ownCount];

    // Where a parameter of the list lives: an effect of the chain, and the index there.
    struct Place {
        kxDSP* effect = nullptr;
        int32_t index = 0;
    };
    Place find(int32_t index) const;
    void setOwnParameter(int32_t index, float value);
    void setDepth(float depth);
    void playGlobalStage(float* left, float* right, int32_t frames);

    DoubleVibrato vibrato;
    ProfiledDistortion distortion;
    DigitalDistortion digital;
    VinylNoise noise;
    VolumeMods volume;
    ProfiledEQ timbre;
    BypassableEffect stages[6];  // in the order of the switches

    BlockSmoother gain, width;                  // width 0 mono, 1 as it was
    BlockSmoother highPassBlend, lowPassBlend;  // 0 off
    SweptFilter highPass{SweptFilter::Highpass, 0.7f}, lowPass{SweptFilter::Lowpass, 0.7f};
    LevelMeters meters;
};

}  // namespace Zel::H3M
