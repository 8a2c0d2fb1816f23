#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <vector>

#include "plugin/signals/Property.h"

namespace Zel {

// Says whether a component is on screen, which depends on all its ancestors.
class ComponentShowingListener final : private juce::ComponentListener,
                                       private juce::AsyncUpdater,
                                       public TypedSignalListener<void> {
public:
    explicit ComponentShowingListener(juce::Component* watched = nullptr);
    ~ComponentShowingListener() override;

    Property<juce::Component*> watchedComponent{nullptr};  // becomes null when the component is deleted
    ConstProperty<bool, ComponentShowingListener> showing{false};

private:
    void componentVisibilityChanged(juce::Component&) override { updateShowing(); }
    void componentParentHierarchyChanged(juce::Component&) override { rewire(); }
    void componentBeingDeleted(juce::Component& deleted) override;
    void handleAsyncUpdate() override { rewire(); }

    void rewire();
    void stopListening();
    void updateShowing();

    std::vector<juce::WeakReference<juce::Component>> listenedTo;
};

}  // namespace Zel
