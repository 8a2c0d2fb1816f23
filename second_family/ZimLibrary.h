#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "second_family/ZimPatch.h"

// The second engine family keeps its patches in a tree of groups and categories. On disk each has a folder
// that is named by its position, and each level a list file with the names. A name is any bytes and never
// part of a path. A parent's display names and its children have the same order.
//
// A save numbers folders and files anew, but writes only dirty patches: call setDirty for what has moved. One
// thread at a time.
namespace Zel {

struct ZimCategory {
    std::string folder() const { return parentFolder + separator + folderName; }
    void loadPatchList();
    void rename(std::string newFolderName);
    void moveTo(std::string newParentFolder);
    void setDirty(bool isDirty);
    bool save();  // what couldn't be written stays dirty

    std::string folderName;
    std::string displayName;
    std::string parentFolder;
    char separator = '/';
    bool dirty = false;
    std::vector<std::string> patchDisplayNames = {};  // led by the slot's number for a patch that has one
    std::vector<ZimPatch> patches = {};
};

struct ZimGroup {
    ZimGroup(std::string folderName, std::string displayName, std::string parentFolder, char separator);
    ZimGroup(ZimGroup&&) = default;  // a copy's slots would point to the patches of the original

    std::string folder() const { return parentFolder + folderName; }
    ZimCategory& addCategory(std::string name);  // an empty one
    void loadCategoryList();
    void rename(std::string newFolderName);
    void rebuildSlots();  // the first patch keeps a slot that several claim
    void setDirty(bool isDirty);
    bool save();  // what couldn't be written stays dirty

    std::string folderName;
    std::string displayName;
    std::string parentFolder;  // ends with the separator
    char separator;
    bool dirty = false;
    std::array<ZimPatch*, ZimPatch::slotCount> slots = {};
    std::vector<std::string> categoryDisplayNames;
    std::vector<ZimCategory> categories;
};

struct ZimLibrary {
    // Loads the library. Both folders end with the separator; an empty factory folder stands for none.
    ZimLibrary(std::string factoryFolder, std::string libraryFolder, char separator);

    // A library folder without a list of groups is filled from the factory's dump.
    void load();
    // The list of groups is written last, and only when all below it was: else the next load imports again.
    bool save();
    void importDump(const std::string& path);  // adds its groups
    ZimGroup& addGroup(std::string name);      // an empty one
    bool hasGroupNamed(std::string_view name) const;
    void setDirty(bool isDirty);

    ZimPatch resetPatch, sessionPatch;  // only ever loaded
    bool dirty = false;
    std::string libraryFolder, factoryFolder;
    char separator;
    size_t currentGroup = 0;
    std::vector<std::string> groupDisplayNames;
    std::vector<ZimGroup> groups;
};

}  // namespace Zel
