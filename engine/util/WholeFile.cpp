/*
 * Reads a regular file into a string up to a size limit, and replaces a file by way of a draft in
 * the same directory. The draft is written and closed before it is renamed over the target. If
 * either step fails, the draft is removed and the caller gets false.
 */
#include "engine/util/WholeFile.h"

#include <cstdio>
#include <fstream>
#include <random>

#ifdef __unix__
#include <unistd.h>
#endif

namespace Zel::H3M {

namespace fs = std::filesystem;

namespace {

bool writeNewFile(const fs::path& path, std::string_view bytes, DiskSync sync) {
    // With x, fopen fails when the name exists instead of emptying that file.
    std::FILE* const file = std::fopen(path.string().c_str(), "wbx");
    if (!file) return false;
    bool isWritten =
        std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size() && std::fflush(file) == 0;
#ifdef __unix__
    if (sync == DiskSync::Now)
        isWritten = isWritten && ::fsync(::fileno(file)) == 0;  // some disks are only found full now
#endif
    // fclose comes first in the condition, so the file is closed even after a failed write.
    return std::fclose(file) == 0 && isWritten;
}

}  // namespace

std::optional<std::string> readWholeFile(const fs::path& path, size_t maxBytes) {
    std::error_code error;
    if (!fs::is_regular_file(path, error)) return std::nullopt;
    const uintmax_t size = fs::file_size(path, error);
    if (error || size > maxBytes) return std::nullopt;
    std::string bytes(size_t(size), '\0');
    // A file that has shrunk since its size was taken gives a short read, and so nothing. An empty
    // one gives an empty string.
    if (!std::ifstream(path, std::ios::binary).read(bytes.data(), std::streamsize(size))) return std::nullopt;
    return bytes;
}

bool replaceWholeFile(const fs::path& path, std::string_view bytes, DiskSync sync) {
    const fs::path draft =
        path.parent_path() / std::string(".draft-").append(std::to_string(std::random_device()()));
    std::error_code error;
    if (writeNewFile(draft, bytes, sync)) {
        fs::rename(draft, path, error);
        if (!error) return true;
    }
    fs::remove(draft, error);
    return false;
}

}  // namespace Zel::H3M
