#pragma once

#include "engine/blocks/filters/PolyphaseHalfband.h"
#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// The filter of an old synthesizer for any sound: it self-oscillates at high resonance, and follows an LFO
// and the loudness of what plays.
class VintageFilter final : public H3Effect {
public:
    VintageFilter(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void notify(uint32_t flags, double value) override;      // audio
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == LfoRate; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t {
        Mode,
        Cutoff,
        Resonance,
        Fat,
        EnvDepth,
        Attack,
        Release,
        LfoDepth,
        LfoRate,
        LfoSync,
        Output,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo syncedRate;

    // Four poles of one side at twice the sample rate.
    struct Ladder {
        float taps[6] = {};  // low-pass of 24, 18 and 12 dB, band-pass, high-pass; at last its input
        float firstPole = 0.0f;
        PolyphaseHalfband halfband;
        float dc = 0.0f;

        void process(float x, float coefficient);
        float read(int32_t mode, float crossfade) const {
            return taps[mode] + (taps[mode + 1] - taps[mode]) * crossfade;
        }
    };

    bool isSynced() const { return getParameter(LfoSync) >= 0.5f; }
    void updateRate();
    float beginModeStep(int32_t frames);
    void moveCutoff(float sweepStep);
    void listen(float sum);
    void filterSample(float& left, float& right);

    int32_t mode = 0, wantedMode = 0;
    float crossfade = 0.0f, crossfadeStep = 0.0f;  // 0..1 from the mode to the next one

    ControlTick tick;
    BlockSmoother cutoff;  // moves with the ticks
    float coefficient = 0.45f, coefficientStep = 0.0f;
    float resonance = 0.0f, fat = 1.0f;

    SweepPhase sweep;
    float increment = 0.0f;  // of the sweep, per tick
    float cyclesPerBeat = 1.0f;
    float lfoDepth = 0.0f;

    float average = 0.0f, energy = 0.0f, envelope = 0.0f;
    float attack = 0.0f, release = 0.0f, envelopeDepth = 0.0f;

    Ladder ladders[2];
    BlockSmoother gain;
};

}  // namespace Zel::H3M
