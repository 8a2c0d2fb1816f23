#include "ui/pages/GuiScriptablePage.h"

#include "ui/pages/ComponentFactory.h"
#include "ui/pages/PageActions.h"

namespace Zel {

namespace {

constexpr int scrollBarThickness = 14;
constexpr int maxContentWidth = 1 << 24;  // far from overflowing, however many tabs there are

}  // namespace

GuiScriptablePage::GuiScriptablePage(const PageDescription& description,
                                     NumericDataModel<juce::String>& dataModel, ActionHandlerFactory* owner)
    : owner(owner) {
    content.setLookAndFeel(&comboBoxLookAndFeel);
    viewport.setViewedComponent(&content, false);
    viewport.setScrollBarThickness(scrollBarThickness);
    viewport.setWantsKeyboardFocus(false);
    for (juce::ScrollBar* bar : {&viewport.getHorizontalScrollBar(), &viewport.getVerticalScrollBar()}) {
        bar->setLookAndFeel(&scrollBarLookAndFeel);
        bar->setAutoHide(false);
    }
    description.forEachTab([&](TabIndex index, const TabDescription& tab) {
        addTab(index, buildComponentTree(tab, dataModel, *this, overlaySupport));
    });
    updateScrollBars();
    viewport.addComponentListener(this);
}

GuiScriptablePage::~GuiScriptablePage() {
    viewport.removeComponentListener(this);
}

void GuiScriptablePage::addTab(TabIndex index, std::unique_ptr<ComponentHolder> tree) {
    GuiScriptableContainerComponent& container = containers.try_emplace(index, std::move(tree)).first->second;
    container.setTopLeftPosition(content.getWidth(), 0);
    if (initialBounds.isEmpty()) initialBounds = container.getBounds();
    content.addAndMakeVisible(container);
    content.setSize(std::min(container.getRight(), maxContentWidth),
                    std::max(content.getHeight(), container.getHeight()));
}

bool GuiScriptablePage::scrollsHorizontally(int viewportWidth) const {
    // The content's position only says how far it is scrolled.
    return content.getLocalBounds() != initialBounds || content.getWidth() > viewportWidth;
}

int GuiScriptablePage::getPreferredHeight(int viewportWidth) const {
    return content.getHeight() + (scrollsHorizontally(viewportWidth) ? scrollBarThickness : 0);
}

void GuiScriptablePage::updateScrollBars() {
    viewport.setScrollBarsShown(content.getHeight() > viewport.getHeight(),
                                scrollsHorizontally(viewport.getWidth()));
}

ActionHandler GuiScriptablePage::createActionHandler(const ActionDescription& action,
                                                     NumericDataModel<juce::String>& model,
                                                     const HandleRemapping& remapping) {
    if (action.handler == "Toggle Switch")
        return makeToggleHandler(model.getElement(remapping.remap(action.handleName)));
    if (action.handler == "Show Overlay") {
        if (action.additionalData != "menu overlay") return nullptr;
        return makeMenuHandler(model.getElement(remapping.remap("Data")), content);
    }
    const bool isForControlSurfaces = action.handler == "Focus Lost" || action.handler == "X-Dial";
    return isForControlSurfaces || !owner ? nullptr : owner->createActionHandler(action, model, remapping);
}

}  // namespace Zel
