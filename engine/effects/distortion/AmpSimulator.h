#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A guitar or bass amplifier and its loudspeaker cabinet: two preamp stages, a power stage, tone controls,
// and a choice of eleven cabinets.
class AmpSimulator final : public H3Effect {
public:
    AmpSimulator(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Drive,
        SoftClip,
        TopBoost,
        Bias,
        Bass,
        Mid,
        MidFreq,
        Treble,
        Output,
        CabModel,
        Stereo,
        publicCount,

        // What makes a cabinet; choosing a model writes them all.
        LowF = publicCount,
        LowQ,
        MidF,
        MidQ,
        MidG,
        MidShelf,
        Comb1,
        Comb2,
        CombMix,
        HighF,
        HighQ,
        Trim,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    static const float cabinets[][parameterCount - publicCount];

    // The state of all stages. SIMD lanes 0 and 1 are left and right, the others idle.
    struct State {
        Float4 firstDc = broadcast(-0.97014f), secondDc = broadcast(-0.48958f);  // as silence leaves them
        Float4 firstLow{}, secondLow{}, powerDc{};
        TwoPole<Float4> bright;
        Float4 bass{};
        TwoPole<Float4> mid, treble;
    };

    struct CabinetSettings {
        float lowCoefficient = 0.0f, lowDamping = 1.0f;
        float midCoefficient = 0.0f, midDamping = 1.0f;
        float highCoefficient = 0.0f, highDamping = 1.0f;
        float bandGain = 0.0f, shelfGain = 0.0f, combGain = 0.0f;
        int32_t combTaps[2] = {1, 1};  // samples
        float trim = 0.0f;

        bool operator==(const CabinetSettings&) const = default;
    };
    struct Cabinet {
        CabinetSettings settings;
        TwoPole<Float4> mid, high, low;
        Float4 lastCone{};
        DelayRing combs[2];

        void start(const CabinetSettings& newSettings);  // from silence
        Float4 process(Float4 x);
    };

    void updateDrive();
    void setCabinetDetail(int32_t index, float value);
    void updateCombTaps();
    void updatePowerStage();
    Float4 preamp(State& state, Float4 x);
    Float4 powerAmp(State& state, Float4 x) const;
    Float4 toneStack(State& state, Float4 x) const;
    Float4 cabinet(Float4 x);

    bool isSmoothing = false;

    BlockSmoother width;  // 0 mono, 1 stereo
    BlockSmoother drive, topBoost, stageCutoff, powerGain, powerCube, outputGain;
    BlockSmoother bias;       // moves all the time, and slowly
    float openLimit = 2.0f;   // of the power stage's input, as long as its curve allows it
    float powerLimit = 2.0f;  // what holds now
    float powerDrive = 1.0f;  // power gain, and what the preamp didn't amplify
    float dcCoefficient = 0.0f, brightCoefficient = 0.0f;

    BlockSmoother bassGain, bassCoefficient, midGain;
    float midCoefficient = 0.0f, trebleCoefficient = 0.0f;

    // New settings go into the idle cabinet, which then fades in. Further changes wait for the end of that.
    CabinetSettings wantedCabinet;
    Cabinet speakers[2];
    int32_t speaker = 0;    // the one that plays or fades in
    float oldShare = 0.0f;  // of the other one
    State state;
};

}  // namespace Zel::H3M
