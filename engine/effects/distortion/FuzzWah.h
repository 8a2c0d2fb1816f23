#pragma once

#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/shapers/AntialiasedClipper.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Seam.h"

namespace Zel::H3M {

// A fuzz and a wah pedal, in either order. The fuzz mixes both sides into one; the wah has a foot of its own
// that moves with the song or with the loudness of the playing.
class FuzzWah final : public H3Effect {
public:
    FuzzWah(kxDSP_Parent* owner, H3ProcessContext* context);

    // "PTCC" lets the wah follow the loudness. Audio.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == ModRate; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Mix,
        Order,
        Fuzz,
        FuzzMix,
        Drive,
        Tone,
        Output,
        Wah,
        WahMix,
        Pedal,
        MinFreq,
        MaxFreq,
        MinReso,
        MaxReso,
        FilterMode,
        ModMode,
        ModRate,
        ModDepth,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo followerRate;

    enum Filter : int32_t { Lowpass, Bandpass, Highpass };

    struct FuzzState {
        AntialiasedClipper clipper;
        TwoPole<> tone;
        float emphasis = 0.0f, level = 0.0f, dc = 0.0f;
    };
    struct WahSide {
        TwoPole<> filter;
        float previous = 0.0f, sideLow = 0.0f;
    };

    bool followsLoudness() const { return getParameter(ModMode) >= 0.5f; }
    void updateMixes();
    void updateWahRange();
    void updateModRate();
    void startFuzz();
    void startWah();
    void beginBlock();
    float follow();
    void movePedal();
    float processFuzz(float x);
    float processWah(WahSide& side, float x) const;

    BlockSmoother mix;

    // An effect that is switched off fades before it goes idle.
    bool isFuzzFirst = true, isFuzzActive = false;
    BlockSmoother fuzzMix, drive, bias, tone, outputGain;
    float emphasisCoefficient = 0.0f, levelCoefficient = 0.0f;
    FuzzState fuzz;

    bool isWahActive = false;
    BlockSmoother wahMix;
    Filter filter = Bandpass;
    float lowestCoefficient = 0.0f, rangeLog = 0.0f;  // of the filter, from one end of the pedal to the other
    float sideCoefficient = 0.0f, sharpGain = 0.0f;
    float pedalSpeed = 0.0f;        // smoothing coefficient for each control tick
    float pedalCoefficient = 0.0f;  // follows the foot, and the filter follows it
    float coefficient = 0.0f, dampingTarget = 0.0f;
    float damping = 0.0f, dampingStep = 0.0f;  // per sample
    float bandGain = 0.0f, bandGainStep = 0.0f;
    ControlTick tick;
    SweepPhase sweep;
    WahSide sides[2];

    TwoPole<> detector;
    float detectorCoefficient = 0.0f;
    float peak = 0.0f, loudness = 0.0f, slowLoudness = 0.0f, release = 0.0f;
    Seam seam;  // for the order and the filter mode
};

}  // namespace Zel::H3M
