#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/TrackCard.h"
#include "Game/Screens/Generic/Menu/Coop/CoopEnterCodeScreen.h"
#include "Game/Screens/Generic/Menu/Coop/TrackListPopup.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeAddonScreen.h"
#include "Platform/dialogs.h"
#include "Tests/Game/Screens/Generic/Menu/Selection/SelectionFixture.h"
#include "Tests/Game/Screens/Tablet/Menu/TownFixture.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace
{

// Stands in for the join screen.
struct SGuestScreen : CBaseScreen, ICoopEnterCodeScreenDelegate, ICoopGameChooser
{
    SGuestScreen() : CBaseScreen("Guest") {}
    void OnCodeChanged(const std::string& changed) override { code = changed; }
    void OnCodeEntered(const std::string& entered) override { answers.push_back(entered); }
    void SetSelectedGame(const SPrivateGameInfo& game) override { answers.push_back(game.gameId); }

    std::string code;
    std::vector<std::string> answers;
};

class CoopPopups : public Selection
{
protected:
    void SetUp() override
    {
        Selection::SetUp();
        guest = static_cast<SGuestScreen*>(
            systems->screenManager->AddChild(std::make_unique<SGuestScreen>(), nullptr, 0, 1.0f));
    }

    template <class Screen = CPopupScreenBase> Screen& OpenPopup(const std::string& name, const IScreenData* data)
    {
        guest->AddChild(GetScreen(name, systems), data, 0, -1.0f);
        Screen& popup = WaitFor<Screen>(name);
        runner.Move(256.0f, 370.0f); // there is a mouse
        runner.Step(40);
        return popup;
    }

    CCoopEnterCodeScreen& OpenCodeEntry()
    {
        SCoopEnterCodeScreenData entry;
        entry.delegate = guest;
        return OpenPopup<CCoopEnterCodeScreen>("CoopEnterCodeScreen", &entry);
    }

    void Type(const std::string& text)
    {
        runner.Type(text);
        runner.Step(2 * static_cast<int>(text.size()) + 2);
    }

    SMapProgress& Progress(const std::string& cardName)
    {
        player->SetMapProgress(cardName, 1, 0);
        return *player->FindMapProgress(cardName);
    }

    static bool Flashes(const CCoopEnterCodeScreen& entry) { return entry.GetCodeText().GetColour1().g == 100; }

    SGuestScreen* guest = nullptr;
};

template <bool online> class InTownWithNetwork : public InTown
{
protected:
    InTownWithNetwork() { setenv("PWAR_ONLINE", online ? "1" : "0", 1); }
    ~InTownWithNetwork() override { unsetenv("PWAR_ONLINE"); }
};
using InTownOnline = InTownWithNetwork<true>;
using InTownOffline = InTownWithNetwork<false>;

} // namespace

TEST_F(CoopPopups, ACodeIsSixLettersAndIsHandedOverOnce)
{
    CCoopEnterCodeScreen& entry = OpenCodeEntry();
    Press("join");
    EXPECT_FALSE(Flashes(entry));
    Type("abc1 -def");
    EXPECT_EQ(entry.GetCodeText().GetText(), "ABCDEF");
    EXPECT_FALSE(Flashes(entry));
    Type("g");
    EXPECT_TRUE(Flashes(entry));
    runner.Step(20);

    Key(KEY_BACKSPACE);
    EXPECT_EQ(guest->code, "ABCDE");
    EXPECT_FALSE(Flashes(entry));
    Key(KEY_ENTER);
    EXPECT_TRUE(Flashes(entry));
    EXPECT_THAT(guest->answers, IsEmpty());

    Type("z");
    Key(KEY_ENTER);
    Key(KEY_ENTER);
    WaitUntilGone("CoopEnterCodeScreen");
    EXPECT_THAT(guest->answers, ElementsAre("ABCDEZ"));
}

TEST_F(CoopPopups, PastingReplacesTheCodeAndEscapeHandsNoneOver)
{
    CCoopEnterCodeScreen& entry = OpenCodeEntry();
    Type("xy");
    SetClipboardText("qz_ABFNKL\n");
    runner.Step(30);
    Press("PasteFromClipboard");
    EXPECT_EQ(guest->code, "QZABFN");

    SetClipboardText(" \xC3\xA7 abf nkl");
    entry.OnTextEntered("v", {{KEY_CONTROL, true}});
    entry.OnTextEntered("c", {{KEY_CONTROL, true}});
    EXPECT_EQ(guest->code, "ABFNKL");
    SetClipboardText("12 34\n");
    entry.OnTextEntered("v", {{KEY_CONTROL, true}});
    EXPECT_EQ(guest->code, "ABFNKL");
    entry.SetText("ab\xFF\xE2"
                  "fnkl\xC3"); // no UTF-8
    EXPECT_EQ(guest->code, "ABFNKL");
    for (int press = 0; press < 7; ++press)
        entry.OnBackspace();
    runner.Step();
    EXPECT_EQ(entry.GetCodeText().GetText(), "Code");

    Type("abcdef");
    Key(KEY_ESCAPE);
    WaitUntilGone("CoopEnterCodeScreen");
    EXPECT_THAT(guest->answers, IsEmpty());
}

TEST_F(CoopPopups, TheCardInTheMiddleIsTheGameThatIsJoined)
{
    SCoopAvailableGameScreenData found;
    for (const bool any : {false, true})
    {
        if (any)
            found.games = {{"steam_2", "Ana"}, {"steam_3", "Bo"}, {"steam_4", "Cy"}};
        OpenPopup("CoopAvailableGameScreen", &found);
        Press("Close");
        WaitUntilGone("CoopAvailableGameScreen");
    }
    EXPECT_THAT(guest->answers, IsEmpty());

    for (const bool byArrow : {true, false})
    {
        OpenPopup("CoopAvailableGameScreen", &found);
        if (byArrow)
            Press("NextCard");
        else
            runner.Click(476.0f, 262.0f); // the button of the card beside joins nothing yet
        runner.Step(60);
        Press("CardButton");
        WaitUntilGone("CoopAvailableGameScreen");
    }
    EXPECT_THAT(guest->answers, ElementsAre("steam_3", "steam_3"));
}

TEST_F(CoopPopups, MedalsWonTogetherAreShownBringOutAGiftAndSwing)
{
    UseTracks(R"([0, "monkey_lane", "", 0, 0, false, false], [0, "dock_side", "", 0, 0, false, false],
                 [1, "igloos", "", 2, 0, false, false, true], [7, "stream", "", 0, 0, false, false])");
    Progress("dock_side").HasGold = true;
    Progress("dock_side_coop").HasDorovedidi = true;
    Progress("monkey_lane_coop").HasSilver = true;
    EXPECT_EQ(OpenPopup<CTrackListPopup>("TrackListPopup", nullptr).GetCards().size(), 2u);
    Key(KEY_ESCAPE);
    WaitUntilGone("TrackListPopup");

    Progress("dock_side_coop").HasBronze = true;
    const std::vector<CTrackCard*>& cards = OpenPopup<CTrackListPopup>("TrackListPopup", nullptr).GetCards();
    ASSERT_EQ(cards.size(), 3u);
    EXPECT_THAT(Shown(*cards[0]), Contains("silver_coop_medal"));
    EXPECT_THAT(Shown(*cards[1]), Not(Contains("gold_coop_medal")));

    runner.PressKey(KEY_RIGHT);
    runner.Step(6);
    EXPECT_LT(cards[0]->medals->GetSwing(2), -1.0f);
    EXPECT_EQ(cards[0]->medals->GetSwing(3), 0.0f); // nothing hangs there
}

TEST_F(InTownOffline, OnlyTheCoopMedalsOpen)
{
    StartInTown();
    Tap(c_temple);
    Press({"COOP"});
    for (const char* const choice : {"QuickMatch", "PrivateMatch", "JoinMatch", "Medals"})
    {
        const std::string popup = choice == std::string("Medals") ? "TrackListPopup" : "AlertScreen";
        Press({choice});
        Wait(popup);
        runner->Step(40);
        runner->PressKey(KEY_ESCAPE);
        WaitUntilGone(popup);
    }
    runner->Step(40);
    runner->PressKey(KEY_ESCAPE);
    WaitUntilGone("CoopGameSelectScreen");
    Press({"NewGame"});
}

TEST_F(InTownOnline, APrivateMatchBeginsAtTheCoopTracksAndLeavesTheTownBehind)
{
    StartInTown();
    Tap(c_temple);
    Press({"COOP", "PrivateMatch"});
    Wait("TrackSelectionScreen");
    EXPECT_FALSE(Find("MainMenuScreen"));
    runner->Step(30);
    runner->PressKey(KEY_ENTER);
    Press({"Easy"});
    Wait("GameModeAddonScreen");
    EXPECT_THAT(static_cast<CGameModeAddonScreen&>(*Find("GameModeAddonScreen")).GetPacket().modeFiles,
                Contains("Modes/Coop.mode"));
}
