#pragma once

#include <juce_graphics/juce_graphics.h>

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "ui/values/EnumNames.h"

namespace Zel {

// Walks one JSON document. Members are found by name in the object that was entered last; a null name stands
// for the next element of a list. A missing member, a value of the wrong JSON type and a text that isn't JSON
// all throw a std::exception, after which the archive is of no further use.
class JsonArchive {
public:
    using Reader = std::function<void()>;

    explicit JsonArchive(std::string_view text);
    ~JsonArchive();

    void load(const char* name, int32_t& value);
    void load(const char* name, uint32_t& value);
    void load(const char* name, float& value);
    void load(const char* name, bool& value);
    void load(const char* name, juce::String& value);

    void loadObject(const char* name, const Reader& loadMembers);
    void loadList(const char* name, const Reader& loadElement);
    // Skips a member that is missing or a scalar. A fault inside the list still throws.
    void loadOptionalList(const char* name, const Reader& loadElement);
    // Skips a member that is missing or of the wrong type. Scalars only: the reader must enter nothing.
    void loadOptional(const Reader& loadScalar);

private:
    void loadEnteredList(const Reader& loadElement);

    struct Parser;
    std::unique_ptr<Parser> parser;
};

// Both read the member "version" and throw std::domain_error for one that isn't supported.
uint32_t loadVersion(JsonArchive& archive, uint32_t highest);
void requireVersion(JsonArchive& archive, uint32_t version);

// These throw for a text beyond the PageLimits too.
void loadString(JsonArchive& archive, const char* name, juce::String& text);
void loadStringList(JsonArchive& archive, const char* name, std::vector<juce::String>& texts);

// The hexadecimal digits of the text, as AARRGGBB. Six digits therefore make a transparent colour.
juce::Colour parseColour(const juce::String& text);
void loadColour(JsonArchive& archive, const char* name, juce::Colour& colour);

void loadEnumByName(JsonArchive& archive, const char* name, EnumCerealisationWrapper::WrapperBase&& field);
template <class E>
    requires std::is_enum_v<E>
void loadEnumByName(JsonArchive& archive, const char* name, E& field) {
    loadEnumByName(archive, name, EnumCerealisationWrapper::Wrapper<E>(field));
}

// A list of objects. The vector grows with what has been read, so a long list of junk costs no memory.
template <class T, class LoadMembers>
void loadObjectList(JsonArchive& archive, const char* name, std::vector<T>& list, LoadMembers loadMembers) {
    list.clear();
    archive.loadList(
        name, [&] { archive.loadObject(nullptr, [&] { loadMembers(archive, list.emplace_back()); }); });
}

// One element of a map, which is a list of objects with a text "key" and a "value". The first value of a key
// stays. The value is read by a function like loadString.
template <class Map, class LoadValue>
void loadMapEntry(JsonArchive& archive, Map& map, LoadValue loadValue) {
    archive.loadObject(nullptr, [&] {
        juce::String key;
        typename Map::mapped_type value;
        loadString(archive, "key", key);
        loadValue(archive, "value", value);
        map.emplace(std::move(key), std::move(value));
    });
}
template <class Map, class LoadValue>
void loadMap(JsonArchive& archive, const char* name, Map& map, LoadValue loadValue) {
    map.clear();
    archive.loadList(name, [&] { loadMapEntry(archive, map, loadValue); });
}

}  // namespace Zel
