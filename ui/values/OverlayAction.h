#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>
#include <vector>

namespace Zel {

// Does what a page file has attached to an event. It gets the component that triggered it, or null.
using ActionHandler = std::function<void(const juce::Component*)>;

struct OverlayAction {
    int32_t kind = 0;        // a TouchOverlayData::Actions, or a CustomComponentData::Actions
    ActionHandler callback;  // may be empty
};

// The actions of an overlay or a custom component, in the order of the page file.
using OverlayActionList = std::vector<OverlayAction>;

}  // namespace Zel
