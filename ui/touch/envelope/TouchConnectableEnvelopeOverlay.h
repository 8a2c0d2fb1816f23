#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/overlays/TouchConnectableOverlay.h"
#include "ui/touch/envelope/TouchConnectableEnvelopeBase.h"
#include "ui/touch/envelope/TouchEnvelopeOverlay.h"

namespace Zel {

// The full-screen envelope editor, bound to elements. A drag of a time or a level is one gesture, and every
// other edit gets a gesture of its own. A press on the background closes it.
class TouchConnectableEnvelopeOverlay final : private TouchConnectableEnvelopeBase,
                                              public TouchConnectableOverlay,
                                              public ConnectableComponent {
public:
    using Data = TouchConnectableEnvelopeOverlayData;

    TouchConnectableEnvelopeOverlay(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                    const ResolvedHandles& handles, const OverlayActionList& actions,
                                    OverlaySupport& support);
    ~TouchConnectableEnvelopeOverlay() override;

private:
    void onBackgroundPressed();

    TouchEnvelopeOverlay overlay;
};

}  // namespace Zel
