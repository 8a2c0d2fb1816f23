#pragma once

#include <cstdint>
#include <cstring>
#include <vector>

namespace Zel::H3M {

// A copy of bytes that were given with their size, as properties are.
class H3ByteBuffer {
public:
    // Size 0 stands for a text, which is stored with its terminator. Refuses null and keeps what was there.
    bool set(const void* bytes, int32_t size) {
        if (!bytes || size < 0) return false;
        const auto* first = static_cast<const uint8_t*>(bytes);
        stored.assign(first,
                      first + (size == 0 ? std::strlen(static_cast<const char*>(bytes)) + 1 : size_t(size)));
        return true;
    }
    const void* get(int32_t* size) const {
        *size = int32_t(stored.size());
        return data();
    }
    const void* data() const { return stored.empty() ? nullptr : stored.data(); }

private:
    std::vector<uint8_t> stored;
};

}  // namespace Zel::H3M
