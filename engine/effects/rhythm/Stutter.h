#pragma once

#include <algorithm>

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Repeats the start of each note value or interval a few times, if wanted ever higher or lower, from side to
// side or as short bursts. Freeze holds the last interval and lets it die away.
class Stutter final : public H3Effect {
public:
    Stutter(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void notify(uint32_t flags, double value) override;      // audio
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == IntervalLength; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        IntervalLength,
        Sync,
        NumSteps,
        Width,
        Length,
        Sweep,
        Freeze,
        Decay,
        FreezeVol,
        Mix,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo syncedInterval;

    struct Voice {
        float delay = 0.0f;  // samples
        float bend = 0.0f;   // speed above the original one
        bool isFrozen = false;
        float frozenLevel = 1.0f, frozenVolume = 1.0f;
        float gate = 1.0f;
        float fade = 1.0f, fadeStep = 0.0f;  // out, before it would overtake the recording
        float gains[2] = {1.0f, 1.0f};

        float read(const DelayRing& ring, int side) const;
    };

    bool isSynced() const { return getParameter(Sync) > 0.5f; }
    bool followsGrid() const;
    void updateTiming(int32_t samplesFromBlockStart);
    void startInterval(int32_t samplesFromBlockStart);
    void startStep();
    void startVoice();
    float frozenDelay() const { return std::min(interval, float(frozenLength)); }
    void keepBehindRecording();
    void record(float left, float right);
    float nextWet(int side);

    DelayRing live[2], frozen[2];
    int32_t frozenLength = 0;  // samples without a gap
    Voice current, previous;
    float blend = 1.0f, blendStep = 0.0f;  // from the previous voice to the current one

    bool hasChanged = true;  // settings that the next interval applies
    int32_t steps = 5;       // in an interval
    int32_t step = 0;
    float interval = 0.0f, stepLength = 0.0f;     // samples
    float fadeLength = 1.0f;                      // samples
    float gatePoint = 0.0f, gateStep = 0.0f;      // samples before the end of a step; per sample
    float stepDecay = 1.0f;                       // of a frozen interval
    double untilInterval = 0.0, untilStep = 0.0;  // samples
    bool isMirrored = false;                      // the louder side

    BlockSmoother wet, dry;
    float lows[2][2] = {};  // that the wet sound loses: two poles for each side
    float lowCut = 0.0f;
};

}  // namespace Zel::H3M
