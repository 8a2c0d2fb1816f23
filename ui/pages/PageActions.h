#pragma once

#include "ui/binding/core/NumericDataModel.h"
#include "ui/values/OverlayAction.h"

namespace Zel {

// The element may be null or invalid, and the handler then does nothing.

// Sets the element to whichever end of its range is further away, as one gesture.
ActionHandler makeToggleHandler(ElementPointer element);

// Opens a pop-up menu of the element's values at the triggering component, in the look of the page. The
// choice is written even if the page has gone meanwhile.
ActionHandler makeMenuHandler(ElementPointer element, juce::Component& page);

}  // namespace Zel
