#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

namespace Zel {

// Lets a drag go on past the edge of the screen. It is a member of the dragged control: JUCE touches that
// after each movement of such a drag, even if the movement has deleted it, so the drag has to end with the
// control.
class UnboundedDrag {
public:
    UnboundedDrag() = default;
    UnboundedDrag(const UnboundedDrag&) = delete;
    ~UnboundedDrag() {
        if (source) source->enableUnboundedMouseMovement(false);
    }

    void begin(const juce::MouseEvent& press) {
        source.emplace(press.source);
        source->enableUnboundedMouseMovement(true);
    }

private:
    std::optional<juce::MouseInputSource> source;
};

}  // namespace Zel
