#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "second_family/ZimLibrary.h"

namespace Zel {

// Adds the groups of a dump to a library, marked dirty. A dump is a header line and sections: whole groups,
// the categories of one new group, or the patches of one new group's only category. The first section that is
// incomplete ends the import; what was read before it stays.
class ZimDumpReader {
public:
    explicit ZimDumpReader(ZimLibrary& library);

    void read(std::string_view dump);

private:
    // Each takes what it reads off the text, and returns whether that was complete.
    bool readGroupSection(std::string_view& text, int32_t groupCount);
    bool readCategorySection(std::string_view& text);
    bool readPatchSection(std::string_view& text);
    bool readGroupDump(std::string_view& text);

    ZimGroup& addGroup(std::string_view name);  // with a number after a name that is taken

    ZimLibrary& library;
    std::map<std::string, int32_t> takenNames;  // each with the last number that was put after it
};

}  // namespace Zel
