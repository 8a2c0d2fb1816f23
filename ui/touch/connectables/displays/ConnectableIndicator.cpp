/*
 * Switches between two pictures according to an element's value. The state is worked out once at
 * construction and again on each change, and a repaint follows only when it flips.
 */
#include "ui/touch/connectables/displays/ConnectableIndicator.h"

#include "ui/assets/PageAssets.h"

namespace Zel {

ConnectableIndicator::ConnectableIndicator(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                           const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      indicatorId(data.indicatorId),
      inGroup(data.numIndicatorsInGroup != 1),
      onImage(assets.findImage(data.onImage)),
      offImage(assets.findImage(data.offImage)),
      accessor(handles.getElement(data.handleName), this),
      lit(shouldBeLit()) {}

void ConnectableIndicator::handleChange(ElementChange, const ElementPointer&) {
    const bool isNowLit = shouldBeLit();
    if (std::exchange(lit, isNowLit) != isNowLit) repaint();
}

// An invalid element leaves the lamp dark. In a group with a step of 0.25, id 2 has its centre at
// 0.5 and is lit above 0.375 and up to 0.625. The lower border is left out and the upper one
// included, so a value on the border lights the lower id and not its neighbour too.
bool ConnectableIndicator::shouldBeLit() const {
    if (!accessor.isValid()) return false;
    const double value = accessor.getValue();
    if (!inGroup) return value > 0.5 * accessor.getValueRange().span();
    const double step = accessor.getIncrement(false), centre = indicatorId * step;
    return value > centre - 0.5 * step && value <= centre + 0.5 * step;
}

}  // namespace Zel
