#include "Framework/Steam/SteamCloud.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Managers/FakeSubscriptionManager.h"
#include "Game/Managers/LiveContent.h"
#include "Game/Screens/Generic/Menu/MenuData.h"
#include "Tests/Game/Screens/Tablet/Menu/TownFixture.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LiveService.h"
#include "Tests/Support/SteamPlayers.h"

#include <thread>

namespace
{

constexpr int c_dayOfTheOtherGame = 11;

// The town on the day when the local service advertises another game; what it announces may be edited first.
class InLiveTown : public InTown
{
protected:
    InLiveTown() : live(c_dayOfTheOtherGame, CopyContent()) {}
    ~InLiveTown() override { runner.reset(); }

    static std::string CopyContent()
    {
        std::filesystem::copy(SLiveService::GetContentFolder(), "content", std::filesystem::copy_options::recursive);
        return std::filesystem::absolute("content").string();
    }

    void OpenOffer(const std::string& picture)
    {
        for (const char* const size : {"ULTRA", "TABLET", "HIGH", "LOW"})
            live.service.Answer(std::string("/images/promo_") + size + ".png", 200, picture);
        StartInTown();
        for (int frame = 0; !systems->liveContent->GetCrossPromo().IsFinished(); ++frame)
        {
            ASSERT_LT(frame, 20000);
            runner->Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        const std::optional<SSpecial> offer = CSpecialsManager::GetInstance().FindSpecial(SPECIAL_PROMO_QRTF);
        ASSERT_TRUE(offer);
        CSpecialsManager::GetInstance().ClearSpecials(); // the others, with which it would take turns
        CSpecialsManager::GetInstance().AddSpecial(offer->type, *offer);
        runner->Step(400);
        Press({"OfferButton"});
        Wait("PromoScreen");
        runner->Step(40);
    }

    SLiveService live;
};

} // namespace

TEST_F(InLiveTown, AnotherGamesPictureFillsTheScreenInItsOwnProportions)
{
    OpenOffer(EncodePalettePng(300, 100, false));
    const SPicture picture = runner->TakePicture();
    constexpr CRGBA c_advertised = {10, 20, 30, 255};
    EXPECT_EQ(picture.At(20, 214), c_advertised);
    EXPECT_EQ(picture.At(490, 290), c_advertised);
    EXPECT_NE(picture.At(256, 300), c_advertised);
    Press({"Close"});
    WaitUntilGone("PromoScreen");
}

TEST_F(InLiveTown, AnOfferWhosePictureIsDamagedCanBeClosed)
{
    OpenOffer("no picture");
    runner->PressKey(KEY_ESCAPE);
    WaitUntilGone("PromoScreen");
}

TEST_F(InLiveTown, AnOldVersionIsToldOnce)
{
    JsonValue settings = JsonValue::parse(std::ifstream("content/settings.json"));
    settings["settings"]["versions"]["minimum"] = 990000;
    std::ofstream("content/settings.json") << settings;
    StartInTown();
    Press({"ConfirmNo"});
    WaitUntilGone("ConfirmationScreen");
    systems->eventManager->SendEvent(QZSKUSettingsAvailableEvent());
    runner->Step(30);
    EXPECT_FALSE(Find("ConfirmationScreen"));
}

TEST_F(InTown, TheSaversAwardAndTheCloudsQuestionWaitForThePlayerInTurn)
{
    StartInTown();
    SSteamPlayer account(1);
    CSteamCloud cloud(systems->fileIO, account.client.get());
    cloud.Init("CloudSave");
    CSteamCloud* const own = std::exchange(systems->cloudSave, &cloud);
    Player().Rank = 10;
    systems->fakeSubscriptionManager->StartZoderiVerurSaver();
    const auto arrive = [&]
    {
        const auto arrival = std::make_shared<SMainMenuScreenData>();
        arrival->intro = true;
        HandOver(systems, "MainMenuScreen", arrival);
        WaitUntilGone("LoadingScreen");
    };

    arrive();
    Press({"ConfirmRewards", "ConfirmYes"});
    Wait("SaveDataScreen");
    arrive();
    runner->Step(600);
    EXPECT_TRUE(Town().GetChildren().empty());
    systems->cloudSave = own;
}
