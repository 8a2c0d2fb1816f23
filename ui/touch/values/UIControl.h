#pragma once

#include "plugin/signals/Property.h"

namespace Zel {

// Whether setting a value counts as an edit by the user.
enum class Notification { None, Send };

// The value of a touch widget. Its owner forwards userValueChanged and gestureActive to the data model, and
// sets what comes back without notification, so nothing echoes. Message thread.
template <class T>
class UIControl : public TypedSignalListener<void> {
public:
    explicit UIControl(T initialValue = T()) : value(std::move(initialValue)) {
        value.connect(this, &UIControl::valueChanged);
    }
    virtual ~UIControl() = default;

    // Stores the constrained value. Notification::Send emits userValueChanged even if the value is the same.
    void setValue(const T& newValue, Notification notification = Notification::None) {
        const TrackingPointer<UIControl> alive(this);
        value.set(constrain(newValue));
        if (alive && notification == Notification::Send) userValueChanged.emit(value.get());
    }
    T getValue() const { return value.get(); }

    virtual T constrain(const T& candidate) const { return candidate; }
    // Called after every change of the value, whoever made it.
    virtual void valueChanged() = 0;

    Signal<T> userValueChanged;
    Property<T> value;
    Property<bool> gestureActive;  // from touch-down to touch-up, and around each hardware step
    bool locked = false;  // while set, the control takes no values from a control that it is bound to
};

// Keeps a control and the larger editor that it opens at the same value. An edit in the editor counts as an
// edit of the control.
template <class T>
void bindControls(UIControl<T>& control, UIControl<T>& editor) {
    const auto follow = [](const T& value, UIControl<T>* follower) {
        if (!follower->locked && value != follower->getValue()) follower->setValue(value);
    };
    control.value.connectAndCall(&editor, follow, &editor);
    editor.value.connect(&control, follow, &control);
    editor.userValueChanged.connect(&control, [&control] {
        if (!control.locked) control.userValueChanged.emit(control.getValue());
    });
}

}  // namespace Zel
