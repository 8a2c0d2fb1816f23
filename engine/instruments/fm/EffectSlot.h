#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "engine/core/kxDSP.h"
#include "engine/instruments/fm/SlotEffects.h"
#include "engine/patch/H3PartSlot.h"
#include "engine/util/Handover.h"

namespace Zel::H3M {

// A slot for an effect in an instrument. The instrument has a parameter that chooses the effect, followed by
// those of whatever is there. An effect is built by the message thread; it fades in while the one before it
// fades out, and the dry signal passes meanwhile.
class EffectSlot {
public:
    static constexpr int32_t valueCount = 25;  // as many as the effect with the most parameters has

    // records: of the choice and its values, in the instrument's own table.
    EffectSlot(kxDSP& instrument, const kxParameterInfo* records)
        : instrument(instrument), records(records), choice(records->index) {}

    // Message thread. While no audio runs:
    void prepare(H3ProcessContext* context);
    // At any time. Values count from 0:
    void idle();
    const kxParameterInfo* getInfo(int32_t value) const;

    // Any thread.
    bool isHidden(int32_t value) const;  // the chosen effect has no such value
    static float getDefault(int32_t type, int32_t value);

    // Audio.
    // To be called after the instrument has stored the new value.
    void valueChanged(int32_t value);
    void notify(uint32_t flags, double value);
    // Works in place on frames of the buffers, whose first two are used; spare: room for as much. sounds:
    // whether anything came in; returns whether anything comes out.
    bool process(float** buffers, float* const* spare, int32_t frames, bool sounds);

private:
    struct Effect {
        int32_t type = 0;
        uint32_t changes = 0;  // when its values were read
        std::unique_ptr<kxDSP, ReleaseDsp> dsp;
    };

    int32_t getType() const { return SlotEffects::choices.toStep(instrument.getParameter(choice)); }
    std::unique_ptr<Effect> build(int32_t type) const;
    void sendValues(const Effect& effect) const;
    const kxParameterInfo& getDynamicInfo(int32_t type, int32_t value) const;
    void adoptEffect();

    kxDSP& instrument;
    const kxParameterInfo* const records;
    const int32_t choice;  // index of the parameter

    Handover<Effect> effects{std::make_unique<Effect>()};
    std::atomic<uint32_t> changes = 0;  // of values; the audio side writes
    // In its first half the input fades into the effect, or each of its echoes would begin with a click. In
    // the second half the effect fades in itself. Audio.
    float wet = 1.0f;
    bool sounded = false;  // anything in or out, in the last block; audio

    // Message thread.
    mutable kxParameterInfo infos[valueCount];  // what getInfo returns
    // Never plays: it says what the values mean while the playing effect isn't built or hasn't got them yet.
    mutable Effect model;
};

}  // namespace Zel::H3M
