#pragma once

#include "editor/look/DrexLookAndFeel.h"

namespace Zel {

// The toolbar's look, and the default look of the process while it exists. All toolbars share one through a
// juce::SharedResourcePointer.
class RQ58LookAndFeel final : public DrexLookAndFeel {
public:
    RQ58LookAndFeel() { setDefaultLookAndFeel(this); }
    ~RQ58LookAndFeel() override {
        if (&getDefaultLookAndFeel() == this) setDefaultLookAndFeel(nullptr);
    }

    void drawPopupMenuTick(juce::Graphics& g, const juce::Font&, juce::Rectangle<int> area) override {
        fillTickShape(g, area);
    }
};

}  // namespace Zel
