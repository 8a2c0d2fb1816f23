#pragma once

#include <juce_core/juce_core.h>

#include <filesystem>
#include <string_view>
#include <vector>

// Texts and file names from outside, which need not be UTF-8. JUCE's own conversions trust that they are:
// they reserve room for the decoded characters, and then copy the bytes. Its listings of folders do so too.
namespace Zel {

// UTF-8, or UTF-16 that starts with its mark; anything else is read as Windows-1252.
juce::String decodeText(std::string_view bytes);

std::filesystem::path pathOf(const juce::File& file);

// What is in a folder, in no order and without what is below. Names that JUCE can't hold are left out.
std::vector<juce::File> filesIn(const juce::File& folder, std::string_view extension);  // such as ".xpl"
std::vector<juce::File> foldersIn(const juce::File& folder);

}  // namespace Zel
