#pragma once

#include "ui/touch/sliders/TouchSliderWithOverlay.h"
#include "ui/touch/values/TouchPalette.h"

namespace Zel {

// A bar that is dragged sideways. Without an overlay it makes a TouchHorizontalBarSliderOverlay.
class TouchHorizontalBarSliderBase : public TouchSliderWithOverlay {
public:
    DragMode getDragMode() const override { return DragMode::Horizontal; }

protected:
    TouchHorizontalBarSliderBase(OverlaySupport& host, const TouchSliderSettings& settings,
                                 const juce::String& title, Overlay overlay, ColourBarColours colours);

private:
    int getOverlayWidth() const override { return 669; }
    int getOverlayHeight() const override { return 210; }
    juce::BorderSize<int> getOverlayBorder() const override { return {83, 52, 83, 52}; }
};

// A bar between its title and its value.
class TouchHorizontalBarSlider final : public TouchHorizontalBarSliderBase, public ControlWithHeader {
public:
    enum class Header { Hidden, Shown };

    explicit TouchHorizontalBarSlider(OverlaySupport& host, const TouchSliderSettings& settings = {},
                                      const juce::String& title = {}, Overlay overlay = nullptr,
                                      Header header = Header::Shown);

    void setHeaderText(const juce::String& text) override;  // the overlay's too
    void resized() override;

private:
    juce::Rectangle<int> getPainterBounds() const override;
};

// A darker bar above its value. Only its overlay shows the title.
class TouchHorizontalBarMixerPadSlider final : public TouchHorizontalBarSliderBase {
public:
    explicit TouchHorizontalBarMixerPadSlider(OverlaySupport& host, const TouchSliderSettings& settings = {},
                                              const juce::String& title = {}, Overlay overlay = nullptr);

    void resized() override;

private:
    juce::Rectangle<int> getPainterBounds() const override;
};

}  // namespace Zel
