#pragma once

#include "ui/binding/core/DataModelElementIndexAccessor.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/connectables/ResolvedHandles.h"
#include "ui/touch/records/ButtonData.h"

namespace Zel {

// Connects an on/off button to one of the alternatives into which an element's range is divided. Declare it
// after the button.
class ButtonBinding final : public TypedSignalListener<void>, private ElementChangeListener {
public:
    // showState sets the button without notification. The constructor already calls it.
    ButtonBinding(const ButtonData& data, const ResolvedHandles& handles,
                  std::function<void(bool)> showState);

    bool isInGroup() const { return inGroup; }

    void setHeld(bool held);  // a "Hold" button keeps the gesture open meanwhile
    // In a group this selects the button's alternative. A single button writes its new state.
    void clicked(bool newState);

private:
    void handleChange(ElementChange, const ElementPointer&) override { refresh(); }
    void refresh() { showState(accessor.isValid() && accessor.getIndex() == buttonId); }

    const bool inGroup;
    const unsigned buttonId;
    const ButtonGestureBehaviour gestureBehaviour;
    const std::function<void(bool)> showState;
    DataModelElementAlternativeIndexAccessor accessor;
    ElementWriter writer;
};

}  // namespace Zel
