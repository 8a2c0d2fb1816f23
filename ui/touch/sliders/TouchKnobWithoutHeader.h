#pragma once

#include "ui/touch/sliders/TouchSliderWithOverlay.h"

namespace Zel {

// A knob with its value below it. It is drawn as a ring until it gets another painter.
class TouchKnobWithoutHeader final : public TouchSliderWithOverlay {
public:
    // Without an overlay it makes a TouchKnobWithHeaderOverlay, which shows the title.
    explicit TouchKnobWithoutHeader(OverlaySupport& host, const TouchSliderSettings& settings = {},
                                    const juce::String& title = {}, Overlay overlay = nullptr);

    void resized() override;

private:
    int getOverlayWidth() const override { return 496; }
    int getOverlayHeight() const override { return 496; }
    juce::BorderSize<int> getOverlayBorder() const override { return juce::BorderSize<int>(62); }
};

}  // namespace Zel
