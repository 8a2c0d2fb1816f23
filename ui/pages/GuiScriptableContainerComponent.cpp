#include "ui/pages/GuiScriptableContainerComponent.h"

namespace Zel {

GuiScriptableContainerComponent::GuiScriptableContainerComponent(std::unique_ptr<ComponentHolder> tree)
    : ScriptableContainer(modifierDragMode), root(std::move(tree)) {
    // First, because the root places itself when it is added.
    root->getComponent().addComponentListener(this);
    addAndMakeVisible(root->getComponent());

    focussedHolder.connectOldNew(this, [](ComponentHolder* previous, ComponentHolder* current) {
        if (previous) previous->setFocussed(false);
        if (current) current->setFocussed(true);
    });
    showingListener.showing.connect(this, [this] { focussedHolder.set(nullptr); });
    collectFocusables();
}

GuiScriptableContainerComponent::~GuiScriptableContainerComponent() {
    root->getComponent().removeComponentListener(this);
    showingListener.watchedComponent.set(nullptr);
}

void GuiScriptableContainerComponent::componentMovedOrResized(juce::Component& rootComponent, bool, bool) {
    const juce::Rectangle<int> scaled = rootComponent.getBoundsInParent();
    setSize(std::max(scaled.getRight(), 0), std::max(scaled.getBottom(), 0));
}

void GuiScriptableContainerComponent::collectFocusables() {
    std::vector<ComponentHolder*> focusables;
    root->collectFocusables(focusables);
    for (ComponentHolder* node : focusables) {
        ConnectableComponent& control = node->getComponent();
        const auto followHover = [this, node](bool isOver) { focussedHolder.set(isOver ? node : nullptr); };
        if (control.focusAcceptance.get() == BoundsData::AcceptsFocus::Yes)
            focusConnections.emplace_back(control.hoverChanged.connect(this, followHover));
        focusConnections.emplace_back(
            control.focusAcceptance.connect(this, &GuiScriptableContainerComponent::focusAcceptanceChanged));
    }
}

// Several nodes usually change together, so they are collected once, afterwards.
void GuiScriptableContainerComponent::focusAcceptanceChanged() {
    focusConnections.clear();
    triggerAsyncUpdate();
}

}  // namespace Zel
