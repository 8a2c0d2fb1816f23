#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/kxDSP.h"
#include "engine/registry/DspRegistry.h"

namespace Zel::H3M {

// Clamps a parameter's value to 0..1; NaN becomes 0.
inline float limitValue(float value) {
    return std::min(std::max(0.0f, value), 1.0f);
}

struct ReleaseDsp {
    void operator()(kxDSP* dsp) const { dsp->release(); }
};

class H3Patch;

// One part of a patch: its object, whose owner it is, and what the patch knows about it. Slots are shared by
// the part trees that hold them and are destroyed with the last one, on the message thread.
struct H3PartSlot final : kxDSP_Parent {
    enum class State : uint8_t {
        Playing,
        Fading,     // in or out
        Resetting,  // faded out: the object belongs to the message thread, which resets it in its next idle
        Ready,      // to fade in
    };

    // A parameter as it was set, before the Relative assignments that lead to it add their offsets.
    struct Value {
        std::atomic<float> base{0.0f};  // 0..1; the audio side writes, others read
        std::atomic<bool> late{false};  // set while the object was being reset, and not yet applied to it
    };

    // Set like a parameter: 1 before the values of a document and 0 after them. The object gets
    // Property::loadBegins and Property::loadEnds.
    static constexpr int32_t loading = int32_t(Property::loadBegins);

    explicit H3PartSlot(H3Patch* patch = nullptr) : patch(patch) {}

    // For the object. What it sets while the patch isn't listening stays with it.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    void setChildParameter(kxDSP* child, int32_t index, float value) override;
    void postChildParameter(kxDSP* child, int32_t index, float value) override;
    void setBendRange(BendDirection direction, int32_t semitones) override;

    // Whether the audio side may use the object.
    bool isHere() const { return state != State::Resetting; }

    // Copies the object's present values. Before the audio side knows the slot.
    void buildSnapshot();
    // The value of a parameter or PartSwitch; null when there is none.
    Value* find(int32_t index) const;
    float getBase(int32_t index) const;  // any
    // Whether Relative assignments can target it: to public parameters and the switches.
    bool takesOffsets(int32_t index) const;
    // Sets a parameter or PartSwitch to a value that has its offsets. Audio.
    void apply(int32_t index, float value);
    // Sends an event to the object. While that isn't rendered the event applies at once, since its sample
    // offset would never be reached. Audio.
    void sendEvent(H3Event event);
    // Sets both. Before the audio side knows the slot.
    void set(int32_t index, float value);

    H3Patch* const patch;  // null for the one that stands for a patch itself
    // The message thread builds and resets objects while the patch plays, and asks copies of them what values
    // mean: then the patch doesn't listen. Whichever side has the object.
    bool isPatchListening = false;
    int32_t bendRanges[2] = {-1, -1};  // semitones up and down that the object set meanwhile, if any

    std::unique_ptr<kxDSP, ReleaseDsp> dsp;
    const char* typeName = nullptr;  // the registry's own text
    std::string name;                // empty for none; message thread
    DspKind kind = DspKind::Effect;
    bool receivesEvents = false;
    bool passesEvents = false;  // to the parts below it

    // Audio.
    State state = State::Ready;
    float fade = 0.0f;  // share of the dry signal, 0..1
    bool muted = false;
    bool soloed = false;
    bool joins = false;     // hasn't been notified of the transport state yet
    bool lateLoad = false;  // a document arrived while the object was being reset
    uint32_t lastTree = 0;  // number of the last part tree that held it

    // Set by the audio side with State::Resetting, cleared by the message thread when it is done.
    std::atomic<bool> awaitsReset{false};

private:
    std::unique_ptr<Value[]> values;  // all parameters, then the mute and the solo switch
    int32_t publicCount = 0;
    int32_t totalCount = 0;
};

// Builds a part by its type name into a fresh slot. The slot's object stays null for an unknown name.
void createDspByName(H3PartSlot& slot, std::string_view name, kxDSP_Parent* owner, H3ProcessContext* context);

// A part's place in the tree. The parts below it follow it in the array, each followed by its own.
struct H3PartTreeEntry {
    std::shared_ptr<H3PartSlot> part;
    int32_t descendantCount = 0;

    // for (auto* child = entry.firstChild(); child != entry.nextSibling(); child = child->nextSibling())
    const H3PartTreeEntry* firstChild() const { return this + 1; }
    const H3PartTreeEntry* nextSibling() const { return this + 1 + descendantCount; }

    // Sends an event to the part if it takes events; muted ones, and all but the soloed ones if there are
    // any, start no notes. A muted MIDI part lets all through. Audio.
    void sendEvent(const H3Event& event, bool anySoloed) const;
    void sendEventToChildren(const H3Event& event, bool anySoloed) const;
};

using H3PartTree = std::vector<H3PartTreeEntry>;

}  // namespace Zel::H3M
