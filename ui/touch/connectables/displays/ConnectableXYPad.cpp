#include "ui/touch/connectables/displays/ConnectableXYPad.h"

#include "ui/assets/PageAssets.h"
#include "ui/touch/connectables/displays/Geometry.h"

namespace Zel {

ConnectableXYPad::ConnectableXYPad(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                   const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      image(assets.findImage(data.image)),
      xAccessor(handles.getElement(data.xPositionHandle), this),
      yAccessor(handles.getElement(data.yPositionHandle), this),
      xWriter(xAccessor.getElement()),
      yWriter(yAccessor.getElement()) {}

void ConnectableXYPad::resized() {
    const juce::Rectangle<float> area = drawingArea(*this, getBoundsData());
    travel = {std::max(0.0f, area.getWidth() - float(image.getWidth())),
              std::max(0.0f, area.getHeight() - float(image.getHeight()))};
    placeHandle();
}

void ConnectableXYPad::placeHandle() {
    const juce::Point<int> position(int(limitCoordinate(xAccessor.getValue() * travel.x)),
                                    int(limitCoordinate(travel.y - yAccessor.getValue() * travel.y)));
    if (std::exchange(handlePosition, position) != position) repaint();
}

bool ConnectableXYPad::setGesturesActive(bool isActive) {
    const BailOutChecker checker(this);
    xWriter.setGestureActive(isActive);
    if (!checker.shouldBailOut()) yWriter.setGestureActive(isActive);
    return !checker.shouldBailOut();
}

void ConnectableXYPad::mouseDown(const juce::MouseEvent& event) {
    if (setGesturesActive(true)) mouseDrag(event);
}

void ConnectableXYPad::mouseDrag(const juce::MouseEvent& event) {
    const juce::Point<double> corner = (event.getPosition() - image.getBounds().getCentre()).toDouble();
    const BailOutChecker checker(this);
    if (travel.x > 0.0f) xWriter.setValue(clampToUnit(corner.x / travel.x));
    if (!checker.shouldBailOut() && travel.y > 0.0f) yWriter.setValue(clampToUnit(1.0 - corner.y / travel.y));
}

}  // namespace Zel
