#include "ui/values/JsonArchive.h"

#include <cstdio>
#include <sstream>
#include <stdexcept>

#include "ui/values/PageLimits.h"

namespace rapidjson {

template <class Stream>
class BasicIStreamWrapper;

// cereal parses through this class. RapidJSON's own goes through istream::peek and get for every character,
// which doubles the time that the pages take to load; this one reads from the stream's buffer.
template <>
class BasicIStreamWrapper<std::istream> {
public:
    using Ch = char;

    explicit BasicIStreamWrapper(std::istream& stream) : buffer(*stream.rdbuf()) {}

    char Peek() const { return zeroAtEnd(buffer.sgetc()); }
    char Take() {
        ++taken;
        return zeroAtEnd(buffer.sbumpc());
    }
    size_t Tell() const { return taken; }

    // Only called for parsing in place, which cereal doesn't do.
    char* PutBegin() { return nullptr; }
    void Put(char) {}
    size_t PutEnd(char*) { return 0; }

private:
    static char zeroAtEnd(int character) { return character == EOF ? '\0' : char(character); }

    std::streambuf& buffer;
    size_t taken = 0;
};

}  // namespace rapidjson

// The iterative parser can't overflow the stack, however deep a file nests. Invalid UTF-8 and NaN are
// refused.
// Floats need no full precision, and that parser reads outside its tables for numbers such as 1e-349.
#define RAPIDJSON_PARSE_DEFAULT_FLAGS (kParseIterativeFlag | kParseValidateEncodingFlag)
#include <cereal/archives/json.hpp>

namespace Zel {

struct JsonArchive::Parser {
    explicit Parser(std::string_view text) : stream(std::string(text)), archive(stream) {}

    cereal::JSONInputArchive& at(const char* name) {
        archive.setNextName(name);
        return archive;
    }

    std::istringstream stream;
    cereal::JSONInputArchive archive;
};

JsonArchive::JsonArchive(std::string_view text) : parser(std::make_unique<Parser>(text)) {}

JsonArchive::~JsonArchive() = default;

void JsonArchive::load(const char* name, int32_t& value) {
    parser->at(name).loadValue(value);
}

void JsonArchive::load(const char* name, uint32_t& value) {
    parser->at(name).loadValue(value);
}

void JsonArchive::load(const char* name, float& value) {
    parser->at(name).loadValue(value);
}

void JsonArchive::load(const char* name, bool& value) {
    parser->at(name).loadValue(value);
}

void JsonArchive::load(const char* name, juce::String& value) {
    std::string text;
    parser->at(name).loadValue(text);
    value = juce::String(juce::CharPointer_UTF8(text.c_str()));
}

void JsonArchive::loadObject(const char* name, const Reader& loadMembers) {
    parser->at(name).startNode();
    loadMembers();
    parser->archive.finishNode();
}

void JsonArchive::loadList(const char* name, const Reader& loadElement) {
    parser->at(name).startNode();
    loadEnteredList(loadElement);
}

void JsonArchive::loadOptionalList(const char* name, const Reader& loadElement) {
    try {
        parser->at(name).startNode();
    } catch (const cereal::Exception&) {
        return;
    }
    loadEnteredList(loadElement);
}

void JsonArchive::loadEnteredList(const Reader& loadElement) {
    cereal::size_type size = 0;
    parser->archive.loadSize(size);
    for (cereal::size_type i = 0; i < size; ++i) loadElement();
    parser->archive.finishNode();
}

void JsonArchive::loadOptional(const Reader& loadScalar) {
    try {
        loadScalar();
    } catch (const cereal::Exception&) {
        // The field keeps the value it had.
    }
}

namespace {

uint32_t loadVersionBetween(JsonArchive& archive, uint32_t lowest, uint32_t highest) {
    uint32_t version = 0;
    archive.load("version", version);
    if (version < lowest || version > highest) throw std::domain_error("Unsupported version");
    return version;
}

}  // namespace

uint32_t loadVersion(JsonArchive& archive, uint32_t highest) {
    return loadVersionBetween(archive, 0, highest);
}

void requireVersion(JsonArchive& archive, uint32_t version) {
    loadVersionBetween(archive, version, version);
}

void loadString(JsonArchive& archive, const char* name, juce::String& text) {
    archive.load(name, text);
    if (text.length() > PageLimits::textLength) throw std::length_error("Text is too long");
}

void loadStringList(JsonArchive& archive, const char* name, std::vector<juce::String>& texts) {
    texts.clear();
    archive.loadList(name, [&] { loadString(archive, nullptr, texts.emplace_back()); });
}

juce::Colour parseColour(const juce::String& text) {
    return juce::Colour(juce::CharacterFunctions::HexParser<uint32_t>::parse(text.getCharPointer()));
}

void loadColour(JsonArchive& archive, const char* name, juce::Colour& colour) {
    juce::String text;
    archive.load(name, text);
    colour = parseColour(text);
}

void loadEnumByName(JsonArchive& archive, const char* name, EnumCerealisationWrapper::WrapperBase&& field) {
    juce::String text;
    archive.load(name, text);
    field.fromName(text);
}

}  // namespace Zel
