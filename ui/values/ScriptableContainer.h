#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// Marks the component that holds one tab of a page, and says how the controls inside it are dragged.
class ScriptableContainer {
public:
    static constexpr int modifierDragMode = 1;  // a modifier key makes drags finer

    explicit ScriptableContainer(int mode) : mode(mode) {}
    virtual ~ScriptableContainer() = default;

    // Whether the nearest container around a control is in that mode.
    static bool allowsModifierDrag(const juce::Component& control) {
        const auto* container = control.findParentComponentOfClass<ScriptableContainer>();
        return container && container->mode == modifierDragMode;
    }

    const int mode;
};

}  // namespace Zel
