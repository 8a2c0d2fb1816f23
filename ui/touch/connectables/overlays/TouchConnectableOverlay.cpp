#include "ui/touch/connectables/overlays/TouchConnectableOverlay.h"

namespace Zel {

TouchConnectableOverlay::TouchConnectableOverlay(const OverlayActionList& actions,
                                                 OverlaySupport& overlaySupport)
    : overlaySupport(overlaySupport) {
    for (const auto& [kind, callback] : actions)
        (kind == focusLostKind ? closeActions : otherActions).push_back(callback);
}

void TouchConnectableOverlay::runCloseActions() {
    if (std::exchange(running, true)) return;
    const TrackingPointer<TouchConnectableOverlay> alive(this);
    const auto actions = closeActions;
    for (const auto& action : actions)
        if (action) action(nullptr);
    if (alive) running = false;
}

}  // namespace Zel
