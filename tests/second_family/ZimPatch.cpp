/*
 * Checks that a patch's text survives being read and written. parsed() reads a text into a fresh
 * patch, and the tests compare its fields and what writeText() makes of it with the expected text,
 * which has to come out unchanged when read again.
 */
#include "second_family/ZimPatch.h"

#include <gtest/gtest.h>

#include <clocale>

using namespace Zel;

namespace {

ZimPatch parsed(std::string_view text) {
    ZimPatch patch("0", "", "", '/', "");
    patch.parseText(text);
    return patch;
}

}  // namespace

TEST(ZimPatch, EveryKindOfLineComesBackAsItWasWritten) {
    constexpr std::string_view written =
        "0 : abc = -7\n"
        "1 :  abc = 0.500000000000000\n"
        "2 : wave = squa\n"
        "3 : sync = 0\n"
        "1 : mvol = 1.000000000000000\n"
        "18 : 1, 2, 0, 14, 0.500000, 0.000000, 0.000000, 0.000000, 0.000000, 6.000000, 0, 0, 0, 0, 0, 0, \n"
        "18 : 1, 2, 3, 0, 1.000000, 2.000000, 3.000000, 4.000000, 5.000000, 6.000000, 7, 8, 9, 10, 11, 12, "
        "cuto\n"
        "18 : 1, 2, 0, 4, 1.000000, 2.000000, 3.000000, 4.000000, 5.000000, 6.000000, 7, 8, 9, 10, 11, 12, \n"
        "10 : 1, 2, 0, 24\n11 : 5\n12 : 6\n15 : 9\n16 : 0.250000, 0.750000\n17 : 1.500000\n"
        "4 : PatchName = Low tide\n5 : PatchAuthor = \n6 : PatchDate = Today\n"
        "7 : PatchNotes = One\n11 : 0\n";
    // Numbers have to keep their decimal point whatever the locale; it is set back to C at the end
    // for the tests that follow.
    std::setlocale(LC_NUMERIC, "de_DE.UTF-8");  // a decimal comma, where that locale is installed
    const ZimPatch patch = parsed(
        "0 : abc = -7\n1 : abc = 0.5\n\n2 : wave = square\r3 : sync = on\n13 : x\n20 : y\nno number\n0 :\n"
        "8 : 1, 2, 3, 15, 0.5, 0, 0, 0, 0, 6, 7, 8\n"
        "18 : 1, 2, 3, 1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, cutoff\n"
        "9 : 1, 2, 3, 4, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, cuto\n"
        "10 : 1, 2,\n11 : 5\n12 : 6\n15 : 9\n16 : 0.25, 0.75\n17 : 1.5\n"
        "4 : PatchName =   Low tide \n4 : no value\n5 : PatchAuthor =\n6 : PatchDate = Today\n"
        "7 : PatchNotes = One\n11 : 0\n");
    // Notes run to the end of the text, so the last line belongs to them although it looks like
    // the 11 : 5 above.
    EXPECT_EQ(patch.notes, "One\r11 : 0");
    EXPECT_EQ(patch.writeText(), written);
    EXPECT_EQ(parsed(written).writeText(), written);
    std::setlocale(LC_NUMERIC, "C");
}

TEST(ZimPatch, KeepsExtremeValuesInRange) {
    // The integer is clamped to INT32_MAX, and 128 is no valid slot.
    const ZimPatch patch = parsed("0 : mvol = 99999999999\n1 : huge = -1.7e308\n15 : 128");
    ASSERT_EQ(patch.parameters.size(), 2u);
    EXPECT_EQ(patch.parameters[0].integerValue, INT32_MAX);
    EXPECT_EQ(patch.slot, ZimPatch::noSlot);
    // In fixed notation, as above, this number has 309 digits before the point.
    EXPECT_EQ(parsed(patch.writeText()).parameters[1].realValue, -1.7e308);
}
