/*
 * Keeps an editor around a page and builds that page anew for each scale. The constructor fills
 * the parameter map and the data model first and then calls setGuiScale, which builds the page,
 * fits the window to it and initialises the data model. A constructor that ends without a page
 * makes create return null. The data model outlives each single page, and the pages are made from
 * rescaled copies of one description.
 */
#include "ui/pages/PluginWrapperScriptedUIEditor.h"

#include "editor/shell/EditorServices.h"
#include "plugin/threads/PluginThreadQueues.h"
#include "ui/pages/GuiScriptablePage.h"

namespace Zel {

std::unique_ptr<PluginWrapperScriptedUIEditor> PluginWrapperScriptedUIEditor::create(
    const EditorServices& services, const InstalledPage& installed) {
    if (!installed.description.isValid()) return nullptr;
    std::unique_ptr<PluginWrapperScriptedUIEditor> editor(
        new PluginWrapperScriptedUIEditor(services, installed));
    return editor->page ? std::move(editor) : nullptr;
}

PluginWrapperScriptedUIEditor::PluginWrapperScriptedUIEditor(const EditorServices& services,
                                                             const InstalledPage& installed)
    : PluginWrapperEditorWithToolbar(services),
      wrapper(services.wrapper),
      queues(services.queues),
      description(installed.description),
      pageFileScale(installed.pageFileScale),
      namesRelay(nullptr, services.wrapper, {.layoutChanged = [this] { offerParameters(); }}),
      dataModel(&services.queues, &services.wrapper) {
    offerParameters();
    dataModel.parameterMap.set(&parameterMap);
    description.forEachTab([this](TabIndex index, const TabDescription&) {
        if (dataModel.tab.get() == TabIndex()) dataModel.tab.set(index);
    });
    // The first page takes the same path as a later change of scale. If it can't be built, page
    // stays null.
    setGuiScale(getGuiScale());
}

PluginWrapperScriptedUIEditor::~PluginWrapperScriptedUIEditor() {
    queues.processAll();  // while the page and its elements still exist
}

void PluginWrapperScriptedUIEditor::setGuiScale(float scale) {
    PluginWrapperEditorWithToolbar::setGuiScale(scale);
    try {
        // The old page lives until the new one is built, so film strips aren't decoded again.
        page = std::make_unique<GuiScriptablePage>(description.withScale(scale * pageFileScale), dataModel);
    } catch (const std::exception&) {
        // At the first build there is no old page to fall back on, and the lines below would
        // dereference null.
        return;
    }
    addAndMakeVisible(page->getViewport());
    fitToPage();
    dataModel.initialise(description);
}

// A parameter that has no effect at present has no name either, and so isn't offered.
void PluginWrapperScriptedUIEditor::offerParameters() {
    for (int index = 0; index < wrapper.getNumParameters(); ++index)
        parameterMap.setOfferedParameter(int(automationParameterOf(index)), wrapper.getParameterName(index));
}

void PluginWrapperScriptedUIEditor::fitToPage() {
    constexpr int roomForTheHostsFrame = 100;
    const juce::Displays::Display* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    // The width is limited before the height is asked for, because the preferred height depends on
    // it. For a page 2000 wide on a user area of 1920 by 1040, the height is worked out for 1920,
    // and the editor gets at most 940 of it.
    int width = page->getInitialBounds().getWidth();
    if (display) width = std::min(width, display->userArea.getWidth());
    int height = toolbarHeight + page->getPreferredHeight(width);
    if (display) height = std::min(height, display->userArea.getHeight() - roomForTheHostsFrame);
    setSize(width, height);
    resized();  // a new page needs its bounds even if the size stays the same
}

void PluginWrapperScriptedUIEditor::resized() {
    PluginWrapperEditorWithToolbar::resized();
    // There is no page until the first build has succeeded, and a resize before that lays out the
    // base class alone.
    if (page) page->getViewport().setBounds(getAreaBelowToolbar());
}

}  // namespace Zel
