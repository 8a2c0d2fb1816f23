#include "engine/parameters/NoteValues.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

TEST(NoteValues, ReadsLongAndShortNames) {
    const std::pair<std::string_view, double> cases[] = {
        {"1/8", 0.5}, {"8", 0.5}, {"16D", 0.375},  {"1/4T", 2.0 / 3.0}, {"5/4", 5.0},
        {"Bar", 4.0}, {"0", 0.0}, {"2 Bars", 8.0}, {"1.5 Bars", 6.0}};
    for (const auto& [name, beats] : cases) EXPECT_DOUBLE_EQ(beatsOfNote(name), beats) << name;
}
