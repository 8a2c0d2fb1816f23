/*
 * Builds the toolbar, its menu and what the menu opens. The menu is made anew each time, so it
 * reflects the scale, processor and configuration of that moment. Its actions arrive later as
 * messages, so whileAlive wraps each of them. presets is null for a product with a resizable
 * native editor, and layout and menu then leave its parts out. The about window is kept after its
 * first use, while the note map editor is replaced on each call.
 */
#include "editor/shell/PluginWrapperEditorToolbar.h"

#include "editor/analytics/SessionInformation.h"
#include "editor/online/Links.h"
#include "editor/style/EmbeddedImages.h"
#include "plugin/facade/ZimPresetList.h"

namespace Zel {

bool hasResizableNativeEditor(const juce::PluginDescription& product) {
    return product.uniqueId == zimProductCode;
}

// updates receives product.name and alerts, so both must stay declared before it in the class:
// members are built in that order, not in the order of this list.
PluginWrapperEditorToolbar::PluginWrapperEditorToolbar(const EditorServices& services)
    : services(services),
      product(services.wrapper.getPluginDescription()),
      updates(*this, product.name, services.updateChecker, alerts) {
    if (!hasResizableNativeEditor(product)) {
        presets = std::make_unique<ToolbarPresets>(services.wrapper, services.queues, alerts);
        addAndMakeVisible(presets->getSelector());
    }
    menuButton.setTitle("Menu");
    menuButton.onClick = [this] { showMenu(); };
    setToolbarIcon(menuButton, EmbeddedImages::menuIcon());
    addAndMakeVisible(menuButton);
    setLookAndFeel(&look.getObject());
}

PluginWrapperEditorToolbar::~PluginWrapperEditorToolbar() {
    presets.reset();  // leaves the facade, which calls from other threads
    // This closes every JUCE menu in the process, so it is done only while the toolbar's own menu
    // is open.
    if (isMenuOpen) juce::PopupMenu::dismissAllActiveMenus();
    setLookAndFeel(nullptr);
}

void PluginWrapperEditorToolbar::resized() {
    constexpr int margin = 6, selectorWidth = 300;
    const int side = std::max(0, getHeight() - 2 * margin);
    menuButton.setBounds(margin, margin, side, side);
    if (!presets) return;
    // Centred, but kept clear of the menu button. At a size of 320 by 35 the button ends at 29, so
    // the selector starts at 35 instead of 10 and is 279 wide instead of 300.
    const int x = std::max((getWidth() - selectorWidth) / 2, menuButton.getRight() + margin);
    presets->getSelector().setBounds(x, 3, std::min(selectorWidth, getWidth() - x - margin), 30);
}

void PluginWrapperEditorToolbar::parentHierarchyChanged() {
    if (isVisible()) updates.watchForUpdate();
    // A VST3 host may have changed the program between creating the editor and showing it.
    const bool isVst3 =
        services.wrapper.getProcessor()->wrapperType == juce::AudioProcessor::wrapperType_VST3;
    // isShowing also requires visible parents and a window on the screen, whereas isVisible above
    // asks only for the toolbar's own flag.
    if (presets && isVst3 && isShowing()) presets->refillSelector();
}

// The menu

void PluginWrapperEditorToolbar::showMenu() {
    // Set before the menu opens and cleared by its callback, which also runs when nothing was
    // chosen. The destructor relies on it.
    isMenuOpen = true;
    createMenu().showMenuAsync({}, [closed = whileAlive([this] { isMenuOpen = false; })](int) { closed(); });
}

juce::PopupMenu PluginWrapperEditorToolbar::createMenu() {
    juce::PopupMenu menu;
    menu.setLookAndFeel(&look.getObject());
    menu.addItem(product.name, false, false, nullptr);
    menu.addSubMenu("Scale", createScaleMenu());
    // presets is set only in the constructor and reset only in the destructor, so this check still
    // holds when a wrapped action runs.
    if (presets) {
        menu.addItem("Load Preset...", whileAlive([this] { presets->showLoadPresetDialog(); }));
        menu.addItem("Save Preset...", whileAlive([this] { presets->showSavePresetDialog(); }));
    }
    if (findNoteMapOwner()) menu.addItem("Note Mapping...", whileAlive([this] { showNoteMapping(); }));
    // Without an address the entry stays in the menu but is disabled.
    const bool hasUserGuide = services.configuration.userGuideUrl.isNotEmpty();
    menu.addItem("Open User Guide...", hasUserGuide, false, whileAlive([this] { openUserGuide(); }));
    menu.addItem("About...", whileAlive([this] { showAboutWindow(); }));
    const bool hasUpdates = services.configuration.updateUrl.isNotEmpty();
    menu.addItem("Check For Updates...", hasUpdates, false, whileAlive([this] { updates.checkNow(); }));
    return menu;
}

juce::PopupMenu PluginWrapperEditorToolbar::createScaleMenu() {
    juce::PopupMenu menu;
    // The tick needs an exact match, so a stored scale between the steps, such as 0.75, ticks none
    // of them.
    for (const float factor : scaleFactors)
        menu.addItem(juce::String(juce::roundToInt(factor * 100.0f)) + "%", true, factor == scale.get(),
                     whileAlive([this, factor] { scale.set(factor); }));
    return menu;
}

// A menu posts the chosen action as a message, which may arrive after the editor has been closed.
std::function<void()> PluginWrapperEditorToolbar::whileAlive(std::function<void()> action) {
    // The pointer is tested when the action runs, not when the menu is built. It becomes null when
    // the toolbar is destroyed.
    return [toolbar = SafePointer(this), action = std::move(action)] {
        if (toolbar) action();
    };
}

// Its actions

MidiNoteMapOwner* PluginWrapperEditorToolbar::findNoteMapOwner() const {
    // Asked when the menu is built and again when its action runs, so showNoteMapping copes with
    // an answer that has changed in between.
    auto* const owner = dynamic_cast<MidiNoteMapOwner*>(services.wrapper.getProcessor().get());
    return owner && owner->offersNoteMapping() ? owner : nullptr;
}

void PluginWrapperEditorToolbar::showNoteMapping() {
    MidiNoteMapOwner* const owner = findNoteMapOwner();
    juce::Component* const frame = getParentComponent();
    if (!owner || !frame) return;
    // The assignment destroys an earlier note map editor, which also takes it off the frame. The
    // new one belongs to the toolbar but is a child of the frame, because it covers the toolbar
    // too.
    noteMapEditor = owner->createNoteMapEditor();
    if (!noteMapEditor) return;
    noteMapEditor->setBounds(frame->getLocalBounds());
    frame->addAndMakeVisible(*noteMapEditor);
    noteMapEditor->toFront(true);
}

void PluginWrapperEditorToolbar::openUserGuide() {
    // A product named "Big Synth 2" has its guide in "bigsynth2.pdf".
    const juce::String fileName = product.name.toLowerCase().removeCharacters(" ") + ".pdf";
    openLink(juce::URL(services.configuration.userGuideUrl).getChildURL(fileName).toString(true));
}

void PluginWrapperEditorToolbar::showAboutWindow() {
    if (!aboutWindow)
        aboutWindow = std::make_unique<AboutWindow>(
            standaloneApplicationVersion(product), product.name, product.manufacturerName, product.version,
            services.analytics, *services.properties.getUserSettings());
    aboutWindow->show(getTopLevelComponent(), true);
}

}  // namespace Zel
