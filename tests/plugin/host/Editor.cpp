/*
 * Loads the plug-in through the host tool and opens its editor in a desktop window on a virtual
 * display.
 */
#include <gtest/gtest.h>

#include "tests/support/PluginContent.h"
#include "tests/support/ui/VirtualDisplay.h"
#include "tools/host/PluginHost.h"

namespace {

TEST(HostedEditor, OpensAndClosesInAWindowOfTheHost) {
    const PluginContent content;
    const VirtualDisplay display;
    juce::String error;
    const std::unique_ptr<PluginHost> host = PluginHost::load(error);
    ASSERT_TRUE(host) << error;

    // The second round shows that closing an editor leaves the plug-in able to make another.
    for (int opening = 0; opening < 2; ++opening) {
        const std::unique_ptr<juce::AudioProcessorEditor> editor(host->getPlugin().createEditorIfNeeded());
        ASSERT_TRUE(editor);
        editor->addToDesktop(juce::ComponentPeer::windowHasTitleBar);
        editor->setVisible(true);
        // Lets the window handle its messages before its size is read.
        juce::MessageManager::getInstance()->runDispatchLoopUntil(300);
        EXPECT_EQ(editor->getLocalBounds(), juce::Rectangle(400, 500));
    }
}

}  // namespace
