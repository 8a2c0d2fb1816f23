#pragma once

#include <algorithm>
#include <cstring>
#include <string_view>

#include "engine/content/H3File.h"

// A file to read that lies in memory.
class MemoryFile final : public Zel::H3M::H3File {
public:
    explicit MemoryFile(std::string_view bytes) : bytes(bytes) {}

    int32_t size() const override { return int32_t(bytes.size()); }
    int32_t position() const override { return place; }
    bool seek(int32_t position) override {
        place = position;
        return position >= 0 && position <= size();
    }
    int32_t read(void* buffer, int32_t count) override {
        count = std::clamp(count, 0, std::max(size() - place, 0));
        std::memcpy(buffer, bytes.data() + place, size_t(count));
        place += count;
        return count;
    }
    bool write(const void*, int32_t) override { return false; }

private:
    const std::string_view bytes;
    int32_t place = 0;
};
