#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Zel {

// A value of a patch, known by a four-character code. Only the field of its own type means anything.
struct ZimParameter {
    enum Type : int32_t { Integer, Real, Text, Valueless };  // also the types of their lines

    std::string key;
    double realValue = 0.0;
    int32_t integerValue = 0;
    std::string textValue;  // one word, of which four characters are written
    Type type = Integer;
};

// A row of numbers that the library keeps without knowing what they mean.
struct ZimLineRecord {
    int32_t headA = 0, headB = 0;
    int32_t codeNumber = 0;
    int32_t bits = 0;          // only bits 1 to 3 are written
    int32_t extraInt = 0;      // not stored
    float extraReal = 127.0f;  // not stored
    std::array<float, 6> reals = {};
    std::array<int32_t, 4> first = {}, second = {};  // element 0 is not stored
    std::string code;                                // at most four characters
};

// A sound of the second engine family, as its ".zim" file holds it: one line for each value, led by the
// number of the line's type. Nothing here plays it.
class ZimPatch {
public:
    static constexpr int32_t noSlot = -1, slotCount = 128;

    // From its file. It keeps the display name when the file is missing or names none.
    ZimPatch(std::string fileName, std::string displayName, std::string folder, char separator);
    // From a dump, whose name wins over that in the text.
    ZimPatch(std::string fileName, std::string patchName, std::string folder, char separator,
             std::string_view text);

    std::string path() const { return folder + separator + fileName + ".zim"; }
    void load();        // changes nothing when the file doesn't open
    bool save() const;  // writes a dirty patch; false when that fails

    void parseText(std::string_view text);
    std::string writeText() const;

    std::string fileName;  // without the extension: its position in its category
    std::string folder;
    char separator;
    bool dirty = false;

    // These are named after the types of their lines.
    std::array<int32_t, 4> values10 = defaultValues10;
    std::array<float, 2> values16 = {};
    float value17 = 0.0f;
    int32_t value11 = 0, value12 = 0;

    int32_t slot = noSlot;  // its place in the table of its group
    std::string name;
    std::string notes;  // a CR separates their lines
    std::string author, date;
    std::vector<ZimLineRecord> lineRecords;
    std::vector<ZimParameter> parameters;

private:
    static constexpr std::array<int32_t, 4> defaultValues10 = {0, 24, 0, 24};

    void parseLine(int32_t type, std::string_view line);
};

}  // namespace Zel
