#include "second_family/ZimDumpReader.h"

#include <optional>

#include "engine/util/LineScanner.h"

namespace Zel {

using H3M::LineScanner;
using H3M::takeLine;

namespace {

constexpr size_t longestBlockName = 254, longestSectionName = 255;

// Returns what stands before the marker, and takes the text off up to the end of the marker's line. A marker
// counts anywhere in a line.
std::optional<std::string_view> takeUpTo(std::string_view& text, std::string_view marker) {
    const size_t place = text.find(marker);
    if (place == text.npos) return {};
    const std::string_view before = text.substr(0, place);
    text.remove_prefix(place);
    takeLine(text);
    return before;
}

// What stands between "Start: name" and "End: name".
struct Block {
    std::string name;
    std::string_view body;
};

// Takes the next complete block off the text, or nothing.
std::optional<Block> takeBlock(std::string_view& text, std::string_view startMarker,
                               std::string_view endMarker) {
    const size_t start = text.find(startMarker);
    if (start == text.npos) return {};
    std::string_view rest = text.substr(start + startMarker.size());
    const std::string_view name = takeLine(rest);
    const std::optional<std::string_view> body = takeUpTo(rest, std::string(endMarker).append(name));
    if (!body) return {};
    text = rest;
    return Block{std::string(name.substr(0, longestBlockName)), *body};
}

void readPatches(ZimCategory& category, std::string_view text) {
    while (const std::optional<Block> patch = takeBlock(text, "Start Patch: ", "End Patch: ")) {
        category.patchDisplayNames.push_back(patch->name);
        category.patches.emplace_back(std::to_string(category.patches.size()), patch->name, category.folder(),
                                      category.separator, patch->body);
    }
}

void readCategories(ZimGroup& group, std::string_view text) {
    while (const std::optional<Block> category = takeBlock(text, "Category Dump: ", "End Category Dump: "))
        readPatches(group.addCategory(category->name), category->body);
}

}  // namespace

ZimDumpReader::ZimDumpReader(ZimLibrary& library) : library(library) {
    for (const std::string& name : library.groupDisplayNames) takenNames[name] = 0;
}

void ZimDumpReader::read(std::string_view dump) {
    float version = 0.0f;
    if (LineScanner(takeLine(dump)).scan("Quorvex Tonal Version %f Dump", version) == 0) return;

    const size_t firstNew = library.groups.size();
    bool wasComplete = false;  // other lines are skipped only after a section
    do {
        const std::string_view line = takeLine(dump);
        int32_t count = 0;
        if (LineScanner(line).scan("Multi Group: %d", count))
            wasComplete = readGroupSection(dump, count);
        else if (LineScanner(line).scan("Multi Category: %d", count))
            wasComplete = readCategorySection(dump);
        else if (LineScanner(line).scan("Multi Patch: %d", count))
            wasComplete = readPatchSection(dump);
    } while (wasComplete && !dump.empty());

    for (size_t position = firstNew; position < library.groups.size(); ++position) {
        library.groups[position].rebuildSlots();
        library.groups[position].setDirty(true);
    }
    if (library.currentGroup < firstNew) library.groups[library.currentGroup].rebuildSlots();
}

bool ZimDumpReader::readGroupSection(std::string_view& text, int32_t groupCount) {
    while (groupCount > 0 && readGroupDump(text)) --groupCount;
    return takeLine(text).starts_with("End Multi Group:");
}

bool ZimDumpReader::readGroupDump(std::string_view& text) {
    const std::optional<Block> group = takeBlock(text, "Group Dump: ", "End Group Dump: ");
    if (group) readCategories(addGroup(group->name), group->body);
    return group.has_value();
}

bool ZimDumpReader::readCategorySection(std::string_view& text) {
    const std::string_view groupName = takeLine(text).substr(0, longestSectionName);
    const std::optional<std::string_view> body = takeUpTo(text, "End Multi Category:");
    if (body) readCategories(addGroup(groupName), *body);
    return body.has_value();
}

bool ZimDumpReader::readPatchSection(std::string_view& text) {
    const std::string_view groupName = takeLine(text).substr(0, longestSectionName);
    const std::string categoryName(takeLine(text).substr(0, longestSectionName));
    const std::optional<std::string_view> body = takeUpTo(text, "End Multi Patch:");
    if (body) readPatches(addGroup(groupName).addCategory(categoryName), *body);
    return body.has_value();
}

ZimGroup& ZimDumpReader::addGroup(std::string_view name) {
    const auto [taken, isFree] = takenNames.try_emplace(std::string(name), 0);
    if (isFree) return library.addGroup(taken->first);
    for (;;) {
        const std::string numbered = taken->first + " " + std::to_string(++taken->second);
        if (takenNames.try_emplace(numbered, 0).second) return library.addGroup(numbered);
    }
}

}  // namespace Zel
