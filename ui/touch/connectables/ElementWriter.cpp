#include "ui/touch/connectables/ElementWriter.h"

#include <utility>

namespace Zel {

void ElementWriter::setGestureActive(bool active) {
    // The end is passed on even if the element has become read-only meanwhile.
    if (active == gestureIsOpen || (active && !isWritable())) return;
    gestureIsOpen = active;
    const ElementPointer target = element;
    target->setGestureActive(active);
}

void ElementWriter::setValue(double value) {
    if (!isWritable()) return;
    const ElementPointer target = element;
    const bool needsGesture = !gestureIsOpen;
    if (needsGesture) target->setGestureActive(true);
    target->setValue(value);
    if (needsGesture) target->setGestureActive(false);
}

}  // namespace Zel
