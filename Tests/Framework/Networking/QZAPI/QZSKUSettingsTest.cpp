/*
 * Follows the settings of a product from the build map, which leads from a version to a branch, to
 * the settings file of that branch and to the copy that an earlier run left on disk. Start()
 * stands for a new run, and Finish() waits for the downloads before it empties the event queue,
 * since most announcements come through that queue. They gather in heard, one letter each, so FAU
 * shows both their number and their order. A file rewritten in the working folder changes what the
 * service answers next.
 */
#include "Framework/Networking/QZAPI/QZSKUSettings.h"

#include "Framework/Events/Observer.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Networking/FileClient/QZFileClient.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Json/Json.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/OnlineFixture.h"

#include <fstream>
#include <optional>

namespace
{

constexpr const char* c_buildMap = "/appdocs/9/appdocs/skuBranch";
// Named after the numbers of the application and the product, and the branch.
constexpr const char* c_commonFile = "/qzapi/skusettings/6818cc25a53cf93f290d85c334d8a3b8.json";
constexpr const char* c_demoFile = "/qzapi/skusettings/09ace783dbf972d6237d9f95b0fcff94.json";

class QZSKUSettingsTest : public COnlineTest,
                          CObserver<QZSKUSettingsAvailableEvent>,
                          CObserver<QZSKUSettingsUpdatedEvent>,
                          CObserver<QZSKUSettingsCacheAvailableEvent>
{
protected:
    QZSKUSettingsTest()
    {
        services.fileIO = &fileIO;
        services.eventManager = &events;
        CObserver<QZSKUSettingsAvailableEvent>::Subscribe(&events);
        CObserver<QZSKUSettingsUpdatedEvent>::Subscribe(&events);
        CObserver<QZSKUSettingsCacheAvailableEvent>::Subscribe(&events);
        std::ofstream("branches.json")
            << R"({"1.0":{"status":"deprecated","branch":"old"},"Default":{"status":"live","branch":"demo"}})";
        WriteSettings("first");
        Start();
    }

    // A run of the program begins.
    void Start()
    {
        // The settings were built on the client, so they go before it is shut down and started
        // again.
        settings.reset();
        client.Shutdown();
        client.Init(&fileIO);
        settings.emplace(client);
        // The names are tried in this order. The map lacks the first, 1.0 is deprecated, and so
        // Default leads to the branch demo.
        settings->Init(services, 9, 904, {"1.0-windows", "1.0", "Default"}, [this] { heard += 'F'; });
    }
    void Finish()
    {
        WaitUntil([&] { return !settings->IsBusy(); });
        events.ProcessQueue();
    }
    // What the program does every ten seconds.
    void AskAgain()
    {
        settings->Update(settings->GetRetryAttempt() + 1);
        Finish();
    }

    static void WriteSettings(const std::string& value)
    {
        std::ofstream("settings.json") << R"({"settings":{"key":")" << value << "\"}}";
    }
    // For an unknown key GetValue() points to a JSON null and is not a null pointer itself, so it
    // can be dereferenced here.
    std::string GetText(bool useCache) const { return WriteJson(*settings->GetValue("key", useCache)); }

    void HandleEvent(const QZSKUSettingsAvailableEvent&) override { heard += 'A'; }
    void HandleEvent(const QZSKUSettingsUpdatedEvent&) override { heard += 'U'; }
    void HandleEvent(const QZSKUSettingsCacheAvailableEvent&) override { heard += 'C'; }

    WinFileIO fileIO;
    CEventManager events;
    IBasePointers services;
    QZFileClient client;
    std::optional<QZSKUSettings> settings;
    std::string heard; // a letter for each announcement
};

} // namespace

TEST_F(QZSKUSettingsTest, ReadsTheBranchOfThisVersionAndTellsOfEachDownload)
{
    // A second Init() is refused, during the download as well as after it.
    EXPECT_FALSE(settings->Init(services, 9, 904, {}, {}));
    Finish();
    EXPECT_EQ(heard, "FA");
    EXPECT_EQ(CountRequests(c_demoFile), 1);
    EXPECT_EQ(GetText(false), R"("first")");
    EXPECT_TRUE(settings->GetValue("other", true)->is_null());

    // Whoever holds a value keeps it: an update brings a new one and leaves the old one unchanged.
    const std::shared_ptr<const JsonValue> kept = settings->GetValue("key", false);
    WriteSettings("second");
    AskAgain();
    EXPECT_EQ(heard, "FAU");
    EXPECT_EQ(GetText(false), R"("second")");
    EXPECT_EQ(*kept, "first");
    EXPECT_FALSE(settings->Init(services, 9, 904, {}, {}));

    // None of our names is in this map, so the common file is read.
    std::ofstream("branches.json") << R"({"2.0":{"branch":"demo"}})";
    AskAgain();
    EXPECT_EQ(CountRequests(c_commonFile), 1);
}

TEST_F(QZSKUSettingsTest, FallsBackToTheLastRunAfterThreeFailures)
{
    Finish();
    heard.clear();
    service.Answer(c_buildMap, 404);
    service.Answer(c_demoFile, 404);
    Start();
    Finish();
    AskAgain();
    EXPECT_EQ(heard, "");
    // Init() made attempt 0 and the calls of AskAgain() 1 and 2, so this is the third failure. The
    // count then starts over, which is why the next one leaves it at 1.
    AskAgain();
    EXPECT_EQ(heard, "C");
    EXPECT_EQ(GetText(true), R"("first")");
    EXPECT_EQ(GetText(false), "null");
    AskAgain();
    EXPECT_EQ(heard, "C");
    EXPECT_EQ(settings->GetRetryAttempt(), 1u);

    // The live ones go before them, once they are there.
    WriteSettings("second");
    service.Answer(c_buildMap, 0);
    service.Answer(c_demoFile, 0);
    AskAgain();
    EXPECT_EQ(heard, "CFA");
    EXPECT_EQ(GetText(true), R"("second")");
}

TEST_F(QZSKUSettingsTest, RefusesWhatIsForgedOrDamaged)
{
    Finish();
    const std::string copy = fileIO.GetFullPath(FolderCache, std::string("com.tovanik.zarp") + c_demoFile);
    // Overwrites one byte in place, without changing the length. Finish() has to come before it,
    // so that the copy exists, and Start() after it, so that the new run meets the damage.
    std::fstream(copy, std::ios::in | std::ios::out | std::ios::binary).seekp(20).put('x');
    service.Answer(c_buildMap, 404);
    service.Answer(c_demoFile, 404);
    heard.clear();
    CLogCapture log;
    Start();
    Finish();
    // Goes straight to an attempt that turns to the copy. The log shows that the copy was read and
    // refused.
    settings->Update(3);
    Finish();
    EXPECT_EQ(heard, "");
    EXPECT_TRUE(log.Has("SKU file: JSON Parse Error 0x02"));

    service.Answer(c_buildMap, 200, R"({"data":"{\"Default\":{\"branch\":\"demo\"}}","error":null,"sig":"forged"})");
    const int before = CountRequests(c_demoFile);
    settings->Update(1);
    Finish();
    EXPECT_TRUE(log.Has("Failed to verify SKU build map file"));
    // A map that fails its check ends the attempt before the settings file is asked for.
    EXPECT_EQ(CountRequests(c_demoFile), before);
}

TEST_F(QZSKUSettingsTest, AsksForNothingUnlessItWasStarted)
{
    Finish();
    settings->Shutdown();
    for (const uint32_t attempt : {0u, 3u})
    {
        settings->Update(attempt);
        EXPECT_FALSE(settings->IsBusy());
    }
}
