/*
 * A tree of nodes is turned into text and back, with one entity table serving both directions.
 * Writing recurses through the tree and puts attributes into the opening tag before any elements.
 * Reading consumes a view of the document from the front, and each step leaves the view where the
 * next expects it. The reader tolerates stray characters and truncation, but gives up entirely
 * when elements are nested too deeply.
 */
#include "engine/xml/XmlTree.h"

#include <algorithm>
#include <cmath>

#include "engine/util/Hex.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M {

H3XmlNode& H3XmlNode::add(std::string_view childName, std::optional<std::string> childText) {
    return children.emplace_back(H3XmlNode{std::string(childName), std::move(childText)});
}

H3XmlNode& H3XmlNode::addAttribute(std::string_view childName, std::string childText) {
    return children.emplace_back(H3XmlNode{std::string(childName), std::move(childText), true});
}

// Setting bit 0x20 folds ASCII capitals onto small letters, so 'A' (0x41) equals 'a' (0x61). Names
// of different lengths are never equal.
bool H3XmlNode::nameIs(std::string_view other) const {
    return std::equal(name.begin(), name.end(), other.begin(), other.end(),
                      [](char a, char b) { return (a | 0x20) == (b | 0x20); });
}

const H3XmlNode* H3XmlNode::find(std::string_view childName) const {
    const auto found = std::find_if(children.begin(), children.end(),
                                    [&](const H3XmlNode& child) { return child.nameIs(childName); });
    return found == children.end() ? nullptr : &*found;
}

int32_t H3XmlNode::getInt(int32_t defaultValue) const {
    return text ? parseInteger(*text).value_or(defaultValue) : defaultValue;
}

float H3XmlNode::getFloat(float defaultValue) const {
    const float value = text ? parseDecimal(*text).value_or(defaultValue) : defaultValue;
    // A number that parses as infinity or NaN is replaced by the default as well.
    return std::isfinite(value) ? value : defaultValue;
}

bool H3XmlNode::getBool(bool defaultValue) const {
    if (!text || text->empty()) return defaultValue;
    // Only the first character counts, or the first two for "on", so "10" is true as well.
    // Anything unrecognised falls through to the default.
    const char first = (*text)[0];
    const bool on = text->size() > 1 && (first | 0x20) == 'o' && ((*text)[1] | 0x20) == 'n';
    return first == '1' || (first | 0x20) == 't' || on || defaultValue;
}

std::vector<uint8_t> H3XmlNode::getHexData() const {
    return text ? hexDecode(*text) : std::vector<uint8_t>();
}

// Writing

namespace {

constexpr struct {
    char character;
    std::string_view entity;
} entities[] = {{'"', "&quot;"}, {'&', "&amp;"}, {'\'', "&apos;"}, {'<', "&lt;"}, {'>', "&gt;"}};

// Each character is looked at once, so the '&' of an entity just written is not escaped again.
void writeXmlEscaped(std::string& out, std::string_view text) {
    for (const char character : text) {
        const auto* entity = std::find_if(std::begin(entities), std::end(entities),
                                          [&](const auto& entry) { return entry.character == character; });
        if (entity == std::end(entities)) {
            out += character;
        } else {
            out += entity->entity;
        }
    }
}

void writeXmlNode(std::string& out, const H3XmlNode& node, size_t depth, bool leafChildrenAsAttributes) {
    // A child qualifies only if it has a text and no children of its own. One that is marked as an
    // attribute but has no text is therefore written as an element.
    const auto goesAsAttribute = [&](const H3XmlNode& child) {
        return child.children.empty() && child.text && (child.isAttribute || leafChildrenAsAttributes);
    };
    out.append(depth, '\t').append("<").append(node.name);
    for (const H3XmlNode& child : node.children) {
        if (!goesAsAttribute(child)) continue;
        out.append(" ").append(child.name).append("=\"");
        writeXmlEscaped(out, *child.text);
        out += '"';
    }
    // For a node without children all_of is true, so hasElements is false. A null text then gives
    // the short form "<a/>", while an empty text gives "<a></a>".
    const bool hasElements = !std::all_of(node.children.begin(), node.children.end(), goesAsAttribute);
    if (!node.text && !hasElements) {
        out += "/>\r\n";
        return;
    }
    out += '>';
    if (node.text) {
        if (hasElements) out.append("\r\n").append(depth + 1, '\t');
        writeXmlEscaped(out, *node.text);
    }
    if (hasElements) {
        out += "\r\n";
        for (const H3XmlNode& child : node.children)
            if (!goesAsAttribute(child)) writeXmlNode(out, child, depth + 1, leafChildrenAsAttributes);
        out.append(depth, '\t');
    }
    out.append("</").append(node.name).append(">\r\n");
}

}  // namespace

std::string H3XmlNode::writeDocument(std::string_view encoding, std::string_view comment,
                                     bool leafChildrenAsAttributes) const {
    std::string out = "<?xml version=\"1.0\"";
    if (!encoding.empty()) out.append(" encoding=\"").append(encoding).append("\"");
    out += "?>\r\n";
    if (!comment.empty()) out.append("<!-- ").append(comment).append(" -->\r\n");
    writeXmlNode(out, *this, 0, leafChildrenAsAttributes);
    return out;
}

// Reading

namespace {

constexpr int32_t deepest = 100;  // levels of elements; sound documents have four

// One pass from left to right, and decoded characters are not examined again: "&amp;lt;" becomes
// "&lt;" and not "<". An '&' that begins no known entity is copied as it stands.
std::string decodeEntities(std::string_view token) {
    std::string text;
    text.reserve(token.size());
    while (!token.empty()) {
        const auto* entity = std::find_if(std::begin(entities), std::end(entities),
                                          [&](const auto& entry) { return token.starts_with(entry.entity); });
        const bool found = entity != std::end(entities);
        text += found ? entity->character : token.front();
        token.remove_prefix(found ? entity->entity.size() : 1);
    }
    return text;
}

// The rest is a view of what hasn't been read yet, so the document must outlive the reader. Once
// tooDeep is set, it stays set and makes every level of the recursion return.
class XmlReader {
public:
    explicit XmlReader(std::string_view document) : rest(document) {}

    std::optional<H3XmlNode> readDocument() {
        skip("\t\n\r ");
        if (!rest.starts_with('<')) return {};
        // This nameless node only serves as a parent for the root. The loop goes on while tags
        // without a name add nothing, and whatever follows the first element is ignored.
        H3XmlNode document;
        while (document.children.empty() && !tooDeep && toNextTag()) {
            if (rest.starts_with('/')) return {};
            readElement(document, 1);
        }
        if (document.children.empty() || tooDeep) return {};
        return std::move(document.children.front());
    }

private:
    void skip(std::string_view characters) {
        // When nothing else follows, find_first_not_of gives npos, and the minimum limits the step
        // to the whole rest.
        rest.remove_prefix(std::min(rest.find_first_not_of(characters), rest.size()));
    }

    // Takes everything up to one of the characters that end it.
    std::string_view scanXmlToken(std::string_view ends) {
        const std::string_view token = rest.substr(0, rest.find_first_of(ends));
        rest.remove_prefix(token.size());
        return token;
    }

    // Without the end character everything is taken. If the rest is empty, size() - 1 wraps to the
    // largest size_t, and adding 1 gives 0, so nothing is removed.
    void takeThrough(char end) { rest.remove_prefix(std::min(rest.find(end), rest.size() - 1) + 1); }

    // Moves past the next "<" that begins an element or ends one; comments and declarations are skipped.
    bool toNextTag() {
        for (;;) {
            // Text that stands before the tag is dropped here, so an element keeps only the text
            // that comes before its first child.
            scanXmlToken("<");
            // A "<" as the very last character begins nothing and counts as the end of the
            // document.
            if (rest.size() < 2) return false;
            rest.remove_prefix(1);
            if (!rest.starts_with('!') && !rest.starts_with('?')) return true;
            takeThrough('>');
        }
    }

    void readAttributes(H3XmlNode& element) {
        while (!rest.empty() && rest.front() != '>') {
            const std::string_view name = scanXmlToken("\t\n\r /\"'=><");
            // A separator, a slash or the closing quote of the previous value stands here. Taking
            // one character ensures that the loop moves on.
            if (name.empty()) {
                rest.remove_prefix(1);
                continue;
            }
            H3XmlNode& attribute = element.addAttribute(name, {});
            // The text becomes null again, so that an attribute without a value, or with an empty
            // one, differs from one that has a text.
            attribute.text.reset();
            if (!rest.starts_with('=')) continue;
            const char quote = rest.size() > 1 ? rest[1] : '\0';
            rest.remove_prefix(std::min<size_t>(2, rest.size()));
            const std::string_view value = scanXmlToken(quote == '"'    ? "\"<>"
                                                        : quote == '\'' ? "'<>"
                                                                        : "\"'=><");
            if (!value.empty()) attribute.text = decodeEntities(value);
        }
    }

    // Reads the element whose name comes next, if there is one, into a new child of the parent.
    void readElement(H3XmlNode& parent, int32_t depth) {
        const std::string_view name = scanXmlToken("\t\n\r /\"'=><");
        if (name.empty()) return;
        // The root has depth 1, so 100 levels are read and the 101st makes the whole document
        // fail. This also bounds the recursion.
        if (depth > deepest) tooDeep = true;
        if (tooDeep) return;
        H3XmlNode& element = parent.add(name);
        const char* start = rest.data();
        readAttributes(element);
        // The slash of "<a/>" was passed over as a stray character, so it is found just before the
        // '>'. The first test makes sure that something was read after the name.
        const bool closed = rest.data() > start && rest.data()[-1] == '/';
        if (rest.empty()) return;
        rest.remove_prefix(1);
        if (closed) return;
        // Spaces aren't skipped, so a text keeps its leading ones. Line breaks and tabs alone
        // before a child leave an empty token, and the text stays null.
        skip("\t\n\r");
        const std::string_view text = scanXmlToken("<");
        if (!text.empty()) element.text = decodeEntities(text);
        parseXmlSiblings(element, depth + 1);
    }

    void parseXmlSiblings(H3XmlNode& element, int32_t depth) {
        while (!tooDeep && toNextTag()) {
            if (rest.starts_with('/')) {
                // The name in the closing tag isn't compared: it ends whichever element is
                // innermost.
                takeThrough('>');
                return;
            }
            readElement(element, depth);
        }
    }

    std::string_view rest;
    bool tooDeep = false;
};

}  // namespace

std::optional<H3XmlNode> parseXml(std::string_view document) {
    return XmlReader(document).readDocument();
}

}  // namespace Zel::H3M
