/*
 * Checks how the analytics service turns events into HTTP posts and how it reacts to the answers.
 * One test catches the requests in a list and compares the text; the others run against a test
 * server through the shared analytics manager. Events and answers move on only as the queue and
 * the HTTP manager are pumped, so the tests do this by hand.
 */
#include "Framework/Analytics/VXAnalyticsService.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Version.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/OnlineFixture.h"

#include <gmock/gmock.h>

namespace
{

class VXAnalyticsServiceTest : public COnlineTest
{
protected:
    VXAnalyticsServiceTest()
    {
        SVersion version;
        version.SetFromPacked(10203);
        analytics.Configure(service.GetUrl(), "pwar", "ABCDEFGHIJKL");
        analytics.SetSource("framework", 1);
        manager.AddAnalytics(&analytics, "", version);
    }
    // Runs before the members are destroyed, so the shared manager lets go of the service while it
    // still exists.
    ~VXAnalyticsServiceTest() override { manager.Shutdown(); }

    void Log(const SAnalyticsEvent& event, uint32_t channel = ANALYTICS_GLOBAL)
    {
        manager.LogEvent(event, true, channel, 2);
        events.ProcessQueue();
    }
    void WaitFrames()
    {
        // A hundred frames of at least a millisecond give answers time to be handled, and a
        // wrongly sent extra request time to show.
        for (int frame = 0; frame < 100; ++frame)
        {
            http.Update();
            events.ProcessQueue();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    CEventManager events;
    VXAnalytics_Service analytics{http, events};
    CAnalyticsManager& manager = CAnalyticsManager::GetInstance();
};

// Keeps what is to be sent.
class CPostbox : public IHttpRequestManager
{
public:
    void SetUserAgent(const std::string&) override {}
    void SetProxy(const std::string&, int32_t) override {}
    void Update() override {}
    // Never calls back, so the service gets no answer to what it posts here.
    int32_t AddRequest(const SHttpRequest& request, IHttpCallback*) override
    {
        requests.push_back(request);
        return 1;
    }
    std::vector<SHttpRequest> requests;
};

} // namespace

TEST(VXAnalyticsService, WritesOneObjectForEachEvent)
{
    CPostbox postbox;
    CEventManager events;
    VXAnalytics_Service analytics(postbox, events);
    analytics.Configure("https://host", "pwar", "KEY");
    analytics.SetSource("framework", 1);
    // This switch is global, so the old value is put back once the thread has been joined.
    const bool before = std::exchange(LegacyFeatures::LegacyAnalytics, true);
    std::thread(
        [&] {
            analytics.LogEvent("me", SAnalyticsEvent("Buy Popup_1").AddValue("Event_ID", "x").AddValue("Event ID", "y"),
                               1);
        })
        .join();
    LegacyFeatures::LegacyAnalytics = before;
    // Logging on another thread sends nothing by itself; the post appears when this thread
    // processes the queue.
    EXPECT_TRUE(postbox.requests.empty());
    events.ProcessQueue();

    ASSERT_EQ(postbox.requests.size(), 1u);
    const SHttpRequest& request = postbox.requests.front();
    // "Buy Popup_1" loses its blank and its underscore. Source 1 puts "framework" in the address,
    // while "source_game" in the body stays "pwar".
    EXPECT_EQ(request.url, "https://host/framework/mobile/BuyPopup1");
    EXPECT_EQ(request.method, HTTP_POST);
    EXPECT_EQ(request.requestHeaders.at("DNT"), "0");
    // "Event_ID" and "Event ID" shrink to the same name, and both are still written. The dots and
    // the digit pattern stand for the time and the session, which change with each run.
    EXPECT_THAT(request.body,
                testing::MatchesRegex(R"(\{"sku_addval":"KEY","userId":"me","created_at":"20..-..-.. ..:..:..",)"
                                      R"("source_game":"pwar","app_version_number":"0",)"
                                      R"("EventID":"y","EventID":"x","session_id":[0-9]+\})"));
}

TEST_F(VXAnalyticsServiceTest, DropsWhatTheServiceWantsNoMore)
{
    constexpr const char* c_path = "/pwar/mobile/GameRun";
    int posts = 0;
    // Only the last answer stops the event: "disabled" doesn't count beside a true "send", and
    // neither does a false "send" with another error. After each of the first two the next post
    // must still arrive.
    for (const char* const answer :
         {R"({"send":true,"error":"disabled"})", R"({"send":false,"error":"late"})", R"({"error":"disabled"})"})
    {
        service.Answer(c_path, 200, answer);
        Log(SAnalyticsEvent("Game Run"));
        ++posts;
        WaitUntil([&] { return CountRequests(c_path) == posts; });
        WaitFrames();
    }
    Log(SAnalyticsEvent("Game Run"));
    Log(SAnalyticsEvent("Other"));
    // "Other" was logged after the unwanted event. Once it has arrived, a post of the earlier one
    // would have been due as well, so the count below means something.
    WaitUntil([&] { return CountRequests("/pwar/mobile/Other") == 1; });
    EXPECT_EQ(CountRequests(c_path), posts);
}

// The report of a strange answer gets one itself.
TEST_F(VXAnalyticsServiceTest, AStrangeAnswerIsReportedOnce)
{
    service.Answer("/pwar/mobile/GameRun", 200, "OK");
    service.Answer("/framework/mobile/QZAssert", 200, "OK");
    CLogCapture log;
    Log(SAnalyticsEvent("Game Run"));
    WaitUntil(
        [&]
        {
            // The report is an event of its own, raised by the answer, so the queue must keep
            // moving while the test waits.
            events.ProcessQueue();
            return CountRequests("/framework/mobile/QZAssert") > 0;
        });
    WaitFrames();
    EXPECT_EQ(CountRequests("/pwar/mobile/GameRun"), 1);
    EXPECT_EQ(CountRequests("/framework/mobile/QZAssert"), 1);
    EXPECT_TRUE(log.Has("Got mangled success response"));
}
