#pragma once

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/GlidingSplit.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// The equaliser of a DJ mixer: lows, mids and highs, each with a gain and a switch that takes them out.
class KillEQ final : public H3Effect {
public:
    KillEQ(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Low,
        Mid,
        High,
        LowGain,
        LowFreq,
        MidGain,
        HighFreq,
        HighGain,
        FreqOffset,
        Output,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    void updateGains();
    void updateCrossovers();
    void followFrequencies();

    GlidingSplit lowFrequency, highFrequency;
    bool gainsChanged = false;
    BlockSmoother lowGain, midGain, highGain;
    StereoAllpassCrossover lowSplit, highSplit;
};

}  // namespace Zel::H3M
