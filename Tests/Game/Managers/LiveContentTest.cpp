#include "Game/Managers/LiveContent.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Networking/FileClient/QZFileClient.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/NewsFeed.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"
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
    service.Answer("/utility/time", 500);
    QZManager& online = QZManager::GetInstance();
    online.RefreshServerTime();
    WaitUntil([&] { return CountRequests("/utility/time") == 3; });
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
    service.Answer("/utility/time", 0);
    EXPECT_FALSE(online.IsServerTimeKnown());
    Play(40);
    EXPECT_EQ(CountRequests(c_settingsPath), 2);
    EXPECT_TRUE(IsBossThere());
    EXPECT_EQ(content->GetNextGameURL(), "https://next");
    WaitUntil([&] { return CountRequests("/appdocs/4/appdocs/xpromo") == 1; });
    WaitUntil([&] { return online.IsServerTimeKnown(); });
    online.ForgetServerTime();

    // The next run knows the events, and without a service asks nobody.
    content.reset();
    SetOnlineService({});
    const int before = CountRequests(c_branchPath);
    content.emplace(*systems);
    Play(20);
    EXPECT_TRUE(IsBossThere());
    EXPECT_EQ(CountRequests(c_branchPath), before);
}

TEST_F(CLiveContentTest, AgentsAreProsForAPromotionAndAdsPayMoney)
{
    WriteTestFile("Assets/JSON/TowerDefinitions/Pontoon.tower",
                  R"({"TypeName": "Pontoon", "IsAgent": true, "TargetingMode": "None", "TargetIsWeaponOrigin": true,
                      "DefaultWeapons": [], "Icon": "", "UpgradeGateway": [[{"Rank": 0, "XP": 10}], []]})");
    SetOnlineService({});
    systems.emplace(services);
    systems->CreateGameSystems();
    content.emplace(*systems);
    CPlayerProfileV1& profile = *systems->profile;
    using Stock = decltype(profile.TowerInventory);
    const auto promote = [&](float value)
    {
        SSpecial special;
        special.value = value;
        CSpecialsManager::GetInstance().ClearSpecials();
        CSpecialsManager::GetInstance().AddSpecial(SPECIAL_PRO_AGENT, special);
        events.SendEvent(CSpecialsLoadedEvent());
        return profile.TowerInventory;
    };
    profile.TowerInventory = {{TOWER_ICE_TOWER, 1}, {TOWER_PONTOON, 3}};
    EXPECT_EQ(promote(1.0f), (Stock{{TOWER_ICE_TOWER, 1}, {TOWER_PONTOON_PRO, 3}}));
    EXPECT_EQ(promote(0.0f), (Stock{{TOWER_ICE_TOWER, 1}, {TOWER_PONTOON, 3}}));
    promote(1.0f);
    profile.AddTowerXP(TOWER_PONTOON, 10.0f);
    EXPECT_EQ(promote(0.0f), (Stock{{TOWER_ICE_TOWER, 1}, {TOWER_PONTOON_PRO, 3}}));

    profile.ZoderiVerur = 0;
    for (const auto& reward : {CAdRewardEvent("zoderiverur", 40), {"zoderiverur", -5}, {"tokens", 7}})
        events.SendEvent(reward);
    EXPECT_EQ(profile.ZoderiVerur, 40u);
    EXPECT_EQ(profile.Tokens, 0u);
}

TEST_F(CLiveContentTest, NewsReachAnOpenMenuAndTheirPictureIsFetchedOnce)
{
    struct SBuilding : INewsReceivedEvent
    {
        void NewsReceived() override { ++calls; }
        int calls = 0;
    } building;
    const std::string url = service.GetUrl() + "/appdocs/news.png";
    service.Answer("/appdocs/news.png", 200, EncodePng(MakeGradient(164, 52, 4)));
    const auto news = [&](const std::string& id, const std::string& image)
    {
        return R"({"type": "pwar_news", "id": "n)" + id + R"(", "start": 0, "end": 2880, "rewards": [],
                   "metadata": {"NewsID": )" +
               id + R"(, "Image": ")" + image + R"("}})";
    };
    std::ofstream("settings.json") << R"({"settings": {"events": [)" << news("5", url) << ',' << news("7", url) << ','
                                   << news("9", "") << "]}}";
    app.reachability = 4;
    systems.emplace(services);
    systems->CreateGameSystems();
    const auto run = [&]
    {
        CNewsFeed feed(fileIO, textures);
        systems->newsFeed = &feed;
        feed.AddListener(&building);
        content.emplace(*systems);
        Play(1);
        const CNewsFeed::Items items = feed.GetAllItems();
        ASSERT_EQ(items.size(), 2u);
        EXPECT_EQ(items[0]->eventId, "n7");
        WaitUntil([&] { return items[0]->images[0].spriteInfo && items[1]->images[0].spriteInfo; });
        content.reset();
    };
    run();
    EXPECT_EQ(building.calls, 1);
    run();
    EXPECT_EQ(CountRequests("/appdocs/news.png"), 1);
    ASSERT_TRUE(fileIO.FileDelete(QZFileClient::GetLocalPath(url), fileIO.m_cache));
    run();
    EXPECT_EQ(CountRequests("/appdocs/news.png"), 2);
}

TEST_F(CLiveContentTest, LocalNewsAreThoseOfThisVersionUpToTheFirstFault)
{
    CNewsFeed feed(fileIO, textures);
    const CLogCapture log;
    const auto parse = [&](const std::string& count, const std::string& items)
    {
        CNewsFeed::Items list;
        feed.ParseJSONIntoList(R"({"hash": "", "count": )" + count + R"(, "items": )" + items + "}", list);
        std::string titles;
        for (const SNewsItem* const item : list)
            titles += item->Title;
        return titles;
    };
    const std::string items = R"([{"title": "a", "id": 1}, {"title": "b", "id": 2}, {"title": "c", "id": 1},
                                  {"title": "old", "version": -1})";
    EXPECT_EQ(parse("4", items + "]"), "bac");
    EXPECT_EQ(parse("0", items + "]"), "");
    EXPECT_FALSE(log.Has("Error parsing NewsFeed JSON"));
    EXPECT_EQ(parse("6", items + R"(, {"id": "x"}, {"title": "z"}])"), "bac");
    EXPECT_TRUE(log.Has("Error parsing NewsFeed JSON"));
}
