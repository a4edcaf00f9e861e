/*
 * Tests how the one QZManager learns the time from the service, when the machine's clock stands in
 * for it, and which service files are accepted. The manager is shared by all tests of the program,
 * so the fixture makes it forget the time when a test ends. Answers are handled while WaitUntil()
 * or http.Update() runs, which is why a state can be checked right after a request.
 */
#include "Framework/Networking/QZAPI/QZManager.h"

#include "Framework/Networking/HTTP/HttpCallback.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Tests/Support/OnlineFixture.h"

#include <filesystem>
#include <fstream>

namespace
{

class QZManagerTest : public COnlineTest
{
protected:
    ~QZManagerTest() override { manager.ForgetServerTime(); }

    // Milliseconds between a clock and the machine's.
    static uint64_t DistanceFromNow(uint64_t time)
    {
        // Takes the smaller from the larger, since an unsigned difference would wrap to a huge
        // distance for a clock that is slightly behind.
        const uint64_t now = GetUTCTimeMilliseconds();
        return time < now ? now - time : time - now;
    }

    QZManager& manager = QZManager::GetInstance();
};

constexpr uint64_t c_minute = 60000;

} // namespace

TEST_F(QZManagerTest, KeepsTheServicesClock)
{
    EXPECT_LT(DistanceFromNow(manager.GetServerTime()), c_minute); // the machine's stands in
    // The sig belongs to exactly this data text. Whoever changes the data needs a new sig, or the
    // answer is refused.
    service.Answer(
        "/utility/time", 200,
        R"({"data":"{\"date\":{\"time\":5000}}","error":null,"sig":"56eed3fb4d0f579b5f8152ae0d965f0c5c93a4ad"})");
    manager.RefreshServerTime();
    manager.RefreshServerTime(); // one is on its way
    EXPECT_FALSE(manager.IsServerTimeKnown());
    WaitUntil([&] { return manager.IsServerTimeKnown(); });
    EXPECT_GE(manager.GetServerTime(), 5000u);
    EXPECT_LT(manager.GetServerTime(), 5000u + c_minute);
    EXPECT_EQ(CountRequests("/utility/time"), 1);

    // Status 0 takes the fixed answer away and the service tells the real time again. The last
    // check sees that, since 5000 would be decades off.
    service.Answer("/utility/time", 0);
    manager.RefreshServerTime();
    EXPECT_LT(DistanceFromNow(manager.GetServerTime()), c_minute); // and again until the next answer
    WaitUntil([&] { return manager.IsServerTimeKnown(); });
    EXPECT_LT(DistanceFromNow(manager.GetServerTime()), c_minute);
}

TEST_F(QZManagerTest, ANewApplicationDoesNotWaitForTheQuestionOfTheLast)
{
    manager.RefreshServerTime();
    manager.Init(manager.GetAppID(), manager.GetSkuID(), std::string(manager.GetAppKey()));
    manager.RefreshServerTime();
    // Both questions reach the service. Without Init() the second would have been held back, as in
    // the test above.
    WaitUntil([&] { return manager.IsServerTimeKnown() && CountRequests("/utility/time") == 2; });
    EXPECT_EQ(CountRequests("/utility/time"), 2);
}

TEST_F(QZManagerTest, GivesUpAfterThreeFailures)
{
    const char* const noTime = R"({"data":"{}","sig":"1ed9af9e5e8ff2f804bcff95a337649c0095d057"})";
    // The largest signed 64-bit number is no usable time and counts as a failure, like an answer
    // without one.
    const char* const endOfTime = R"({"data":"{\"date\":{\"time\":9223372036854775807}}","error":null,
                                      "sig":"c48c82be0504355942fb341b6de19fe5c602bf75"})";
    int expected = 0;
    for (const auto& [status, answer] : {std::pair(500, ""), {200, noTime}, {200, endOfTime}})
    {
        service.Answer("/utility/time", status, answer);
        // The requests are counted over the whole test, so the three answers end at 3, 6 and 9.
        expected += 3;
        manager.RefreshServerTime();
        WaitUntil([&] { return CountRequests("/utility/time") == expected; });
        for (int frame = 0; frame < 50; ++frame)
        {
            http.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_EQ(CountRequests("/utility/time"), expected);
        EXPECT_FALSE(manager.IsServerTimeKnown());
    }
}

TEST_F(QZManagerTest, WithoutAServiceTheMachinesClockCounts)
{
    SetOnlineService({});
    manager.RefreshServerTime();
    EXPECT_TRUE(manager.IsServerTimeKnown());
    EXPECT_LT(DistanceFromNow(manager.GetServerTime()), c_minute);
}

TEST(OnlineService, IsFoundByItsFileAndMustBeSafe)
{
    const auto read = [](const std::string& text)
    {
        // The temporary stream is closed at the end of this statement, so the text is in the file
        // before it is read.
        std::ofstream("service.json") << text;
        return ReadOnlineService("service.json").url;
    };
    for (const std::string url : {"http://127.0.0.1:8904", "http://localhost:1", "https://live.example"})
        EXPECT_EQ(read(R"({"key":"k","analytics":"a","url":")" + url + "\"}"), url);
    // Plain http is accepted for this machine only. In the second text the part before the @ is a
    // user name, and in the third the number merely begins a longer host name.
    for (const std::string url :
         {"http://live.example", "http://127.0.0.1@live.example", "http://127.0.0.1.example", "file:///", ""})
        EXPECT_EQ(read(R"({"key":"k","analytics":"a","url":")" + url + "\"}"), "");
    EXPECT_EQ(read("no JSON"), "");
    EXPECT_EQ(ReadOnlineService("missing.json").url, "");
    EXPECT_EQ(ReadOnlineService(".").url, "");
}

TEST_F(QZManagerTest, TheServiceOutlivesQuestionsAboutFolders)
{
    std::filesystem::create_directory("images");
    std::ofstream("images/a.png") << "picture";
    for (const auto& [path, status] : {std::pair("/images/", 404), {"/images/a.png", 200}})
    {
        int32_t answered = 0;
        HttpCallbackFunctor functor;
        functor.function = [&](const SHttpRequest& request) { answered = request.responseCode; };
        // The answer comes later through this pointer, so the wait has to end before functor goes
        // out of scope.
        SendHttpRequest(service.GetUrl() + path, {}, "", "", HTTP_GET, &functor, 0, 0, 0, 0);
        WaitUntil([&] { return answered != 0; });
        EXPECT_EQ(answered, status) << path;
    }
}
