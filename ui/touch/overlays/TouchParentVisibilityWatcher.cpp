/*
 * Listens to a component and its current parent, and moves the second listener along when the
 * parent changes. Both pointers become null on deletion, so either component may go first.
 */
#include "ui/touch/overlays/TouchParentVisibilityWatcher.h"

namespace Zel {

TouchParentVisibilityWatcher::TouchParentVisibilityWatcher(juce::Component& watched) : component(&watched) {
    watched.addComponentListener(this);
    listenToParent(watched.getParentComponent());
}

TouchParentVisibilityWatcher::~TouchParentVisibilityWatcher() {
    if (component) component->removeComponentListener(this);
    listenToParent(nullptr);
}

void TouchParentVisibilityWatcher::listenToParent(juce::Component* newParent) {
    if (parent) parent->removeComponentListener(this);
    parent = newParent;
    if (parent) parent->addComponentListener(this);
}

void TouchParentVisibilityWatcher::componentVisibilityChanged(juce::Component& changed) {
    // JUCE itself calls visibilityChanged for the component's own changes, so only the parent's
    // are forwarded.
    if (component && &changed == parent.getComponent()) component->visibilityChanged();
}

void TouchParentVisibilityWatcher::componentParentHierarchyChanged(juce::Component& changed) {
    if (&changed != component.getComponent()) return;
    listenToParent(changed.getParentComponent());
    changed.visibilityChanged();
}

}  // namespace Zel
