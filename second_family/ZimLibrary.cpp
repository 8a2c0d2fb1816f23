#include "second_family/ZimLibrary.h"

#include <algorithm>

#include "second_family/ZimDumpReader.h"
#include "second_family/ZimFiles.h"

namespace Zel {

namespace {

constexpr const char* groupList = "groupList";
constexpr const char* categoryList = "catagoryList";  // existing libraries spell it so
constexpr const char* patchList = "patchList";

// Gives groups or categories the folders of their positions and saves them there.
template <class Child>
bool saveChildren(std::vector<Child>& children) {
    bool areSaved = true;
    for (size_t position = 0; position < children.size(); ++position) {
        Child& child = children[position];
        child.rename(std::to_string(position));
        areSaved &= ZimFiles::makeFolder(child.folder()) && child.save();
    }
    return areSaved;
}

}  // namespace

// Category

void ZimCategory::loadPatchList() {
    patchDisplayNames = ZimFiles::readList(folder() + separator + patchList);
    patches.clear();
    for (const std::string& name : patchDisplayNames)
        patches.emplace_back(std::to_string(patches.size()), name, folder(), separator);
}

void ZimCategory::rename(std::string newFolderName) {
    folderName = std::move(newFolderName);
    moveTo(parentFolder);
}

void ZimCategory::moveTo(std::string newParentFolder) {
    parentFolder = std::move(newParentFolder);
    for (ZimPatch& patch : patches) patch.folder = folder();
}

void ZimCategory::setDirty(bool isDirty) {
    dirty = isDirty;
    for (ZimPatch& patch : patches) patch.dirty = isDirty;
}

bool ZimCategory::save() {
    std::vector<std::string> names;
    bool areSaved = true;
    for (ZimPatch& patch : patches) {
        patch.fileName = std::to_string(names.size());
        names.push_back(patch.name);
        patch.dirty = !patch.save();
        areSaved &= !patch.dirty;
    }
    dirty = !(areSaved && ZimFiles::writeList(folder() + separator + patchList, names, "No Patch"));
    return !dirty;
}

// Group

ZimGroup::ZimGroup(std::string folderName, std::string displayName, std::string parentFolder, char separator)
    : folderName(std::move(folderName)),
      displayName(std::move(displayName)),
      parentFolder(std::move(parentFolder)),
      separator(separator) {}

ZimCategory& ZimGroup::addCategory(std::string name) {
    categoryDisplayNames.push_back(name);
    categories.push_back({std::to_string(categories.size()), std::move(name), folder(), separator});
    return categories.back();
}

void ZimGroup::loadCategoryList() {
    categoryDisplayNames.clear();
    categories.clear();
    for (std::string& name : ZimFiles::readList(folder() + separator + categoryList))
        addCategory(std::move(name)).loadPatchList();
    rebuildSlots();
}

void ZimGroup::rename(std::string newFolderName) {
    folderName = std::move(newFolderName);
    for (ZimCategory& category : categories) category.moveTo(folder());
}

void ZimGroup::rebuildSlots() {
    constexpr size_t longestName = 199;
    slots = {};
    for (ZimCategory& category : categories) {
        for (size_t position = 0; position < category.patches.size(); ++position) {
            ZimPatch& patch = category.patches[position];
            if (size_t(patch.slot) >= slots.size() || slots[size_t(patch.slot)]) {
                patch.slot = ZimPatch::noSlot;
                continue;
            }
            slots[size_t(patch.slot)] = &patch;
            category.patchDisplayNames[position] =
                (std::to_string(patch.slot + 1) + ": " + patch.name).substr(0, longestName);
        }
    }
}

void ZimGroup::setDirty(bool isDirty) {
    dirty = isDirty;
    for (ZimCategory& category : categories) category.setDirty(isDirty);
}

bool ZimGroup::save() {
    dirty = !(saveChildren(categories) &&
              ZimFiles::writeList(folder() + separator + categoryList, categoryDisplayNames, "?"));
    rebuildSlots();
    return !dirty;
}

// Library

// The two special patches have "w" for a separator: their files are "wreset.zim" and "wsession.zim".
ZimLibrary::ZimLibrary(std::string factoryFolder, std::string libraryFolder, char separator)
    : resetPatch("reset", "", libraryFolder, 'w'),
      sessionPatch("session", "", libraryFolder, 'w'),
      libraryFolder(std::move(libraryFolder)),
      factoryFolder(std::move(factoryFolder)),
      separator(separator) {
    load();
}

void ZimLibrary::load() {
    groupDisplayNames.clear();
    groups.clear();
    // A list that is there but doesn't open must not start the import, which would overwrite the user's
    // patches.
    if (!ZimFiles::isMissing(libraryFolder + groupList)) {
        for (std::string& name : ZimFiles::readList(libraryFolder + groupList))
            addGroup(std::move(name)).loadCategoryList();
        setDirty(false);
        return;
    }
    if (!factoryFolder.empty()) importDump(factoryFolder + "defaultLibrary");
    setDirty(true);
    if (!groups.empty()) save();
}

bool ZimLibrary::save() {
    dirty = !(saveChildren(groups) && ZimFiles::writeList(libraryFolder + groupList, groupDisplayNames, "?"));
    return !dirty;
}

void ZimLibrary::importDump(const std::string& path) {
    if (const std::optional<std::string> text = ZimFiles::readText(path)) ZimDumpReader(*this).read(*text);
}

ZimGroup& ZimLibrary::addGroup(std::string name) {
    groupDisplayNames.push_back(name);
    return groups.emplace_back(std::to_string(groups.size()), std::move(name), libraryFolder, separator);
}

bool ZimLibrary::hasGroupNamed(std::string_view name) const {
    return std::ranges::find(groupDisplayNames, name) != groupDisplayNames.end();
}

void ZimLibrary::setDirty(bool isDirty) {
    dirty = isDirty;
    for (ZimGroup& group : groups) group.setDirty(isDirty);
}

}  // namespace Zel
