#pragma once

#include <vector>

#include "plugin/signals/Trackable.h"
#include "ui/touch/input/OverlaySupport.h"
#include "ui/values/OverlayAction.h"

namespace Zel {

// The part of a data-bound overlay that keeps its actions and runs those for a dismissal.
class TouchConnectableOverlay : public TypedSignalListener<void> {
public:
    static constexpr int focusLostKind = 1;  // the kind of the actions for a dismissal

    TouchConnectableOverlay(const OverlayActionList& actions, OverlaySupport& overlaySupport);

    // Runs them in order. A call from within one of them does nothing, and any of them may delete the
    // overlay.
    void runCloseActions();

protected:
    OverlaySupport& overlaySupport;
    std::vector<ActionHandler> otherActions;

private:
    std::vector<ActionHandler> closeActions;
    bool running = false;
};

}  // namespace Zel
