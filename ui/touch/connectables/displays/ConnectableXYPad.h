#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/records/classic/ConnectableXYPadData.h"

namespace Zel {

// A pad on which one drag sets two elements, each from 0 to 1. A picture marks the position.
class ConnectableXYPad final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = ConnectableXYPadData;

    ConnectableXYPad(const BoundsData& bounds, const Data& data, PageAssets& assets,
                     const ResolvedHandles& handles);

    void paint(juce::Graphics& g) override { g.drawImageAt(image, handlePosition.x, handlePosition.y); }
    void resized() override;

    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent&) override { setGesturesActive(false); }

private:
    void handleChange(ElementChange, const ElementPointer&) override { placeHandle(); }
    void placeHandle();
    bool setGesturesActive(bool active);  // returns whether the pad still exists

    const juce::Image image;
    juce::Point<float> travel;  // how far the handle can move
    juce::Point<int> handlePosition;
    const DataModelElementAccessor xAccessor, yAccessor;
    ElementWriter xWriter, yWriter;
};

}  // namespace Zel
