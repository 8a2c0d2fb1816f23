#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "ui/touch/connectables/ConnectableComponent.h"

namespace Zel {

// A node of a page's component tree. It owns one control and the nodes of its children, and passes the active
// and the focussed state down to them. Message thread.
class ComponentHolder final : private juce::ComponentListener {
public:
    using AddChildren = std::function<void(ComponentHolder& parent)>;

    // Takes the control out of the hardware focus chain, unless it is an overlay. The function is called when
    // the control is first visible, because most of an editor's controls lie in panels that are hidden.
    explicit ComponentHolder(std::unique_ptr<ConnectableComponent> control,
                             AddChildren addChildren = nullptr);
    ~ComponentHolder() override;

    ConnectableComponent& getComponent() const { return *component; }

    void addChild(std::unique_ptr<ComponentHolder> child);
    void setFocussed(bool isFocussed);  // with the whole subtree
    // Appends the nodes that accept the focus, and descends only below those that accept it for their
    // children.
    void collectFocusables(std::vector<ComponentHolder*>& focusables);

private:
    class ParentComponentWatcher;

    void componentVisibilityChanged(juce::Component&) override;

    const std::unique_ptr<ConnectableComponent> component;
    std::unique_ptr<ParentComponentWatcher> watcher;  // only while this node is a root
    AddChildren addChildren;                          // empty once called
    std::vector<std::unique_ptr<ComponentHolder>> children;
};

}  // namespace Zel
