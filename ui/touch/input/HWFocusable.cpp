#include "ui/touch/input/HWFocusable.h"

#include <utility>

namespace Zel {

HWFocusable* HWFocusable::currentFocus = nullptr;

HWFocusable::~HWFocusable() {
    if (hasFocus()) currentFocus = nullptr;
}

void HWFocusable::grabFocus() {
    if (hasFocus() || !canGrabFocus) return;
    repaintFocusIndicator();
    if (HWFocusable* previous = std::exchange(currentFocus, this)) {
        previous->repaintFocusIndicator();
        previous->hwFocusLost();
    }
    // The previous holder may have moved the focus on, or deleted this control.
    if (currentFocus) currentFocus->hwFocusGained();
}

}  // namespace Zel
