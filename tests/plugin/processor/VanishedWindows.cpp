#include <gtest/gtest.h>

#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include <juce_audio_processors/juce_audio_processors.h>

#include "tests/support/PluginContent.h"
#include "tests/support/ui/VirtualDisplay.h"

juce::AudioProcessor* createPluginFilter();  // its class can't be included beside the macros of X11

namespace {
int hostErrors = 0;
}

TEST(VanishedWindows, DoNotReachTheHostsErrorHandlerOnceAnEditorIsOpen) {
    const VirtualDisplay display;
    const PluginContent content;
    const std::unique_ptr<juce::AudioProcessor> plugin(createPluginFilter());
    const auto askForAMissingWindow = [] {
        juce::XWindowSystem::getInstance()->isParentWindowOf(1, 0x1FFFFFF);
    };
    juce::XWindowSystem::getInstance();
    const auto setHandler = juce::X11Symbols::getInstance()->xSetErrorHandler;
    const XErrorHandler previous = setHandler([](Display*, XErrorEvent*) { return ++hostErrors; });
    askForAMissingWindow();
    EXPECT_EQ(hostErrors, 1);
    const std::unique_ptr<juce::AudioProcessorEditor> editor(plugin->createEditorIfNeeded());
    askForAMissingWindow();
    EXPECT_EQ(hostErrors, 1);
    setHandler(previous);
}
