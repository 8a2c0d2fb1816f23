/*
 * Turns the XML of a part into parameter values and keeps lists of assignments and parts
 * consistent. ValueReader matches each child element to a parameter and writes its value into a
 * slot. If it was also given a playing slot, it collects the same values in posted, in the order
 * in which they have to arrive. The part list is flat: a group is a part followed by as many
 * descendants as it counts, so edits have to correct these counts.
 */
#include "engine/patch/PatchDocument.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/parameters/kxParameterType.h"
#include "engine/xml/XmlTree.h"

namespace Zel::H3M::PatchDocument {

namespace {

bool isValue(const H3XmlNode& child) {
    return !child.isAttribute && !child.nameIs("H3Assign");
}

// Always 0..1.
float readValue(const kxParameterInfo& info, const H3XmlNode& element) {
    const kxParameterType& type = *info.type;
    if (type.getStepCount() == 0) return std::clamp(element.getFloat(info.defaultValue), 0.0f, 1.0f);
    // A Step attribute takes precedence over the text. Without one, the text is a step number, or
    // one of the type's strings if it has any.
    if (const H3XmlNode* step = findAttribute(element, "Step")) return type.fromStep(step->getInt(0));
    if (type.getStrings().empty()) return type.fromStep(element.getInt(0));
    return std::clamp(type.parseText(textOf(&element), info.defaultValue), 0.0f, 1.0f);
}

bool readData(kxDSP& dsp, const kxParameterInfo& info, const H3XmlNode& element) {
    if (info.group == ParameterGroup::text) {
        // Counts the closing zero: "abc" has size 4, an empty text 1 and an element without text
        // 0.
        const int32_t size = element.text ? int32_t(element.text->size() + 1) : 0;
        return dsp.setProperty(uint32_t(info.index), textOf(&element), size);
    }
    const std::vector<uint8_t> bytes = element.getHexData();
    return dsp.setProperty(uint32_t(info.index), bytes.data(), int32_t(bytes.size()));
}

}  // namespace

const H3XmlNode* findAttribute(const H3XmlNode& element, std::string_view name) {
    const H3XmlNode* found = element.find(name);  // attributes come first
    return found && found->isAttribute ? found : nullptr;
}

const char* textOf(const H3XmlNode* node) {
    return node && node->text ? node->text->c_str() : "";
}

void ValueReader::set(int32_t index, float value) {
    slot.set(index, value);
    if (playing) posted.push_back({playing, index, value});
}

bool ValueReader::applyParameterElement(const H3XmlNode& element) {
    const int32_t index = slot.dsp->findParameter(element.name.c_str(), lastIndex + 1);
    const kxParameterInfo* info = index < 0 ? nullptr : slot.dsp->getParameterInfo(index);
    if (!info) return false;
    // Moves only on a match, so an unknown element doesn't change where the next search starts.
    lastIndex = index;
    // Parameters without a type hold text or binary data, which doesn't fit into a posted float.
    // With a playing slot it goes to that slot's object at once, ahead of the posted values.
    if (!info->type) {
        if (!readData(playing ? *playing->dsp : *slot.dsp, *info, element)) return false;
        h3DebugPrint(LogLevel::patchState, "  %s = %s", info->key, textOf(&element));
        return true;
    }
    const float value = readValue(*info, element);
    set(index, value);
    h3DebugPrint(LogLevel::patchState, "  %s = %s (%.4f)", info->key, textOf(&element), double(value));
    return true;
}

void ValueReader::readAll(const H3XmlNode& part) {
    // A part without values isn't put into the loading state at all. Otherwise 1 and 0 enclose the
    // values, in posted too.
    if (std::ranges::any_of(part.children, isValue)) {
        set(H3PartSlot::loading, 1.0f);
        readValues(part);
        set(H3PartSlot::loading, 0.0f);
    }
    if (!playing) slot.buildSnapshot();  // some parameters set others
}

void ValueReader::readAllOverDefaults(const H3XmlNode& part) {
    set(H3PartSlot::loading, 1.0f);
    // Needs a playing slot. The defaults are posted ahead of the document's values, which
    // therefore override them. They aren't written into the reader's own slot, which should be a
    // new one.
    postDefaults(0, playing->dsp->getParameterCount(true) - 1);
    readValues(part);
    set(H3PartSlot::loading, 0.0f);
}

void ValueReader::readValues(const H3XmlNode& part) {
    for (const H3XmlNode& child : part.children) {
        if (!isValue(child) || applyParameterElement(child)) continue;
        h3DebugPrint(LogLevel::patchState, "  ignored: %s = %s", child.name.c_str(), textOf(&child));
    }
    // Some values were read before the one that says what they mean.
    for (const H3XmlNode& child : part.children) {
        // Parameters whose info depends on others are read a second time, now that all the others
        // are set. In posted the corrected value follows the first one.
        const int32_t index = child.isAttribute ? -1 : slot.dsp->findParameter(child.name.c_str(), 0);
        if (index >= 0 && slot.dsp->hasDynamicParameterInfo(index)) applyParameterElement(child);
    }
}

void ValueReader::postDefaults(int32_t first, int32_t last) {
    for (int32_t index = first; index <= last; ++index) {
        const kxParameterInfo* info = playing->dsp->getParameterInfo(index);
        // Text and binary data have no default here and keep their content.
        if (info && info->type) posted.push_back({playing, index, info->defaultValue});
    }
}

void add(H3Assignments& assignments, std::shared_ptr<H3Assignment> assignment) {
    const auto bySource = [](const auto& a, const auto& b) { return a->source < b->source; };
    // The list must already be sorted by source. Adding 3 to 1, 3, 5 puts it behind the 3 that is
    // there, so equal sources keep their order.
    assignments.insert(std::ranges::upper_bound(assignments, assignment, bySource), std::move(assignment));
}

void removeEntry(H3PartTree& parts, size_t index) {
    // Removing part 3 takes one from a group at 1 with two descendants, since 1 + 2 >= 3. The
    // removed part's own descendants stay in the list.
    for (size_t before = 0; before < index; ++before)
        if (before + size_t(parts[before].descendantCount) >= index) --parts[before].descendantCount;
    parts.erase(parts.begin() + ptrdiff_t(index));
}

void fitDescendants(H3PartTree& parts) {
    constexpr size_t mostAbove = 32;
    // A stack of range ends, innermost last; the list's size at the bottom is never popped. Counts
    // 2, 5, 0, 0, 0 become 2, 1, 0, 0, 0: the first range ends at 3, which leaves part 1 room for
    // one. A part inside 32 ranges gets no descendants.
    std::vector<size_t> ends{parts.size()};  // of the ranges around the part
    for (size_t index = 0; index < parts.size(); ++index) {
        while (ends.back() <= index) ends.pop_back();
        int32_t& count = parts[index].descendantCount;
        count = ends.size() > mostAbove ? 0 : std::clamp(count, 0, int32_t(ends.back() - index - 1));
        ends.push_back(index + 1 + size_t(count));
    }
}

}  // namespace Zel::H3M::PatchDocument
