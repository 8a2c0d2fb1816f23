#pragma once

#include <atomic>
#include <cstdint>

#include "engine/core/H3ProcessContext.h"
#include "engine/modulation/ModulatorShape.h"
#include "engine/util/LatestValue.h"

namespace Zel::H3M {

class kxParameterType;

// One modulator of a patch or an instrument: an LFO with a drawn shape. Holds what all voices share:
// settings, shape and a free-running clock; each voice walks the shape with its own ModulatorState. Prepare
// it before anything else.
class ModulatorParams {
public:
    enum Parameter : int32_t {
        On,
        Mode,
        Sync,
        Rate,
        Trig,
        Delay,
        Fade,
        RandomRate,
        RandomDepth,
        RandomStart
    };
    enum Trigger : int32_t { Free, FirstNote, EveryNote };  // what retriggers the shape

    // controlRate: ticks of each ModulatorState per second. Clears the clock; set all parameters again after
    // it. While the audio side leaves the object alone.
    void prepare(float controlRate, H3ProcessContext* context);
    void setParameter(int32_t parameter, float value);  // audio
    void notify(uint32_t flags);                        // see Transport. Audio
    // Once a block, before the voices. position: beats. Audio.
    void advanceClock(int32_t frames, double position);

    // The type of the rate parameter: note values while synced, else Hz. Any thread.
    const kxParameterType* getRateType() const { return getRateType(sync.load(std::memory_order_relaxed)); }
    static const kxParameterType* getRateType(bool synced);

    // The shape as patches store it. Voices use a new one from the next block or note on. Message thread.
    void setData(const void* data, int32_t size);
    const void* getData(int32_t* size) const;

private:
    friend class ModulatorState;

    void updateRate();
    void updateIncrements(double hz);
    void adoptShape() { changeCount += newShape.update(); }
    const ModulatorShape& shape() const { return newShape.get(); }

    ModulatorShape storedShape;            // message thread
    LatestValue<ModulatorShape> newShape;  // message thread to audio

    int32_t changeCount = 0;  // voices that have seen another value refresh themselves
    float controlRate = 1.0f;
    H3ProcessContext* context = nullptr;
    std::atomic<bool> sync = false;  // audio writes
    bool on = false;
    bool stepped = false;  // each segment holds its first value
    int32_t trigger = Free;
    float rateValue = 0.5f;    // 0..1
    float delayTicks = 0.0f;   // control ticks before the fade
    float fadeStep = 1.0f;     // level gained with each control tick
    float randomRate = 0.0f;   // ln of the widest factor
    float randomDepth = 0.0f;  // most that is taken away
    float randomStart = 0.0f;  // of a cycle

    // Phases and increments are fractions of a cycle.
    double cyclesPerBeat = 0.125;
    double tickIncrement = 0.0;
    double sampleIncrement = 0.0;
    double blockIncrement = 0.0;  // of the last block
    double freePhase = 0.0;
    double syncedPhase = 0.0;  // follows the song position
};

}  // namespace Zel::H3M
