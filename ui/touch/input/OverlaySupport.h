#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// How a control asks its owner to put an overlay on screen. The control keeps owning the overlay.
class OverlaySupport {
public:
    virtual ~OverlaySupport() = default;

    virtual void showOverlay(juce::Component* overlay, const juce::Rectangle<int>& area, bool takeFocus) = 0;
    virtual void hideOverlay(juce::Component* overlay) = 0;
    virtual bool isShowingOverlay() const = 0;
};

// For owners that never show a control's own overlay.
class NullOverlaySupport : public OverlaySupport {
public:
    void showOverlay(juce::Component*, const juce::Rectangle<int>&, bool) override {}
    void hideOverlay(juce::Component*) override {}
    bool isShowingOverlay() const override { return false; }
};

}  // namespace Zel
