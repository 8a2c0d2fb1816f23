#include "engine/parameters/SteppedTypes.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Zel::H3M;

namespace {
const kxParameterTypeInt semitones{-24, 24, "%+d", "semi", 12}, mutes{1, 8};
const kxParameterTypeOnOff onOff;
const kxParameterTypeOff123 channel{"OMNI", 0, 16}, group{"Off", 1, 8};
const kxParameterTypeNote note, noteOrNone{-1, 127};
}  // namespace

TEST(SteppedTypes, RoundToTheNearestStep) {
    EXPECT_EQ(mutes.toStep(0.5f), 5);
    EXPECT_FLOAT_EQ(mutes.fromStep(5), 4.0f / 7.0f);
    for (int32_t step = -1; step <= 127; ++step)
        EXPECT_EQ(noteOrNone.toStep(noteOrNone.fromStep(step)), step);
    for (const float x : {-1.0f, NAN, 7.0f, INFINITY}) EXPECT_EQ(mutes.toStep(x), x > 0.0f ? 8 : 1) << x;
}

TEST(SteppedTypes, ShowAndReadTheirTexts) {
    const struct {
        const kxParameterType& type;
        int32_t step;
        const char* text;
    } cases[] = {
        {semitones, 0, "0"}, {semitones, 5, "+5"},  {semitones, -24, "-24"}, {onOff, 0, "Off"},
        {onOff, 1, "On"},    {channel, 0, "OMNI"},  {channel, 16, "16"},     {group, 1, "Off"},
        {group, 2, "2"},     {note, 60, "C3"},      {note, 61, "C#3"},       {note, 0, "C-2"},
        {note, 127, "G8"},   {noteOrNone, -1, "-"},
    };
    for (const auto& [type, step, text] : cases) {
        EXPECT_EQ(type.formatValue(type.fromStep(step)), text);
        EXPECT_EQ(type.toStep(type.parseText(text, 0.3f)), step) << text;
    }
    EXPECT_EQ(semitones.toStep(semitones.parseText("99999999999", 0.0f)), 24);
    EXPECT_EQ(semitones.toStep(semitones.nudge(0.5f, -1, 2)), -12);
}

TEST(SteppedTypes, ReadNotesInEverySpelling) {
    for (const char* text : {" c#3", "Db3", "db 3", "61"})
        EXPECT_EQ(note.toStep(note.parseText(text, 0.0f)), 61) << text;
    for (const char* text : {"C", "", "x", "#3"}) EXPECT_EQ(note.parseText(text, -1.0f), -1.0f) << text;
    EXPECT_EQ(note.parseText("c99999999999", 0.0f), 1.0f);

    kxParameterTypeNote::setOctaveOfMiddleC(0);
    EXPECT_EQ(note.formatValue(note.fromStep(60)), "60");
    EXPECT_EQ(note.toStep(note.parseText("C3", 0.0f)), 60);
    kxParameterTypeNote::setOctaveOfMiddleC(4);
    EXPECT_EQ(note.formatValue(note.fromStep(60)), "C4");
    EXPECT_EQ(note.toStep(note.parseText("C4", 0.0f)), 60);
    kxParameterTypeNote::setOctaveOfMiddleC(3);
}

TEST(SteppedTypes, ChoicesAreFoundByTheirStart) {
    const kxParameterTypeString shapes{"Sine|Triangle|Square|Ramp Up|Ramp Down"},
        repeats{"Off|2|3|20|Held|Inf"};
    const kxParameterTypeString none{""};
    const struct {
        const kxParameterTypeString& type;
        const char* typed;
        const char* choice;
    } cases[] = {
        {shapes, "s", "Sine"},
        {shapes, " sq", "Square"},
        {shapes, "ramp d", "Ramp Down"},
        {shapes, "RAMPDOWN", "Ramp Down"},
        {repeats, "2", "2"},
        {repeats, "in", "Inf"},
    };
    for (const auto& [type, typed, choice] : cases)
        EXPECT_EQ(type.formatText(type.parseText(typed, 0.0f)), std::string(choice) + " ") << typed;
    EXPECT_EQ(shapes.parseText("xyz", -1.0f), -1.0f);
    EXPECT_EQ(shapes.getStrings().size(), 5u);
    EXPECT_EQ(shapes.formatValue(0.5f), "Square");
    EXPECT_EQ(none.formatText(0.5f), "");
    EXPECT_EQ(none.parseText("x", 0.5f), 0.5f);
}

TEST(SteppedTypes, ListsTakeNewChoices) {
    kxParameterTypeString list{"A|B"};
    list.setStrings("One|Two|Three");
    EXPECT_EQ(list.formatValue(1.0f).string(), "Three");
    list.setStrings("");
    EXPECT_TRUE(list.getStrings().empty());
    EXPECT_EQ(list.getStepCount(), 2);
}
