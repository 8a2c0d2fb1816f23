/*
 * Listens to the watched component and each of its ancestors, and sets showing from JUCE's
 * isShowing whenever one of them changes visibility. A change of parents rebuilds the whole chain.
 */
#include "ui/touch/overlays/ComponentShowingListener.h"

namespace Zel {

ComponentShowingListener::ComponentShowingListener(juce::Component* watched) {
    watchedComponent.connect(this, &ComponentShowingListener::rewire);
    watchedComponent.set(watched);
}

// The owner is already half destroyed, so its listeners aren't notified.
ComponentShowingListener::~ComponentShowingListener() {
    stopListening();
}

void ComponentShowingListener::componentBeingDeleted(juce::Component& deleted) {
    if (&deleted == watchedComponent.get()) watchedComponent.set(nullptr);
    // A component being deleted is still linked to its children at this point, so the chain is
    // rebuilt later, from the message loop.
    triggerAsyncUpdate();
}

void ComponentShowingListener::stopListening() {
    for (auto& component : listenedTo)
        if (component) component->removeComponentListener(this);
    listenedTo.clear();
}

void ComponentShowingListener::rewire() {
    stopListening();
    for (auto* component = watchedComponent.get(); component; component = component->getParentComponent()) {
        component->addComponentListener(this);
        listenedTo.emplace_back(component);
    }
    updateShowing();
}

void ComponentShowingListener::updateShowing() {
    showing.set(watchedComponent.get() && watchedComponent.get()->isShowing());
}

}  // namespace Zel
