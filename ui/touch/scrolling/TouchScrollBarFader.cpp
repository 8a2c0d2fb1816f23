#include "ui/touch/scrolling/TouchScrollBarFader.h"

#include <algorithm>

namespace Zel {

void TouchScrollBarFader::show() {
    if (!std::exchange(shown, true)) startTimer(stepTimer, int(fadeInTime * 1000.0f / 5.0f));
    startTimer(holdTimer, int(holdTime * 1000.0f));
}

void TouchScrollBarFader::timerCallback(int timerId) {
    if (timerId == holdTimer) {
        stopTimer(holdTimer);
        shown = false;
        return startTimer(stepTimer, int(fadeOutTime * 1000.0f / 20.0f));
    }
    const float next = std::clamp(opacity.get() + (shown ? 0.05f : -0.05f), 0.0f, 1.0f);
    if (next == opacity.get()) stopTimer(stepTimer);
    opacity.set(next);
}

}  // namespace Zel
