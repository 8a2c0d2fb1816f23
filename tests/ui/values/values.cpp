#include <gtest/gtest.h>

#include "ui/values/BoundsData.h"
#include "ui/values/JsonArchive.h"
#include "ui/values/TextStyleData.h"

using namespace Zel;

namespace {

std::string failureOf(const std::string& json, const std::function<void(JsonArchive&)>& read) {
    try {
        JsonArchive archive(json);
        read(archive);
        return "";
    } catch (const std::exception& failure) {
        return failure.what();
    }
}

void readOneFloat(JsonArchive& archive) {
    float value = 0.0f;
    archive.load("a", value);
}

}  // namespace

TEST(JsonArchive, ChecksVersionsTypesAndMembers) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"other": [], "version": 2})", ""},
        {R"({"version": 3})", "Unsupported version"},
        {R"({"version": 1.0})", "rapidjson internal assertion failure: data_.f.flags & kUintFlag"},
        {R"({"version": -1})", "rapidjson internal assertion failure: data_.f.flags & kUintFlag"},
        {R"({"Version": 1})", "JSON Parsing failed - provided NVP (version) not found"},
        {R"([1])", "JSON Parsing failed - provided NVP (version) not found"},
    };
    for (const auto& [json, failure] : cases)
        EXPECT_EQ(failureOf(json, [](JsonArchive& archive) { loadVersion(archive, 2); }), failure) << json;
    EXPECT_EQ(failureOf(R"({"version": 0})", [](JsonArchive& archive) { requireVersion(archive, 1); }),
              "Unsupported version");
}

TEST(JsonArchive, RefusesHostileTexts) {
    const std::string texts[] = {std::string(300000, '['), R"({"a": NaN})", "{\"a\": 1, \"b\": \"\xC3\"}",
                                 "\xEF\xBB\xBF{\"a\": 1}", ""};
    for (const std::string& text : texts) EXPECT_NE(failureOf(text, readOneFloat), "") << text.substr(0, 20);
    for (const char* tiny :
         {"0e80", "1e-349", "1e-400", "1.2345678901234567890123e-350", "123456789012345678901234567890e-999"})
        EXPECT_EQ(failureOf(std::string("{\"a\": ") + tiny + "}", readOneFloat), "") << tiny;
}

TEST(JsonArchive, GoesOnAfterOptionalMembersButNotAfterAFaultInsideAList) {
    const auto read = [](JsonArchive& archive) {
        bool flag = true;
        archive.loadOptional([&] { archive.load("flag", flag); });
        EXPECT_TRUE(flag);
        archive.loadOptionalList("list", [&] { archive.load(nullptr, flag); });
        readOneFloat(archive);
    };
    for (const char* good : {R"({"a": 4})", R"({"flag": {"a": ""}, "list": "none", "a": 4})",
                             R"({"list": [true], "flag": 0, "a": 4})"})
        EXPECT_EQ(failureOf(good, read), "") << good;
    for (const char* bad : {R"({"list": [1], "a": 4})", R"({"list": {}, "a": 4})"})
        EXPECT_NE(failureOf(bad, read), "") << bad;
}

TEST(JsonArchive, KeepsTheFirstValueOfAKey) {
    JsonArchive archive(R"({"map": [{"key": "a", "value": "\u00e4"}, {"value": "2", "key": "a"}]})");
    std::map<juce::String, juce::String> map;
    loadMap(archive, "map", map, loadString);
    EXPECT_EQ(map.size(), 1u);
    EXPECT_EQ(map["a"], juce::String::charToString(0xE4));
}

TEST(PageValues, ParsesColoursJustificationsAndRectangles) {
    const std::pair<const char*, uint32_t> colours[] = {
        {"#FF203040", 0xFF203040}, {"203040", 0x00203040}, {"", 0}, {"0x80ff0000", 0x80FF0000}};
    for (const auto& [text, argb] : colours) EXPECT_EQ(parseColour(text).getARGB(), argb) << text;

    const std::pair<const char*, int> justifications[] = {
        {"centred", 0}, {"left  top", 9}, {"horizontallyCentred\tverticallyCentred", 36}, {"Left", 0}};
    for (const auto& [text, flags] : justifications) EXPECT_EQ(parseJustification(text).getFlags(), flags);

    const std::pair<const char*, juce::Rectangle<float>> rectangles[] = {
        {"  1.5;20,30 4e1", {1.5f, 20, 30, 40}},
        {"10, 20, 30, 40", {10, 0, 20, 0}},
        {"1 2px 3", {1, 2, 3, 0}},
        {"inf nan -1e9 1e30", {0, 0, -16384, 16384}}};
    for (const auto& [text, bounds] : rectangles) EXPECT_TRUE(parseBoundsRectangle(text) == bounds) << text;
}

TEST(PageValues, ReadsATextStyle) {
    JsonArchive archive(R"({"style": {"version": 1, "colour": "ff102030", "justification": "right",
        "case": "Lower Case", "font": {"version": 1, "name": "Roboto", "style": "Light", "height": 12}}})");
    TextStyleData style;
    loadTextStyleData(archive, "style", style);
    EXPECT_TRUE(style.font == (FontData{"Roboto", FontStyle::Light, 12.0f}));
    EXPECT_EQ(style.colour.getARGB(), 0xFF102030);
    EXPECT_EQ(style.justification.getFlags(), 2);
    EXPECT_EQ(style.textCase, TextStyleData::Case::LowerCase);
}

TEST(PageValues, BoundsReadWhatTheirTypeAndVersionNeed) {
    const auto read = [](const std::string& members) {
        JsonArchive archive(R"({"acceptsHWFocus": "Children", "showWhenDataModelInvalid": "Show",
            "whenVisible": "Always", "additionalInvalidatingHandles": ["Gate"], )" +
                            members + "}");
        BoundsData data;
        loadBoundsData(archive, data);
        return data;
    };
    const BoundsData relative = read(R"("version": 2, "boundsType": "Relative", "relativeBounds": "1, 2")");
    EXPECT_EQ(relative.relativeBounds, "1, 2");
    EXPECT_EQ(relative.acceptsHWFocus, BoundsData::AcceptsFocus::Children);
    EXPECT_EQ(relative.additionalInvalidatingHandles.size(), 1u);

    const BoundsData misspelt = read(R"("version": 1, "boundsType": "relative", "bounds": "1 2 3 4")");
    EXPECT_EQ(misspelt.boundsType, BoundsData::BoundsType::Absolute);
    EXPECT_TRUE(misspelt.additionalInvalidatingHandles.empty());
    EXPECT_ANY_THROW(read(R"("version": 2, "boundsType": "Absolute", "relativeBounds": "1, 2")"));
}
