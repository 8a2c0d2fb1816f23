#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/records/classic/ConnectableMeterData.h"

namespace Zel {

// A level meter. The peak and the RMS level each uncover a picture, and a bar marks the held peak.
class ConnectableMeter final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = ConnectableMeterData;

    ConnectableMeter(const BoundsData& bounds, const Data& data, PageAssets& assets,
                     const ResolvedHandles& handles);

    void paint(juce::Graphics& g) override;
    void resized() override { updateAreas(); }

private:
    using Area = juce::Rectangle<int>;

    void handleChange(ElementChange, const ElementPointer&) override { updateAreas(); }
    void updateAreas();
    void moveArea(Area& area, Area newArea);

    double levelOf(const DataModelElementAccessor& accessor) const;  // from 0 to 1
    Area barAt(double level) const;
    Area markerAt(double level) const;

    const Data::Direction direction;
    const bool invert;
    const juce::Image inactiveImage, peakImage, rmsImage;
    const int peakHoldSize;
    const juce::Colour peakHoldColour;
    const DataModelElementAccessor peak, rms, peakHold;
    Area peakArea, rmsArea, peakHoldArea;
};

}  // namespace Zel
