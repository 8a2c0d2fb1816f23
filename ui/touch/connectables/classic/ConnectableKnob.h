#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/filmstrips/FilmStripKnob.h"
#include "ui/touch/records/classic/ConnectableKnobData.h"

namespace Zel {

// A film-strip knob or fader for the mouse. It keeps to the element's steps, and an Alt-click resets it.
class ConnectableKnob final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = ConnectableKnobData;

    ConnectableKnob(const BoundsData& bounds, const Data& data, PageAssets& assets,
                    const ResolvedHandles& handles);

    void resized() override { knob.setBounds(getLocalBounds()); }

private:
    void handleChange(ElementChange, const ElementPointer&) override { refresh(); }
    void refresh();
    bool hasRange() const { return accessor.getValueRange().span() > 0.0; }

    FilmStripKnobWithReset knob;
    const DataModelElementAccessor accessor;
    ElementWriter writer;
};

}  // namespace Zel
