#pragma once

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Lets the sound come from something else: an amplifier, a radio, a telephone, an old studio. Each profile is
// a fixed chain of filters that the depth brings in.
class ProfiledEQ final : public H3Effect {
public:
    enum Parameter : int32_t {
        EQDepth,
        EQVary,
        EQProfile,
        publicCount,
        EQDepthOffset = publicCount,  // scales EQDepth
        parameterCount
    };

    ProfiledEQ(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    static const kxParameterInfo parameters[parameterCount];

    struct Profile;
    static const Profile profiles[];

    enum StageIndex { HighPass, Bands = 2, LowPass = 6, stageCount = 8 };
    struct Stage {
        bool isOn = false;
        float blend = 1.0f;
        Biquad filter;
    };

    float wantedDepth() const { return getParameter(EQDepth) * getParameter(EQDepthOffset); }
    void designFilters(bool reset);
    void varyDepth();
    void advanceFade();

    int32_t profile = 0, wantedProfile = 0;
    float depth = 0.0f, depthTarget = 0.0f, depthSmoothing = 0.0f;
    ControlTick depthTick, varyTick;
    Stage stages[stageCount];
    Stage* sounding[stageCount] = {};  // those that are on
    int32_t soundingCount = 0;
    float outputGain = 1.0f;

    float dry = 0.0f, fadeStep = 0.0f;  // a new profile is loaded while the output is faded to dry
};

}  // namespace Zel::H3M
