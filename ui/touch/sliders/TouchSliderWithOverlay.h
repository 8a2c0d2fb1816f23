#pragma once

#include "ui/touch/input/OverlaySupport.h"
#include "ui/touch/sliders/TouchSliderOverlay.h"

namespace Zel {

// A slider on a page. A double tap opens a larger slider with the same value, range and steps.
class TouchSliderWithOverlay : public TouchSliderBase {
public:
    using Overlay = std::unique_ptr<TouchSliderOverlay>;

    // The host must outlive the slider.
    TouchSliderWithOverlay(OverlaySupport& host, const TouchSliderSettings& settings, Overlay overlay);
    ~TouchSliderWithOverlay() override;

    TouchSliderOverlay& getOverlay() const { return *overlay; }
    bool isOverlayOpen() const { return overlayOpen; }

    // These apply to the overlay too.
    void setDisplayMinimum(double minimum) override;
    void setDisplayMaximum(double maximum) override;
    void setScaleType(ScaleTypes type) override;
    void setCoarseStep(double step) override;
    void setFineStep(double step) override;
    void setValueLabelText(const juce::String& text) override;
    void setShowValueLabel(bool show) override;
    void setValueToTextFunction(ValueToText function) override;
    void rangeChanged() override;

    void handleCommand(int command) override;

    bool overlayEnabled = true;

protected:
    virtual int getOverlayWidth() const = 0;
    virtual int getOverlayHeight() const = 0;
    // Touches this far around the overlay still drive it.
    virtual juce::BorderSize<int> getOverlayBorder() const = 0;

    void touchDoubleTapped() override { openOverlay(); }

private:
    void openOverlay();
    void closeOverlay();

    OverlaySupport& host;
    TouchTarget overlayTarget;
    const Overlay overlay;
    juce::Component container;  // of the two above; this is what the host shows
    bool overlayOpen = false;
};

}  // namespace Zel
