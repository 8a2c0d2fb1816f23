/*
 * Lets JUCE parse an XML text only after a scan has followed its nesting without recursion. The
 * scan eats the text from the front, piece by piece, and stops at the first thing it can't account
 * for. Check and parser get the same decoded text, so both see the same characters. A refusal
 * looks to the caller like malformed XML.
 */
#include "plugin/facade/GuardedXml.h"

#include "plugin/facade/OutsideText.h"

namespace Zel {

namespace {

// Follows the nesting of an XML text. It refuses whatever JUCE's lenient parser might split differently, such
// as a "<" inside a tag or an unfinished entity, since that could hide a level from the count.
class XmlNestingCheck {
public:
    explicit XmlNestingCheck(std::string_view text) : rest(text) {}

    // Each step eats at least one character or fails, so the loop ends. Elements still open at the
    // end are left for the parser to judge. The 257th nested start tag fails.
    bool passes() {
        while (!rest.empty())
            if (!skipNext() || depth < 0 || depth > 256) return false;
        return true;
    }

private:
    // Longer openings must be tried first. Taken as a declaration, the comment "<!-- a > b -->"
    // would end at its first ">".
    bool skipNext() {
        if (take("<!--")) return skipPast("-->");
        if (take("<![CDATA[")) return skipPast("]]>");
        if (take("<?")) return depth == 0 && skipPast("?>");  // before a text it makes JUCE hang
        if (take("</")) return skipDeclarationOrEndTag(-1);
        if (take("<!")) return skipDeclarationOrEndTag(0);
        if (take("<")) return skipStartTag();
        return skipCharacter();
    }

    bool skipDeclarationOrEndTag(int levels) {
        depth += levels;
        // A missing character is found at npos, the largest position: without a ">" this fails,
        // and without a further "<" it passes.
        return rest.find('>') < rest.find('<') && skipPast(">");
    }

    bool skipStartTag() {
        while (!take(">")) {
            if (take("/>")) return true;
            if (rest.empty() || rest[0] == '<') return false;
            // Quoted values are skipped whole, so a ">" inside one doesn't end the tag.
            const bool isQuoted = rest[0] == '"' || rest[0] == '\'';
            if (!(isQuoted ? skipQuoted() : skipCharacter())) return false;
        }
        ++depth;
        return true;
    }

    bool skipQuoted() {
        const std::string_view quote = rest.substr(0, 1);
        rest.remove_prefix(1);
        while (!take(quote))
            if (rest.empty() || rest[0] == '<' || !skipCharacter()) return false;
        return true;
    }

    bool skipCharacter() {
        // "&amp;" passes, but "&amp" before a space does not.
        if (take("&")) {
            const auto isNamePart = [](char c) {
                return c == '#' || juce::CharacterFunctions::isLetterOrDigit(c);
            };
            while (!rest.empty() && isNamePart(rest[0])) rest.remove_prefix(1);
            return take(";");
        }
        // Needs a character to be left; the callers check that.
        rest.remove_prefix(1);
        return true;
    }

    bool skipPast(std::string_view end) {
        // If the end is missing, this eats everything, and take then fails on the empty rest.
        rest.remove_prefix(std::min(rest.find(end), rest.size()));
        return take(end);
    }

    bool take(std::string_view start) {
        if (!rest.starts_with(start)) return false;
        rest.remove_prefix(start.size());
        return true;
    }

    std::string_view rest;
    int depth = 0;
};

}  // namespace

std::unique_ptr<juce::XmlElement> parseGuardedXml(std::string_view bytes) {
    const juce::String text = decodeText(bytes);
    if (text.containsIgnoreCase("<!ENTITY") || !XmlNestingCheck(text.toRawUTF8()).passes()) return nullptr;
    return juce::parseXML(text);
}

}  // namespace Zel
