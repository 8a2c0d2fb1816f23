#pragma once

#include <juce_core/juce_core.h>

// The texts that an update server sends.

inline juce::String feedItem(const juce::String& version, const juce::String& platform = "win64",
                             const juce::String& download = "https://example.invalid/download",
                             const juce::String& notesLink = {}) {
    return "<item><title> Version " + version + " </title><sparkle:releaseNotesLink>" + notesLink +
           "</sparkle:releaseNotesLink>" + "<enclosure url='" + download + "' sparkle:version='" + version +
           "' drex:platform='" + platform + "'/></item>";
}

inline juce::String feedOf(const juce::String& items) {
    return "<?xml version='1.0'?><rss version='2.0'><channel>" + items + "</channel></rss>";
}
