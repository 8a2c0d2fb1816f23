/*
 * Checks reading numbers from a byte array in either byte order, and swapping them in place. Two
 * readers walk the same bytes, read moving on and readAt taking an offset. Reaching past the end
 * yields 0 and sets a lasting failure flag, so a caller can read several fields and check once.
 */
#include "engine/util/ByteReader.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

TEST(ByteReader, ReadsBothByteOrders) {
    const uint8_t bytes[] = {'a', 'b', 'c', 'd', 0x3F, 0x80, 0x00, 0x00, 0xFF, 0xFE};
    ByteReader big(bytes, std::endian::big), little(bytes, std::endian::little);
    // A code keeps its bytes in text order, whatever the reader's byte order.
    EXPECT_EQ(big.readCode(), 0x61626364u);
    EXPECT_EQ(little.readCode(), 0x61626364u);
    EXPECT_EQ(big.read<float>(), 1.0f);
    EXPECT_EQ(little.read<uint32_t>(), 0x803Fu);
    EXPECT_EQ(big.read<int16_t>(), -2);
    EXPECT_EQ(little.readAt<int16_t>(8), -257);
    // Reading exactly up to the last byte is no failure.
    EXPECT_FALSE(big.failed());
}

TEST(ByteReader, RemembersThatItReachedPastTheEnd) {
    const uint8_t bytes[] = {1, 2, 3};
    ByteReader reader(bytes, std::endian::little);
    EXPECT_EQ(reader.read<uint32_t>(), 0u);
    // A valid read afterwards still works but doesn't clear the failure.
    EXPECT_EQ(reader.readAt<uint8_t>(2), 3);
    EXPECT_TRUE(reader.failed());
    ByteReader other(bytes, std::endian::little);
    // An offset this large would wrap to 0 if the value's size were added to it, and so pass a
    // careless range check.
    EXPECT_EQ(other.readAt<uint8_t>(SIZE_MAX), 0);
    EXPECT_TRUE(other.failed());
}

TEST(ByteOrder, SwapsTheBytesOfValues) {
    uint16_t pairs[] = {0x0102, 0xFF00};
    // The second argument counts values, not bytes.
    swapBytes16(pairs, 2);
    EXPECT_EQ(pairs[0], 0x0201);
    EXPECT_EQ(pairs[1], 0x00FF);
    uint32_t words[] = {0x01020304};
    swapBytes32(words, 1);
    EXPECT_EQ(words[0], 0x04030201u);
}
