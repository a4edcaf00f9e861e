/*
 * Sends signed calls through QZModuleIAPVerification to the test service and checks what the
 * caller gets: the answer, or a QZError together with the report that goes to analytics. A call
 * can fail at the connection, at the HTTP status or at the check of the answer, and the tests
 * provoke each of these with fixed answers or other settings. Callbacks arrive while WaitUntil()
 * or http.Update() runs and write to locals of the test, so those have to outlive the waiting.
 */
#include "Framework/Networking/QZAPI/QZModule.h"

#include "Framework/Analytics/Analytics.h"
#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Networking/QZAPI/QZError.h"
#include "Framework/Networking/QZAPI/QZModuleIAPVerification.h"
#include "Framework/Networking/QZAPI/SignedRequest.h"
#include "Framework/Utilities/Version.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/OnlineFixture.h"

#include <gmock/gmock.h>

#include <fstream>
#include <optional>

namespace
{

constexpr const char* c_iapsPath = "/payment/steam/iaps";

// Keeps what is reported as "type|info".
class CReportedErrors : public IAnalytics
{
public:
    // Registers itself for as long as it lives. The destructor shuts the analytics manager down,
    // so that nothing is logged to an object that is gone. A new one for each case starts with an
    // empty list.
    CReportedErrors() { CAnalyticsManager::GetInstance().AddAnalytics(this, "", SVersion()); }
    ~CReportedErrors() override { CAnalyticsManager::GetInstance().Shutdown(); }
    void Init(const std::string&, const SVersion&) override { initialised = true; }
    void LogEvent(const std::string&, const SAnalyticsEvent& event, uint32_t) override
    {
        EXPECT_EQ(event.name, "QZNetworkingError");
        EXPECT_THAT(event.parameters.at("url"), testing::EndsWith(c_iapsPath));
        reports.push_back(event.parameters.at("type") + "|" + event.parameters.at("info"));
    }
    std::vector<std::string> reports;
};

class QZModuleTest : public COnlineTest
{
protected:
    // What a call for the prices ends with.
    std::optional<QZError> AskForPrices(QZResponsePaymentSteamIaps* prices = nullptr)
    {
        // The callback writes to these locals, so the function waits for it before it returns. An
        // empty result means success. The prices are copied on failure too, with whatever the
        // answer holds.
        int calls = 0;
        std::optional<QZError> result;
        module.RequestSteamIaps({"76561197960265729"},
                                [&](const QZError* error, const QZResponsePaymentSteamIaps& answer)
                                {
                                    ++calls;
                                    if (error)
                                        result = *error;
                                    if (prices)
                                        *prices = answer;
                                });
        WaitUntil([&] { return calls > 0; });
        return result;
    }

    QZModuleIAPVerification module;
};

} // namespace

TEST(SignedRequest, SignsAsTheServiceDoes)
{
    const std::string key = "0123456789abcdef";
    EXPECT_EQ(MakeRequestSignature("", key, "{}", "0:1:2"), "b2cf3d45f314ca8fb2ccd45a47568c0f");
    EXPECT_TRUE(VerifyResponseSignature(key, "{}", "1ed9af9e5e8ff2f804bcff95a337649c0095d057"));
    // The same digits in capitals: the signature is compared as text, not as a number.
    EXPECT_FALSE(VerifyResponseSignature(key, "{}", "1ED9AF9E5E8FF2F804BCFF95A337649C0095D057"));
    EXPECT_FALSE(VerifyResponseSignature("", "", "fbdb1d1b18aa6c08324b7d64b71fb76370690e1d")); // right, but worthless
    const std::string first = MakeRequestNonce(7, 8);
    EXPECT_THAT(first, testing::EndsWith(":7:8"));
    // The same two numbers give another nonce, so the part in front of them has to change from
    // call to call.
    EXPECT_NE(first, MakeRequestNonce(7, 8));
}

TEST_F(QZModuleTest, BringsTheServicesAnswer)
{
    // The service takes its price list from this file, so it must be written before the call.
    std::ofstream("iaps.json") << R"({"currency":"USD","tiers":{"T1":{"raw":99,"localized":"$0.99"}},
                                      "iaps":{"pwarzoderiverur":{"tier":"T1"}}})";
    QZResponsePaymentSteamIaps prices;
    EXPECT_FALSE(AskForPrices(&prices));
    EXPECT_EQ(prices.currency, "USD");
    EXPECT_EQ(prices.tiers.at(prices.iaps.at("pwarzoderiverur").tier).localized, "$0.99");
}

TEST_F(QZModuleTest, TellsWhatWentWrong)
{
    const char* const c_refused = R"({"error":{"type":"T","details":{"reason":"R","fix":"F"}}})";
    const char* const c_unnamed = R"({"error":{"type":"","details":{"reason":"R","fix":"F"}}})";
    // This is the sig that belongs to {} with its first digit changed.
    const char* const c_forged = R"({"data":"{}","error":null,"sig":"0ed9af9e5e8ff2f804bcff95a337649c0095d057"})";
    struct SCase
    {
        int status;
        std::string body;
        QZError expected;
        std::string report;
    };
    // A bad status gives code 3, with the reason from the body if that is an envelope and from the
    // status otherwise. Status 200 gives code 8, for a refusal as well as for an unreadable or
    // wrongly signed answer. The type is added to the report of a 503 only if it is not empty:
    // "503 : T", but "503".
    const SCase cases[] = {
        {404, "gone", {3, "Request Error: Http Code 404", "", "", -1}, "HTTP:Request|404"},
        {503, c_refused, {3, "R", "T", "", -1}, "HTTP:Zarp|503 : T"},
        {503, c_unnamed, {3, "R", "", "", -1}, "HTTP:Zarp|503"},
        {200, c_refused, {8, "R", "T", "", -1}, "HTTP:Security|R"},
        {200, c_forged, {8, "Invalid Payload", "", "", -1}, "HTTP:Security|Invalid Payload"},
        {200, "no JSON", {8, "Invalid Payload", "", "", -1}, "HTTP:Security|Invalid Payload"},
    };
    for (const SCase& test : cases)
    {
        CReportedErrors reported;
        service.Answer(c_iapsPath, test.status, test.body);
        const std::optional<QZError> error = AskForPrices();
        ASSERT_TRUE(error);
        EXPECT_EQ(error->ToString(), test.expected.ToString());
        EXPECT_EQ(error->detail, test.expected.detail);
        EXPECT_THAT(reported.reports, testing::ElementsAre(test.report));
    }

    // Playing offline is nothing to report.
    CReportedErrors reported;
    // Nothing answers here, so there is no status at all: code 2, and a detail of 0 instead of -1.
    SetOnlineService({"http://127.0.0.1:1", c_key, ""});
    const std::optional<QZError> error = AskForPrices();
    ASSERT_TRUE(error);
    EXPECT_EQ(error->code, 2);
    EXPECT_THAT(error->reason, testing::StartsWith("HTTP Error: "));
    EXPECT_EQ(error->detail, 0);
    EXPECT_THAT(reported.reports, testing::IsEmpty());
}

TEST_F(QZModuleTest, TheServiceRefusesWhoDoesNotKnowTheKey)
{
    // The service keeps its own key, works out another signature for the request and refuses it.
    QZManager::GetInstance().Init(9, 904, "fedcba9876543210");
    const std::optional<QZError> error = AskForPrices();
    ASSERT_TRUE(error);
    EXPECT_EQ(error->type, "ERR_SIGNATURE");
}

TEST_F(QZModuleTest, AsksAgainWhileTheCallIsUnavailable)
{
    service.Answer(c_iapsPath, 503,
                   R"({"error":{"type":"","details":{"reason":"ERR_API_IS_NOT_AVAILABLE","fix":""}}})");
    EXPECT_EQ(AskForPrices()->reason, "ERR_API_IS_NOT_AVAILABLE");
    // The first request and ten repetitions. After that the error goes to the caller.
    EXPECT_EQ(CountRequests(c_iapsPath), 11);
}

TEST_F(QZModuleTest, CallsNobodyWhenTheModuleIsGone)
{
    int calls = 0;
    auto other = std::make_unique<QZModuleIAPVerification>();
    other->RequestSteamIaps({"1"}, [&](const QZError*, const QZResponsePaymentSteamIaps&) { ++calls; });
    // The request is already under way. The second call and the count below make sure that both
    // have reached the service, and one more frame would deliver a late answer.
    other.reset();
    AskForPrices();
    WaitUntil([&] { return CountRequests(c_iapsPath) == 2; });
    http.Update();
    EXPECT_EQ(calls, 0);
}

TEST_F(QZModuleTest, CarriesAPurchaseThrough)
{
    QZResponsePaymentSteamStart order;
    module.StartSteamPayment({"1", "english", "pwarzoderiverur", "A handful"},
                             [&](const QZError* error, const QZResponsePaymentSteamStart& answer)
                             {
                                 EXPECT_EQ(error, nullptr);
                                 order = answer;
                             });
    WaitUntil([&] { return !order.orderid.empty(); });
    EXPECT_TRUE(order.success);

    // A finished order is confirmed again, another item is not.
    std::vector<bool> confirmed;
    for (const char* const item : {"pwarzoderiverur", "pwarzoderiverur", "pwarrankup"})
        module.EndSteamPayment({order.orderid, item}, [&](const QZError*, const QZResponsePaymentSteamEnd& answer)
                               { confirmed.push_back(answer.success); });
    WaitUntil([&] { return confirmed.size() == 3; });
    // The three answers may come in any order, so the check counts the confirmations and does not
    // ask for their places.
    EXPECT_EQ(std::count(confirmed.begin(), confirmed.end(), true), 2);
}
