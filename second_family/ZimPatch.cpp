#include "second_family/ZimPatch.h"

#include <algorithm>
#include <charconv>

#include "engine/util/LineScanner.h"
#include "engine/util/WholeFile.h"
#include "second_family/ZimFiles.h"

namespace Zel {

using H3M::LineScanner;

namespace {

// Types 0 to 3 are those of ZimParameter.
enum LineType : int32_t {
    Name = 4,
    Author = 5,
    Date = 6,
    Notes = 7,
    RecordWithoutPairs = 8,
    RecordWithoutCode = 9,
    Values10 = 10,
    Value11 = 11,
    Value12 = 12,
    OtherRecordWithoutCode = 14,
    Slot = 15,
    Values16 = 16,
    Value17 = 17,
    Record = 18,
};

constexpr size_t codeLength = 4;

// Reading

void readParameter(int32_t type, std::string_view line, std::vector<ZimParameter>& parameters) {
    constexpr size_t longestText = 15;
    ZimParameter parameter;
    parameter.type = ZimParameter::Type(type);
    std::string_view key, text;
    LineScanner scanner(line);
    if (scanner.scan("%d : %4s", type, key) < 2) return;
    if (type == ZimParameter::Integer) scanner.scan(" = %ld", parameter.integerValue);
    if (type == ZimParameter::Real) scanner.scan(" = %lf", parameter.realValue);
    if (type == ZimParameter::Text) scanner.scan(" = %s", text);
    parameter.key = key;
    parameter.textValue = text.substr(0, longestText);
    parameters.push_back(std::move(parameter));
}

ZimLineRecord readRecord(int32_t type, std::string_view line) {
    ZimLineRecord record;
    auto& reals = record.reals;
    auto &first = record.first, &second = record.second;
    std::string_view code;
    LineScanner scanner(line);
    const int32_t count = scanner.scan("%d : %d, %d, %d, %d, %f, %f, %f, %f, %f, %f", type, record.headA,
                                       record.headB, record.codeNumber, record.bits, reals[0], reals[1],
                                       reals[2], reals[3], reals[4], reals[5]);
    if (count == 11 && type != RecordWithoutPairs)
        scanner.scan(", %d, %d, %d, %d, %d, %d, %4s", first[1], second[1], first[2], second[2], first[3],
                     second[3], code);
    // The older forms have only the number of a code, and no table says what those numbers mean.
    if (type == Record)
        record.code = code;
    else
        record.codeNumber = 0;
    return record;
}

// What follows the first "=" and the character after it.
std::string textAfterEquals(std::string_view text) {
    return std::string(H3M::trimmed(text.substr(std::min(text.find('=') + 2, text.size()))));
}

// Writing

std::string fixed(double value, int decimals = 6) {
    char text[330];  // the largest double has 309 digits before its point
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed, decimals).ptr};
}

std::string written(int32_t value) {
    return std::to_string(value);
}
std::string written(float value) {
    return fixed(value);
}
std::string written(const std::string& text) {
    return text;
}

template <class First, class... Others>
void writeLine(std::string& text, int32_t type, const First& first, const Others&... others) {
    text.append(written(type)).append(" : ").append(written(first));
    (text.append(", ").append(written(others)), ...);
    text += '\n';
}

std::string keyAndValue(const ZimParameter& parameter) {
    const std::string key = parameter.key.substr(0, codeLength);
    switch (parameter.type) {
        case ZimParameter::Integer:
            return key + " = " + written(parameter.integerValue);
        case ZimParameter::Real:
            return std::string(codeLength - key.size(), ' ') + key + " = " + fixed(parameter.realValue, 15);
        case ZimParameter::Text:
            return key + " = " + parameter.textValue.substr(0, codeLength);
        default:
            return key + " = 0";
    }
}

}  // namespace

ZimPatch::ZimPatch(std::string fileName, std::string displayName, std::string folder, char separator)
    : fileName(std::move(fileName)),
      folder(std::move(folder)),
      separator(separator),
      name(std::move(displayName)) {
    load();
}

ZimPatch::ZimPatch(std::string fileName, std::string patchName, std::string folder, char separator,
                   std::string_view text)
    : fileName(std::move(fileName)), folder(std::move(folder)), separator(separator) {
    parseText(text);
    name = std::move(patchName);
}

void ZimPatch::load() {
    const std::optional<std::string> text = ZimFiles::readText(path());
    if (!text) return;
    author = date = notes = "";
    parseText(*text);
}

bool ZimPatch::save() const {
    return !dirty || H3M::replaceWholeFile(path(), writeText(), H3M::DiskSync::Later);
}

void ZimPatch::parseText(std::string_view text) {
    parameters.clear();
    lineRecords.clear();
    values10 = defaultValues10;
    values16 = {};
    value17 = 0.0f;
    slot = noSlot;

    while (!text.empty()) {
        const std::string_view fromLineOn = text, line = H3M::takeLine(text);
        int32_t type = 0;
        if (LineScanner(line).scan("%d", type) == 0) continue;
        if (type >= Name && type <= Notes && line.find('=') == line.npos) continue;
        if (type == Notes) {
            notes = textAfterEquals(fromLineOn);
            std::ranges::replace(notes, '\n', '\r');
            break;
        }
        parseLine(type, line);
    }

    if (slot < 0 || slot >= slotCount) slot = noSlot;
    if (std::ranges::find(parameters, "mvol", &ZimParameter::key) == parameters.end())
        parameters.push_back({"mvol", 1.0, 0, "", ZimParameter::Real});
}

void ZimPatch::parseLine(int32_t type, std::string_view line) {
    LineScanner scanner(line);
    switch (type) {
        case ZimParameter::Integer:
        case ZimParameter::Real:
        case ZimParameter::Text:
        case ZimParameter::Valueless:
            readParameter(type, line, parameters);
            break;
        case Name:
            name = textAfterEquals(line);
            break;
        case Author:
            author = textAfterEquals(line);
            break;
        case Date:
            date = textAfterEquals(line);
            break;
        case RecordWithoutPairs:
        case RecordWithoutCode:
        case OtherRecordWithoutCode:
        case Record:
            lineRecords.push_back(readRecord(type, line));
            break;
        case Values10:
            scanner.scan("%d : %d, %d, %d, %d", type, values10[0], values10[1], values10[2], values10[3]);
            break;
        case Value11:
            scanner.scan("%d : %d", type, value11);
            break;
        case Value12:
            scanner.scan("%d : %d", type, value12);
            break;
        case Slot:
            scanner.scan("%d : %d", type, slot);
            break;
        case Values16:
            scanner.scan("%d : %f, %f", type, values16[0], values16[1]);
            break;
        case Value17:
            scanner.scan("%d : %f", type, value17);
            break;
        default:
            break;
    }
}

std::string ZimPatch::writeText() const {
    std::string text;
    for (const ZimParameter& parameter : parameters) writeLine(text, parameter.type, keyAndValue(parameter));
    for (const ZimLineRecord& record : lineRecords) {
        const auto& reals = record.reals;
        const auto &first = record.first, &second = record.second;
        writeLine(text, Record, record.headA, record.headB, record.codeNumber, record.bits & 14, reals[0],
                  reals[1], reals[2], reals[3], reals[4], reals[5], first[1], second[1], first[2], second[2],
                  first[3], second[3], record.code);
    }
    writeLine(text, Values10, values10[0], values10[1], values10[2], values10[3]);
    writeLine(text, Value11, value11);
    writeLine(text, Value12, value12);
    writeLine(text, Slot, slot);
    writeLine(text, Values16, values16[0], values16[1]);
    writeLine(text, Value17, value17);
    writeLine(text, Name, "PatchName = " + name);
    writeLine(text, Author, "PatchAuthor = " + author);
    writeLine(text, Date, "PatchDate = " + date);
    std::string noteLines = notes;
    std::ranges::replace(noteLines, '\r', '\n');
    writeLine(text, Notes, "PatchNotes = " + noteLines);
    return text;
}

}  // namespace Zel
