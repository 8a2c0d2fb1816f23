#include "ui/pages/ComponentHolder.h"

#include "ui/touch/connectables/overlays/TouchConnectableOverlay.h"
#include "ui/touch/input/HWFocusable.h"
#include "ui/touch/overlays/ComponentShowingListener.h"

namespace Zel {

namespace {

void leaveHardwareFocusChain(juce::Component& component) {
    if (dynamic_cast<TouchConnectableOverlay*>(&component)) return;
    if (auto* focusable = dynamic_cast<HWFocusable*>(&component)) focusable->canGrabFocus = false;
    for (juce::Component* child : component.getChildren()) leaveHardwareFocusChain(*child);
}

}  // namespace

// Notifies a root's control of whether the component that it lies in is on screen.
class ComponentHolder::ParentComponentWatcher final : private juce::ComponentListener {
public:
    explicit ParentComponentWatcher(ConnectableComponent& control)
        : control(control), parentListener(control.getParentComponent()) {
        control.addComponentListener(this);
        parentListener.showing.connect(control.parentActive);
        control.parentActive.set(parentListener.showing.get());
    }
    ~ParentComponentWatcher() override { control.removeComponentListener(this); }

private:
    void componentParentHierarchyChanged(juce::Component&) override {
        parentListener.watchedComponent.set(control.getParentComponent());
    }

    ConnectableComponent& control;
    ComponentShowingListener parentListener;
};

ComponentHolder::ComponentHolder(std::unique_ptr<ConnectableComponent> control, AddChildren addChildren)
    : component(std::move(control)),
      watcher(std::make_unique<ParentComponentWatcher>(*component)),
      addChildren(std::move(addChildren)) {
    leaveHardwareFocusChain(*component);
    component->addComponentListener(this);
    componentVisibilityChanged(*component);
}

ComponentHolder::~ComponentHolder() {
    component->removeComponentListener(this);
}

void ComponentHolder::componentVisibilityChanged(juce::Component&) {
    if (!component->isVisible()) return;
    if (const AddChildren add = std::exchange(addChildren, nullptr)) add(*this);
}

void ComponentHolder::addChild(std::unique_ptr<ComponentHolder> child) {
    child->watcher.reset();
    component->addChildComponent(*child->component);
    child->setFocussed(component->focussed.get());
    component->active.connect(child->component->parentActive);
    child->component->parentActive.set(component->active.get());
    children.push_back(std::move(child));
}

void ComponentHolder::setFocussed(bool isFocussed) {
    component->setFocussed(isFocussed);
    for (const auto& child : children) child->setFocussed(isFocussed);
}

void ComponentHolder::collectFocusables(std::vector<ComponentHolder*>& focusables) {
    const BoundsData::AcceptsFocus acceptance = component->focusAcceptance.get();
    if (acceptance != BoundsData::AcceptsFocus::No) focusables.push_back(this);
    if (acceptance != BoundsData::AcceptsFocus::Children) return;
    for (const auto& child : children) child->collectFocusables(focusables);
}

}  // namespace Zel
