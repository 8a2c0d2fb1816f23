#include "ui/assets/NamedFiles.h"

#include <fstream>

namespace Zel {

juce::File resolveFileName(const juce::File& folder, const juce::String& name) {
    return juce::File::isAbsolutePath(name) ? juce::File() : folder.getChildFile(name);
}

std::filesystem::path pathOf(const juce::File& file) {
    return reinterpret_cast<const char8_t*>(file.getFullPathName().toRawUTF8());
}

std::optional<std::string> readRegularFile(const juce::File& file, size_t maxBytes) {
    const std::filesystem::path path = pathOf(file);
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return std::nullopt;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (error || size > maxBytes) return std::nullopt;
    std::string bytes(size_t(size), '\0');
    if (!std::ifstream(path, std::ios::binary).read(bytes.data(), std::streamsize(size))) return std::nullopt;
    return bytes;
}

}  // namespace Zel
