#include "editor/online/Links.h"

#include "editor/online/Platform.h"

namespace Zel {
namespace {

// Returns an empty text unless the address is well formed and has the given scheme.
juce::String hostOfLink(const juce::String& address, const juce::String& scheme) {
    if (!address.startsWithIgnoreCase(scheme)) return {};
    for (const juce::juce_wchar character : address) {
        const bool isControl = character < 0x20 || (character >= 0x7f && character < 0xa0);
        if (isControl || juce::CharacterFunctions::isWhitespace(character)) return {};
    }
    const juce::String authority = address.substring(scheme.length()).initialSectionNotContaining("/?#");
    return authority.fromLastOccurrenceOf("@", false, false).initialSectionNotContaining(":");
}

}  // namespace

bool isSecureLink(const juce::String& address) {
    return hostOfLink(address, "https://").isNotEmpty();
}

bool isLoopbackLink(const juce::String& address) {
    return hostOfLink(address, "http://") == "127.0.0.1";
}

bool openLink(const juce::String& address) {
    return isSecureLink(address) && Platform::launchBrowser(address);
}

}  // namespace Zel
