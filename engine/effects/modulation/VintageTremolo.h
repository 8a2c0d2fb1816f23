#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// The tremolo of an electric piano: the level swings softly or switches with a little sluggishness, on both
// sides together or from one to the other.
class VintageTremolo final : public H3Effect {
public:
    enum Parameter : int32_t { Depth, Sync, Rate, Shape, SyncPhase, Mode, parameterCount };

    VintageTremolo(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void notify(uint32_t flags, double value) override;      // audio
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == Rate; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo syncedRate;

    bool isSynced() const { return getParameter(Sync) >= 0.5f; }
    void updateRate();
    void updateSlopes();
    void setShape(bool square);
    float nextPhase();
    float nextSquareGain(float gain, float phase) const;
    float nextSineGain(float gain, float phase) const;

    bool isSquare = true;
    float phase = 0.0f;          // 0 to 1
    float increment = 0.0f;      // cycles per sample
    float cyclesPerBeat = 1.0f;  // when synced
    float syncOffset = 0.0f;     // cycles
    float panOffset = 0.0f;      // cycles from left to right
    BlockSmoother sineDepth;
    float gains[2] = {1.0f, 1.0f};

    // Of the square shape
    float low = 0.0f;  // level between the pulses
    float pulseWidth = 0.5f;
    float attack = 0.0f, release = 0.0f;
};

}  // namespace Zel::H3M
