#pragma once

#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/oscillators/BlepRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Seam.h"
#include "engine/effects/common/SongLfo.h"

namespace Zel::H3M {

// Makes a sound as coarse as an old sampler's: a lower sample rate and fewer bits. An LFO and the loudness
// can modulate the sample rate. With Anti-Alias on, the steps between samples lose their harshness.
class Decimator final : public H3Effect {
public:
    Decimator(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == LfoRate; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t {
        BitDepth,
        Clip,
        Rectify,
        Noise,
        SampleRate,
        AntiAlias,
        PreFilter,
        PostFilter,
        LfoSync,
        LfoRate,
        LfoWave,
        LfoDepth,
        EnvAttack,
        EnvRelease,
        EnvDepth,
        Mix,
        publicCount,
        DcBias = publicCount,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo syncedRate;

    // Two two-pole filters in series. Passes lows at twice their level.
    struct SteepLowPass {
        TwoPole<> first, second;
        float previous = 0.0f;

        void settle(float x);
        float process(float x, float coefficient);
    };
    struct Side {
        float held = 0.0f, dc = 0.0f;

        // For Anti-Alias
        SteepLowPass pre, post;
        float lastFiltered = 0.0f, lastLevel = 0.0f;
        BlepRing steps;
    };

    bool isSynced() const { return getParameter(LfoSync) >= 0.5f; }
    void startSmoothing();
    void updateFactor();
    void beginBlock();
    void beginLfo();
    void drawNoise(float gains[2]) const;
    float makeLevel(float x, float gain, float levels) const;
    void holdPlain(const float* input, float* wet);
    void holdSmoothly(const float* input, float* wet);

    BlockSmoother mix, rectify, clipGain;
    BlockSmoother levels;   // between 0 and 1
    float rounding = 0.0f;  // which way values between two levels go
    bool isClipping = false;
    bool isSmooth = false;

    ControlTick tick;
    SongLfo lfo;
    float attack = 0.0f, release = 0.0f;
    float peak = 0.0f, loudness = 0.0f;

    float slowestFactor = 1.0f;
    float factor = 1.0f;  // samples that each value is held for
    float untilNext = 0.5f;
    float preCoefficient = 0.0f, postCoefficient = 0.0f;
    float dcCoefficient = 0.0f;
    Side sides[2];
    Seam seam;  // for Anti-Alias
};

}  // namespace Zel::H3M
