/*
 * Converts names to numbers and back, by category. In a bit flag category the name at position n
 * stands for the bit 1 << n, in an index category for n itself. What does not fit gives 0,
 * "INVALID" or an empty string, and some cases also a line in the log.
 */
#include "Framework/Utilities/FlagStringConvertor.h"

#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(FlagStringConvertor, ConvertsBothWays)
{
    // Two names more than 64 bits can hold: N63 gets the top bit, N64 none and so 0.
    std::vector<std::string> names(66);
    for (size_t i = 0; i < names.size(); ++i)
        names[i] = "N" + std::to_string(i);
    CFlagStringConvertor convertor;
    convertor.AddCategory(0, names.data(), 66, CFlagStringConvertor::eIndexingMode_BitFlags);
    convertor.AddCategory(1, names.data(), 3, CFlagStringConvertor::eIndexingMode_Index);

    EXPECT_EQ(convertor.StringToFlags(0, "N1"), 2u);
    EXPECT_EQ(convertor.StringToFlags(0, "N63"), 0x8000000000000000u);
    EXPECT_EQ(convertor.StringToFlags(0, "N64"), 0u);
    EXPECT_EQ(convertor.StringToFlags(0, "n1"), 0u);
    EXPECT_EQ(convertor.StringToFlags(1, "N2"), 2u);

    // 6 is the bits of N1 and N2; only the name of the higher one comes back.
    EXPECT_EQ(convertor.FlagsToString(0, 6), "N2");
    EXPECT_EQ(convertor.FlagsToString(0, 0), "INVALID");
    EXPECT_EQ(convertor.FlagsToString(1, 1), "N1");
    // Three names have the indices 0 to 2, so 3 is just past the end.
    EXPECT_EQ(convertor.FlagsToString(1, 3), "INVALID");
    EXPECT_EQ(convertor.FlagsToString(1, 0xFFFFFFFF), "INVALID");
}

TEST(FlagStringConvertor, ReportsWhatDoesNotFit)
{
    CLogCapture log;
    CFlagStringConvertor convertor;
    EXPECT_EQ(convertor.StringToFlags(26, "A"), 0u);
    // The log writes the category in hexadecimal: 26 is 1a.
    EXPECT_TRUE(log.Has("No category of index 1a has been loaded"));
    EXPECT_EQ(convertor.FlagsToString(26, 1), "");

    EXPECT_FALSE(CFlagStringConvertor::CheckCounts(3, 4, "Task Types"));
    EXPECT_TRUE(log.Has("String / enum mismatch: 3 strings, expecting 4 for 'Task Types'."));

    EXPECT_TRUE(convertor.ValidateState());
    // An empty category is accepted here and only found by ValidateState.
    convertor.AddCategory(7, nullptr, 0, CFlagStringConvertor::eIndexingMode_Index);
    EXPECT_FALSE(convertor.ValidateState());
    EXPECT_TRUE(log.Has("Empty category 7"));
}
