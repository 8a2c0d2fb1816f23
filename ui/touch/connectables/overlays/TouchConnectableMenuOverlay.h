#pragma once

#include "ui/binding/core/DataModelElementIndexAccessor.h"
#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/connectables/overlays/TouchConnectableOverlay.h"
#include "ui/touch/menus/TouchMenuOverlay.h"
#include "ui/touch/records/touch/TouchConnectableMenuOverlayData.h"

namespace Zel {

// A tall list of the items that an element has when the overlay is built. A choice writes and dismisses it.
class TouchConnectableMenuOverlay final : public TouchConnectableOverlay,
                                          public ConnectableComponent,
                                          private ElementChangeListener {
public:
    using Data = TouchConnectableMenuOverlayData;

    TouchConnectableMenuOverlay(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                const ResolvedHandles& handles, const OverlayActionList& actions,
                                OverlaySupport& support);

    void focusOfChildComponentChanged(FocusChangeType) override;

private:
    void handleChange(ElementChange, const ElementPointer&) override {
        menuOverlay.setTickedId(getSelectedId());
    }
    int getSelectedId() const { return int(accessor.getIndex() + 1); }
    std::shared_ptr<Menu> buildMenu() const;
    void handleResult(int id);

    const DataModelElementIndexAccessor accessor;
    TouchMenuOverlay menuOverlay;
    bool dismissed = false;  // since the focus last came in
    ElementWriter writer;
};

}  // namespace Zel
