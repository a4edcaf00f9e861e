/*
 * Reads properties that are put together from a base and an adjustment, by name from objects or by
 * index from arrays. Set parses both texts and points the reader into them; the reads then combine
 * the two sides by type. A Get call throws when a value is missing or of another type, the
 * matching TryGet call returns false, and missingAllowed softens the first case.
 */
#include "Framework/Utilities/Json/PropertyReader.h"

#include "Framework/Utilities/FlagStringConvertor.h"
#include "Framework/Utilities/Json/Json.h"

#include <gmock/gmock.h>

class CPropertyReaderTest : public testing::Test
{
protected:
    // Reads from the members of two texts; an empty one stands for no object.
    void Set(const char* base, const char* adjustment)
    {
        // An empty text fails to parse and leaves the member null, as it is at the start of a
        // test. get_ptr gives a null pointer when the type differs, so each side has its object
        // pointer or its array pointer set, not both. The pointers lead into these members, which
        // must not change while the reader is used.
        ParseJson(base, m_base);
        ParseJson(adjustment, m_adjustment);
        m_reader.baseObject = m_base.get_ptr<const JsonObject*>();
        m_reader.adjustmentObject = m_adjustment.get_ptr<const JsonObject*>();
        m_reader.baseArray = m_base.get_ptr<const JsonArray*>();
        m_reader.adjustmentArray = m_adjustment.get_ptr<const JsonArray*>();
    }
    // The value passed in is what the reader starts from, and it matters when the base lacks the
    // property.
    template <class T> T Get(const char* name, T value = T())
    {
        m_reader.GetValue(value, name);
        return value;
    }
    // Gives the text of the exception, or "none" if the read went through.
    template <class Function> std::string Refusal(Function read)
    {
        try
        {
            read();
            return "none";
        }
        catch (const JSON_PropertyException& exception)
        {
            return exception.what();
        }
    }

    JsonValue m_base;
    JsonValue m_adjustment;
    JSON_PropertyReader m_reader;
};

TEST_F(CPropertyReaderTest, CombinesBaseAndAdjustment)
{
    Set(R"({"Speed": 2.5, "Name": "Ice", "Camo": true, "Tags": ["A"], "Count": 2147483647, "Big": 9000000000,
            "Rules": {"Lives": 100, "Hard": false, "Rate": 1.5, "Sub": {"List": [1], "Text": "a"}, "None": null}})",
        R"({"Speed": 1, "Name": "Shard", "Camo": false, "Tags": ["B"], "Count": 1, "Big": 1, "Only": 1,
            "Rules": {"Lives": -50, "Hard": true, "Cash": 650, "Rate": 1, "Sub": {"List": [2], "Text": "b"},
                      "None": 1}})");
    EXPECT_EQ(Get<double>("Speed"), 3.5);
    EXPECT_EQ(Get<std::string>("Name"), "IceShard");
    // Flags are joined by "or": true and false give true here, as do false and true for "Hard"
    // below.
    EXPECT_TRUE(Get<bool>("Camo"));
    EXPECT_EQ(Get<std::vector<std::string>>("Tags"), (std::vector<std::string>{"A", "B"}));
    EXPECT_EQ(Get<int>("Count"), INT32_MIN); // wraps
    EXPECT_EQ(Get<int64_t>("Big"), 9000000001);
    EXPECT_EQ(Get<float>("Only", 4.0f), 5.0f); // the caller's value is the base
    // Objects are combined member by member, at each depth, by the same rules: 100 - 50 = 50, [1]
    // and [2] give [1, 2]. "Cash" is only in the adjustment and is taken over; "None" is null in
    // the base and stays null.
    EXPECT_EQ(JsonValue(Get<JsonObject>("Rules")), JsonValue::parse(R"({"Lives": 50, "Hard": true, "Cash": 650,
        "Rate": 2.5, "Sub": {"List": [1, 2], "Text": "ab"}, "None": null})"));

    m_reader.baseScale = 2;
    m_reader.adjustmentScale = 10;
    // Each side is scaled before they are added: 2.5 * 2 + 1 * 10 = 15.
    EXPECT_EQ(Get<double>("Speed"), 15);
}

TEST_F(CPropertyReaderTest, SaysWhatIsMissingOrOfAnotherType)
{
    Set(R"({"Real": 100.0, "Text": "x", "List": [1, "2"], "Rules": {"Lives": 1}, "Null": null})",
        R"({"Rules": {"Lives": "many"}})");
    EXPECT_EQ(Refusal([&] { Get<int>("Nothing"); }),
              "Error reading property \"Nothing\" No property or adjustment could be found by this name");
    const std::string mismatch = "Type mismatch: attempted to read property using incompatible type - ";
    // A real number is not read as an integer, even when it has no fraction. As a double, further
    // down, it is fine.
    EXPECT_EQ(Refusal([&] { Get<int>("Real"); }), "Error reading property \"Real\" " + mismatch);
    EXPECT_EQ(Refusal([&] { Get<std::vector<int>>("List"); }), "Error reading property \"List\" " + mismatch);
    // The message names the inner member that did not fit, not the object asked for.
    EXPECT_EQ(Refusal([&] { Get<JsonObject>("Rules"); }), "Error reading property \"Lives\" " + mismatch);
    EXPECT_EQ(Refusal([&] { Get<bool>("Null"); }), "Error reading property \"Null\" " + mismatch);
    EXPECT_EQ(Get<double>("Real"), 100);

    int number = 7;
    std::vector<int> numbers = {7};
    EXPECT_FALSE(m_reader.TryGetValue(number, "Text"));
    // The first element could be read, the second not. The caller's list stays as it was and does
    // not keep half a result.
    EXPECT_FALSE(m_reader.TryGetValue(numbers, "List"));
    m_reader.missingAllowed = true;
    // With missingAllowed this still returns false for a missing name; only GetValue no longer
    // throws.
    EXPECT_FALSE(m_reader.TryGetValue(number, "Nothing"));
    m_reader.GetValue(number, "Nothing");
    EXPECT_EQ(number, 7);
    EXPECT_EQ(numbers, std::vector<int>{7});
    // A missing list empties the caller's list, while the missing number above left his number
    // alone.
    m_reader.GetValue(numbers, "Nothing");
    EXPECT_TRUE(numbers.empty());
}

TEST_F(CPropertyReaderTest, ReadsElementsByIndex)
{
    Set(R"([["a"], "b", "c"])", R"([["d"], "e"])");
    std::vector<std::string> texts = {"first"};
    // Elements are added behind those the caller already has, first the base's and then the
    // adjustment's.
    m_reader.GetValueAtIndex(texts, 0);
    EXPECT_EQ(texts, (std::vector<std::string>{"first", "a", "d"}));

    std::string text;
    int number = 0;
    EXPECT_TRUE(m_reader.TryGetValueAtIndex(text, 1));
    EXPECT_EQ(text, "be");
    EXPECT_TRUE(m_reader.TryGetValueAtIndex(text, 2)); // one past the adjustment's end
    // The text is replaced, not added to the "be" from before; index 2 exists only in the base.
    EXPECT_EQ(text, "c");
    EXPECT_FALSE(m_reader.TryGetValueAtIndex(text, 3));
    EXPECT_FALSE(m_reader.TryGetValueAtIndex(text, -1));
    EXPECT_FALSE(m_reader.TryGetValueAtIndex(number, 2));
    // The message has the index where the other calls put the name.
    EXPECT_EQ(Refusal([&] { m_reader.GetValueAtIndex(number, 7); }),
              "Error reading property \"7\" No property or adjustment could be found at this index");

    m_reader.Clear();
    EXPECT_FALSE(m_reader.TryGetValueAtIndex(text, 0));
    m_reader.missingAllowed = true;
    // Returns true although nothing is left to read, and keeps the text. TryGetValue by name
    // returned false in the same mode.
    EXPECT_TRUE(m_reader.TryGetValueAtIndex(text, 0));
    EXPECT_EQ(text, "c");
}

TEST_F(CPropertyReaderTest, ReadsFlags)
{
    const std::string names[] = {"A", "B", "C", "Camo", "D", "Regen"};
    CFlagStringConvertor convertor;
    convertor.AddCategory(2, names, 6, CFlagStringConvertor::eIndexingMode_BitFlags);

    Set(R"({"Types": ["Camo", "Regen", "Unknown"], "Type": "Camo", "Wrong": 3})", "");
    uint64_t flags = 1;
    m_reader.GetFlags(flags, &convertor, 2, "Types");
    // "Camo" at position 3 gives 8 and "Regen" at position 5 gives 32, together 40. The unknown
    // name adds nothing, and the 1 from before is gone.
    EXPECT_EQ(flags, 40u);
    EXPECT_FALSE(m_reader.TryGetFlags(flags, &convertor, 2, "Wrong"));
    EXPECT_FALSE(m_reader.TryGetFlags(flags, &convertor, 2, "Nothing"));
    // Neither failed read has changed the flags.
    EXPECT_EQ(flags, 40u);

    const JsonObject none;
    m_reader.adjustmentObject = &none;
    uint32_t narrow = 1;
    EXPECT_TRUE(m_reader.TryGetFlags(narrow, &convertor, 2, "Type"));
    // A single name works without a list. Here the caller's bit stays: 1 + 8 = 9.
    EXPECT_EQ(narrow, 9u);
}
