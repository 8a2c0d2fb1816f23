/*
 * Brings texts and file names from outside into JUCE strings, and lists folders through
 * std::filesystem. Both listings share listFolder and add just the condition for an entry. Errors
 * aren't reported: a folder that can't be opened gives an empty list.
 */
#include "plugin/facade/OutsideText.h"

#include <algorithm>
#include <limits>

namespace Zel {

namespace fs = std::filesystem;

namespace {

template <class Condition>
std::vector<juce::File> listFolder(const juce::File& folder, Condition isWanted) {
    std::vector<juce::File> found;
    std::error_code error;
    // These forms set the error instead of throwing. If it occurs midway, what was found so far is
    // returned.
    for (fs::directory_iterator entry(pathOf(folder), error), end; !error && entry != end;
         entry.increment(error)) {
        // Kept in a variable because the text below points into it.
        const std::u8string path = entry->path().u8string();
        const juce::CharPointer_UTF8 text(reinterpret_cast<const char*>(path.c_str()));
        // Safe if each character takes as much room encoded anew as it does now.
        const bool isSafe = juce::CharPointer_UTF8::getBytesRequiredFor(text) == path.size();
        if (isSafe && isWanted(*entry)) found.push_back(juce::File::createFileWithoutCheckingPath(text));
    }
    return found;
}

}  // namespace

juce::String decodeText(std::string_view bytes) {
    // A null byte fails this as well and sends the text the longer way.
    const bool isAscii = std::ranges::all_of(bytes, [](char c) { return c > 0; });
    if (isAscii) return {bytes.data(), bytes.size()};
    // JUCE takes the size as an int, so longer input is cut there.
    const auto size = int(std::min<size_t>(bytes.size(), std::numeric_limits<int>::max()));
    // Encoded anew, because JUCE accepts overlong forms, such as three bytes for a "<".
    return juce::String(juce::String::createStringFromData(bytes.data(), size).toUTF32());
}

fs::path pathOf(const juce::File& file) {
    // As char8_t the path is read as UTF-8 on every platform, not in the system's code page.
    return reinterpret_cast<const char8_t*>(file.getFullPathName().toRawUTF8());
}

std::vector<juce::File> filesIn(const juce::File& folder, std::string_view extension) {
    return listFolder(folder, [&](const fs::directory_entry& entry) {
        std::error_code error;
        // Case counts: ".XPL" is not ".xpl". An entry whose kind can't be read is left out.
        return entry.path().extension() == extension && entry.is_regular_file(error);
    });
}

std::vector<juce::File> foldersIn(const juce::File& folder) {
    return listFolder(folder, [](const fs::directory_entry& entry) {
        std::error_code error;
        return entry.is_directory(error);
    });
}

}  // namespace Zel
