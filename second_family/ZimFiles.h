#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// How the library's files are read and written. All users of a machine share its folder.
namespace Zel::ZimFiles {

// With every CR LF as one LF. Nothing when the file doesn't open.
std::optional<std::string> readText(const std::string& path);
// Makes one level. False when something else than a folder is in its place, a link included.
bool makeFolder(const std::string& path);
bool isMissing(const std::string& path);

// The lines of a list file that aren't blank, trimmed; none when the file doesn't open.
std::vector<std::string> readList(const std::string& path);
// A reader counts lines, so each name becomes exactly one: a blank name is written as the placeholder.
bool writeList(const std::string& path, const std::vector<std::string>& names, std::string_view placeholder);

}  // namespace Zel::ZimFiles
