/*
 * Puts an envelope on a page by reading the elements into the properties, connecting the envelope
 * to these, and only then letting edits flow back.
 */
#include "ui/touch/envelope/TouchConnectableEnvelope.h"

namespace Zel {

TouchConnectableEnvelope::TouchConnectableEnvelope(const BoundsData& bounds, const Data& data, PageAssets&,
                                                   const ResolvedHandles& handles)
    : TouchConnectableEnvelopeBase(data, handles),
      ConnectableComponent(data.name, handles, bounds),
      envelope(data.envelopeType, data.envelopeStyle, data.envelopeName, 0.0f, 20.0f) {
    // Must be connected before the first update below, which emits this signal. Without a valid
    // element the decay counts from the end.
    elementsRead.connect(&envelope, [this] {
        envelope.decayFromEnd.set(!hasValidElement(decayFromEndRow) || envelopeProperties.decayFromEnd.get());
    });
    updateFromElementsGuarded();
    envelope.connectToProperties(envelopeProperties);
    applyEnvelopeAppearance(envelope, data);

    for (size_t row = 0; row < envelopeValues.size(); ++row)
        if (envelopeValues[row].handle) reportDrags(envelope, row);
    writeEditsToElements();
    addAndMakeVisible(envelope);
}

}  // namespace Zel
