/*
 * Checks how requests become JSON text and how answers are read back. The payload travels as JSON
 * text inside the JSON envelope, so it is written and parsed in a step of its own. A field that is
 * missing or of the wrong type makes the parsing return false, but what was read before stays in
 * the object, and the tests look at that too.
 */
#include "Framework/Networking/QZAPI/QZMessages.h"

#include "Framework/Utilities/Json/Json.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

#include <limits>

TEST(QZMessages, AnEnvelopeNamesItsSenderAndQuotesTheData)
{
    QZMessageRequest request;
    request.appID = 9;
    request.skuID = 904;
    // The envelope escapes the quotes of this text. The device and the session are not set here
    // and are written as null, not left out.
    request.data = QZJSON::ToString(QZRequestPaymentSteamIaps{"1"});
    request.sig = "s";
    request.nonce = "0:1:2";
    EXPECT_EQ(QZJSON::ToString(request), R"({"auth":{"appID":9,"device":null,"session":null,"skuID":904},)"
                                         R"("data":"{\"steamid\":\"1\"}","nonce":"0:1:2","sig":"s"})");
}

TEST(QZMessages, ReadersConvertNothing)
{
    const JsonObject object = {{"huge", std::numeric_limits<uint64_t>::max()},
                               {"minus", -1},
                               {"text", "5"},
                               {"real", 5.0},
                               {"none", nullptr},
                               {"yes", true}};
    // Signed and unsigned numbers share their bits: the largest uint64_t reads as -1, and -1 as
    // the largest uint64_t. Texts, reals and booleans are refused, even 5.0.
    EXPECT_EQ(QZJSON::GetInt(object, "huge"), -1);
    EXPECT_EQ(QZJSON::GetUInt(object, "minus"), std::numeric_limits<uint64_t>::max());
    EXPECT_TRUE(QZJSON::GetBool(object, "yes"));
    for (const char* const key : {"text", "real", "none", "yes", "missing"})
        EXPECT_THROW(QZJSON::GetInt(object, key), std::exception) << key;
    for (const char* const key : {"minus", "none", "missing"})
    {
        EXPECT_THROW(QZJSON::GetString(object, key), std::exception) << key;
        EXPECT_THROW(QZJSON::GetBool(object, key), std::exception) << key;
        EXPECT_THROW(QZJSON::GetMap(object, key), std::exception) << key;
    }
}

TEST(QZMessages, ReadsAnAnswersEnvelope)
{
    struct SCase
    {
        const char* text;
        bool good;
        const char* type;
        const char* reason;
        const char* data;
    };
    // An error that is an object goes first: the data stays empty and may be missing, but the
    // error needs its type. If the error is null, 5 or absent, the data counts and has to be a
    // string.
    const SCase cases[] = {
        {R"({"data":"{}","error":null,"sig":"s","more":[1]})", true, "", "", "{}"},
        {R"({"data":"{}","sig":"s"})", true, "", "", "{}"},
        {R"({"data":"{}","error":5,"sig":"s"})", true, "", "", "{}"},
        {R"({"data":"{}","error":{"type":"X","details":{"reason":"R","fix":"F"}},"sig":"s"})", true, "X", "R", ""},
        {R"({"error":{"type":"X"}})", true, "X", "", ""},
        {R"({"error":{"details":{"reason":"R"}}})", false, "", "R", ""},
        {R"({"data":{},"sig":"s"})", false, "", "", ""},
        {R"({"sig":"s"})", false, "", "", ""},
        {"[]", false, "", "", ""},
        {"", false, "", "", ""},
    };
    for (const SCase& test : cases)
    {
        QZMessageResponse response;
        EXPECT_EQ(QZJSON::TryParseFromString(response, test.text), test.good) << test.text;
        EXPECT_EQ(response.error.type, test.type) << test.text;
        EXPECT_EQ(response.error.details.reason, test.reason) << test.text;
        EXPECT_EQ(response.data, test.data) << test.text;
    }
}

TEST(QZMessages, ReadsUpToTheFirstFailure)
{
    const CLogCapture log;
    QZResponseUtilityTime time;
    EXPECT_TRUE(QZJSON::TryParseFromString(time, R"({"date":{"time":5000}})"));
    EXPECT_EQ(time.date.time, 5000u);
    EXPECT_FALSE(QZJSON::TryParseFromString(time, R"({"date":{}})"));
    EXPECT_TRUE(log.Has("object is missing key: time"));

    QZResponsePaymentSteamStart order;
    // The number 1 is no boolean and ends the reading, but orderid has been taken by then.
    EXPECT_FALSE(QZJSON::TryParseFromString(order, R"({"orderid":"A1","success":1})"));
    EXPECT_EQ(order.orderid, "A1");

    // A damaged tier ends the tiers, not the items.
    QZResponsePaymentSteamIaps prices;
    // A has no raw. Its entry exists by then and B is not reached, which leaves one tier, while
    // both items are read.
    EXPECT_FALSE(QZJSON::TryParseFromString(prices, R"({"currency":"USD",
        "tiers":{"A":{"localized":"$1"},"B":{"localized":"$2","raw":199}}, "iaps":{"x":{"tier":"A"},"y":{"tier":"B"}}})"));
    EXPECT_EQ(prices.tiers.size(), 1u);
    EXPECT_EQ(prices.iaps.size(), 2u);
    EXPECT_FALSE(QZJSON::TryParseFromString(prices, R"({"currency":"USD","tiers":{},"iaps":{"x":"A"}})"));
    EXPECT_TRUE(QZJSON::TryParseFromString(prices, R"({"currency":"USD","tiers":{},"iaps":{}})"));
}
