#pragma once

#include <map>

#include "editor/look/NonScaledComboBoxLookAndFeel.h"
#include "editor/look/SquaredScrollbarLookAndFeel.h"
#include "ui/pages/ActionHandlerFactory.h"
#include "ui/pages/GuiScriptableContainerComponent.h"
#include "ui/pages/PageDescription.h"
#include "ui/touch/input/OverlaySupport.h"
#include "ui/values/RepaintManager.h"

namespace Zel {

// The page that a description describes, built at the description's scale: its tabs side by side in a
// viewport. Message thread.
class GuiScriptablePage final : public ActionHandlerFactory, private juce::ComponentListener {
public:
    // The owner, if there is one, is asked for the actions that the page doesn't know.
    GuiScriptablePage(const PageDescription& description, NumericDataModel<juce::String>& dataModel,
                      ActionHandlerFactory* owner = nullptr);
    ~GuiScriptablePage() override;

    juce::Viewport& getViewport() { return viewport; }
    // Those of the first tab that isn't empty.
    juce::Rectangle<int> getInitialBounds() const { return initialBounds; }
    // The height that shows everything in a viewport of that width, with the scroll bar if it needs one.
    int getPreferredHeight(int viewportWidth) const;

    ActionHandler createActionHandler(const ActionDescription& action, NumericDataModel<juce::String>& model,
                                      const HandleRemapping& remapping) override;

private:
    void addTab(TabIndex index, std::unique_ptr<ComponentHolder> tree);
    bool scrollsHorizontally(int viewportWidth) const;
    void updateScrollBars();

    void componentMovedOrResized(juce::Component&, bool, bool) override { updateScrollBars(); }

    ActionHandlerFactory* const owner;
    NullOverlaySupport overlaySupport;
    NonScaledComboBoxLookAndFeel comboBoxLookAndFeel;
    RepaintManager content;
    SquaredScrollbarLookAndFeel scrollBarLookAndFeel;
    juce::Viewport viewport;
    std::map<TabIndex, GuiScriptableContainerComponent> containers;
    juce::Rectangle<int> initialBounds;
};

}  // namespace Zel
