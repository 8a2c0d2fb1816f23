#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Signal.h"

namespace Zel {

// Reports every change of a scroll bar's ranges. It also polls, because JUCE only announces movements.
class JuceScrollBarListener final : private juce::Timer, private juce::ScrollBar::Listener {
public:
    ~JuceScrollBarListener() override { watch(nullptr); }

    void watch(juce::ScrollBar* newBar);  // null stops it; the bar must live for as long as it is watched

    Signal<> changed;

private:
    void scrollBarMoved(juce::ScrollBar*, double) override { checkRanges(); }
    void timerCallback() override { checkRanges(); }
    void checkRanges();

    juce::ScrollBar* bar = nullptr;
    juce::Range<double> lastTotal, lastVisible;
};

}  // namespace Zel
