#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// Calls a component's visibilityChanged when its parent is shown, hidden or replaced.
class TouchParentVisibilityWatcher final : private juce::ComponentListener {
public:
    explicit TouchParentVisibilityWatcher(juce::Component& watched);
    ~TouchParentVisibilityWatcher() override;

private:
    void componentVisibilityChanged(juce::Component& changed) override;
    void componentParentHierarchyChanged(juce::Component& changed) override;
    void listenToParent(juce::Component* newParent);

    juce::Component::SafePointer<juce::Component> component, parent;
};

}  // namespace Zel
