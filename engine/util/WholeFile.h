#pragma once

#include <cstddef>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Zel::H3M {

// The contents of a regular file. Nothing for a larger one, or for a device or a pipe, which may never end.
std::optional<std::string> readWholeFile(const std::filesystem::path& path, size_t maxBytes);

// Whether a file is on the disk before it is in its place. That takes milliseconds, which is too long for
// each of thousands. Later, the system writes it within half a minute; a power cut before that may lose it.
enum class DiskSync { Now, Later };

// Writes the bytes beside the file, and puts them in its place once all of them are written. So a full disk
// leaves the old file as it was, no reader finds a part of the new one, and no link is followed.
bool replaceWholeFile(const std::filesystem::path& path, std::string_view bytes,
                      DiskSync sync = DiskSync::Now);

}  // namespace Zel::H3M
