#pragma once

#include "ui/binding/core/NumericDataModelElement.h"

namespace Zel {

// Passes a control's edits to an element, always inside a change gesture. The element may be null.
//
// Declare it after the control's widgets: its destructor ends an open gesture, and the element may notify the
// control in response. Signals that are connected to it are cut at that point too.
class ElementWriter final : public TypedSignalListener<void> {
public:
    explicit ElementWriter(ElementPointer element) : element(std::move(element)) {}
    ~ElementWriter() { setGestureActive(false); }
    ElementWriter(const ElementWriter&) = delete;
    ElementWriter& operator=(const ElementWriter&) = delete;

    // The element's listeners may destroy the writer during either call.
    void setGestureActive(bool active);
    void setValue(double value);  // without an open gesture, the write gets one of its own

private:
    bool isWritable() const { return element && element->isWritable(); }

    const ElementPointer element;
    bool gestureIsOpen = false;
};

}  // namespace Zel
