/*
 * Decides where a page control sits, whether it shows and whether it accepts the focus. Changes of
 * an element's name or validity arrive at the handle listener, which updates visibility and focus
 * acceptance; a change of visibility then updates `active` as well. Placement runs separately,
 * when the parent or its size changes. Mouse events reach the focus signals through one grabber,
 * whose registrations the destructor undoes.
 */
#include "ui/touch/connectables/ConnectableComponent.h"

#include <algorithm>

#include "ui/touch/connectables/RelativePlacement.h"
#include "ui/values/RepaintManager.h"

namespace Zel {

ConnectableComponent::InvalidHandleListener::InvalidHandleListener(ConnectableComponent& control,
                                                                   const ResolvedHandles& handles)
    : control(control) {
    // The base is private, so the conversion has to happen inside this class; emplace_back
    // couldn't do it.
    ElementListener* const listener = this;
    for (const ElementPointer& element : handles.all) bound.emplace_back(element, listener);
    for (const ElementPointer& element : handles.invalidating) invalidating.emplace_back(element, listener);
}

// Invalidating elements must all be valid, but one good bound element is enough. With two bound
// elements, one invalid and one valid but unnamed, the control shows unless the rule is
// HideOnInvalidName.
bool ConnectableComponent::InvalidHandleListener::isDataValid() const {
    using Rule = BoundsData::WhenDataModelInvalid;
    if (!std::ranges::all_of(invalidating, &DataModelElementAccessor::isValid)) return false;
    const Rule rule = control.boundsData.showWhenDataModelInvalid;
    if (rule == Rule::Show || bound.empty()) return true;
    return std::ranges::any_of(bound, [&](const DataModelElementAccessor& accessor) {
        return accessor.isValid() && (rule != Rule::HideOnInvalidName || accessor.getName().isNotEmpty());
    });
}

bool ConnectableComponent::InvalidHandleListener::hasWritableElement() const {
    return std::ranges::any_of(bound, [](const DataModelElementAccessor& accessor) {
        return accessor.isValid() && accessor.isWritable();
    });
}

void ConnectableComponent::InvalidHandleListener::handleChange(ElementChange change, const ElementPointer&) {
    using enum ElementChange;
    if (change != Name && change != Validity && change != Everything) return;
    control.updateVisibility();
    // setVisible() reports only real changes, so a control that stays visible needs this call to
    // notice that a writable element has come or gone.
    control.updateFocusAcceptance();
}

ConnectableComponent::ConnectableComponent(const juce::String& name, const ResolvedHandles& handles,
                                           const BoundsData& bounds)
    : Component(name),
      acceptsHWFocusValue(bounds.acceptsHWFocus),
      boundsData(bounds),
      invalidHandleListener(*this, handles) {
    // RelativePlacement finds siblings by this ID.
    setComponentID(name);
    // A singular transform has no inverse, which JUCE needs to map mouse positions into the
    // component.
    if (!bounds.transform.isSingularity()) setTransform(bounds.transform);
    focussed.connect(this, &ConnectableComponent::updateVisibility);
    parentActive.connect(this, &ConnectableComponent::updateActive);
    reportMouseOf(*this);
    updateVisibility();
}

ConnectableComponent::~ConnectableComponent() {
    // A source that was deleted earlier has become null here.
    for (const auto& source : mouseSources)
        if (source) source->removeMouseListener(&focusGrabber);
}

void ConnectableComponent::reportMouseOf(juce::Component& other) {
    if (acceptsHWFocusValue != AcceptsFocus::Yes) return;
    other.addMouseListener(&focusGrabber, true);
    mouseSources.emplace_back(&other);
}

void ConnectableComponent::visibilityChanged() {
    updateActive();
    updateFocusAcceptance();
}

// The constructor places nothing: the first placement comes when the control is added to a parent.
void ConnectableComponent::parentHierarchyChanged() {
    applyBounds();
}

void ConnectableComponent::parentSizeChanged() {
    applyBounds();
}

void ConnectableComponent::repaintArea(juce::Rectangle<int> area) {
    repaint(findParentComponentOfClass<RepaintManager>() ? getLocalBounds() : area);
}

void ConnectableComponent::updateVisibility() {
    using enum BoundsData::WhenVisible;
    const bool focusAllows = boundsData.whenVisible == Always ||
                             boundsData.whenVisible == (focussed.get() ? WhenFocussed : WhenNotFocussed);
    setVisible(focusAllows && invalidHandleListener.isDataValid());
}

void ConnectableComponent::updateFocusAcceptance() {
    const bool accepts =
        isVisible() && invalidHandleListener.isDataValid() && invalidHandleListener.hasWritableElement();
    focusAcceptance.set(accepts ? acceptsHWFocusValue : AcceptsFocus::No);
}

void ConnectableComponent::applyBounds() {
    const juce::Rectangle<float>& bounds = boundsData.bounds;
    switch (boundsData.boundsType) {
        case BoundsData::BoundsType::Absolute:
            // Rounds outwards: x 10.5 with width 20.2 spans 10 to 31.
            setBounds(bounds.getSmallestIntegerContainer());
            break;
        case BoundsData::BoundsType::Proportional:
            if (const juce::Component* parent = getParentComponent()) {
                // Rounds towards zero, so half of 333 gives 166. The limit comes before the cast
                // because converting a float outside int's range is undefined.
                const auto part = [](int whole, float fraction) {
                    return int(limitCoordinate(float(whole) * fraction));
                };
                const int width = parent->getWidth(), height = parent->getHeight();
                setBounds(part(width, bounds.getX()), part(height, bounds.getY()),
                          part(width, bounds.getWidth()), part(height, bounds.getHeight()));
            }
            break;
        case BoundsData::BoundsType::Relative:
            RelativePlacement::apply(*this, boundsData.relativeBounds);
            break;
    }
}

}  // namespace Zel
