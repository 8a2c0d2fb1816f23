#include "ui/touch/connectables/overlays/TouchConnectableMenuOverlay.h"

#include "ui/binding/menus/DataModelToMenuItem.h"
#include "ui/touch/connectables/ItemTexts.h"

namespace Zel {

TouchConnectableMenuOverlay::TouchConnectableMenuOverlay(const BoundsData& bounds, const Data& data,
                                                         PageAssets&, const ResolvedHandles& handles,
                                                         const OverlayActionList& actions,
                                                         OverlaySupport& support)
    : TouchConnectableOverlay(actions, support),
      ConnectableComponent(data.name, handles, bounds),
      accessor(handles.getElement(data.handleName), this),
      menuOverlay(data.withNumbers),
      writer(accessor.getElement()) {
    menuOverlay.setMenu(buildMenu());
    // Connections to the writer end before the list is destroyed, which moves the focus.
    menuOverlay.menuResult.connect(&writer, [this](int id) { handleResult(id); });
    menuOverlay.focusLeftSignal.connect(&writer, [this] { handleResult(MenuItem::noId); });
    menuOverlay.setBounds(0, 0, 426, 800);
    addAndMakeVisible(menuOverlay);
    setInterceptsMouseClicks(false, true);
}

std::shared_ptr<Menu> TouchConnectableMenuOverlay::buildMenu() const {
    auto menu = std::make_shared<Menu>(accessor.getName().toUpperCase());
    if (accessor.isValid() && canListItems(accessor)) {
        menu->root = DataModelToMenuItem(accessor.getElement()).rootItem.get();
        menu->selectedId.set(getSelectedId());
    }
    return menu;
}

void TouchConnectableMenuOverlay::handleResult(int id) {
    // Both the list and the overlay report that the focus has left, and it also leaves after a choice.
    if (std::exchange(dismissed, true) && id == MenuItem::noId) return;
    const BailOutChecker checker(this);
    if (id > 0) writer.setValue(accessor.indexToValue(unsigned(id - 1)));
    if (!checker.shouldBailOut()) runCloseActions();
}

void TouchConnectableMenuOverlay::focusOfChildComponentChanged(FocusChangeType) {
    if (hasKeyboardFocus(true)) dismissed = false;
}

}  // namespace Zel
