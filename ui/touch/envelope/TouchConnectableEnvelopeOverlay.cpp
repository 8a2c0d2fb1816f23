#include "ui/touch/envelope/TouchConnectableEnvelopeOverlay.h"

namespace Zel {

TouchConnectableEnvelopeOverlay::TouchConnectableEnvelopeOverlay(const BoundsData& bounds, const Data& data,
                                                                 PageAssets&, const ResolvedHandles& handles,
                                                                 const OverlayActionList& actions,
                                                                 OverlaySupport& support)
    : TouchConnectableEnvelopeBase(data, handles),
      TouchConnectableOverlay(actions, support),
      ConnectableComponent(data.name, handles, bounds),
      overlay(support, data.envelopeName, data.envelopeType, 0.0f) {
    overlay.setBounds(0, 0, 1280, 800);
    overlay.connectToProperties(envelopeProperties);
    overlay.setTypeChoiceVisible(false);
    applyEnvelopeAppearance(overlay.envelope, data);
    for (size_t row = 0; row < envelopeValues.size(); ++row) {
        const auto handle = envelopeValues[row].handle;
        if (handle && !EnvelopeHandles::isShape(*handle)) reportDrags(overlay.envelope, row);
    }
    writeEditsToElements();
    addAndMakeVisible(overlay);
    updateFromElementsGuarded();

    overlay.focusLeftSignal.connect(this, [this] { runCloseActions(); });
    overlay.backgroundPressedSignal.connect(this, &TouchConnectableEnvelopeOverlay::onBackgroundPressed);
}

// Deleting a focused field moves the focus, which is no dismissal.
TouchConnectableEnvelopeOverlay::~TouchConnectableEnvelopeOverlay() {
    overlay.focusLeftSignal.disconnect(this);
}

void TouchConnectableEnvelopeOverlay::onBackgroundPressed() {
    overlay.backgroundPressedSignal.disconnect(this);
    overlay.focusLeftSignal.emit();
}

}  // namespace Zel
