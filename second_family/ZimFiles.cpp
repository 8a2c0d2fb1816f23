#include "second_family/ZimFiles.h"

#include <algorithm>
#include <filesystem>

#include "engine/content/H3File.h"
#include "engine/util/LineScanner.h"
#include "engine/util/WholeFile.h"

namespace Zel::ZimFiles {

namespace fs = std::filesystem;

std::optional<std::string> readText(const std::string& path) {
    const std::unique_ptr<H3M::H3File> file = H3M::H3File_stdio::open(path, false);
    if (!file) return {};
    std::string text(size_t(file->size()), '\0');
    if (!text.empty() && file->read(text.data(), file->size()) != file->size()) return {};

    size_t length = 0;
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] != '\r' || text[i + 1] != '\n') text[length++] = text[i];
    text.resize(length);
    return text;
}

bool makeFolder(const std::string& path) {
    std::error_code error;
    fs::create_directory(path, error);
    return fs::is_directory(fs::symlink_status(path, error));
}

bool isMissing(const std::string& path) {
    std::error_code error;
    return fs::symlink_status(path, error).type() == fs::file_type::not_found;
}

std::vector<std::string> readList(const std::string& path) {
    const std::string text = readText(path).value_or("");
    std::vector<std::string> names;
    for (std::string_view rest = text; !rest.empty();)
        if (const std::string_view name = H3M::trimmed(H3M::takeLine(rest)); !name.empty())
            names.emplace_back(name);
    return names;
}

bool writeList(const std::string& path, const std::vector<std::string>& names, std::string_view placeholder) {
    std::string text;
    for (std::string name : names) {
        std::ranges::replace_if(name, [](char c) { return c == '\r' || c == '\n'; }, ' ');
        text.append(H3M::trimmed(name).empty() ? placeholder : name).append("\r\n");
    }
    return H3M::replaceWholeFile(path, text);
}

}  // namespace Zel::ZimFiles
