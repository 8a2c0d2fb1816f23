/*
 * Gives tests a plug-in whose editor is built from page files that they write themselves. open()
 * does the whole sequence: it writes the page, creates the plug-in anew and puts its editor into
 * the window. A test can also call openEditor() alone to close and reopen the editor while the
 * plug-in keeps its state.
 */
#pragma once

#include <gtest/gtest.h>

#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/PageTexts.h"
#include "tests/support/ui/TestPictures.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/pages/PluginWrapperScriptedUIEditor.h"

namespace Zel {

// A plug-in that finds the page files of a test, with its editor in a window.
struct PluginWithPages : testing::Test {
    juce::File writePageFile(const std::string& name, const std::string& bytes) const {
        return juce::File(content.folder.write("content/Resources/Pages/" + name, bytes));
    }

    void load() {
        // The editor refers to its plug-in, so it has to go before emplace() destroys the old one.
        editor.reset();
        plugin.emplace().prepareToPlay(48000.0, audio.getNumSamples());
    }
    void openEditor() {
        // While an editor exists, createEditorIfNeeded() returns that same one, and the reset
        // below would then delete it.
        editor.reset();
        editor.reset(plugin->createEditorIfNeeded());
        window.addAndMakeVisible(*editor);
    }
    void open(const nlohmann::json& page) {
        writePageFile("GUI-Popout.json", page.dump());
        load();
        openEditor();
    }

    // Null while the generic editor is open.
    PluginWrapperScriptedUIEditor* pageEditor() const {
        return dynamic_cast<PluginWrapperScriptedUIEditor*>(editor.get());
    }
    void chooseScale(float scale) const { pageEditor()->getToolbar().scale.set(scale); }
    // The name has to exist in the open editor, as the result is dereferenced unchecked.
    juce::Component& control(const juce::String& name) const { return *findDescendant(*editor, name); }
    juce::AudioProcessorParameter& parameter(int index) const { return *plugin->getParameters()[index]; }

    void processBlock() {
        plugin->processBlock(audio, midi);
        midi.clear();
    }
    bool playUntil(const std::function<bool()>& condition) {
        return window.runUntil([&] {
            processBlock();
            return condition();
        });
    }

    TestWindow window;
    PluginContent content;
    juce::AudioBuffer<float> audio{2, 64};
    juce::MidiBuffer midi;
    std::optional<PluginWrapperBase> plugin;
    // Declared last, so it is destroyed before the plug-in and the window that shows it.
    std::unique_ptr<juce::AudioProcessorEditor> editor;
};

}  // namespace Zel
