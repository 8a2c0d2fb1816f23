#pragma once

#include <juce_core/juce_core.h>

// What the online services need from the operating system. Any thread.
namespace Zel::Platform {

juce::String updateFeedName();  // as the items of an update feed name their platform
juce::String systemName();
juce::String systemVersion();    // four numbers
juce::String displayLanguage();  // such as "de-DE"

juce::File hostApplication();
juce::String hostApplicationVersion();  // empty on Linux, where files have no version

// Whether JUCE can make web requests on this machine.
bool hasWebSupport();

// Doesn't check the address: use openLink. Message thread.
bool launchBrowser(const juce::String& address);

}  // namespace Zel::Platform
