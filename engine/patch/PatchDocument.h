#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/patch/PatchEdition.h"

namespace Zel::H3M {
struct H3XmlNode;
}

// What the readers and writers of patch documents share.
namespace Zel::H3M::PatchDocument {

// How controls that assignments start from are called, by H3AssignSource.
struct Source {
    const char* prefix;
    int32_t firstNumber;
};
inline constexpr Source sources[] = {
    {"CC", 0}, {"Edit", 1}, {"Keyswitch", 1}, {"DrumPad", 1}, {"AutoLane", 1}};

// By H3AssignMode; linear is never written.
inline constexpr const char* modes[] = {"",       "Switch", "Relative", "Proportional", "Current", "Trigger",
                                        "Toggle", "Held",   "Velocity", "Glide",        "DrumPad"};

// Reads the parameters of one object, an element each. What a text means may depend on the values before it,
// such as a rate on its sync switch: so the values of an object that plays are read by another one of its
// type, and posted.
class ValueReader {
public:
    // Sets the object itself. No audio call knows it.
    explicit ValueReader(H3PartSlot& slot) : slot(slot) {}
    // Posts to `playing` what `slot` understands.
    ValueReader(H3PartSlot& slot, std::shared_ptr<H3PartSlot> playing)
        : slot(slot), playing(std::move(playing)) {}

    void set(int32_t index, float value);
    // False when the object has no such parameter.
    bool applyParameterElement(const H3XmlNode& element);
    // The parameters of a part, between Property::loadBegins and Property::loadEnds if it has any.
    void readAll(const H3XmlNode& part);
    // The same for a part that plays; what the element leaves out goes back to its default.
    void readAllOverDefaults(const H3XmlNode& part);
    // Puts all parameters from first to last back to their defaults.
    void postDefaults(int32_t first, int32_t last);

    std::vector<PostedValue> posted;

private:
    void readValues(const H3XmlNode& part);

    H3PartSlot& slot;
    const std::shared_ptr<H3PartSlot> playing;
    int32_t lastIndex = -1;  // where the search for the next one starts: documents keep the order
};

const H3XmlNode* findAttribute(const H3XmlNode& element, std::string_view name);  // or null
const char* textOf(const H3XmlNode* node);                                        // "" for none

// Appends to the assignments of the same source.
void add(H3Assignments& assignments, std::shared_ptr<H3Assignment> assignment);

// Takes one part out of all ranges around it, and out of the tree. Parts below it move up.
void removeEntry(H3PartTree& parts, size_t index);
// Keeps the range of each part inside that of the part above it, and no part below more than 32 others: the
// audio thread plays them inside each other.
void fitDescendants(H3PartTree& parts);

template <class T>
std::shared_ptr<const T> share(T value) {
    return std::make_shared<const T>(std::move(value));
}

}  // namespace Zel::H3M::PatchDocument
