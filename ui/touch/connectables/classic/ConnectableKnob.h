#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/filmstrips/FilmStripKnob.h"
#include "ui/touch/records/classic/ConnectableKnobData.h"

namespace Zel {

// A film-strip knob or fader for the mouse. It keeps to the element's steps, and an Alt-click resets it.
class ConnectableKnob final : public ConnectableComponent,
                              private ElementChangeListener,
                              private juce::Slider::Listener {
public:
    using Data = ConnectableKnobData;

    ConnectableKnob(const BoundsData& bounds, const Data& data, PageAssets& assets,
                    const ResolvedHandles& handles);
    ~ConnectableKnob() override;

    void resized() override { knob.setBounds(getLocalBounds()); }

private:
    void handleChange(ElementChange, const ElementPointer&) override { refresh(); }
    void refresh();
    bool hasRange() const { return accessor.getValueRange().span() > 0.0; }

    void sliderDragStarted(juce::Slider*) override { writer.setGestureActive(true); }
    void sliderValueChanged(juce::Slider*) override;
    void sliderDragEnded(juce::Slider*) override;

    FilmStripKnobWithReset knob;
    const DataModelElementAccessor accessor;
    ElementWriter writer;
};

}  // namespace Zel
