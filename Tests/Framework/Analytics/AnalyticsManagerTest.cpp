/*
 * Checks which events and messages the analytics manager hands to its listeners, and that its
 * shutdown is final. The manager is one shared instance that outlives each test, while the
 * listeners are local variables. So each test has to call Shutdown before its listener goes out of
 * scope, and put back the switches it changed.
 */
#include "Framework/Analytics/AnalyticsManager.h"

#include "Framework/Analytics/Analytics.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Version.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

namespace
{

class CListener : public IAnalytics
{
public:
    void Init(const std::string&, const SVersion&) override { initialised = true; }
    bool WantsMessages() const override { return true; }
    void LogMessage(const std::string& text) override { message = text; }
    void LogEvent(const std::string&, const SAnalyticsEvent& event, uint32_t source) override
    {
        heard += event.name + std::to_string(source) + " ";
        parameters = event.parameters;
    }

    std::string heard; // the name and the source of each event
    std::string message;
    SAnalyticsParams parameters;
};

} // namespace

TEST(AnalyticsManager, HandsOnWhatItsListenersWant)
{
    CAnalyticsManager& manager = CAnalyticsManager::GetInstance();
    CListener listener;
    manager.AddAnalytics(&listener, "", SVersion());

    manager.LogEvent(SAnalyticsEvent("game"), true, ANALYTICS_GLOBAL, 2);
    manager.LogEvent(SAnalyticsEvent("debug"), true, ANALYTICS_GLOBAL, 1);
    SAnalyticsEvent streamed("engine");
    // Keys and values alternate, so this gives a=1, b=2, a=3 and a key without a value. The first
    // value of a repeated key stays, and the unfinished pair is not handed on.
    for (const char* const text : {"a", "1", "b", "2", "a", "3", "left over"})
        streamed.AddKeyOrValue(text);
    manager.LogEvent(streamed, true, ANALYTICS_ASSERT, 3);
    // The digit is the source the listener gets, not the fourth argument: 2 arrives as 0 and 3 as
    // 1, while the event logged with 1 isn't heard.
    EXPECT_EQ(listener.heard, "game0 engine1 ");
    EXPECT_EQ(listener.parameters, (SAnalyticsParams{{"a", "1"}, {"b", "2"}}));

    listener.heard.clear();
    manager.enabled = false;
    manager.LogEvent(SAnalyticsEvent("off"));
    manager.LogEvent(SAnalyticsEvent("always"), true, ANALYTICS_ALWAYS_SEND);
    manager.bypassChannels = true;
    manager.LogEvent(SAnalyticsEvent("bypass"), true, ANALYTICS_ASSERT);
    manager.bypassChannels = false;
    manager.enabled = true;
    EXPECT_EQ(listener.heard, "always0 bypass0 ");

    QZLog("%s", std::string(5000, 'x'));
    // Of 5000 characters, 2047 arrive.
    EXPECT_EQ(listener.message.size(), 2047u);
    // The failed assertion returns here and comes in as an event, which is why "QZAssert1 " stands
    // in the last expected string.
    QZAssert(false, "a broken promise");
    EXPECT_EQ(listener.parameters.at("message"), "a broken promise");

    manager.Shutdown();
    manager.LogEvent(SAnalyticsEvent("late"), true, ANALYTICS_GLOBAL, 2);
    QZLog("late");
    EXPECT_EQ(listener.heard, "always0 bypass0 QZAssert1 ");
    EXPECT_EQ(listener.message.find("late"), std::string::npos);
}

// Whoever shuts the manager down deletes the listeners next.
TEST(AnalyticsManager, ShutdownWaitsForThreadsThatLog)
{
    struct CSlowListener : CListener
    {
        void LogEvent(const std::string&, const SAnalyticsEvent&, uint32_t) override
        {
            entered = true;
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            left = true;
        }
        // Atomic, because the worker writes these while the test's thread reads them.
        std::atomic<bool> entered = false;
        std::atomic<bool> left = false;
    };
    CAnalyticsManager& manager = CAnalyticsManager::GetInstance();
    CSlowListener listener;
    manager.AddAnalytics(&listener, "", SVersion());
    std::thread worker([&] { manager.LogEvent(SAnalyticsEvent("late"), true, ANALYTICS_GLOBAL, 2); });
    // Shutdown must begin while the worker is inside the listener; called earlier, it would have
    // nothing to wait for.
    while (!listener.entered)
        std::this_thread::yield();
    manager.Shutdown();
    // Has to be checked before the join, which would wait for the listener by itself and hide a
    // Shutdown that returned too soon.
    EXPECT_TRUE(listener.left);
    worker.join();
}
