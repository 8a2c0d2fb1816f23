#include "plugin/processor/SessionState.h"

#include <array>
#include <charconv>

#include "engine/core/Codes.h"
#include "engine/util/ByteReader.h"
#include "engine/util/Numbers.h"
#include "engine/xml/XmlTree.h"

// All numbers are little-endian:
//     "K9S1", int32 program, uint32 size and text of the values, uint32 size and text of the preset's name
// The values are kept by their keys, so that later versions may add some.

namespace Zel {

using H3M::H3XmlNode;

namespace {

void append(std::vector<uint8_t>& bytes, uint32_t number) {
    for (int shift = 0; shift < 32; shift += 8) bytes.push_back(uint8_t(number >> shift));
}
void append(std::vector<uint8_t>& bytes, std::string_view text) {
    append(bytes, uint32_t(text.size()));
    bytes.insert(bytes.end(), text.begin(), text.end());
}

// The shortest text that round-trips to the same value.
std::string textOf(float value) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof(text), value).ptr};
}

// "1.2.0.8" as numbers. Empty if the text isn't a version.
std::optional<std::array<int32_t, 4>> parseVersion(std::string_view text) {
    std::array<int32_t, 4> version = {};
    for (int32_t& number : version) {
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (error != std::errc()) return {};
        text.remove_prefix(size_t(end - text.data()));
        if (text.empty()) return version;
        if (text.front() != '.') return {};
        text.remove_prefix(1);
    }
    return version;
}

std::string_view textOf(const H3XmlNode& element, std::string_view attribute) {
    const H3XmlNode* const node = element.find(attribute);
    return node && node->text ? std::string_view(*node->text) : std::string_view();
}

LoadStatus readValues(std::string_view text, std::string_view product, std::string_view ownVersion,
                      SessionState& state) {
    const std::optional<H3XmlNode> root = H3M::parseXml(text);
    if (!root || !root->nameIs("State")) return LoadStatus::InvalidData;
    if (textOf(*root, "product") != product) return LoadStatus::OtherPlugin;
    const auto version = parseVersion(textOf(*root, "version"));
    if (!version) return LoadStatus::UnknownVersion;
    if (*version > parseVersion(ownVersion)) return LoadStatus::NewerVersion;

    if (const H3XmlNode* const bank = root->find("bank")) state.presetBank = bank->text.value_or("");
    state.isPresetModified = textOf(*root, "modified") == "1";
    for (const H3XmlNode& element : root->children) {
        if (element.nameIs("Choice"))
            state.choices.emplace_back(textOf(element, "key"), textOf(element, "name"));
        if (!element.nameIs("P") || element.isAttribute) continue;
        const std::string_view number = textOf(element, "v");
        const std::optional<float> value = H3M::parseDecimal(number);
        if (!value || !(*value >= 0.0f && *value <= 1.0f)) return LoadStatus::InvalidData;
        state.values.emplace_back(textOf(element, "key"), *value);
    }
    const auto count = H3M::parseInteger(textOf(*root, "count"));
    return count == int32_t(state.values.size()) ? LoadStatus::Valid : LoadStatus::ParameterMismatch;
}

}  // namespace

std::vector<uint8_t> writeSessionState(const SessionState& state, std::string_view product,
                                       std::string_view version) {
    H3XmlNode root{"State"};
    root.addAttribute("product", std::string(product));
    root.addAttribute("version", std::string(version));
    if (state.presetBank) root.addAttribute("bank", *state.presetBank);
    if (state.isPresetModified) root.addAttribute("modified", "1");
    root.addAttribute("count", std::to_string(state.values.size()));
    for (const auto& [key, value] : state.values) {
        H3XmlNode& element = root.add("P");
        element.addAttribute("key", key);
        element.addAttribute("v", textOf(value));
    }
    for (const auto& [key, name] : state.choices) {
        H3XmlNode& element = root.add("Choice");
        element.addAttribute("key", key);
        element.addAttribute("name", name);
    }

    std::vector<uint8_t> bytes = {'K', '9', 'S', '1'};
    append(bytes, uint32_t(state.program));
    append(bytes, root.writeDocument());
    append(bytes, state.presetName);
    return bytes;
}

SessionStateResult readSessionState(std::span<const uint8_t> bytes, std::string_view product,
                                    std::string_view version) {
    H3M::ByteReader reader(bytes, std::endian::little);
    const auto readText = [&reader] {
        const std::span<const uint8_t> text = reader.readBytes(reader.read<uint32_t>());
        return std::string_view(reinterpret_cast<const char*>(text.data()), text.size());
    };
    if (reader.readCode() != H3M::code("K9S1")) return {};
    SessionStateResult result;
    result.state.program = reader.read<int32_t>();
    const std::string_view values = readText();
    result.state.presetName = readText();
    if (reader.failed()) return {};
    result.status = readValues(values, product, version, result.state);
    return result;
}

}  // namespace Zel
