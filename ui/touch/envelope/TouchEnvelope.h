#pragma once

#include <array>

#include "ui/touch/envelope/EnvelopeCurve.h"
#include "ui/touch/input/TouchHWFocusable.h"
#include "ui/touch/records/envelope/EnvelopeProperties.h"

namespace Zel {

struct EnvelopeAudioThreadValues;

// Draws an envelope, with a handle for each of its times and levels. All values run from 0 to 1. Message
// thread.
class TouchEnvelope : public TouchHWFocusablesContainer, public TypedSignalListener<void> {
public:
    using Type = TouchEnvelopeTypes::Type;
    using Style = TouchEnvelopeTypes::Style;
    using HandleId = TouchEnvelopeTypes::HandleId;

    // Handles snap to the interval unless it is 0. The font height is that of their labels.
    TouchEnvelope(Type initialType, Style style, const juce::String& name, float handleInterval,
                  float handleFontHeight);

    void setType(Type newType);  // leaves the bindings as they are

    // Both bind the handles in both directions, and start from the given values. Either side may die first.
    void connectToProperties(EnvelopeProperties& record);
    void disconnectFromProperties(EnvelopeProperties& record);
    void connectToAudioThreadValues(EnvelopeAudioThreadValues& values);  // also restyles the shape handles
    void disconnectFromAudioThreadValues(EnvelopeAudioThreadValues& values);

    // A size of 0 follows the size of the envelope.
    void setHandleWidth(int width);
    void setHandleHeight(int height);
    // These show from the next repaint on, and leave the shape handles alone.
    void setHandleShape(TouchEnvelopeTypes::HandleShape shape);
    void setHandleLineWidth(int width);
    void setHandleLineColour(juce::Colour colour);
    void setHandleFillColour(juce::Colour colour);
    void setHandleTextColour(juce::Colour colour);
    void setHandleLineWidthOnPressed(int width);
    void setHandleLineColourOnPressed(juce::Colour colour);
    void setHandleFillColourOnPressed(juce::Colour colour);
    void setHandleTextColourOnPressed(juce::Colour colour);
    void setHandleArrowLineColourOnPressed(juce::Colour colour);
    void setHandleArrowFillColourOnPressed(juce::Colour colour);

    void setForceHideShapeHandles(bool shouldHide);
    void setForceCurveShape(float shape);  // applies while they are hidden, if it lies from 0 to 1

    const TouchDraggable& getHandle(HandleId id);

    void resized() override;

    ConstProperty<Type, TouchEnvelope> type;
    Property<bool> decayFromEnd{true};      // "AD" counts its decay back from the right end
    Property<float> currentPosition{0.0f};  // of the marker on the "Pumper" curve

    // Indexed by HandleId. A decay shape handle that edits the release shape reports as ReleaseShape.
    std::array<Signal<>, TouchEnvelopeTypes::handleCount> handleTouched;
    std::array<ConstProperty<bool, TouchEnvelope>, TouchEnvelopeTypes::handleCount> handleDragging;

    juce::Colour backgroundColour = TouchPalette::grey09;
    juce::Colour scaleColour = TouchPalette::grey18;
    juce::Colour lineColour = TouchPalette::red;
    juce::Colour fillColour, highlightColour;  // under the whole curve, and under the touched segment
    int32_t lineWidth = 3;
    bool drawIntermediateScaleMarks = false;

protected:
    void paintBelowFocusHighlight(juce::Graphics& g) override;
    virtual void paintHeader(juce::Graphics& g, int width, int height);

private:
    // Sizes come from page files; this keeps the layout's arithmetic from overflowing.
    static int limitSize(int size) { return std::clamp(size, 0, 4096); }

    void applyType();
    void handleValueChanged(HandleId id);
    void updateDragStates();
    void updateHandleVisibility();
    void updateHandleSizes();
    void updateDragAreas();
    void invalidateCurve();
    EnvelopeFrame getFrame() const;
    int getHeaderHeight() const { return getHeight() * 276 / 1000; }

    template <class Function>
    void forEachLabelledImage(Function function);
    void styleForAudioThreadValues();

    void paintCurve(juce::Graphics& g);
    void paintPositionMarker(juce::Graphics& g) const;
    void paintScale(juce::Graphics& g) const;

    const Style style;
    const juce::String headerText;
    int handleWidth = 0, handleHeight = 0;
    float shapeHandleDivisor = 1.0f;
    bool forceHideShapeHandles = false;
    float forceCurveShape = 0.5f;
    bool showingAudioThreadValue = false;  // keeps that value from being sent back

    EnvelopeHandles handles;
    std::optional<EnvelopeCurve> curve;  // empty from a change until the next paint
};

}  // namespace Zel
