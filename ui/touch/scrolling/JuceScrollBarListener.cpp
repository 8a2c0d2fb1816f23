#include "ui/touch/scrolling/JuceScrollBarListener.h"

namespace Zel {

void JuceScrollBarListener::watch(juce::ScrollBar* newBar) {
    if (bar) bar->removeListener(this);
    bar = newBar;
    if (!bar) return stopTimer();
    bar->addListener(this);
    startTimer(50);
}

void JuceScrollBarListener::checkRanges() {
    if (!bar || (bar->getRangeLimit() == lastTotal && bar->getCurrentRange() == lastVisible)) return;
    lastTotal = bar->getRangeLimit();
    lastVisible = bar->getCurrentRange();
    changed.emit();
}

}  // namespace Zel
