#pragma once

#include "ui/pages/ComponentHolder.h"
#include "ui/touch/overlays/ComponentShowingListener.h"
#include "ui/values/ScriptableContainer.h"

namespace Zel {

// Shows the component tree of one tab and takes its size. The node under the mouse that accepts the focus
// gets it, with its subtree. Message thread.
class GuiScriptableContainerComponent final : public juce::Component,
                                              public ScriptableContainer,
                                              public TypedSignalListener<void>,
                                              private juce::ComponentListener,
                                              private juce::AsyncUpdater {
public:
    explicit GuiScriptableContainerComponent(std::unique_ptr<ComponentHolder> tree);
    ~GuiScriptableContainerComponent() override;

private:
    void collectFocusables();
    void focusAcceptanceChanged();

    void componentMovedOrResized(juce::Component& rootComponent, bool, bool) override;
    void handleAsyncUpdate() override { collectFocusables(); }

    const std::unique_ptr<ComponentHolder> root;
    ComponentShowingListener showingListener{this};
    Property<ComponentHolder*> focussedHolder{nullptr};
    std::vector<SignalConnection> focusConnections;  // to the nodes that were collected last
};

}  // namespace Zel
