#include "ui/pages/PageActions.h"

#include "editor/look/NonScaledComboBoxLookAndFeel.h"
#include "ui/binding/core/DataModelElementAccessor.h"
#include "ui/binding/menus/DataModelToMenuItem.h"

namespace Zel {

namespace {

void chooseMenuItem(ElementPointer element, int itemId) {
    if (itemId <= 0) return;
    DataModelToMenuItem choice(std::move(element));
    choice.gestureActive.set(true);
    choice.selectedId.set(itemId);
    choice.gestureActive.set(false);
}

}  // namespace

ActionHandler makeToggleHandler(ElementPointer element) {
    return [element = std::move(element)](const juce::Component*) {
        const DataModelElementAccessor accessor(element, nullptr);
        if (!accessor.isValid()) return;
        const ValueRange range = accessor.getValueRange();
        const bool isOn = std::abs(accessor.getValue() - range.start) > 0.5 * std::abs(range.span());
        accessor.setGestureActive(true);
        accessor.setValue(isOn ? range.start : range.end);
        accessor.setGestureActive(false);
    };
}

ActionHandler makeMenuHandler(ElementPointer element, juce::Component& page) {
    return [element = std::move(element),
            page = juce::Component::SafePointer(&page)](const juce::Component* trigger) {
        const DataModelToMenuItem source(element);
        const std::shared_ptr<MenuItem> items = source.rootItem.get();
        if (!items) return;
        juce::PopupMenu menu = items->toPopupMenu();
        if (page) menu.setLookAndFeel(&page->getLookAndFeel());
        menu.showMenuAsync(NonScaledComboBoxLookAndFeel::getPopupOptions(trigger, source.selectedId.get()),
                           [element](int itemId) { chooseMenuItem(element, itemId); });
    };
}

}  // namespace Zel
