#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>

namespace Zel::H3M {

// An open file. All that the engine reads and writes goes through one, so that a host can bring its own
// storage. Message thread.
class H3File {
public:
    virtual ~H3File() = default;  // closes the file

    virtual int32_t size() const = 0;
    virtual int32_t position() const = 0;
    virtual bool seek(int32_t position) = 0;
    virtual int32_t read(void* buffer, int32_t count) = 0;  // returns how many bytes were read
    virtual bool write(const void* bytes, int32_t count) = 0;
};

// A file of the C library.
class H3File_stdio final : public H3File {
public:
    // Null for a path that doesn't exist, isn't a regular file or holds 2 GiB or more.
    static std::unique_ptr<H3File> open(const std::string& path, bool forWriting);

    int32_t size() const override { return length; }
    int32_t position() const override { return place; }
    bool seek(int32_t position) override;
    int32_t read(void* buffer, int32_t count) override;
    bool write(const void* bytes, int32_t count) override;

private:
    struct Close {
        void operator()(std::FILE* stream) const { std::fclose(stream); }
    };
    H3File_stdio(std::FILE* stream, int32_t length) : stream(stream), length(length) {}

    std::unique_ptr<std::FILE, Close> stream;
    int32_t length;
    int32_t place = 0;
};

using FileOpener = std::unique_ptr<H3File> (*)(const std::string& path, bool forWriting);

// Null when the file doesn't open. By default the files are those of the C library; a file
// to read whose exact name is missing is looked for without regard to letter case, since
// content made on other systems mixes it.
std::unique_ptr<H3File> h3OpenFile(const std::string& path, bool forWriting);
void h3SetFileOpener(FileOpener opener);  // null restores the default

// Reads size bytes from offset on, with a terminating zero byte that size doesn't count. A size below 1 means
// all up to the end and becomes their number; a negative offset stays where the file is. Null with size 0
// unless all bytes are read.
std::unique_ptr<uint8_t[]> readFileBytes(H3File& file, int32_t& size, int32_t offset);

}  // namespace Zel::H3M
