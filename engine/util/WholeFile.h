#pragma once

#include <cstddef>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Zel::H3M {

// The contents of a regular file. Nothing for a larger one, or for a device or a pipe, which may never end.
std::optional<std::string> readWholeFile(const std::filesystem::path& path, size_t maxBytes);

// Writes the bytes beside the file, and puts them in its place once all of them are on the disk. So a full
// disk leaves the old file as it was, no reader finds a part of the new one, and no link is followed.
bool replaceWholeFile(const std::filesystem::path& path, std::string_view bytes);

}  // namespace Zel::H3M
