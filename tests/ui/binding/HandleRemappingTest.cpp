/*
 * Checks how handles are renamed through a table, through wildcard patterns and through a parent
 * remapping, and how numbered placeholders are filled in.
 */
#include <gtest/gtest.h>

#include "ui/binding/core/HandleRemapping.h"

namespace Zel {
namespace {

HandleRemapping remapping(decltype(HandleRemapping::table) table,
                          std::initializer_list<const char*> patterns = {}) {
    HandleRemapping result;
    result.table = std::move(table);
    for (const char* pattern : patterns) result.addPattern(pattern);
    return result;
}

TEST(HandleRemapping, ExpandsPlaceholdersWithTheRepeatIndex) {
    // With repeat index 3 the result is offset + base + 3 * step, so 10 + 1 + 6 = 17. The step
    // defaults to 1, and a negative result becomes 0. One placeholder without a base leaves the
    // whole text as it was.
    const std::pair<const char*, const char*> cases[] = {
        {"Gain {Increment: Base 1, Step 2}", "Gain 7"},
        {"Gain {increment: offset 10, BASE 1, Step 2 }", "Gain 17"},
        {"P {Increment: Base 0, Step -1}", "P 0"},
        {"{Increment: Base 1},{Increment: Base 5}!", "4,8!"},
        {"{Increment: Base 1},{Increment: Step 5}", "{Increment: Base 1},{Increment: Step 5}"},
        {"A{Increment: Base 5", "A8"},
        {"{Increment: Base 2000000000, Step 2000000000}", "8000000000"},
    };
    for (const auto& [text, expanded] : cases) EXPECT_EQ(expandIncrementPlaceholders(text, 3), expanded);
}

TEST(HandleRemapping, RemapsTheRemainderOfAWildcardKey) {
    EXPECT_EQ(remapping({{"2", "Filter"}}, {"Osc*"}).remap("Osc2"), "OscFilter");
    // The key is looked up with the remainder after the suffix, but the replacement is put in
    // place of the star.
    EXPECT_EQ(remapping({{"2", "Filter"}}, {"Osc*Level"}).remap("OscLevel2"), "OscFilterLevel");
    EXPECT_EQ(remapping({{"2", "Filter"}}, {"Osc*Level"}).remap("Osc2Level"), "Osc2Level");
    EXPECT_EQ(remapping({{"2", "Filter"}}, {"*"}).remap("2"), "Filter");
}

TEST(HandleRemapping, AChildResolvesItsTargetsThroughItsParentAndKeepsAllItsOwnEntries) {
    // Level goes through Gain to Parameter 5. Own entries are not chained with each other, so A
    // stays at B, and the parent's Gain is not inherited as a key.
    const HandleRemapping child(remapping({{"Gain", "Parameter 5"}, {"Data", "Parameter 6"}}),
                                remapping({{"Level", "Gain"}, {"Data", "Data"}, {"A", "B"}, {"B", "C"}}), 0);
    const auto expected =
        remapping({{"Level", "Parameter 5"}, {"Data", "Parameter 6"}, {"A", "B"}, {"B", "C"}});
    EXPECT_EQ(child.table, expected.table);
}

}  // namespace
}  // namespace Zel
