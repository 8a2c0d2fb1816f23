#pragma once

#include <cstdint>

#include "fixed_block_fx/EffectDescriptor.h"
#include "fixed_block_fx/common/Block.h"

namespace Zel::FixedBlock {

// Shapes from -1 to 1, of a phase in cycles that wraps. Both rise from 0.
using LfoShape = float (*)(float phase);
float lfoSine(float phase);
float lfoTriangle(float phase);

// The caller's phase of a note division. Division 0 and non-finite phases give 0.
float phaseOfDivision(const SyncBlock& syncBlock, int32_t division);

// One free-running LFO, read once a block.
struct LfoState {
    // Returns the value for this block, and moves on to the next.
    float next() {
        const float value = shape(phase);
        phase += blockStep;
        if (phase >= 1.0f) phase -= 1.0f;
        return value;
    }

    float phase = 0.0f;
    float blockStep = 0.0f;  // cycles per block
    LfoShape shape = lfoSine;
};

// One LFO that reads its phase from the SyncBlock. A new division fades in over 100 blocks, and a request
// during that fade waits for its end.
struct SyncLfoState {
    void snap(int32_t division);
    void stepFade();  // once a block, before reading

    LfoShape shape = lfoSine;
    int32_t currentDivision = 0;
    int32_t nextDivision = 0;  // differs from currentDivision during a fade
    int32_t requestedDivision = 0;
    float crossfade = 1.0f;  // the weight of currentDivision
    bool fadeIdle = true;
};

float readSyncedShape(const SyncBlock& syncBlock, const SyncLfoState& lfo, float phaseOffset);

struct LfoSettings {
    LfoShape shape = lfoSine;
    float rightPhase = 0.0f;  // by how many cycles the right channel leads
    float rateRange = 0.0f;   // free-running only: the highest rate is 0.1 Hz * 4096 ^ rateRange
};

// The stereo LFOs below have the same functions, so that an effect and its synced form are one template.
// `setRate` takes the converted "Rate", and `next` returns the left and right value for one block.
class FreeLfo {
public:
    static constexpr bool synced = false;
    explicit FreeLfo(const LfoSettings& settings) : settings(settings) {}

    void setRate(float fraction);
    void reset();
    void snap() {}
    Frame next(const SyncBlock*) { return Frame{left.next(), right.next()}; }

private:
    LfoSettings settings;
    LfoState left, right;
};

class SyncedLfo {
public:
    static constexpr bool synced = true;
    explicit SyncedLfo(const LfoSettings& settings) : lfo{settings.shape}, rightPhase(settings.rightPhase) {}

    void setRate(float division) { lfo.requestedDivision = int32_t(division); }
    void reset() {}
    void snap() { lfo.snap(lfo.requestedDivision); }
    Frame next(const SyncBlock* syncBlock) {
        lfo.stepFade();
        return Frame{readSyncedShape(*syncBlock, lfo, 0.0f), readSyncedShape(*syncBlock, lfo, rightPhase)};
    }

private:
    SyncLfoState lfo;
    float rightPhase;
};

// Takes a new division at once, without a fade.
struct JumpingSyncedLfo : SyncedLfo {
    using SyncedLfo::SyncedLfo;

    void setRate(float division) {
        SyncedLfo::setRate(division);
        snap();
    }
};

}  // namespace Zel::FixedBlock
