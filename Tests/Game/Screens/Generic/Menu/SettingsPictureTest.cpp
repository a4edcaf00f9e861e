/*
 * Drives the town's settings screen by pressing its buttons by name, then reads the result from
 * the profile, the music manager, the text table or the town's nodes. Where something has to be
 * kept, the test calls StartInTown a second time and looks again. The screen is reached by tapping
 * c_mill, so a test must tap there again once the screen has closed.
 */
#include "Framework/Events/EventManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Steam/SteamCloud.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/GameRewardData.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Town/NewSashNotification.h"
#include "Tests/Game/Screens/Tablet/Menu/TownFixture.h"
#include "Tests/Support/SteamPlayers.h"

TEST_F(InTown, SwitchesAndTheLanguageActAtOnceAndAreKept)
{
    StartInTown();
    Tap(c_mill);
    Press({"Music", "Hints", "ControlScheme", "Cursor"});
    EXPECT_TRUE(runner->GetApp().IsSoftwareCursor());
    // The language goes there, back and there again, so that both directions are seen and the last
    // choice is the one to be kept. Each choice closes the settings and returns to the main menu,
    // hence the tap at the end of the pass.
    for (const auto& [code, play] : {std::pair("pt-br", "Jogar"), {"en", "Play"}, {"pt-br", "Jogar"}})
    {
        Press({"Language", code});
        WaitUntilGone("SettingsScreen");
        Wait("MainMenuScreen");
        EXPECT_EQ(systems->loc->GetText(49), play);
        Tap(c_mill);
    }

    StartInTown();
    EXPECT_FALSE(C_GameMusicManager::GetInstance().IsEnabled());
    EXPECT_FALSE(Player().ShowHints);
    EXPECT_NE(Player().GetControlScheme(), CONTROL_SCHEME_OFF);
    EXPECT_EQ(systems->loc->GetText(49), "Jogar");
}

TEST_F(InTown, AResetAsksTwiceAndOutlastsASaveThatWasPending)
{
    StartInTown();
    // The reset has to remove a game as well, so one must have been saved first.
    ASSERT_TRUE(CGameProfile(*systems, 0).Save());
    CGameRewardData gift;
    gift.Tokens = 7;
    gift.MultiplyZoderiVerur_Multiplier = 2;
    gift.MultiplyZoderiVerur_Hours = 24;
    gift.Grant(Player(), *systems);
    Player().ReverseActive = true;
    Player().PaidOrders = {{"17", "pwarrankup"}};
    Tap(c_mill);
    // The first Reset is refused at its second question. The second Reset is left waiting at its
    // second question, so the 7 tokens and the saved game must still be there.
    Press({"SaveData", "Reset", "ConfirmYes", "ConfirmNo", "Reset", "ConfirmYes"});
    EXPECT_EQ(Player().Tokens, 7u);
    EXPECT_TRUE(HasSavedGame());
    Press({"ConfirmYes"});
    // One save is still pending while the reset runs. The zero tokens after the next start show
    // that it did not bring the old profile back.
    Player().Save(systems->fileIO);
    Player().Save(systems->fileIO); // refused: the second in one second
    WaitUntilGone("ConfirmationScreen");
    EXPECT_EQ(Player().Tokens, 0u);
    EXPECT_FALSE(Player().ReverseActive);
    EXPECT_EQ(CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY), 1.5f);

    StartInTown();
    EXPECT_EQ(Player().Tokens, 0u);
    // Paid orders are the exception: the entry put in above survives the reset.
    EXPECT_EQ(Player().PaidOrders.size(), 1u);
    EXPECT_EQ(std::ranges::count_if(Player().UnlockedTowers, [](const auto& tower) { return tower.second; }), 1);
    EXPECT_FALSE(HasSavedGame());
}

TEST_F(InTown, TheSashesFollowAProfileThatIsReplaced)
{
    StartInTown();
    const auto countSashes = [this]
    {
        int count = 0;
        // The sashes are siblings of the chest's sprite. The cast gives null for other nodes, so
        // each node adds 0 or 1.
        for (const CBasePositionableObject* const node :
             Town().GetBuildings().at("money_chest_compoundsprite").sprite->GetParent()->GetChildren())
            count += dynamic_cast<const CNewSashNotification*>(node) != nullptr;
        return count;
    };
    // The count for a new profile is the measure: one viewed agent takes one sash away, and the
    // reset must bring it back.
    const int ofANewProfile = countSashes();
    Player().MarkAgentViewed(TOWER_TOVANIK);
    systems->eventManager->SendEvent(SProfileRefreshedEvent());
    EXPECT_EQ(countSashes(), ofANewProfile - 1);
    Tap(c_mill);
    Press({"SaveData", "Reset", "ConfirmYes", "ConfirmYes"});
    WaitUntilGone("ConfirmationScreen");
    EXPECT_EQ(countSashes(), ofANewProfile);
}

TEST_F(InTown, ARestoreBringsBackWhatWasUploaded)
{
    StartInTown();
    SSteamPlayer account(1);
    CSteamCloud cloud(systems->fileIO, account.client.get());
    cloud.Init("CloudSave");
    // The cloud made here ends with this function, so the pointer that was there before is kept
    // and put back in the last step.
    CSteamCloud* const own = std::exchange(systems->cloudSave, &cloud);
    Tap(c_mill);
    Press({"SaveData", "Upload"});
    const uint64_t uploaded = Player().ZoderiVerur;
    // Makes the profile differ from the uploaded one; without it the restore would have nothing to
    // undo.
    Player().EarnZoderiVerur(500, true);
    Press({"Restore", "ConfirmYes"});
    WaitUntilGone("ConfirmationScreen");
    EXPECT_EQ(Player().ZoderiVerur, uploaded);

    Player().LanguageCode = "pt-br";
    ASSERT_TRUE(Player().SaveNow(systems->fileIO, true, false));
    Press({"Upload", "ConfirmYes"}); // for there is a copy
    WaitUntilGone("ConfirmationScreen");
    // The copy says pt-br and the player en, so the restore changes the language, which closes the
    // settings just as choosing it by hand does.
    Player().LanguageCode = "en";
    Press({"Restore", "ConfirmYes"});
    WaitUntilGone("SettingsScreen");
    Wait("MainMenuScreen");
    EXPECT_EQ(systems->loc->GetText(49), "Jogar");
    systems->cloudSave = own;
}
