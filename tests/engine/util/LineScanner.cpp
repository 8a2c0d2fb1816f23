/*
 * Runs a scanf-like reader over a table of lines with one format and checks both the returned
 * count and the fields it stored, then cuts a text at mixed line breaks.
 */
#include "engine/util/LineScanner.h"

#include <gtest/gtest.h>

#include <cfloat>

using namespace Zel::H3M;

TEST(LineScanner, ReadsFieldsUpToTheFirstMismatch) {
    const struct {
        const char* line;
        int32_t count, index;
        float value;
        std::string_view word;
    } cases[] = {
        {"Param 3: 0.5 abc", 3, 3, 0.5f, "abc"},
        {"Param\t\t+3:-1e2\tlonger word", 3, 3, -100.0f, "long"},
        {"Param 3 : 0.5", 1, 3, -1.0f, ""},
        {"Param 3: 0,5", 3, 3, 0.0f, ",5"},
        {"Param -99999999999: 1e99 ", 2, INT32_MIN, FLT_MAX, ""},
        {"Param 99999999999: 1e-99", 2, INT32_MAX, 0.0f, ""},
        {" Param 3: 0.5", 0, -1, -1.0f, ""},
        {"Param", 0, -1, -1.0f, ""},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.line);
        // These starting values show through wherever the scan stopped early. "Param 3 : 0.5"
        // stores 3, then fails on the blank before the colon, so the count is 1 and value stays
        // -1.
        int32_t index = -1;
        float value = -1.0f;
        std::string_view word;
        EXPECT_EQ(LineScanner(expected.line).scan("Param %d: %f %4s", index, value, word), expected.count);
        EXPECT_EQ(index, expected.index);
        EXPECT_EQ(value, expected.value);
        EXPECT_EQ(word, expected.word);
    }
}

TEST(LineScanner, LinesEndAtEveryKindOfBreak) {
    std::string_view text = "a\r\nb\n\nc\rd";
    for (const char* line : {"a", "b", "", "c", "d"}) EXPECT_EQ(takeLine(text), line);
    EXPECT_TRUE(text.empty());
}
