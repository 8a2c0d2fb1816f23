#pragma once

#include <memory>
#include <vector>

#include "ui/touch/connectables/ConnectableComponent.h"

namespace Zel {

// A node of a page's component tree. It owns one control and the nodes of its children, and passes the active
// and the focussed state down to them. Message thread.
class ComponentHolder {
public:
    // Takes the control out of the hardware focus chain, unless it is an overlay.
    explicit ComponentHolder(std::unique_ptr<ConnectableComponent> control);
    ComponentHolder(ComponentHolder&&) noexcept;
    ~ComponentHolder();

    ConnectableComponent& getComponent() const { return *component; }

    void addChild(ComponentHolder child);
    void setFocussed(bool isFocussed);  // with the whole subtree
    // Appends the nodes that accept the focus, and descends only below those that accept it for their
    // children.
    void collectFocusables(std::vector<ComponentHolder*>& focusables);

private:
    class ParentComponentWatcher;

    std::unique_ptr<ConnectableComponent> component;
    std::unique_ptr<ParentComponentWatcher> watcher;  // only while this node is a root
    std::vector<ComponentHolder> children;
};

}  // namespace Zel
