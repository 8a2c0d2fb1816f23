/*
 * Parses short documents and compares the resulting trees in a compact text form, then writes
 * trees out and reads them back. The parser is lenient with what follows a root element, such as
 * missing ends or wrong closing tags, and strict about what comes before it, and it gives no tree
 * at all when it refuses. Typed getters on the nodes fall back to a default where the text has no
 * usable value.
 */
#include "engine/xml/XmlTree.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

namespace {

// Short form of a tree: attributes as @name, texts in brackets, children in braces.
std::string outline(const H3XmlNode& node) {
    std::string text(node.isAttribute ? "@" : "");
    text += node.name;
    // A node without text prints no brackets, which is also how an empty attribute such as S=''
    // appears.
    if (node.text) text.append("[").append(*node.text).append("]");
    if (node.children.empty()) return text;
    text += "{";
    // Children are separated by a blank. A text that still ends in the opening brace marks the
    // first child, which gets none.
    for (const H3XmlNode& child : node.children)
        text.append(text.back() == '{' ? "" : " ").append(outline(child));
    return text.append("}");
}

std::string parsed(std::string_view document) {
    const auto root = parseXml(document);
    return root ? outline(*root) : "nothing";
}

std::string repeated(std::string_view text, int times) {
    std::string all;
    for (; times > 0; --times) all += text;
    return all;
}

}  // namespace

TEST(XmlTree, ReadsElementsAttributesAndTexts) {
    // A closing tag ends the innermost open element whatever its name, so </c> closes b. Text
    // after a child is dropped, a second root is ignored, and an entity without its semicolon
    // stays as written.
    const struct {
        const char* document;
        const char* tree;
    } cases[] = {
        {"<?xml version='1.0'?>\r\n<!-- <x> -->\r\n<R><L>0.42</L><P T='VO6' N=\"a b\"></P></R>",
         "R{L[0.42] P{@T[VO6] @N[a b]}}"},
        {"<a>\r\n\t  x  \r\n</a>", "a[  x  \r\n]"},
        {"<a b='1'/><c/>", "a{@b[1]}"},
        {"<a b=x/>", "a{@b[/]}"},
        {"<a N=\"A=B\" M=\"Don't\" S=''>x</a>", "a[x]{@N[A=B] @M[Don't] @S}"},
        {"<a>&lt;&amp;&gt;&quot;&apos;</a>", "a[<&>\"']"},
        {"<a>&#65; black&gold &amp</a>", "a[&#65; black&gold &amp]"},
        {"<a><b>1</c>dropped<d/></a>", "a{b[1] d}"},
    };
    for (const auto& [document, tree] : cases) EXPECT_EQ(parsed(document), tree) << document;
}

TEST(XmlTree, KeepsWhatIsThereWhenTheEndIsMissing) {
    const std::string document = "<!--x--><R V=\"1&amp;\"><C>te&lt;xt</C><D/></R>";
    // The comment takes 8 characters and "<R" two more, so from length 10 on there is a root with
    // a name, which is enough for a tree.
    for (size_t length = 0; length <= document.size(); ++length)
        EXPECT_EQ(parsed(std::string_view(document).substr(0, length)) != "nothing", length >= 10) << length;
    EXPECT_EQ(parsed("<R V='1'><C>te"), "R{@V[1] C[te]}");
}

TEST(XmlTree, RejectsWhatIsNotADocument) {
    for (const char* document : {"", "<", "   ", "\xEF\xBB\xBF<a/>", "x<a/>", "</a><a/>", "< <", "<!a>"})
        EXPECT_EQ(parsed(document), "nothing") << document;
    EXPECT_NE(parsed(repeated("<a>", 100)), "nothing");
    // The limit concerns depth, not size: 100,000 nested elements are refused, but as many
    // siblings are read.
    EXPECT_EQ(parsed(repeated("<a>", 100000)), "nothing");
    EXPECT_EQ(parseXml("<a>" + repeated("<b/>", 100000))->children.size(), 100000u);
}

TEST(XmlTree, WritesLinesThatItReadsBack) {
    H3XmlNode root{"R"};
    root.add("C", "2");
    root.addAttribute("V", "<1>");
    EXPECT_EQ(root.writeDocument("", "note"),
              "<?xml version=\"1.0\"?>\r\n<!-- note -->\r\n<R V=\"&lt;1&gt;\">\r\n\t<C>2</C>\r\n</R>\r\n");
    // With the last argument set, the child C, which has only a text, is written as an attribute.
    EXPECT_EQ(root.writeDocument("UTF-8", "", true),
              "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<R C=\"2\" V=\"&lt;1&gt;\"/>\r\n");

    H3XmlNode& part = root.add("P");
    // The literal &amp; must come back as these five characters, so writing has to escape its
    // ampersand once more.
    part.addAttribute("Name", "A=B \"'&amp;<>");
    part.add("Empty");
    part.add("Text", " x ");
    EXPECT_EQ(parsed(root.writeDocument()), "R{@V[<1>] C[2] P{@Name[A=B \"'&amp;<>] Empty Text[ x ]}}");
}

TEST(XmlTree, ReadsValues) {
    const auto root =
        parseXml("<a Int='12x' Float='0,5' Huge='1e999' Not='nan' on='oN' off='Off' hex='0A1' bad='0x'/>");
    // Names are found regardless of case, and digits count up to the first other character.
    EXPECT_EQ(root->find("INT")->getInt(1), 12);
    EXPECT_EQ(root->find("not")->getInt(1), 1);
    EXPECT_EQ(root->find("Float")->getFloat(1), 0.5f);
    // An overflow and a NaN both give the default, not infinity or NaN.
    for (const char* name : {"Huge", "Not"}) EXPECT_EQ(root->find(name)->getFloat(0.25f), 0.25f);
    EXPECT_TRUE(root->find("on")->getBool(false));
    EXPECT_TRUE(root->find("off")->getBool(true));
    // 0A makes one byte, 10, and the odd digit after it is dropped.
    EXPECT_EQ(root->find("hex")->getHexData(), std::vector<uint8_t>{10});
    EXPECT_TRUE(root->find("bad")->getHexData().empty());
    EXPECT_EQ(root->find("absent"), nullptr);
}
