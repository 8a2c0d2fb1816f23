#pragma once

#include <cstdint>

#include "engine/blocks/smoothing/ChangeRamp.h"

namespace Zel::H3M {

// An output gain whose changes are ramped over about 20 ms, like those of the EQ bands it follows. Audio
// thread.
class SmoothedGain {
public:
    SmoothedGain() { prepare(44100.0f); }

    void prepare(float sampleRate);                         // back to 0 dB; later changes are ramped
    void setDeferred(bool on) { changes.setDeferred(on); }  // off: changes apply at once
    bool isIdle() const { return !ramp.isRunning() && !changes.isPending(); }
    void settle();  // in silence: the last gain is there at once

    void setGainDb(float gain);  // -48 to 48 dB

    // Inputs and outputs may be the same buffers.
    void processStereo(const float* inLeft, const float* inRight, float* outLeft, float* outRight,
                       int32_t frames);
    void processFive(const float* const* in, float* const* out, int32_t frames);

private:
    void process(const float* const* in, float* const* out, int32_t channels, int32_t frames);

    float current = 1.0f;
    float next = 1.0f, delta = 0.0f;  // while ramping, current = next + ramp x delta
    float target = 1.0f;              // what was set last
    ChangeRamp ramp;
    DeferredChanges changes;
};

}  // namespace Zel::H3M
