#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/displays/PlotterHistory.h"

namespace Zel {

// Draws an element's float array as a filled curve, over a scrolling history of earlier arrays. Without new
// values both stay as they are.
class ConnectablePlotter final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = ConnectablePlotterData;

    ConnectablePlotter(const BoundsData& bounds, const Data& data, PageAssets& assets,
                       const ResolvedHandles& handles);

    void paint(juce::Graphics& g) override;
    void resized() override;

private:
    void handleChange(ElementChange change, const ElementPointer&) override;
    void rebuildCurve(std::span<const float> values);

    juce::Rectangle<float> getArea() const;
    bool valuesRunSideways() const;
    // Where a share of the value axis lies, as a share of the width or the height.
    float alongValueAxis(float share) const;
    juce::FillType makeFill(juce::Colour start, juce::Colour end, bool horizontal) const;
    juce::Path closedAtBaseline() const;

    const Data settings;
    const float lineWidth;
    juce::FillType lineFill, areaFill;
    juce::Path curve;
    PlotterHistory history;
    const DataModelElementAccessor accessor;
};

}  // namespace Zel
