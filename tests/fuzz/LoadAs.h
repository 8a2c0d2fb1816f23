/*
 * Serves bytes from memory to the content manager through the global file opener, under a file
 * name of the caller's choice.
 */
#pragma once

#include <string_view>

#include "engine/content/content.h"
#include "tests/support/FileBytes.h"
#include "tests/support/MemoryFile.h"

// Loads the data as a file of this name. Every other name gives a short sample.
inline Zel::H3M::ContentRef loadAs(std::string_view name, const uint8_t* data, size_t size,
                                   Zel::H3M::content& manager) {
    static const std::string sample = wavFile(1, 1, 16, "12345678");
    // Static because the opener's lambda captures nothing. Both are views, so the name and the
    // data must stay alive as long as files may be opened.
    static std::string_view fileName, bytes;
    fileName = name;
    bytes = {reinterpret_cast<const char*>(data), size};
    Zel::H3M::h3SetFileOpener([](const std::string& path,
                                 bool forWriting) -> std::unique_ptr<Zel::H3M::H3File> {
        return forWriting ? nullptr
                          : std::make_unique<MemoryFile>(path == fileName ? bytes : std::string_view(sample));
    });
    return manager.load(name, true);
}
