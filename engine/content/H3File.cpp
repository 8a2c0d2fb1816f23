#include "engine/content/H3File.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <limits>

namespace Zel::H3M {

namespace fs = std::filesystem;

namespace {

bool equalButForCase(std::string_view a, std::string_view b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [&](char x, char y) { return lower(x) == lower(y); });
}

// The existing path that differs from this one in letter case only, or an empty one.
fs::path findWithoutCase(const fs::path& path) {
    std::error_code error;
    fs::path found = path.root_path();
    for (const fs::path& part : path.relative_path()) {
        const fs::path exact = found / part;
        if (fs::exists(exact, error)) {
            found = exact;
            continue;
        }
        fs::directory_iterator entry(found.empty() ? fs::path(".") : found, error);
        while (!error && entry != fs::directory_iterator() &&
               !equalButForCase(entry->path().filename().string(), part.string()))
            entry.increment(error);
        if (error || entry == fs::directory_iterator()) return {};
        found /= entry->path().filename();
    }
    return found;
}

std::unique_ptr<H3File> openDefault(const std::string& path, bool forWriting) {
    std::error_code error;
    if (forWriting || fs::exists(path, error)) return H3File_stdio::open(path, forWriting);
    const fs::path found = findWithoutCase(path);
    return found.empty() ? nullptr : H3File_stdio::open(found.string(), false);
}

std::atomic<FileOpener> fileOpener = openDefault;

}  // namespace

std::unique_ptr<H3File> H3File_stdio::open(const std::string& path, bool forWriting) {
    std::error_code error;
    if (!forWriting && !fs::is_regular_file(path, error)) return nullptr;
    std::unique_ptr<std::FILE, Close> stream(std::fopen(path.c_str(), forWriting ? "wb" : "rb"));
    if (!stream) return nullptr;
    long length = 0;
    if (forWriting) {
        // Unbuffered, so that each write reports whether it reached the disk.
        std::setvbuf(stream.get(), nullptr, _IONBF, 0);
    } else {
        if (std::fseek(stream.get(), 0, SEEK_END) != 0) return nullptr;
        length = std::ftell(stream.get());
        if (length < 0 || length > std::numeric_limits<int32_t>::max()) return nullptr;
        if (std::fseek(stream.get(), 0, SEEK_SET) != 0) return nullptr;
    }
    return std::unique_ptr<H3File>(new H3File_stdio(stream.release(), int32_t(length)));
}

bool H3File_stdio::seek(int32_t position) {
    place = position;
    return std::fseek(stream.get(), position, SEEK_SET) == 0;
}

int32_t H3File_stdio::read(void* buffer, int32_t count) {
    count = std::clamp(count, 0, std::max(length - std::max(place, 0), 0));
    place += count;
    return int32_t(std::fread(buffer, 1, size_t(count), stream.get()));
}

bool H3File_stdio::write(const void* bytes, int32_t count) {
    place += count;
    return std::fwrite(bytes, 1, size_t(count), stream.get()) == size_t(count);
}

std::unique_ptr<H3File> h3OpenFile(const std::string& path, bool forWriting) {
    return fileOpener.load(std::memory_order_relaxed)(path, forWriting);
}

void h3SetFileOpener(FileOpener opener) {
    fileOpener.store(opener ? opener : openDefault, std::memory_order_relaxed);
}

std::unique_ptr<uint8_t[]> readFileBytes(H3File& file, int32_t& size, int32_t offset) {
    int32_t wanted = size;
    size = 0;
    if (offset >= 0 && offset != file.position() && !file.seek(offset)) return nullptr;
    if (wanted < 1) wanted = file.size() - std::max(offset, 0);
    if (wanted < 1) return nullptr;
    auto bytes = std::make_unique_for_overwrite<uint8_t[]>(size_t(wanted) + 1);
    if (file.read(bytes.get(), wanted) != wanted) return nullptr;
    bytes[size_t(wanted)] = 0;
    size = wanted;
    return bytes;
}

}  // namespace Zel::H3M
