/*
 * Puts the plug-in's editor frame on a virtual display, so that tests can work its toolbar and
 * menu as a user would. The fixture writes the presets, links the resources and fills in the
 * configuration first, and only then builds the plug-in. Each window from open() borrows that
 * plug-in's editor services, so it has to be gone before the fixture is. Menu entries are read and
 * run directly from the menu the toolbar creates, while alerts are found on the display and need
 * the message loop to run.
 */
#pragma once

#include <gtest/gtest.h>

#include "editor/shell/PluginWrapperWrappedNativeEditor.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/Folders.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/LocalWebServer.h"
#include "tests/support/ui/MessageLoop.h"
#include "tests/support/ui/TestWindow.h"
#include "tests/support/ui/VirtualDisplay.h"

namespace Zel {

// The toolbar around a plain component, in a real window.
class FrameWindow {
public:
    explicit FrameWindow(const EditorServices& services) : frame(services, makeContent()) {
        frame.addToDesktop(0);
        frame.setVisible(true);
    }

    // The entries of the main menu and its sub-menus.
    std::vector<juce::PopupMenu::Item> menuItems() {
        std::vector<juce::PopupMenu::Item> items;
        const juce::PopupMenu menu = toolbar.createMenu();
        // The true makes the iterator go down into sub-menus as well, so a nested entry is found
        // by its text alone.
        for (juce::PopupMenu::MenuItemIterator item(menu, true); item.next();)
            items.push_back(item.getItem());
        return items;
    }

    juce::PopupMenu::Item menuItem(const juce::String& text) {
        for (const juce::PopupMenu::Item& item : menuItems())
            if (item.text == text) return item;
        // The default item has an empty action, so choose() with a text that matches no entry
        // throws std::bad_function_call.
        return {};
    }

    void choose(const juce::String& text) { menuItem(text).action(); }
    // Relies on the menu button being the toolbar's last child and a juce::Button.
    juce::Button& menuButton() { return *dynamic_cast<juce::Button*>(toolbar.getChildren().getLast()); }
    juce::ComboBox& presetCombo() { return *findDescendant<juce::ComboBox>(toolbar, "presetCombo"); }

    PluginWrapperWrappedNativeEditor frame;
    // Bound to a part of frame, so it must stay declared after it.
    PluginWrapperEditorToolbar& toolbar = frame.getToolbar();

private:
    static std::unique_ptr<juce::Component> makeContent() {
        auto content = std::make_unique<juce::Component>();
        content->setSize(600, 200);
        return content;
    }
};

// A plug-in with three presets, a local server for its online services, and a display.
class ToolbarTest : public testing::Test {
protected:
    ToolbarTest() {
        for (const char* name : {"Keys-Organ-First", "Keys-Piano-Second", "Synth-Pad-Third"})
            presetFiles.add(content.addPreset(name, {}));
        std::filesystem::create_directory_symlink(builtContent("/Resources"),
                                                  content.folder.path("content/Resources"));
        configuration.sku = "kyt9";
        configuration.feedPlatform = "win64";
        configuration.updateUrl = server.address("/");
        plugin.emplace(configuration);
    }

    std::unique_ptr<FrameWindow> open() { return std::make_unique<FrameWindow>(plugin->getEditorServices()); }

    // Waits for an alert, presses one of its buttons, and returns its title and message.
    static juce::String dismissAlert(const juce::String& button = "OK",
                                     const juce::String& snapshotName = {}) {
        // A missing alert is not reported as a failure here. The caller sees it when it compares
        // the returned text.
        if (!runMessagesUntil(VirtualDisplay::findWindow<juce::AlertWindow>)) return "no alert";
        // Turns null when the alert is deleted, which is what the wait below looks for. The text
        // and the snapshot have to be taken before the click.
        const juce::Component::SafePointer alert(VirtualDisplay::findWindow<juce::AlertWindow>());
        const juce::String text = findDescendant<juce::Label>(*alert)->getText();
        snapshotOf(*alert, snapshotName);
        alert->triggerButtonClick(button);
        EXPECT_TRUE(runMessagesUntil([&] { return alert == nullptr; }));
        return text;
    }

    PluginContent content;
    juce::Array<juce::File> presetFiles;
    LocalWebServer server;
    VirtualDisplay display;
    OnlineConfiguration configuration;
    // Declared last and so destroyed first, while the server, the display and the preset folder
    // still exist.
    std::optional<PluginWrapperBase> plugin;
};

}  // namespace Zel
