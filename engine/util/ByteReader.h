#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>

#include "engine/util/ByteOrder.h"

namespace Zel::H3M {

// Reads numbers out of bytes that come from outside, such as files. A read that reaches past the end returns
// 0, and from then on the reader has failed: read what is needed, then check once.
//
//     ByteReader reader(bytes, std::endian::big);
//     const auto count = reader.read<uint32_t>();
//     const auto rate = reader.readAt<double>(12);
//     if (reader.failed()) return false;
class ByteReader {
public:
    ByteReader(std::span<const uint8_t> bytes, std::endian order) : bytes(bytes), order(order) {}

    // An integer, a float or a double.
    template <class Number>
    Number read() {
        uint8_t raw[sizeof(Number)] = {};
        const std::span<const uint8_t> found = readBytes(sizeof(Number));
        std::copy(found.begin(), found.end(), raw);
        if (order != std::endian::native) reverseBytes(raw, sizeof(Number));
        Number number;
        std::memcpy(&number, raw, sizeof(Number));
        return number;
    }
    template <class Number>
    Number readAt(size_t newPosition) {
        position = newPosition;
        return read<Number>();
    }
    // Four characters, the first one most significant whatever the byte order: compare with code("data").
    uint32_t readCode() {
        const std::span<const uint8_t> found = readBytes(4);
        if (found.empty()) return 0;
        return uint32_t(found[0]) << 24 | uint32_t(found[1]) << 16 | uint32_t(found[2]) << 8 | found[3];
    }
    // The next bytes, or none when fewer are left.
    std::span<const uint8_t> readBytes(size_t count) {
        if (position > bytes.size() || count > remaining()) {
            hasFailed = true;
            position = bytes.size();
            return {};
        }
        position += count;
        return bytes.subspan(position - count, count);
    }

    // May lie past the end: the next read then fails.
    void seek(size_t newPosition) { position = newPosition; }
    size_t getPosition() const { return position; }
    size_t remaining() const { return position < bytes.size() ? bytes.size() - position : 0; }
    bool failed() const { return hasFailed; }

private:
    std::span<const uint8_t> bytes;
    std::endian order;
    size_t position = 0;
    bool hasFailed = false;
};

}  // namespace Zel::H3M
