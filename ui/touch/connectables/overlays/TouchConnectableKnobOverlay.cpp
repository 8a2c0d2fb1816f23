#include "ui/touch/connectables/overlays/TouchConnectableKnobOverlay.h"

#include "ui/touch/sliders/TouchFaderOverlays.h"

namespace Zel {

namespace {

template <class Widget>
std::unique_ptr<TouchSliderOverlay> makeWithoutEntry(const TouchSliderSettings& settings) {
    return std::make_unique<MostKeyPressSwallower<Widget>>(settings);
}

std::unique_ptr<TouchSliderOverlay> makeOverlayWidget(const TouchConnectableKnobOverlayData& data) {
    using enum TouchConnectableKnobOverlayData::OverlayType;
    const TouchSliderSettings settings{
        .scaleType = data.scaleType, .polarity = data.polarityType, .showMinusSign = data.showMinusSign};
    switch (data.overlayType) {
        case Slider:
            return makeWithoutEntry<TouchSliderOverlay>(settings);
        case HorizontalBarSlider:
            return makeWithoutEntry<TouchHorizontalBarSliderOverlay>(settings);
        case FaderCapGeneric:
            return makeWithoutEntry<TouchFaderCapGenericOverlay>(settings);
        case FaderCapMidi:
            return makeWithoutEntry<TouchFaderCapMidiOverlay>(settings);
        case FaderCapVolume:
            return makeWithoutEntry<TouchFaderCapVolumeOverlay>(settings);
        case FaderThresholdArrow:
            return makeWithoutEntry<TouchFaderThresholdArrowOverlay>(settings);
        case FaderCapMinimal:
            return makeWithoutEntry<TouchFaderCapMinimalOverlay>(settings);
        default:
            return makeWithoutEntry<TouchKnobWithHeaderOverlay>(settings);
    }
}

}  // namespace

TouchConnectableKnobOverlay::TouchConnectableKnobOverlay(const BoundsData& bounds, const Data& data,
                                                         PageAssets&, const ResolvedHandles& handles,
                                                         const OverlayActionList& actions,
                                                         OverlaySupport& support)
    : TouchConnectableOverlay(actions, support),
      ConnectableComponent(data.name, handles, bounds),
      widget(makeOverlayWidget(data)),
      binding(*widget, handles.getElement(data.handleName), SliderBinding::EncoderStep::Coarse) {
    widget->setShowValueLabel(false);
    widget->setBounds(392, 152, 496, 496);
    binding.updateRange();  // also without a valid element
    if (auto* header = dynamic_cast<ControlWithHeader*>(widget.get()))
        binding.name.connectAndCall(this,
                                    [header](const juce::String& name) { header->setHeaderText(name); });
    widget->done.connect(this, [this] { runCloseActions(); });
    addAndMakeVisible(*widget);
    setInterceptsMouseClicks(false, true);
}

TouchConnectableKnobOverlay::~TouchConnectableKnobOverlay() {
    widget->done.disconnect(this);  // the widget may lose the focus while it is destroyed
}

}  // namespace Zel
