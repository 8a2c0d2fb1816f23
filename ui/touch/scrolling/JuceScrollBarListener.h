#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Notifier.h"

namespace Zel {

class JuceScrollBarListenerListener : public Trackable {
public:
    virtual ~JuceScrollBarListenerListener() = default;
    virtual void scrollBarChanged() = 0;
};

// Reports every change of a scroll bar's ranges. It also polls, because JUCE only announces movements.
class JuceScrollBarListener final : private juce::Timer,
                                    private juce::ScrollBar::Listener,
                                    public Notifier<JuceScrollBarListenerListener> {
public:
    ~JuceScrollBarListener() override { watch(nullptr); }

    void watch(juce::ScrollBar* newBar);  // null stops it; the bar must live for as long as it is watched

private:
    void scrollBarMoved(juce::ScrollBar*, double) override { checkRanges(); }
    void timerCallback() override { checkRanges(); }
    void checkRanges();

    juce::ScrollBar* bar = nullptr;
    juce::Range<double> lastTotal, lastVisible;
};

}  // namespace Zel
