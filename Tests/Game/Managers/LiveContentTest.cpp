#include "Game/Managers/LiveContent.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Tests/Support/OnlineFixture.h"

#include <fstream>
#include <optional>

namespace
{

class CLiveContentTest : public COnlineTest
{
protected:
    class CTestApp : public CApp
    {
    public:
        std::string GetAppName() const override { return "test"; }
        int GetReachability() override { return reachability; }
        int reachability = 0; // there is no network
    };

    CLiveContentTest()
    {
        services.app = &app;
        services.fileIO = &fileIO;
        services.eventManager = &events;
        services.textureManager = &textures;
        std::ofstream("branches.json") << R"({"Default":{"branch":"demo"}})";
        std::ofstream("settings.json") << R"({"settings":{
            "settings":{"urls":{"qrtf":"https://next"}},
            "events":[{"type":"boss","id":"one","start":0,"end":1440,"rewards":[],"metadata":{}}]}})";
    }

    // Frames of the game; what is asked is answered within one.
    void Play(int seconds)
    {
        for (int frame = 0; frame < seconds * 60; ++frame)
        {
            content->Update(1.0f / 60.0f);
            WaitUntil([] { return !QZSKUSettings::GetInstance().IsBusy(); });
            events.ProcessQueue();
        }
    }
    static bool IsBossThere() { return CSpecialEvents::GetInstance()->FindEventByName("one") != nullptr; }

    CTestApp app;
    WinFileIO fileIO;
    CEventManager events;
    CTextureLoader loader{fileIO};
    CTextureManager textures{loader, fileIO};
    IBasePointers services;
    std::optional<CGameSystemPointers> systems;
    std::optional<CLiveContent> content;
};

constexpr const char* c_branchPath = "/appdocs/9/appdocs/skuBranch";
constexpr const char* c_settingsPath = "/qzapi/skusettings/09ace783dbf972d6237d9f95b0fcff94.json";

} // namespace

TEST_F(CLiveContentTest, AsksNowAndThenUntilTheSettingsCome)
{
    systems.emplace(services);
    systems->CreateGameSystems();
    service.Answer(c_branchPath, 404);
    content.emplace(*systems);
    Play(59);
    EXPECT_GE(CountRequests(c_branchPath), 6);
    EXPECT_LE(CountRequests(c_branchPath), 7);

    // The first file that comes is of no use, so the next brings all that the first should have.
    app.reachability = 4;
    service.Answer(c_branchPath, 0);
    service.Answer(c_settingsPath, 200,
                   R"({"data":"{}","error":null,"sig":"1ed9af9e5e8ff2f804bcff95a337649c0095d057"})");
    Play(10);
    EXPECT_EQ(CountRequests(c_settingsPath), 1);
    EXPECT_FALSE(IsBossThere());
    service.Answer(c_settingsPath, 0);
    Play(40);
    EXPECT_EQ(CountRequests(c_settingsPath), 2);
    EXPECT_TRUE(IsBossThere());
    EXPECT_EQ(content->GetNextGameURL(), "https://next");
    WaitUntil([&] { return CountRequests("/appdocs/4/appdocs/xpromo") == 1; });

    // The next run knows the events, and without a service asks nobody.
    content.reset();
    SetOnlineService({});
    const int before = CountRequests(c_branchPath);
    content.emplace(*systems);
    Play(20);
    EXPECT_TRUE(IsBossThere());
    EXPECT_EQ(CountRequests(c_branchPath), before);
}
