/*
 * Covers the parser and the writers: the first value of a text is read, comments are skipped, and
 * a refused text leaves the target unchanged. JsonValue sorts its keys, while OrderedJson keeps
 * the order in which they came.
 */
#include "Framework/Utilities/Json/Json.h"

#include <gtest/gtest.h>

TEST(Json, ReadsTheFirstValueAndSkipsComments)
{
    JsonValue value;
    ASSERT_TRUE(ParseJson("// lives\n{\"b\": [1, 1.0, null], /* and */ \"a\": {\"n\": -2}} trailing", value));
    EXPECT_EQ(WriteJson(value), R"({"a":{"n":-2},"b":[1,1.0,null]})");

    OrderedJson ordered;
    ASSERT_TRUE(ParseJson(R"({"b": 1, "a": "é"})", ordered));
    // Appends without looking for the key, so "b" is there twice afterwards.
    AppendPair(ordered, "b", 2);
    EXPECT_EQ(WriteJson(ordered), R"({"b":1,"a":"é","b":2})");
    EXPECT_EQ(WriteJsonPretty(ordered), "{\n    \"b\": 1,\n    \"a\": \"é\",\n    \"b\": 2\n}");
}

TEST(Json, RefusesWhatIsNoJsonAndLeavesTheValueAlone)
{
    JsonValue value = "kept";
    std::string error;
    EXPECT_FALSE(ParseJson("{\"a\": }", value, &error));
    // Column 7 is the closing brace, where a value was expected; columns count from 1.
    EXPECT_NE(error.find("line 1, column 7"), std::string::npos) << error;
    EXPECT_FALSE(ParseJson("", value));
    // 0xFF never occurs in UTF-8.
    EXPECT_FALSE(ParseJson("[\"\xFF\"]", value));
    EXPECT_EQ(value, "kept");
}

TEST(Json, LimitsDepth)
{
    JsonValue value;
    EXPECT_TRUE(ParseJson(std::string(100, '[') + std::string(100, ']'), value));
    EXPECT_FALSE(ParseJson(std::string(101, '[') + std::string(101, ']'), value));
    // A text this deep must be refused at the limit of 100, before nested calls can use up the
    // stack.
    EXPECT_FALSE(ParseJson(std::string(10000000, '['), value));
}

TEST(Json, ReplacesInvalidTextWhenWriting)
{
    // The invalid byte becomes EF BF BD, the UTF-8 form of the replacement character U+FFFD, so
    // the output is valid text.
    EXPECT_EQ(WriteJson(JsonValue{{"name", "a\xFF"}}), "{\"name\":\"a\xEF\xBF\xBD\"}");
}
