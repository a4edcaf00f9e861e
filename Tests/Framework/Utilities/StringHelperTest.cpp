#include "Framework/Utilities/StringHelper.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace StringHelper;

TEST(StringHelper, FormatsAsPrintfDoes)
{
    const char* name = "Dart";
    const uint64_t large = 18446744073709551615u;
    char expected[256];
    std::snprintf(expected, sizeof expected, "%-6s|%6.2s|%05d|%+d|%x|%08X|%llu|%.3f|%10.1e|%g|%c|%3d%%|%*d|%-*d|", name,
                  name, 42, 7, -1, 0xBEEF, static_cast<unsigned long long>(large), M_PI, 12345.678, 0.5, 'x', 50, 4, 1,
                  4, 2);
    EXPECT_EQ(Format("%-6s|%6.2s|%05d|%+d|%x|%08X|%llu|%.3f|%10.1e|%g|%c|%3d%%|%*d|%-*d|", name, std::string(name), 42,
                     7, -1, 0xBEEF, large, M_PI, 12345.678, 0.5, 'x', 50, 4, 1, 4, 2),
              expected);
    EXPECT_EQ(Format("%I64d %hhx %s", int64_t(-5000000000), 0x1FF, static_cast<const char*>(nullptr)),
              "-5000000000 ff (null)");
    EXPECT_EQ(Format("%.400f", 1.0).size(), 402u);
}

// A translation may ask for anything.
TEST(StringHelper, SurvivesFormatsThatDoNotFitTheirArguments)
{
    EXPECT_EQ(Format("%s of %d", 3, "five"), "3 of five");
    EXPECT_EQ(Format("%d %f", 2.5, 2), "2.5 2.000000");
    EXPECT_EQ(Format("%s and %s", "one"), "one and %s");
    EXPECT_EQ(Format("100%, %n%", 5), "100%, %n%");
    EXPECT_EQ(Format(""), "Empty format string passed to StringHelper::Format()");
    EXPECT_EQ(Format("%2000000000d", 1), "Encoding error when calling StringHelper::Format()");
}

TEST(StringHelper, GroupsDigits)
{
    EXPECT_EQ(FormatThousands(1234567, ","), "1,234,567");
    EXPECT_EQ(FormatThousands(1000, "."), "1.000");
    EXPECT_EQ(FormatThousands(0, ","), "0");
    EXPECT_EQ(InsertThousandsSeparators("-1234", ","), "-1,234");
    EXPECT_EQ(InsertThousandsSeparators("-123", ","), "-123");
}

TEST(StringHelper, SearchesReplacesAndSplits)
{
    EXPECT_EQ(CountOccurrences("aaaa", "aa"), 2);
    EXPECT_EQ(CountOccurrences("aaaa", ""), 0);
    EXPECT_EQ(ReplaceAll("a-b--c", "-", "--"), "a--b----c");
    EXPECT_EQ(ReplaceAll("text", "", "x"), "text");
    EXPECT_TRUE(IsBlank(" \t\n"));
    EXPECT_FALSE(IsBlank(" \r"));

    std::vector<std::string> pieces = {"before"};
    Split(",a,;b c;", ",;", pieces);
    EXPECT_EQ(pieces, (std::vector<std::string>{"before", "a", "b c"}));

    EXPECT_EQ(ReplaceColonsInPath("C:\\saves\\a:b"), "C:\\saves\\a_b");
    EXPECT_EQ(ReplaceColonsInPath("a:b"), "a_b");
    EXPECT_EQ(ToUpper("Plimb é"), "PLIMB é");
}

TEST(StringHelper, CutsAtCodePoints)
{
    const std::string text = "ääääöööööö";
    EXPECT_EQ(TruncateWithEllipsis(text, 8), "ääääö...");
    EXPECT_EQ(TruncateWithEllipsis(text, 10), text);
    EXPECT_EQ(TruncateWithEllipsis(text, 2), "...");
    EXPECT_EQ(UTF8Substring(text, 3, 2), "äö");
    EXPECT_EQ(UTF8Substring(text, 8, -1), "öö");
    EXPECT_EQ(UTF8Substring(text, 10, 1), "");
    // A name cut in the middle of a character: the stray byte counts as one.
    EXPECT_EQ(UTF8Substring("a\xE2\x82", 1, 5), "\xE2\x82");
    EXPECT_EQ(UTF8Substring("\xFFz", 1, 1), "z");
}

TEST(StringHelper, HashesExtendTheSignOfBytes)
{
    EXPECT_EQ(HashFNV1a("default"), 0x933b5bdeu);
    EXPECT_EQ(HashFNV1a("é"), 0x3cfa68c1u);
    EXPECT_EQ(Hash33("ab"), ('a' * 33u) ^ 'b');
    EXPECT_EQ(Hash33("\xFF"), 0xFFFFFFFFu);
    EXPECT_EQ(HashDJB2("\xFF"), 5381u * 33u - 1u);
}
