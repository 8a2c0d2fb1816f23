/*
 * Writes the value of one alternative when a button is clicked, and shows the button as on while
 * the element stands at that alternative.
 */
#include "ui/touch/connectables/ButtonBinding.h"

namespace Zel {

// A single button still gets two alternatives, so its off and on states write the values of
// indices 0 and 1.
ButtonBinding::ButtonBinding(const ButtonData& data, const ResolvedHandles& handles,
                             std::function<void(bool)> showState)
    : inGroup(data.numButtonsInGroup > 1),
      buttonId(unsigned(data.buttonId)),
      gestureBehaviour(data.gestureBehaviour),
      showState(std::move(showState)),
      accessor(uint64_t(std::max(data.numButtonsInGroup, 2)), handles.getElement(data.handleName), this),
      writer(accessor.getElement()) {
    refresh();
}

void ButtonBinding::setHeld(bool held) {
    if (gestureBehaviour == ButtonGestureBehaviour::Hold) writer.setGestureActive(held);
}

void ButtonBinding::clicked(bool newState) {
    // The write may destroy this binding, so no member may be used after it until `alive` has been
    // checked.
    const TrackingPointer<ButtonBinding> alive(this);
    writer.setValue(accessor.indexToValue(inGroup ? buttonId : unsigned(newState)));
    if (alive) refresh();  // the element may have ignored the write
}

}  // namespace Zel
