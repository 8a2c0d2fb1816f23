#pragma once

#include <bit>
#include <cstring>
#include <string>
#include <string_view>

#include "engine/util/ByteOrder.h"

// Puts together the bytes of a file.
class FileBytes : public std::string {
public:
    explicit FileBytes(std::endian order) : order(order) {}

    template <class Number>
    FileBytes& add(Number number) {
        char raw[sizeof(Number)];
        std::memcpy(raw, &number, sizeof(Number));
        if (order != std::endian::native) Zel::H3M::reverseBytes(raw, sizeof(Number));
        append(raw, sizeof(Number));
        return *this;
    }
    FileBytes& text(std::string_view characters) {
        append(characters);
        return *this;
    }
    FileBytes& zeros(size_t count) {
        append(count, '\0');
        return *this;
    }
    FileBytes& chunk(std::string_view id, std::string_view data) {
        text(id).add(int32_t(data.size())).text(data);
        return data.size() % 2 ? zeros(1) : *this;
    }

private:
    std::endian order;
};

inline FileBytes littleEndian() {
    return FileBytes(std::endian::little);
}
inline FileBytes bigEndian() {
    return FileBytes(std::endian::big);
}

// "WAVE" in "RIFF", "AIFF" or "AIFC" in "FORM".
inline std::string audioFile(std::string_view type, std::string_view chunks) {
    const bool wav = type == "WAVE";
    return FileBytes(wav ? std::endian::little : std::endian::big)
        .text(wav ? "RIFF" : "FORM")
        .add(int32_t(chunks.size() + 4))
        .text(type)
        .text(chunks);
}

inline std::string wavFormat(int16_t tag, int16_t channels, int16_t bits, int32_t rate = 44100) {
    const auto frameBytes = int16_t(channels * bits / 8);
    return littleEndian().chunk(
        "fmt ",
        littleEndian().add(tag).add(channels).add(rate).add(rate * frameBytes).add(frameBytes).add(bits));
}

inline std::string wavFile(int16_t tag, int16_t channels, int16_t bits, std::string_view data,
                           std::string_view moreChunks = "") {
    return audioFile("WAVE",
                     wavFormat(tag, channels, bits) + littleEndian().chunk("data", data).text(moreChunks));
}
