/*
 * Loads component records from JSON and checks which record a type name selects, which versions
 * and members it accepts, and what it then reports. The helpers build on each other: loadInto
 * wraps a patch in a complete record and parses it as text, loaded starts from a fresh variant,
 * loadedAs picks out one record type, and failureOf turns an exception into its message. Most
 * tests are tables of type name, patch and expected text, so a new case is usually one more row.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/RecordTexts.h"
#include "ui/assets/PageAssets.h"
#include "ui/touch/records/ComponentDataVariant.h"
#include "ui/values/JsonArchive.h"

using namespace Zel;
using nlohmann::json;

namespace {

// The patch holds just the members that matter to a test; recordJson supplies the record around
// it. Going through dump makes the archive parse real text.
void loadInto(ComponentDataVariant& data, const char* type, const json& patch) {
    JsonArchive archive(json{{"data", recordJson(patch)}}.dump());
    loadComponentData(archive, "Name", type, data);
}

ComponentDataVariant loaded(const char* type, const json& patch = json::object()) {
    ComponentDataVariant data;
    loadInto(data, type, patch);
    return data;
}

template <class Record>
Record loadedAs(const char* patch) {
    // std::get throws if the type name selected another record, so a wrong mapping fails the test
    // here.
    return std::get<Record>(loaded(Record::typeName, json::parse(patch)));
}

// An empty result means that the load succeeded, which the tables below use as their sign for "no
// failure".
std::string failureOf(const char* type, const json& patch) {
    try {
        loaded(type, patch);
        return "";
    } catch (const std::exception& failure) {
        return failure.what();
    }
}

std::string joined(const std::vector<juce::String>& names) {
    return juce::StringArray(names.data(), int(names.size())).joinIntoString(" ").toStdString();
}

// Stands in for the image cache and notes the requests in the order in which they arrive. Both
// methods return null, so no picture is read and the paths need not exist.
struct RequestLog final : AssetsCacheInterface {
    std::shared_ptr<FutureImage> getImage(const juce::File& file) override {
        requests.push_back(file.getFileName());
        return nullptr;
    }
    std::shared_ptr<FutureFilmStrip> getFilmStripPainter(const juce::File& file, int numFrames) override {
        // The frame count is part of the entry, so "a*9" is a strip of nine frames.
        requests.push_back(file.getFileName() + "*" + juce::String(numFrames));
        return nullptr;
    }
    std::vector<juce::String> requests;
};

}  // namespace

TEST(Records, EveryTypeNameSelectsItsRecordAndAnyOtherACustomComponent) {
    for (size_t index = 0; index < std::size(recordTypeNames); ++index) {
        const ComponentDataVariant data = loaded(recordTypeNames[index]);
        // The table of names has to keep the order of the variant's alternatives, because the
        // position in one is compared with the index in the other.
        EXPECT_EQ(data.index(), index);
        EXPECT_EQ(recordOf(data).name, "Name");
    }
    // Matching is exact: a different case, an unknown name and an empty name all end as a custom
    // component that keeps the given text.
    for (const char* other : {"button", "Combo Box", ""})
        EXPECT_EQ(std::get<CustomComponentData>(loaded(other)).typeName, other);
}

TEST(Records, RefuseVersionsAboveTheirLimitAndThoseOfOneVersionRefuseZero) {
    // The highest accepted version by type; a type that is not listed has 1.
    const std::map<std::string, int> limits = {{"GuiButton", 2},   {"Decorator", 2}, {"EditNumberSlider", 2},
                                               {"Image", 2},       {"GuiKnob", 3},   {"Meter", 3},
                                               {"Plotter", 2},     {"Button", 2},    {"Knob", 4},
                                               {"KnobOverlay", 2}, {"Slider", 4}};
    for (const char* type : recordTypeNames) {
        const int limit = limits.contains(type) ? limits.at(type) : 1;
        EXPECT_EQ(failureOf(type, {{"version", limit + 1}}), "Unsupported version") << type;
        // At the limit a load may still fail for another reason. Button at version 2, for one,
        // misses gestureBehaviour, so this rules out the version message alone.
        EXPECT_NE(failureOf(type, {{"version", limit}}), "Unsupported version") << type;
        // Version 0 is refused exactly by the types whose limit is 1.
        EXPECT_EQ(failureOf(type, {{"version", 0}}) == "Unsupported version", limit == 1) << type;
    }
}

TEST(Records, RequireTheMembersThatTheirVersionAndTypeUse) {
    // Type, patch and the member whose absence is reported; an empty name means that the load
    // succeeds. A null in a patch makes that member count as missing. Pairs of rows show that the
    // need depends on other values: a KnobOverlay of type Slider requires polarityType, while one
    // of type FaderCapGeneric loads without it.
    const std::tuple<const char*, const char*, std::string> cases[] = {
        {"Button", R"({"version": 2})", "gestureBehaviour"},
        {"HaloDisplay", R"({"style": "Circular"})", "arcMin"},
        {"Image", R"({"version": 0})", "imageType"},
        {"Meter", R"({"version": 0})", "invert"},
        {"Knob", R"({"knobType": "ValueSlider", "textStyle": null})", "textStyle"},
        {"Knob", R"({"version": 3, "knobType": "FilmStrip", "invert": true})", "dragOrientation"},
        {"Knob", R"({"version": 3})", ""},
        {"KnobOverlay", R"({"version": 2, "overlayType": "Slider", "scaleType": "Linear"})", "polarityType"},
        {"KnobOverlay", R"({"version": 2, "overlayType": "FaderCapGeneric", "scaleType": "Linear"})", ""},
        {"Label", R"({"type": "Text"})", "text"},
        {"MenuOverlay", R"({"actions": null})", "actions"},
        {"Slider", R"({"version": 2, "sliderType": "ColourBar"})", "valueColour"},
        {"Envelope", R"({"envelopeType": "ADSFR"})", "fadeHandle"},
        {"Envelope", R"({"envelopeType": "Unknown"})", "decayFromEndHandle"},
        {"Plotter", R"({"version": 0, "dataHandle": null})", ""},
        {"Plotter", R"({"version": 2})", ""}};
    for (const auto& [type, patch, missing] : cases)
        EXPECT_EQ(failureOf(type, json::parse(patch)),
                  missing.empty() ? "" : "JSON Parsing failed - provided NVP (" + missing + ") not found")
            << type << patch;
    // The value itself is refused here, so the check is for a failure of whatever wording.
    EXPECT_NE(failureOf("Separator", {{"separatorType", "Horizontal"}}), "");
}

TEST(Records, ListTheirHandlesAndRegisterTheirPictures) {
    // Type, patch, expected handle names and expected picture requests. Pictures that the chosen
    // variety does not use are not requested: a Knob with just a filmStrip asks for none, and a
    // Slider takes its revealedImage at version 4 but not at version 2. A frame count of -3 is
    // raised to 0.
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {"GuiButton", R"({"onImage": "on", "offImage": "off"})", "Data", "on off"},
        {"Decorator", R"({"handleName": "Ignored"})", "Data", ""},
        {"Image", R"({"imageType": "FilmStrip", "image": "a"})", "", "a*1"},
        {"Image",
         R"({"version": 2, "imageType": "FilmStrip", "image": "a", "numFrames": 9, "animated": "yes"})",
         "Data", "a*9"},
        {"GuiKnob", R"({"filmStrip": "a", "numFrames": -3})", "Data", "a*0"},
        {"Meter", R"({"handleName": "Level", "inactive": "a", "active": "b"})", "Level Invalid Hold/Level",
         "a b"},
        {"XYPad", R"({"image": "a"})", "X Y", "a"},
        {"Knob", R"({"filmStrip": "a"})", "Data", ""},
        {"Knob",
         R"({"knobType": "RotatingImage", "backgroundImage": "b", "foregroundImage": "f", "imageScale": 2})",
         "Data", "b f"},
        {"Slider",
         R"({"version": 2, "sliderType": "TrackAndThumb", "thumbImage": "t", "revealedImage": "r"})", "Data",
         "t"},
        {"Slider",
         R"({"version": 4, "sliderType": "TrackAndThumb", "thumbImage": "t", "thumbTrackVisible": false,
             "revealedImage": "r", "revealType": "Bipolar"})",
         "Data", "t r"},
        {"Focus", "{}", "", ""},
        {"EnvelopeOverlay", "{}", "A D S R AS DS RS", ""}};
    for (const auto& [type, patch, handles, pictures] : cases) {
        const ComponentDataVariant data = loaded(type, json::parse(patch));
        EXPECT_EQ(joined(recordOf(data).getHandleNames()), handles) << type;
        // A new log for each row keeps the requests of earlier rows out of the comparison.
        const auto log = std::make_shared<RequestLog>();
        PageAssets assets(log);
        recordOf(data).registerAssets(assets, juce::File("/pages"));
        EXPECT_EQ(joined(log->requests), pictures) << type;
    }
}

TEST(Records, OldVersionsAndOptionalMembersHaveTheirDefaults) {
    // The patch sets no invert; the direction alone has to produce it.
    EXPECT_TRUE(loadedAs<ConnectableMeterData>(R"({"direction": "Right"})").invert);
    // Here the member is present but has no effect, unlike the version 3 film strip above, which
    // goes on to require dragOrientation.
    EXPECT_FALSE(loadedAs<TouchConnectableKnobData>(R"({"knobType": "FilmStrip", "invert": true})").invert);
    // A number is no boolean, so the optional member falls back to false, whereas the whole number
    // 1 below is accepted as a float.
    EXPECT_FALSE(
        loadedAs<TouchConnectableEnvelopeData>(R"({"forceHideShapeHandles": 1})").forceHideShapeHandles);
    EXPECT_EQ(loadedAs<TouchConnectableEnvelopeData>(R"({"forceCurveShape": 1})").forceCurveShape, 1.0f);

    // Optional members of the wrong kind, a text for dataMax and an empty object for the colour,
    // give defaults instead of failing the load.
    const auto plotter = loadedAs<ConnectablePlotterData>(
        R"({"version": 2, "dataMax": "x", "historyColour1": {}, "historyDirection": "Down", "historyTime": 2})");
    EXPECT_EQ(plotter.dataMax, 1.0f);
    EXPECT_EQ(plotter.historyColour1.getARGB(), 0xFFFF0000);
    EXPECT_EQ(plotter.historyDirection, ConnectablePlotterData::Direction::Down);
    EXPECT_EQ(plotter.historyTime, 2.0f);
}

TEST(Records, OverlaysReadTheirActions) {
    const auto menu = loadedAs<TouchConnectableMenuOverlayData>(R"({"actions": [
        {"version": 1, "onAction": "Focus Lost", "handler": "h", "handleName": "n", "additionalData": "d"}]})");
    ASSERT_EQ(menu.actions.size(), 1u);
    const TouchOverlayData::Action& action = menu.actions[0];
    EXPECT_EQ(action.onAction, TouchOverlayData::Actions::FocusLost);
    EXPECT_EQ(joined({action.handler, action.handleName, action.additionalData}), "h n d");
    // An action has a version of its own, and one that is too high fails the whole record.
    EXPECT_EQ(failureOf("MenuOverlay", json::parse(R"({"actions": [{"version": 2}]})")),
              "Unsupported version");
}

TEST(Records, AFailedLoadLeavesTheVariantAsItWas) {
    ComponentDataVariant data = loaded("Label", {{"handleName", "Kept"}});
    // This load fails because a Label of type Text needs its text. Both records are Labels, so
    // filling the existing one in place would already have overwritten the handle name.
    EXPECT_ANY_THROW(loadInto(data, "Label", {{"type", "Text"}}));
    EXPECT_EQ(std::get<TouchConnectableLabelData>(data).handleName, "Kept");
}

TEST(EnvelopeValues, EachTypeHasItsOwnValues) {
    // Rows follow the numeric order of TouchEnvelopeTypes::Type, since the row index is cast to
    // it. A type inserted in the middle of the enumeration needs its row at the same place.
    const char* const expected[] = {
        "Attack Decay DecayFromEnd AttackShape DecayShape",
        "Attack Hold Decay Sustain AttackShape DecayShape",
        "Attack Hold Decay Sustain Release AttackShape DecayShape ReleaseShape",
        "Attack Decay Sustain Release AttackShape DecayShape ReleaseShape",
        "Attack Decay Sustain Fade Release",
        "Level1 Delay Level2 Attack Level3 Decay Sustain Release Level5",
        "Delay Attack Decay1 Level1 Decay Sustain Release AttackShape Decay1Shape DecayShape ReleaseShape",
        "Delay Attack Decay Sustain Release AttackShape DecayShape ReleaseShape",
        "Delay Attack Hold Decay Sustain Release AttackShape DecayShape ReleaseShape",
        "Attack Hold Release ReleaseShape CurrentPosition Depth"};
    EnvelopeCommonData data;
    for (size_t type = 0; type < std::size(expected); ++type) {
        data.envelopeType = TouchEnvelopeTypes::Type(type);
        // Removing the prefix wherever it occurs lets the pitch envelope's row list short names
        // like the others.
        EXPECT_EQ(juce::String(joined(data.getHandleNames())).replace("PitchEnvelope", ""), expected[type]);
    }
}
