#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/connectables/overlays/TitlebarMouseListener.h"
#include "ui/touch/numbers/TouchNumericEditorAdvancedOverlay.h"
#include "ui/touch/records/touch/TouchConnectableNumericOverlayData.h"

namespace Zel {

// A large number with a keypad, for a 1280 by 800 screen. It works in the units of the element's text. DO IT
// and a press on the title bar dismiss it.
class TouchConnectableNumericOverlay final : public TouchConnectableOverlay,
                                             public ConnectableComponent,
                                             private ElementChangeListener {
public:
    using Data = TouchConnectableNumericOverlayData;

    TouchConnectableNumericOverlay(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                   const ResolvedHandles& handles, const OverlayActionList& actions,
                                   OverlaySupport& support);

private:
    void handleChange(ElementChange change, const ElementPointer&) override;
    void updateRange();
    void updateValue();

    const DataModelElementAccessor accessor;
    std::shared_ptr<ElementInterface::NumericInputDisplayDataInterface> description;  // may be null
    TouchNumericEditorAdvancedOverlay<float> editor{0.0f, 100.0f, {}};
    TouchOverlayTitlebar titlebar;
    TitlebarMouseListener titlebarListener{titlebar, *this};
    ElementWriter writer;
};

}  // namespace Zel
