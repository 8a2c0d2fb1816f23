/*
 * Builds a touch slider from its record by choosing a widget and a painter separately. The
 * constructor makes the widget, ties it to the element through the binding, replaces the painter
 * where the type asks for it and then shows the widget as a touch target. Later moves in the
 * component tree only update whether fine dragging is allowed.
 */
#include "ui/touch/connectables/controls/TouchConnectableSlider.h"

#include "ui/assets/PageAssets.h"
#include "ui/touch/painters/ThumbPainters.h"
#include "ui/touch/painters/TouchSliderBarPainter.h"
#include "ui/touch/sliders/TouchHorizontalBarSliders.h"
#include "ui/touch/sliders/TouchKnobWithoutHeader.h"
#include "ui/values/ScriptableContainer.h"

namespace Zel {

namespace {

using SliderData = TouchConnectableSliderData;

// The legacy type is tested first, so it gets the horizontal bar slider even if its record says
// vertical.
std::unique_ptr<TouchSliderWithOverlay> makeSliderWidget(const SliderData& data, OverlaySupport& host) {
    if (data.sliderType == SliderData::SliderType::GenericLegacy)
        return std::make_unique<TouchHorizontalBarSlider>(host);
    if (data.direction == SliderData::Direction::Vertical)
        return std::make_unique<TouchKnobWithoutHeader>(host);
    return std::make_unique<TouchHorizontalBarMixerPadSlider>(host);
}

// Returns null for a type that keeps the widget's own painter.
std::unique_ptr<SliderPainter> makeSliderPainter(const SliderData& data, const PageAssets& assets) {
    using enum SliderData::SliderType;
    const bool vertical = data.direction == SliderData::Direction::Vertical;
    const ColourBarColours colours{
        .background = data.backgroundColour, .outline = data.outlineColour, .value = data.valueColour};
    // The legacy bar passes fixed flags, so the record's direction and bipolar setting have no
    // effect on it.
    if (data.sliderType == GenericLegacy)
        return std::make_unique<TouchSliderBarPainter>(false, false, 0.5f, colours);
    if (data.sliderType == ColourBar)
        return std::make_unique<TouchSliderBarPainter>(vertical, data.isBipolar, 1.0f, colours);
    if (data.sliderType != TrackAndThumb) return nullptr;

    const juce::Image thumb = assets.findImage(data.thumbImage);
    // A revealed image takes precedence over the track setting, which is looked at only when no
    // such image is named.
    if (data.revealedImage.isNotEmpty())
        return std::make_unique<TouchSliderRevealAndThumbPainter>(thumb, assets.findImage(data.revealedImage),
                                                                  vertical, data.revealType);
    if (data.thumbTrackVisible) return std::make_unique<TouchSliderTrackAndThumbPainter>(thumb, vertical);
    return std::make_unique<TouchSliderThumbOnlyPainter>(thumb, vertical);
}

}  // namespace

// The member order matters: the widget is built with a reference to overlayHost, and the binding
// with one to the widget. Destruction runs the other way, so the binding goes first.
TouchConnectableSlider::TouchConnectableSlider(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                               const ResolvedHandles& handles)
    : TargettableConnectableComponent(data.name, handles, bounds),
      widget(makeSliderWidget(data, overlayHost)),
      binding(*widget, handles.getElement(data.handleName), SliderBinding::EncoderStep::Fine) {
    widget->overlayEnabled = false;
    widget->setShowValueLabel(false);
    widget->valueLabel.setVisible(data.sliderType == Data::SliderType::GenericLegacy);
    if (auto painter = makeSliderPainter(data, assets)) widget->setPainter(std::move(painter));
    // Only a widget with a header shows the element's name. The captured pointer stays usable
    // because the widget is never replaced and outlives the binding that holds the signal.
    if (auto* header = dynamic_cast<ControlWithHeader*>(widget.get()))
        binding.name.connectAndCall(
            this, [header](const juce::String& name) { header->setHeaderText(name.toUpperCase()); });
    addAndMakeVisible(*widget);
    attachTouchTarget(*widget);
}

// The answer depends on where the slider sits in the component tree, so it is asked for again
// whenever the ancestors change.
void TouchConnectableSlider::parentHierarchyChanged() {
    ConnectableComponent::parentHierarchyChanged();
    widget->fineDragEnabled = ScriptableContainer::allowsModifierDrag(*this);
}

}  // namespace Zel
