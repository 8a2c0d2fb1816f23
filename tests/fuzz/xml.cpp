#include <cstdlib>

#include "engine/xml/XmlTree.h"

using namespace Zel::H3M;

namespace {

void readValues(const H3XmlNode& node) {
    node.getInt(0);
    node.getFloat(0.0f);
    node.getBool(false);
    node.getHexData();
    for (const H3XmlNode& child : node.children) readValues(child);
}

// Takes away what the engine never writes and would not read back alike: attributes without a text, and texts
// beside elements.
void simplify(H3XmlNode& node) {
    node.children.remove_if([](const H3XmlNode& child) { return child.isAttribute && !child.text; });
    for (H3XmlNode& child : node.children) {
        simplify(child);
        if (!child.isAttribute) node.text.reset();
    }
}

}  // namespace

// Any bytes are read without harm, and a document that was read stays the same when it is saved and loaded.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    auto root = parseXml({reinterpret_cast<const char*>(data), size});
    if (!root) return 0;
    readValues(*root);
    simplify(*root);
    const std::string saved = root->writeDocument();
    const auto loaded = parseXml(saved);
    if (!loaded || loaded->writeDocument() != saved) std::abort();
    return 0;
}
