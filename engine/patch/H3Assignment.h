#pragma once

#include <atomic>
#include <compare>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Zel::H3M {

struct H3PartSlot;

// Kinds of controls that assignments start from. A patch follows its smart knobs, Edit, by itself. For all
// others, MIDI controllers too, the product calls PatchPlayer::applySource.
enum class H3AssignSource : int32_t { CC, Edit, Keyswitch, DrumPad, AutoLane };

enum class H3AssignMode : int32_t {
    Linear,
    Switch,
    Relative,  // moves the destination around the value that it has
    Proportional,
    Current,
    Trigger,
    Toggle,
    Held,
    Velocity,
    Glide,
    DrumPad,
};

// One control of a patch, such as knob 1.
struct H3AssignControl {
    H3AssignSource kind = H3AssignSource::CC;
    int32_t number = -1;  // from 0

    static int32_t count(H3AssignSource kind);  // 0 for an unknown kind
    bool exists() const { return number >= 0 && number < count(kind); }
    bool canHaveName() const { return kind <= H3AssignSource::Keyswitch; }
    auto operator<=>(const H3AssignControl&) const = default;
};

// A link from a control to one parameter of a part or of the patch itself. Only
// sourceValue changes once the patch has it.
struct H3Assignment {
    static constexpr float noChange = -1.0f;

    // What the destination is to become. A negative source value is a release. Audio.
    float evaluate(float value);
    // What a Relative assignment adds to its destination, -1..1. Any.
    float relativeOffset() const;
    bool moves(const H3PartSlot& slot, int32_t index) const {
        return mode == H3AssignMode::Relative && target == &slot && destination == index;
    }

    H3AssignControl source;
    H3PartSlot* target = nullptr;
    int32_t destination = 0;  // parameter or PartSwitch
    float min = 0.0f;
    float max = 1.0f;
    H3AssignMode mode = H3AssignMode::Linear;
    bool active = true;
    std::atomic<float> sourceValue{0.5f};  // the last one, or whether a switch is on
};

// Sorted by source, and in the order of creation for each. Never changed once the audio side has it.
using H3Assignments = std::vector<std::shared_ptr<H3Assignment>>;
std::span<const std::shared_ptr<H3Assignment>> assignmentsOf(const H3Assignments& assignments,
                                                             H3AssignControl source);

}  // namespace Zel::H3M
