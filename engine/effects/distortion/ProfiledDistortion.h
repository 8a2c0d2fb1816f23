#pragma once

#include "engine/blocks/filters/SweptFilter.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/distortion/DistortionTubeStage.h"

namespace Zel::H3M {

// Nine models of what can distort: amplifiers, tubes, a transformer, a record, a speaker and others. Each one
// drives a band of the sound through up to three stages; the rest of it stays clean.
class ProfiledDistortion final : public H3Effect {
public:
    enum Parameter : int32_t {
        DistMasterDrive,
        DistVary,
        DistModel,
        DistMix,
        DistSplitHP,
        DistSplitLP,
        DistSmooth,
        publicCount,
        DistDepthOffset = publicCount,  // scales DistMasterDrive
        DistOversample,

        // What makes a model; choosing one writes them all.
        DistTube1On,
        DistTube1Drive,
        DistTube1Soft,
        DistTube1Bias,
        DistTube1VolComp,
        DistTube1OutLPFreq,
        DistTube1OutVol,
        DistTube1VolCompThresh,
        DistTube2On,
        DistTube2Drive,
        DistTube2Soft,
        DistTube2Bias,
        DistTube2VolComp,
        DistTube2OutLPFreq,
        DistTube2OutVol,
        DistTube2VolCompThresh,
        DistTube3On,
        DistTube3Drive,
        DistTube3Soft,
        DistTube3Bias,
        DistTube3VolComp,
        DistTube3OutLPFreq,
        DistTube3OutVol,
        DistTube3VolCompThresh,
        DistTube3PreLoShelfFreq,
        DistTube3PreLoShelfGain,
        DistTube3PreLoShelfQ,
        DistTube3PreHiShelfFreq,
        DistTube3PreHiShelfGain,
        DistTube3PreHiShelfQ,
        DistTube3PostLoShelfFreq,
        DistTube3PostLoShelfGain,
        DistTube3PostLoShelfQ,
        DistTube3PostHiShelfFreq,
        DistTube3PostHiShelfGain,
        DistTube3PostHiShelfQ,
        DistTube3Mode,
        DistTube3SineStereo,
        DistLowShelfMasterLink,
        DistTube3DiffHPFreq,
        DistOutGain,
        DistDCFreq,
        DistOutLPQ,
        DistAddLPFreq,
        DistAddLPGain,
        DistIntegratorLeak,

        // Stored, but without effect on the sound. Every model sets the first group to 0.
        firstSpareOfModel,
        firstSpare = firstSpareOfModel + 7,
        parameterCount = firstSpare + 10
    };

    ProfiledDistortion(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    static constexpr int32_t modelCount = 9;
    static const kxParameterInfo parameters[parameterCount];
    static const float models[firstSpare - DistTube1On][modelCount];

    using Samples = float[2];                  // left and right
    static constexpr int32_t longestRun = 64;  // frames

    float plain(int32_t index) const;
    void applyModel(bool reset);
    void updateSettings(bool reset);
    void updateHighShelves(bool reset);
    void updateLowShelves(bool reset);
    void updateStageGains();
    void updateControls();
    void varyDepth();
    void advanceFade();
    void settle();

    void renderRun(const float* const* in, float* const* out, int32_t frames);
    void splitBand(const float* const* input, float (&band)[2][longestRun], int32_t frames);
    void playTube(DistortionTubeStage& stage, Samples& x);
    void playLastStage(Samples& x);
    void playVinyl(Samples& x);
    void playDiodes(Samples& x);

    int32_t model = 0, wantedModel = 0;
    bool hasNewSettings = false;
    float fade = 0.0f, fadeStep = 0.0f;  // a new model is loaded while the output is faded to dry

    // The depth drives the stages at once, and the blends of curves and inputs a little later.
    float depth = 0.0f, variedDepth = 0.0f, varyFactor = 1.0f;
    BlockSmoother blend;
    ControlTick tick;
    int32_t varyCountdown = 1;
    float controlSmoothing = 1.0f, gainSmoothing = 1.0f;

    BlockSmoother mix, highPassBlend, smoothing;
    SweptFilter highPass{SweptFilter::Highpass, 0.5f}, lowPass{SweptFilter::Lowpass, 0.5f};  // of the input

    DistortionTubeStage stages[3];
    bool isOversampled = false;
    float dcCoefficient = 0.0f;
    Biquad preLowShelf, preHighShelf, postLowShelf, postHighShelf;

    struct DiodeSide {
        float envelopeCoefficient = 0.0f;
        float slow = 0.0f, low = 0.0f, output = 0.0f;
    };
    DiodeSide diodes[2];
    Biquad diodeHighPass;
    float diodeLowCoefficient = 0.0f, diodeOutputCoefficient = 0.0f;

    float smoothed[2] = {};
    float outputGain = 1.0f;
    float copies[2] = {}, copyCoefficient = 0.0f, copyGain = 0.0f;  // of the input's lows
};

}  // namespace Zel::H3M
