#pragma once

#include <map>
#include <string>
#include <string_view>

// The "Content" that a type needs to make a sound: a path below the content root of the build. The tests over
// the registry and the benchmarks load it.
inline const std::map<std::string_view, std::string_view> contentOfType = {
    // One line for each type, sorted: {"Type", "Folder/File"},
    {"PhysicalModel", "Attacks/Pick.wav"},
    {"Sampler", "tonewheels/leslie760.wav"},
    {"Scratcher", "Attacks/Breath.wav"},
    {"TonewheelOrgan", "tonewheels/sines.bank"},
};

// The element of a patch document that makes a part of this type, with its content.
inline std::string partWithContent(std::string_view type) {
    const auto found = contentOfType.find(type);
    const std::string content =
        found == contentOfType.end() ? "" : "<Content>" + std::string(found->second) + "</Content>";
    return "<H3Part Type=\"" + std::string(type) + "\">" + content + "</H3Part>";
}
