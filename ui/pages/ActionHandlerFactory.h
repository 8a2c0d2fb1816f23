#pragma once

#include "ui/binding/core/HandleRemapping.h"
#include "ui/binding/core/NumericDataModel.h"
#include "ui/touch/records/ActionDescription.h"
#include "ui/values/OverlayAction.h"

namespace Zel {

// Turns the actions that a page file names into functions.
class ActionHandlerFactory {
public:
    virtual ~ActionHandlerFactory() = default;

    // Empty for an action that does nothing. Handles go through the remapping before the model is asked.
    virtual ActionHandler createActionHandler(const ActionDescription& action,
                                              NumericDataModel<juce::String>& model,
                                              const HandleRemapping& remapping) = 0;
};

}  // namespace Zel
