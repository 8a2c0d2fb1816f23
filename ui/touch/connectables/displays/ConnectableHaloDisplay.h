#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/records/classic/ConnectableHaloDisplayData.h"

namespace Zel {

// Draws an element's range as an arc or a bar, such as the reach of a modulation around a knob. A dot marks
// an end that lies outside 0 to 1.
class ConnectableHaloDisplay final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = ConnectableHaloDisplayData;

    ConnectableHaloDisplay(const BoundsData& bounds, const Data& data, PageAssets& assets,
                           const ResolvedHandles& handles);

    void paint(juce::Graphics& g) override;

private:
    void handleChange(ElementChange, const ElementPointer&) override;
    juce::Path makePath(float start, float end) const;

    const int lineWidth;
    const juce::Colour lineColour, clipColour;
    const Data::DisplayStyle style;
    const float arcMin, arcMax;  // in units of pi radians
    const DataModelElementAccessor accessor;
    ValueRange range;
};

}  // namespace Zel
