#pragma once

#include <juce_core/juce_core.h>

#include <filesystem>
#include <optional>
#include <string>

namespace Zel {

// The file that a page file names, relative to its own folder; ".." is allowed. An absolute name gives no
// file.
juce::File resolveFileName(const juce::File& folder, const juce::String& name);

std::filesystem::path pathOf(const juce::File& file);

// The contents of a regular file. Nothing for a larger one, or for a device or a pipe, which may never end.
std::optional<std::string> readRegularFile(const juce::File& file, size_t maxBytes);

}  // namespace Zel
