/*
 * Draws one of two backgrounds by focus, and runs the matching actions when the component or a
 * child is pressed or double-clicked. Its own mouse listener receives these events and passes
 * their kind to run(), which calls the actions in list order.
 */
#include "ui/touch/connectables/CustomComponent.h"

#include "ui/assets/PageAssets.h"

namespace Zel {

CustomComponent::BackgroundPainter::BackgroundPainter(const ImageAndColour& background, PageAssets& assets,
                                                      Property<bool>& active)
    : colour(background.colour), picture(assets.findPainter(background.image), &active) {}

void CustomComponent::BackgroundPainter::paint(juce::Graphics& g) const {
    g.fillAll(colour);
    picture.paint(g, picture.getFrameBounds());
}

CustomComponent::CustomComponent(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                 const ResolvedHandles& handles, OverlayActionList actions,
                                 const Settings& settings)
    : ConnectableComponent(data.name, handles, bounds),
      disableCoarseDataWheel(settings.disableCoarseDataWheel),
      focussedBackground(settings.backgroundData.focussed, assets, active),
      unfocussedBackground(settings.backgroundData.unfocussed, assets, active),
      actions(std::move(actions)) {
    addMouseListener(&mouseListener, true);
    // Ignoring presses affects only the component's own area. The listener above still hears its
    // children, so their presses run the actions.
    setInterceptsMouseClicks(!settings.ignoreMousePresses, true);
    focussed.connect(this, [this] { repaint(); });
}

CustomComponent::~CustomComponent() {
    // mouseListener is destroyed before the Component base, which must not keep a pointer to it.
    removeMouseListener(&mouseListener);
}

void CustomComponent::paint(juce::Graphics& g) {
    (focussed.get() ? focussedBackground : unfocussedBackground).paint(g);
}

void CustomComponent::run(Data::Actions kind) {
    const BailOutChecker checker(this);  // an action may lead the host to close the editor
    for (const OverlayAction& action : actions) {
        if (action.kind == int32_t(kind) && action.callback) action.callback(this);
        // Once the component is deleted, `actions` is gone too, so the loop must not go on.
        if (checker.shouldBailOut()) return;
    }
}

}  // namespace Zel
