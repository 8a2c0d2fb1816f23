#include "ui/binding/core/ElementListener.h"

namespace Zel {

void ElementListener::elementChanged(ElementPointer element) {
    using enum ElementChange;
    const TrackingPointer<ElementListener> self(this);  // any of the calls may destroy the listener
    for (const ElementChange change : {Range, Value, Text, Name, Validity, StringArray, FloatArray})
        if (self) (this->*listenerOperationFor(change))(element);
}

ElementListenerOperation listenerOperationFor(ElementChange change) {
    static constexpr ElementListenerOperation operations[] = {
        &ElementListener::elementValueChanged,      &ElementListener::elementRangeChanged,
        &ElementListener::elementTextChanged,       &ElementListener::elementNameChanged,
        &ElementListener::elementValidityChanged,   &ElementListener::elementStringArrayChanged,
        &ElementListener::elementFloatArrayChanged, &ElementListener::elementChanged,
    };
    return operations[size_t(change)];
}

}  // namespace Zel
