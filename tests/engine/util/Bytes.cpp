/*
 * Checks the conversion of bytes to hex text and back, and of text properties to and from a plain
 * string.
 */
#include <gtest/gtest.h>

#include "engine/util/Hex.h"
#include "engine/util/StringProperty.h"

using namespace Zel::H3M;

TEST(Hex, ReadsWhatItWrites) {
    const std::vector<uint8_t> bytes{0x00, 0xFF, 0x3C};
    EXPECT_EQ(hexEncode(bytes), "00FF3C");
    // Lower case is accepted and an unpaired last digit dropped, while a character that isn't a
    // hex digit empties the result.
    EXPECT_EQ(hexDecode("00ff3C1"), bytes);
    for (const char* nothing : {"", "0", "0G", "0x12"}) EXPECT_TRUE(hexDecode(nothing).empty()) << nothing;
}

TEST(StringProperty, TakesTextsWithAndWithoutTerminator) {
    std::string text;
    int32_t size = 0;
    // The text ends at the first zero byte although the given size goes beyond it. The size
    // returned counts the terminator, hence 4 for Pad.
    setStringProperty(text, "Pad\0x", 5);
    EXPECT_EQ(text, "Pad");
    EXPECT_STREQ(static_cast<const char*>(getStringProperty(text, &size)), "Pad");
    EXPECT_EQ(size, 4);
    setStringProperty(text, "", 1);
    EXPECT_EQ(getStringProperty(text, &size), nullptr);
    EXPECT_EQ(size, 0);
}
