#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/envelope/TouchConnectableEnvelopeBase.h"

namespace Zel {

// An envelope on a page. A drag of a handle is reported to the host as one gesture for each of its values.
class TouchConnectableEnvelope final : private TouchConnectableEnvelopeBase, public ConnectableComponent {
public:
    using Data = TouchConnectableEnvelopeData;

    TouchConnectableEnvelope(const BoundsData& bounds, const Data& data, PageAssets& assets,
                             const ResolvedHandles& handles);

    void resized() override { envelope.setBounds(getLocalBounds()); }

private:
    TouchEnvelope envelope;
};

}  // namespace Zel
