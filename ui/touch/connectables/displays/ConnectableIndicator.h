#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/records/classic/ConnectableIndicatorData.h"

namespace Zel {

// A lamp of two pictures. In a group it is lit at one step of its element, and alone above half the range's
// width.
class ConnectableIndicator final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = ConnectableIndicatorData;

    ConnectableIndicator(const BoundsData& bounds, const Data& data, PageAssets& assets,
                         const ResolvedHandles& handles);

    void paint(juce::Graphics& g) override { g.drawImageAt(lit ? onImage : offImage, 0, 0); }

private:
    void handleChange(ElementChange, const ElementPointer&) override;
    bool shouldBeLit() const;

    const int indicatorId;
    const bool inGroup;
    const juce::Image onImage, offImage;
    const DataModelElementAccessor accessor;
    bool lit;
};

}  // namespace Zel
