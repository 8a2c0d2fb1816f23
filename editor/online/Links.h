#pragma once

#include <juce_core/juce_core.h>

namespace Zel {

// Whether this is an https address with a host, and without white space or control characters.
bool isSecureLink(const juce::String& address);

// Whether this is an http address on 127.0.0.1, where tests run their servers.
bool isLoopbackLink(const juce::String& address);

// Opens a secure link in the default browser, and refuses anything else. Message thread.
bool openLink(const juce::String& address);

}  // namespace Zel
