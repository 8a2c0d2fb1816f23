#include "tests/editor/shell/ToolbarTest.h"

namespace Zel {
namespace {

class ToolbarPresetSelector : public ToolbarTest {
protected:
    juce::String shownName() { return window->presetCombo().getText(); }

    void edit() {
        plugin->getFacade().setParameterNotifyingHost(0, 0.77f);
        ASSERT_TRUE(runMessagesUntil([&] { return shownName().endsWith(" *"); }));
    }

    static juce::String outline(const juce::PopupMenu& menu) {
        juce::StringArray entries;
        for (juce::PopupMenu::MenuItemIterator items(menu); items.next();) {
            const juce::PopupMenu::Item& item = items.getItem();
            entries.add(item.text + (item.subMenu ? "[" + outline(*item.subMenu) + "]"
                                                  : "=" + juce::String(item.itemID)));
        }
        return entries.joinIntoString(" ");
    }

    const std::unique_ptr<FrameWindow> window = open();
    ToolbarPresets& presets = *window->toolbar.getPresets();
    PluginPresetComponent& selector = presets.getSelector();
    const juce::File userFolder = userPresetFolder(plugin->getPluginDescription(), true);
};

TEST_F(ToolbarPresetSelector, TheArrowsStepThroughTheListAndStopAtItsEnds) {
    const auto clickArrow = [&](int index) {
        dynamic_cast<juce::Button&>(*selector.upDownButton.getChildComponent(index)).onClick();
    };
    clickArrow(0);
    EXPECT_EQ(shownName(), "Keys-Organ-First");
    for (int i = 0; i < 3; ++i) clickArrow(1);
    EXPECT_EQ(shownName(), "Synth-Pad-Third");

    edit();
    window->presetCombo().keyPressed(juce::KeyPress(juce::KeyPress::upKey));
    EXPECT_EQ(shownName(), "Keys-Piano-Second");
    window->presetCombo().keyPressed(juce::KeyPress(juce::KeyPress::downKey));
    EXPECT_EQ(shownName(), "Synth-Pad-Third");

    plugin->getFacade().setCurrentProgram(0);
    EXPECT_TRUE(runMessagesUntil([&] { return shownName() == "Keys-Organ-First"; }));
}

TEST_F(ToolbarPresetSelector, ChoosingTheCurrentPresetDiscardsItsEdits) {
    edit();
    snapshotOf(window->frame, "toolbar");
    window->presetCombo().showPopup();
    juce::Component::getCurrentlyModalComponent()->exitModalState(1);
    EXPECT_TRUE(runMessagesUntil([&] { return shownName() == "Keys-Organ-First"; }));
    EXPECT_NE(plugin->getFacade().getParameter(0), 0.77f);
}

TEST_F(ToolbarPresetSelector, AFailedLoadSaysWhyAndChangesNothing) {
    edit();
    presetFiles[1].replaceWithText("damaged");
    selector.programChosen.emit(1);
    EXPECT_EQ(dismissAlert("OK", "load-error"),
              "Load Error. Unable to load preset Keys-Piano-Second\nError: Error parsing preset file");
    presets.loadFile(presetFiles[1]);
    EXPECT_TRUE(dismissAlert().contains("preset Keys-Piano-Second.xpl\n"));

    presetFiles[1].deleteFile();
    selector.programChosen.emit(1);
    EXPECT_EQ(dismissAlert(), "Load Error. Preset file no longer exists.");
    EXPECT_EQ(outline(*window->presetCombo().getRootMenu()),
              "Factory[Keys[Keys-Organ-First=1] Synth[Synth-Pad-Third=2]]");
    EXPECT_EQ(shownName(), "Keys-Organ-First *");

    presets.loadFile(presetFiles[0]);
    EXPECT_EQ(shownName(), "Keys-Organ-First");
}

TEST_F(ToolbarPresetSelector, SavingAddsTheExtensionListsThePresetAndAsksBeforeOverwriting) {
    edit();
    presets.saveFile(userFolder.getChildFile("My Sound 1.5"));
    EXPECT_EQ(shownName(), "My Sound 1.5");
    EXPECT_EQ(plugin->getFacade().getCurrentProgram(), 3);
    EXPECT_TRUE(outline(*window->presetCombo().getRootMenu()).endsWith(" User[My Sound 1.5=4]"));

    const juce::File file = userFolder.getChildFile("My Sound 1.5.xpl");
    file.replaceWithText("precious");
    for (const juce::String button : {"Cancel", "Overwrite"}) {
        presets.saveFile(userFolder.getChildFile("My Sound 1.5"));
        dismissAlert(button);
        EXPECT_EQ(file.loadFileAsString() == "precious", button == "Cancel");
    }

    presets.saveFile(file.getChildFile("below a file.xpl"));
    EXPECT_EQ(dismissAlert(), "Save Error. File access failed");
    EXPECT_EQ(shownName(), "My Sound 1.5");
}

TEST_F(ToolbarPresetSelector, TheMenuHasWhatAnotherInstanceHasSaved) {
    presetFiles[0].copyFileTo(userFolder.getChildFile("New.xpl"));
    window->presetCombo().showPopup();
    EXPECT_TRUE(outline(*window->presetCombo().getRootMenu()).endsWith(" User[New=4]"));
    juce::Component::getCurrentlyModalComponent()->exitModalState(4);
    EXPECT_TRUE(runMessagesUntil([&] { return shownName() == "New"; }));
}

TEST_F(ToolbarPresetSelector, TheChoosersStartInTheUsersFolder) {
    // With an empty path JUCE finds no chooser of the desktop's, and shows its own.
    const std::string path = ::getenv("PATH");
    ::setenv("PATH", "", 1);
    presetFiles[0].copyFileTo(userFolder.getChildFile("Older.xpl"));
    userFolder.getChildFile("Drafts").createDirectory();
    window->choose("Save Preset...");
    ::setenv("PATH", path.c_str(), 1);

    auto* const chooser = VirtualDisplay::findWindow<juce::FileChooserDialogBox>();
    ASSERT_TRUE(chooser);
    auto& browser = *findDescendant<juce::FileBrowserComponent>(*chooser);
    browser.setFileName("Chosen");
    const auto& list = *findDescendant<juce::ListBox>(browser);
    const juce::Component& rows = *list.getViewport()->getViewedComponent();
    EXPECT_TRUE(runMessagesUntil([&] { return rows.getHeight() == 2 * list.getRowHeight(); }));
    HeadlessGui::runFor(20);
    snapshotOf(*chooser, "chooser");
    chooser->exitModalState(1);
    EXPECT_TRUE(runMessagesUntil([&] { return userFolder.getChildFile("Chosen.xpl").exists(); }));
}

TEST_F(ToolbarPresetSelector, AnEmptyListSaysSo) {
    for (const juce::File& file : presetFiles) file.deleteFile();
    plugin->refreshPresetList();
    const juce::PopupMenu menu = buildPresetMenu(plugin->getFacade());
    EXPECT_TRUE(outline(menu).startsWith("(no presets available)"));
    EXPECT_FALSE(menu.containsAnyActiveItems());
}

}  // namespace
}  // namespace Zel
