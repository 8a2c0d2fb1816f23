#pragma once

#include "plugin/signals/Trackable.h"
#include "ui/binding/core/ElementInterface.h"

namespace Zel {

// Receives the changes of elements, on the message thread. Destroying it unregisters it.
class ElementListener : public Trackable {
public:
    virtual ~ElementListener() = default;

    virtual void elementValueChanged(ElementPointer element) {}
    virtual void elementRangeChanged(ElementPointer element) {}
    virtual void elementTextChanged(ElementPointer element) {}
    virtual void elementNameChanged(ElementPointer element) {}
    virtual void elementValidityChanged(ElementPointer element) {}
    virtual void elementStringArrayChanged(ElementPointer element) {}
    virtual void elementFloatArrayChanged(ElementPointer element) {}
    // Anything may have changed; host automation arrives this way. Calls all of the above, the range first.
    virtual void elementChanged(ElementPointer element);
};

// One for each operation of ElementListener.
enum class ElementChange { Value, Range, Text, Name, Validity, StringArray, FloatArray, Everything };

using ElementListenerOperation = void (ElementListener::*)(ElementPointer);
ElementListenerOperation listenerOperationFor(ElementChange change);

// A listener that receives every kind of change in one function.
class ElementChangeListener : public ElementListener {
private:
    virtual void handleChange(ElementChange change, const ElementPointer& element) = 0;

    void elementValueChanged(ElementPointer e) final { handleChange(ElementChange::Value, e); }
    void elementRangeChanged(ElementPointer e) final { handleChange(ElementChange::Range, e); }
    void elementTextChanged(ElementPointer e) final { handleChange(ElementChange::Text, e); }
    void elementNameChanged(ElementPointer e) final { handleChange(ElementChange::Name, e); }
    void elementValidityChanged(ElementPointer e) final { handleChange(ElementChange::Validity, e); }
    void elementStringArrayChanged(ElementPointer e) final { handleChange(ElementChange::StringArray, e); }
    void elementFloatArrayChanged(ElementPointer e) final { handleChange(ElementChange::FloatArray, e); }
    void elementChanged(ElementPointer e) final { handleChange(ElementChange::Everything, e); }
};

}  // namespace Zel
