#pragma once

#include "ui/touch/sliders/TouchSliderOverlay.h"

namespace Zel {

// A tall fader with a scale. Its cap stays under the finger. It is always unipolar and shows minus signs.
class TouchFaderOverlayBase : public TouchSliderOverlay {
public:
    TouchFaderOverlayBase(const TouchSliderSettings& settings, juce::Image capImage);

    int getDragLength() const override { return std::max(1, getHeight() - capImage.getHeight()); }

protected:
    // Draws the cap in a slot that is narrower than the cap by this many pixels.
    void paintCapInSlot(juce::Graphics& g, int overhang);

    const juce::Image capImage;
};

// Ticks without labels.
class TouchFaderCapGenericOverlay : public TouchFaderOverlayBase {
public:
    explicit TouchFaderCapGenericOverlay(const TouchSliderSettings& settings);
    void paint(juce::Graphics& g) override;
};

// Labels from 0 to 127.
class TouchFaderCapMidiOverlay : public TouchFaderOverlayBase {
public:
    explicit TouchFaderCapMidiOverlay(const TouchSliderSettings& settings);
    void paint(juce::Graphics& g) override;
};

// Levels up to +6 dB. A double click returns to 0 dB.
class TouchFaderCapVolumeOverlay : public TouchFaderOverlayBase {
public:
    explicit TouchFaderCapVolumeOverlay(const TouchSliderSettings& settings);
    void paint(juce::Graphics& g) override;
};

// Levels up to 0 dB, with arrows for a cap.
class TouchFaderThresholdArrowOverlay : public TouchFaderOverlayBase {
public:
    explicit TouchFaderThresholdArrowOverlay(const TouchSliderSettings& settings);
    void paint(juce::Graphics& g) override;
};

// A flat cap without a slot, on the scale that suits the scale type.
class TouchFaderCapMinimalOverlay : public TouchFaderOverlayBase {
public:
    explicit TouchFaderCapMinimalOverlay(const TouchSliderSettings& settings);
    void paint(juce::Graphics& g) override;

private:
    void paintScale(juce::Graphics& g);
};

}  // namespace Zel
