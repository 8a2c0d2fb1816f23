#include "ui/touch/envelope/TouchEnvelope.h"

namespace Zel {

using namespace TouchEnvelopeTypes;

TouchEnvelope::TouchEnvelope(Type initialType, Style style, const juce::String& name, float handleInterval,
                             float handleFontHeight)
    : type(initialType),
      style(style),
      headerText(name),
      handles(initialType, handleInterval, handleFontHeight) {
    handles.forEach([this](HandleId id, auto& handle) {
        addChildComponent(handle);
        handle.value.connect(this, [this, id] { handleValueChanged(id); });
        handle.gestureActive.connect(this, &TouchEnvelope::updateDragStates);
        handle.touched.connect(this, [this, id](bool isTouched) {
            invalidateCurve();
            if (isTouched) handleTouched[size_t(EnvelopeHandles::roleOf(id, type.get()))].emit();
        });
    });
    decayFromEnd.connect(this, &TouchEnvelope::updateDragAreas);
    currentPosition.connect(this, [this] { repaint(); });

    applyType();
    if (hasFade(initialType)) handles.fadeMapper.centre.set(handles.sustain.getValue());
}

void TouchEnvelope::setType(Type newType) {
    type.set(newType);
    applyType();
}

void TouchEnvelope::applyType() {
    updateHandleVisibility();
    updateDragStates();
    handles.updateHandleMappers(type.get());
    resized();
}

const TouchDraggable& TouchEnvelope::getHandle(HandleId id) {
    const TouchDraggable* found = nullptr;
    handles.forEach([&](HandleId candidate, const TouchDraggable& handle) {
        if (candidate == id) found = &handle;
    });
    return *found;
}

void TouchEnvelope::handleValueChanged(HandleId id) {
    if (id == HandleId::Sustain && hasFade(type.get()))
        handles.fadeMapper.centre.set(handles.sustain.getValue());
    updateDragAreas();
}

void TouchEnvelope::updateDragStates() {
    std::array<bool, handleCount> isDragged{};
    handles.forEach([&](HandleId id, auto& handle) {
        isDragged[size_t(EnvelopeHandles::roleOf(id, type.get()))] |= handle.gestureActive.get();
    });
    const SafePointer<Component> alive(this);
    for (size_t index = 0; index < handleCount && alive; ++index) handleDragging[index].set(isDragged[index]);
}

void TouchEnvelope::updateHandleVisibility() {
    handles.forEach([this](HandleId id, Component& handle) {
        const bool isHidden = forceHideShapeHandles && EnvelopeHandles::isShape(id);
        handle.setVisible(!isHidden && EnvelopeHandles::isShownFor(id, type.get()));
    });
}

void TouchEnvelope::resized() {
    if (getLocalBounds().isEmpty()) return;
    const int width = handleWidth != 0 ? handleWidth : int(float(getWidth()) * 0.132f);
    const int height = handleHeight != 0 ? handleHeight : int(float(getHeight()) * 0.162f);
    handles.forEach([&]<class Handle>(HandleId id, Handle& handle) {
        if (EnvelopeHandles::isShape(id)) {
            handle.setSize(int(float(width) / shapeHandleDivisor), int(float(height) / shapeHandleDivisor));
        } else if (id == HandleId::Sustain || id == HandleId::Fade) {
            handle.setSize(height, width);
        } else if (std::is_same_v<Handle, EnvelopeHandles::XY> &&
                   (id != HandleId::Attack || isPumper(type.get()))) {
            handle.setSize(width, width);  // with room for arrows on all sides
            handle.image.setHandleSize(height);
        } else {
            handle.setSize(width, height);
        }
    });
    updateDragAreas();
}

EnvelopeFrame TouchEnvelope::getFrame() const {
    const int top = style == Style::WithHeader ? getHeaderHeight() - handles.sustain.getHeight() / 2 : 0;
    return {type.get(), getWidth(), getHeight(), top, decayFromEnd.get()};
}

void TouchEnvelope::updateDragAreas() {
    using Direction = TouchDraggableHandle::Direction;
    handles.decay.direction =
        isAD(type.get()) && decayFromEnd.get() ? Direction::Reversed : Direction::Normal;
    if (!getLocalBounds().isEmpty()) layOutEnvelope(handles, getFrame());
    invalidateCurve();
}

void TouchEnvelope::invalidateCurve() {
    curve.reset();
    repaint();
}

// Appearance

template <class Function>
void TouchEnvelope::forEachLabelledImage(Function function) {
    handles.forEach([&](HandleId id, auto& handle) {
        if (!EnvelopeHandles::isShape(id)) function(handle.image);
    });
}

void TouchEnvelope::setHandleWidth(int width) {
    handleWidth = limitSize(width);
    updateHandleSizes();
}

void TouchEnvelope::setHandleHeight(int height) {
    handleHeight = limitSize(height);
    updateHandleSizes();
}

void TouchEnvelope::updateHandleSizes() {
    forEachLabelledImage(
        [&](HandleImage& image) { image.setHandleSize(std::min(handleWidth, handleHeight)); });
    resized();
}

void TouchEnvelope::setHandleShape(HandleShape shape) {
    using Shape = HandleImage::Normal::Shape;
    forEachLabelledImage([&](HandleImage& image) {
        image.getNormal().shape = image.getPressed().shape =
            shape == HandleShape::Square ? Shape::Square : Shape::Circle;
    });
}

void TouchEnvelope::setHandleLineWidth(int width) {
    forEachLabelledImage(
        [&](HandleImage& image) { image.getNormal().outlineThickness = float(limitSize(width)); });
}

void TouchEnvelope::setHandleLineColour(juce::Colour colour) {
    forEachLabelledImage([&](HandleImage& image) { image.getNormal().outlineColour = colour; });
}

void TouchEnvelope::setHandleFillColour(juce::Colour colour) {
    forEachLabelledImage([&](HandleImage& image) { image.getNormal().fillColour = colour; });
}

void TouchEnvelope::setHandleTextColour(juce::Colour colour) {
    forEachLabelledImage([&](HandleImage& image) { image.getNormal().textColour = colour; });
}

void TouchEnvelope::setHandleLineWidthOnPressed(int width) {
    forEachLabelledImage(
        [&](HandleImage& image) { image.getPressed().outlineThickness = float(limitSize(width)); });
}

void TouchEnvelope::setHandleLineColourOnPressed(juce::Colour colour) {
    forEachLabelledImage([&](HandleImage& image) { image.getPressed().outlineColour = colour; });
}

void TouchEnvelope::setHandleFillColourOnPressed(juce::Colour colour) {
    forEachLabelledImage([&](HandleImage& image) { image.getPressed().fillColour = colour; });
}

void TouchEnvelope::setHandleTextColourOnPressed(juce::Colour colour) {
    forEachLabelledImage([&](HandleImage& image) { image.getPressed().textColour = colour; });
}

void TouchEnvelope::setHandleArrowLineColourOnPressed(juce::Colour colour) {
    forEachLabelledImage([&](HandleImage& image) { image.getPressed().markerStrokeColour = colour; });
}

void TouchEnvelope::setHandleArrowFillColourOnPressed(juce::Colour colour) {
    forEachLabelledImage([&](HandleImage& image) { image.getPressed().markerFillColour = colour; });
}

void TouchEnvelope::setForceHideShapeHandles(bool shouldHide) {
    forceHideShapeHandles = shouldHide;
    updateHandleVisibility();
    invalidateCurve();
}

void TouchEnvelope::setForceCurveShape(float shape) {
    forceCurveShape = shape;
    invalidateCurve();
}

}  // namespace Zel
