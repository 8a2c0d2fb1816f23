#include <gtest/gtest.h>

#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/PageTexts.h"
#include "tests/support/ui/TestPictures.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/pages/files/PageData.h"

using namespace Zel;
using namespace PageTexts;

namespace {

void describe(juce::String& text, const TextStyleData& style) {
    text << style.font.name << " " << style.font.style << " " << juce::String(style.font.height, 2) << " "
         << style.colour.toString() << " " << style.justification.getFlags();
}

void describe(juce::String& text, const ComponentDataVariant& data) {
    text << int(data.index()) << " " << recordOf(data).name << " " << recordOf(data).getHandleNames().at(0)
         << " ";
    if (const auto* custom = std::get_if<CustomComponentData>(&data)) text << custom->typeName;
    if (const auto* knob = std::get_if<ConnectableKnobData>(&data))
        text << knob->filmStrip << " " << knob->numFrames << " " << int(knob->showsTooltip);
    if (const auto* button = std::get_if<ConnectableButtonData>(&data))
        text << button->onImage << " " << button->offImage << " " << button->buttonId << "/"
             << button->numButtonsInGroup;
    if (const auto* slider = std::get_if<ConnectableEditNumberSliderData>(&data))
        describe(text, slider->textStyle);
    if (const auto* box = std::get_if<ConnectableComboBoxData>(&data))
        describe(text << int(box->style) << " " << box->backgroundColour.toString() << " ", box->textStyle);
}

// A line for everything that a legacy file can set.
std::string describe(const PageData& page) {
    juce::String text;
    for (const auto& [index, tab] : page.tabs)
        text << int(index.index) << "," << int(index.subIndex) << " " << tab.tabName << " "
             << tab.componentName << " " << tab.initialSize.toString() << "\n";
    for (const auto& [handle, items] : page.replacementStrings)
        for (const juce::String& item : items) text << handle << " " << item << "\n";
    for (const auto& [name, definition] : page.localComponentDefinitions) {
        text << name;
        for (const auto& state : {definition.backgroundData.focussed, definition.backgroundData.unfocussed})
            text << " " << state.colour.toString() << " " << state.image;
        for (const ComponentDefinition& child : definition.componentsData)
            describe(text << "\n  " << child.bounds.bounds.toString() << " "
                          << int(child.bounds.acceptsHWFocus) << " ",
                     child.data);
        text << "\n";
    }
    return text.toStdString();
}

struct LegacyPage : testing::Test {
    LegacyPage() {
        files.write("back.png", encodedImage(plainImage(300, 100, juce::Colours::grey)));
        files.write("knob.png", encodedImage(greyFilmStrip(48, 48, 4)));
        files.write("on.png", encodedImage(plainImage(20, 10, juce::Colours::red)));
        files.write("off.png", encodedImage(plainImage(5, 5, juce::Colours::black)));
    }

    PageData readFile(const std::string& xml) {
        return readPageDataFile(juce::File(files.write("page.XML", xml)));
    }
    PageData read(const std::string& panels) {
        return readFile(
            "<?xml version='1.0'?><!DOCTYPE Gui><Gui><Panels><BackgroundColor>ff102030</BackgroundColor>" +
            panels + "</Panels></Gui>");
    }
    static std::string panel(const std::string& attributes, const std::string& contents = "") {
        return "<Panel " + attributes + "><Background>back.png</Background>" + contents + "</Panel>";
    }
    TextStyleData styleOfSlider(const std::string& contents) {
        const PageData page = read(panel("number='1' name='P'", "<Slider>" + contents + "</Slider>"));
        return std::get<ConnectableEditNumberSliderData>(
                   page.localComponentDefinitions.at("P (inner)").componentsData.at(0).data)
            .textStyle;
    }

    TemporaryFolder files;
    const std::string pictures = "<Image>off.png</Image><ImageSelected>on.png</ImageSelected>";
};

}  // namespace

TEST_F(LegacyPage, GivesTheSameDataAsTheJsonFileThatMeansTheSame) {
    const PageData legacy = read(panel("number='3' subnumber='2' name='Osc'", R"(
        <BackgroundSelected>lit.png</BackgroundSelected><YOffset>10</YOffset>
        <Slider name="s"><Width>30</Width><Height>8</Height><TextColor>ffffffff</TextColor></Slider>
        <ComboBox name="c"><Parameter>9</Parameter><Item>A &amp; B</Item><Item/><!-- <Item>x</Item> --><Item>C</Item>
            <TextColor>ffffffff</TextColor><TextStyle>Light</TextStyle><TextJustify>centred top</TextJustify></ComboBox>
        <ComboBox><Parameter>-1</Parameter></ComboBox>
        <RadioGroup name="r"><Parameter>8</Parameter><NumItems>2</NumItems><ItemDistance>30</ItemDistance>)" +
                                                                                  pictures + R"(</RadioGroup>
        <Button name="b"><XPos>5</XPos>)" + pictures + R"(</Button><Button><Image>off.png</Image></Button>
        <knob name="k"><XPos>100</XPos><YPos>50</YPos><Parameter>7</Parameter><Image>knob.png</Image>
            <NumFrames>4</NumFrames><Tooltip>FALSE</Tooltip></knob><Knob><Image>knob.png</Image></Knob>)"));

    const auto button = [](const char* name, const char* bounds, const char* handle, int id, int count) {
        return child("GuiButton", name, bounds, "",
                     {{"handleName", handle},
                      {"onImage", "on.png"},
                      {"offImage", "off.png"},
                      {"buttonId", id},
                      {"numButtonsInGroup", count}});
    };
    const auto textStyle = [](const char* style, double height, const char* justification) {
        return json{{"font", {{"style", style}, {"height", height}}}, {"justification", justification}};
    };
    const std::vector<json> controls = {
        child("GuiKnob", "k", "76 26 48 48", "",
              {{"handleName", "Parameter 7"}, {"filmStrip", "knob.png"}, {"numFrames", 4}}),
        button("b", "5 0 20 10", "Parameter 0", 1, 1),
        button("r", "0 0 20 10", "Parameter 8", 0, 2),
        button("r", "0 30 20 10", "Parameter 8", 1, 2),
        child("GuiComboBox", "c", "0 0 0 0", "",
              {{"handleName", "Parameter 9"},
               {"style", "outlined"},
               {"backgroundColour", ""},
               {"textStyle", textStyle("Light", 14.06, "top horizontallyCentred")}}),
        child("EditNumberSlider", "s", "0 0 30 8", "",
              {{"handleName", "Parameter 0"},
               {"textStyle", textStyle("SemiBold", 13, "left verticallyCentred")}})};
    const json inner =
        withBounds(child("Osc (inner)", "Osc", "0 10 300 100", "", {{"handleName", "Invalid"}}),
                   {{"acceptsHWFocus", "No"}});
    const json page = pageFile(
        {{"Osc", definition({inner}, {{"backgroundData", background("ff102030")}})},
         {"Osc (inner)",
          definition(controls, {{"backgroundData", background("ff102030", "back.png", "lit.png")}})}},
        {tab("Osc", "0 0 300 110", 2, {{"fnKeySubIndex", 1}})},
        {{"replacementStrings", keysAndValues(Definitions{{"Parameter 9", json::array({"A & B", "C"})}})}});
    EXPECT_EQ(describe(legacy), describe(parsePageData(page.dump(), legacy.folder)));
}

TEST_F(LegacyPage, PanelsOfOneColumnShareATab) {
    const PageData page =
        read(panel("number='1' name='N' subnumber='9'") + panel("number='2'", "<YOffset>100</YOffset>") +
             panel("number='3' name='N'", "<XOffset>5</XOffset>") +
             panel("number='4' subnumber='0'", "<XOffset>6</XOffset>") +
             panel("number='33'", "<XOffset>7</XOffset>") + "<Panel number='5'><XOffset>8</XOffset></Panel>");
    EXPECT_TRUE(describe(page).starts_with(
        "0,3 N N 0 0 300 200\n2,0 N N* 0 0 300 200\n3,-1 Panel 4,0 Panel 4,0 0 0 300 200\nN "))
        << describe(page);
    EXPECT_EQ(page.localComponentDefinitions.at("N").componentsData.size(), 2u);
    EXPECT_TRUE(page.localComponentDefinitions.contains("N (inner)*"));
}

TEST_F(LegacyPage, TextStylesFollowTheirWordsAndTheFont) {
    const std::pair<std::string, int> justifications[] = {{"centred", 36},       {"centred bottom left", 20},
                                                          {"right centred", 34}, {"top bottom right", 10},
                                                          {"left right", 1},     {"Top", 33}};
    for (const auto& [words, flags] : justifications)
        EXPECT_EQ(styleOfSlider("<TextJustify>" + words + "</TextJustify>").justification.getFlags(), flags)
            << words;
    const HeadlessGui gui;
    const std::pair<std::string, int> styles[] = {
        {"Regular", 6}, {"Medium", 7}, {"Black", 7}, {"Bold", 1}, {"ThinItalic", 10}};
    for (const auto& [name, style] : styles) {
        const FontData font =
            styleOfSlider("<TextSize>20</TextSize><TextStyle>" + name + "</TextStyle>").font;
        EXPECT_EQ(font.style, style);
        EXPECT_EQ(font.height, 23.4375f);
    }
}

TEST_F(LegacyPage, HostileFilesAreRefused) {
    const auto deep = [](const char* level) {
        return "<Gui><Panels/>" + juce::String::repeatedString(level, 100000).toStdString();
    };
    const std::string texts[] = {
        "",
        "<Gui/>",
        "<Gui><a broken b='<?hint?>text'/><Panels/></Gui>",
        "<Gui><?hint?>text<Panels/></Gui>",
        deep("\xC0\xBCg>"),
        deep("<a>"),
        deep("<a b='/>'>"),
        deep("<a><!-- </a> -->"),
        deep("<a><![CDATA[</a>]]>"),
        deep("<a>&</a>;"),
        deep("<a <!-- /> --> >"),
        "<!DOCTYPE a [<!ENTITY e \"&e;\">]><Gui><Panels>&e;</Panels></Gui>",
        "<Gui><Panels>" +
            panel("number='1'",
                  "<RadioGroup><NumItems>2147483647</NumItems><ItemDistance>2147483647</ItemDistance>" +
                      pictures + "</RadioGroup>") +
            "</Panels></Gui>"};
    for (const std::string& text : texts)
        EXPECT_THROW(readFile(text), PageDataException) << text.substr(0, 50);
}
