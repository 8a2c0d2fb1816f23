#pragma once

#include <juce_events/juce_events.h>

#include "plugin/signals/Property.h"

namespace Zel {

// Fades a scroll bar's thumb in, holds it, and fades it out again.
class TouchScrollBarFader final : private juce::MultiTimer {
public:
    void show();  // fades in from the present opacity and restarts the hold

    Property<float, LockingPolicies::RecursiveMutexLocking> opacity{0.0f};

    // In seconds. A fade has 20 steps: fadeInTime is that of 5 of them, fadeOutTime that of all.
    float fadeInTime = 0.1f, fadeOutTime = 1.0f, holdTime = 1.0f;

private:
    enum TimerId { stepTimer, holdTimer };

    void timerCallback(int timerId) override;

    bool shown = false;  // where the fade is heading
};

}  // namespace Zel
