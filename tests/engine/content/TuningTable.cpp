#include "engine/content/TuningTable.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>

using namespace Zel::H3M;

TEST(ScalaScale, ReadsRatiosAndCents) {
    const TuningTable table =
        readScalaScale("! a.scl\n!\nA fifth\n\n 7\n!\n100.0\n2\n4/3 fourth\n3 /2\nwhat\n1e99\n3/2\n2/1\n");
    EXPECT_EQ(table.count, 7);
    EXPECT_STREQ(table.description, "A fifth");
    const double expected[] = {0, 0, 0.02 - 2, 12 * std::log2(4 / 3.0) - 3, 0.03 - 4, 0, 0, 0.01955, 0};
    for (int k = 0; k < 9; ++k) EXPECT_NEAR(table.offsets[k], expected[k], 1e-5) << k;
}

TEST(ScalaScale, CountsWhatItHoldsWhenTheFileDoesNot) {
    std::string degrees;
    for (int i = 0; i < 200; ++i) degrees += "3/0\n";
    EXPECT_EQ(readScalaScale("x\n-1\n-1/2\n2/1\n").count, 2);
    EXPECT_EQ(readScalaScale("x\n1000\n" + degrees).count, 127);
    EXPECT_EQ(readScalaScale("x\n1000\n" + degrees).offsets[127], 0.0f);
    EXPECT_EQ(readScalaScale("x\n0\nno\n2\n3/2\n").count, 2);
    EXPECT_EQ(std::string(readScalaScale(std::string(300, 'd') + "\n").description).size(), 127u);
}

TEST(ScalaScale, NeedsNeitherADescriptionNorALastLineFeed) {
    for (const char* text :
         {"x\n2\n3/2\n2/1", "! a.scl\n\n 2\n3/2\n2/1\n", "\r\n2\r\n3/2\r\n2/1", "\n7 limit\n2\n3/2\n2/1\n"}) {
        const TuningTable table = readScalaScale(text);
        EXPECT_EQ(table.count, 2) << text;
        EXPECT_NEAR(table.offsets[2], 10.0f, 1e-4) << text;
    }
}

TEST(TuningText, ShiftsNotesByTheBaseFrequency) {
    const TuningTable table = readTuningText(
        "basefreq=8.175799\nnote 69=6900\nbasefreq=16.351598\nnote 70=7000.0\nnote 60=20000\nnote 128=12800\n"
        "note -1=0\nbasefreq=0\nnote 127=12750\n");
    EXPECT_EQ(table.count, 127);
    EXPECT_NEAR(table.offsets[69], 0.0f, 1e-4);
    EXPECT_NEAR(table.offsets[70], 12.0f, 1e-4);
    EXPECT_EQ(table.offsets[60], 0.0f);
    EXPECT_NEAR(table.offsets[127], 0.5f, 1e-4);
}

TEST(TuningText, RepeatsItsPatternUpwards) {
    std::string text;
    for (int i = 0; i <= 12; ++i) text += "note " + std::to_string(i) + "=" + std::to_string(i * 101) + "\n";
    const TuningTable table = readTuningText(text);
    EXPECT_EQ(table.count, 12);
    for (int i = 0; i < 128; ++i) EXPECT_NEAR(table.offsets[i], 0.01f * float(i % 12), 1e-4) << i;
    EXPECT_EQ(readTuningText("note 0=5\n").count, 127);
    EXPECT_EQ(readTuningText("").count, 127);
}

TEST(TuningText, IsDescribedByItsFirstCommentOrTheOneAfterAShortOne) {
    EXPECT_STREQ(readTuningText("; one\n; two\n").description, " one");
    EXPECT_STREQ(readTuningText("; one\n;\n; two\n;\n; three\n").description, " two");
}
