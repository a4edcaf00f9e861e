#include "Platform/wide_text.h"

#include <gtest/gtest.h>

TEST(WideText, HoldsOneCharacterAUnitOrSaysThatItCannot)
{
    EXPECT_EQ(WidenString("pão €"), u"pão €");
    EXPECT_EQ(NarrowString(u"pão €"), "pão €");
    for (const char* const text : {"\xF0\x9F\x90\x92", "\xE2\x82", "\xFF"}) // above U+FFFF, cut off, no UTF-8
        EXPECT_EQ(WidenString(text), u"Failed to widen string.");
    EXPECT_TRUE(NarrowString(u"\xD83D\xDC12").starts_with("Failed to narrow string. Error: "));
}
