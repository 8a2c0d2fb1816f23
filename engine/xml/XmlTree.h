#pragma once

#include <cstdint>
#include <list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zel::H3M {

// One element or attribute of the engine's own XML, in which patches, single parts and instance settings are
// kept. Names are compared without regard to case.
struct H3XmlNode {
    std::string name;
    std::optional<std::string> text = {};  // plain, without entities; what was read is never an empty text
    bool isAttribute = false;
    std::list<H3XmlNode> children = {};  // attributes and elements

    // Both return the new last child, which keeps its address when more are added.
    H3XmlNode& add(std::string_view name, std::optional<std::string> text = {});
    H3XmlNode& addAttribute(std::string_view name, std::string text);

    bool nameIs(std::string_view other) const;
    const H3XmlNode* find(std::string_view childName) const;  // the first of this name, or null

    // The text as a value; the default when there is none or it can't be read.
    int32_t getInt(int32_t defaultValue) const;
    float getFloat(float defaultValue) const;  // always finite
    bool getBool(bool defaultValue) const;    // true for "1", "True", "On"; never false for a default of true
    std::vector<uint8_t> getHexData() const;  // empty unless all of it is hexadecimal

    // A whole document with this node as its root. Children that hold nothing but
    // a text can be written as attributes.
    std::string writeDocument(std::string_view encoding = "UTF-8", std::string_view comment = "",
                              bool leafChildrenAsAttributes = false) const;
};

// Reads the first element of a document, leniently: closing tags needn't match, and a truncated document
// gives what was read so far. Returns nothing for text that isn't XML or is nested deeper than any sound
// document.
std::optional<H3XmlNode> parseXml(std::string_view document);

}  // namespace Zel::H3M
