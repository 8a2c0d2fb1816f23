#pragma once

#include <cstdint>
#include <cstring>
#include <string>

namespace Zel::H3M {

// How objects get and set properties that are texts: the size counts the terminator, and no text is size 0.

inline const void* getStringProperty(const std::string& text, int32_t* size) {
    *size = text.empty() ? 0 : int32_t(text.size() + 1);
    return text.empty() ? nullptr : text.c_str();
}

inline void setStringProperty(std::string& text, const void* data, int32_t size) {
    const auto* characters = static_cast<const char*>(data);
    text =
        characters && size > 1 ? std::string(characters, strnlen(characters, size_t(size))) : std::string();
}

}  // namespace Zel::H3M
