#pragma once

#include "ui/touch/input/OverlaySupport.h"

namespace Zel {

// Shows a control's overlay in front of all else in a window.
class TestOverlayHost final : public OverlaySupport {
public:
    explicit TestOverlayHost(juce::Component& window) : window(window) {}

    void showOverlay(juce::Component* overlay, const juce::Rectangle<int>& area, bool takeFocus) override {
        shown = overlay;
        window.addAndMakeVisible(overlay);
        overlay->setBounds(area);
        if (takeFocus) overlay->grabKeyboardFocus();
    }
    void hideOverlay(juce::Component* overlay) override {
        shown = nullptr;
        window.removeChildComponent(overlay);
    }
    bool isShowingOverlay() const override { return shown != nullptr; }

    juce::Component* shown = nullptr;

private:
    juce::Component& window;
};

}  // namespace Zel
