#include "Framework/Networking/PrivateGameInterface.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Coop/CoopQuickMatchScreen.h"
#include "Game/Screens/Generic/Menu/Coop/QuickMatchChoice.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeAddonScreen.h"
#include "Game/Screens/Screens.h"
#include "Platform/dialogs.h"
#include "Tests/Game/Screens/Generic/Menu/Selection/SelectionFixture.h"
#include "Tests/Support/LocalMatchmaker.h"
#include "Tests/Support/LoopbackPeer.h"

namespace
{

using eRole = CCoopLobby::eRole;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

// The other machine: a lobby without a screen, with a queue, events and a profile of its own. No time passes there.
struct SOtherMachine
{
    SOtherMachine(const CGameSystemPointers& ours, eRole role) : systems(static_cast<const IBasePointers&>(ours))
    {
        systems.eventManager = &events;
        systems.networkQueue = &queue;
        systems.profile = &profile;
        systems.towerFactory = ours.towerFactory;
        systems.coopTrackList = ours.coopTrackList;
        lobby.emplace(systems, role);
        Client().ConnectToServer();
    }

    CLegacyMatchmakingClient_PWAR& Client() { return *lobby->GetClient(); }

    void Step()
    {
        if (!stalled && lobby->CheckMatchMaking(SGameTime()) == CCoopLobby::eNews::GameReady)
            game = lobby->MakeGamePacket(0);
        queue.Update(++frame);
        for (CNetworkMessage message; queue.PopReceivedMessage(message);)
            NetworkMessageTranslator(&events, message);
    }

    CEventManager events;
    CLegacyNetworkQueue queue;
    CPlayerProfileV1 profile;
    CGameSystemPointers systems;
    std::optional<CCoopLobby> lobby;
    std::optional<SGameScreenPacket> game;
    uint32_t frame = 0;
    bool stalled = false;
};

// A platform that carries invitations, on which this player is "pal_me".
struct SInvitingService : CPrivateGameInterface
{
    explicit SInvitingService(int32_t kind) : CPrivateGameInterface(kind, "pal_") {}
    void HostGame(const std::string&, HostCallback callback) override { answer = std::move(callback); }
    void HostGameForPlayers(const std::string&, const std::vector<std::string>&, HostCallback) override {}
    bool IsAvailable() override { return true; }
    void Cancel() override { ++cancelled; }
    void ClosePanel() override {}
    std::string GetGameId() override { return "pal_me"; }
    SPrivateGameInfo MakeGameInfo(const std::string& gameId) override { return {gameId, "Pal", m_kind, true}; }
    std::string GetPlayerName() override { return "Me"; }
    std::string GetInviteCode() override { return "me"; }

    HostCallback answer;
    int cancelled = 0;
};

class CoopLobby : public Selection
{
protected:
    void TearDown() override
    {
        other.reset();
        systems->privateGameInterfaces->clear(); // a test's own are gone before the screens
    }

    void OpenLobby(const std::string& name, const IScreenData* data = nullptr)
    {
        OpenInFront(*runner.GetScene(), systems, name, data);
        lobbyScreen = &WaitFor<CCoopLobbyScreen>(name);
    }

    void OpenHost(const SGameScreenPacket& packet = {})
    {
        SCoopHostPrivateGameScreenData data;
        data.packet = &packet;
        OpenLobby("CoopHostPrivateGameScreen", &data);
    }

    // Leaves one button on the screens of private games.
    void KeepOnly(CPrivateGameInterface* service)
    {
        *systems->privateGameInterfaces = {{static_cast<uint32_t>(service->GetKind()), service}};
    }
    CPrivateGameInterface* Codes()
    {
        return GetPrivateGameInterface(*systems, CPrivateGameInterface::c_kindInviteCode);
    }

    void OtherHosts(const std::string& key, const SGameScreenPacket& packet)
    {
        other.emplace(*systems, eRole::Host);
        other->lobby->SetHostedGame(packet);
        other->Client().CreatePrivateMatch(key);
    }

    void EnterCode(const std::string& code)
    {
        KeepOnly(Codes());
        OpenLobby("CoopJoinGameScreen");
        Press("Login");
        WaitFor("CoopEnterCodeScreen");
        runner.Type(code);
        runner.Step(20);
        Press("join");
    }

    void Until(const std::function<bool()>& done)
    {
        const auto step = [&]
        {
            runner.Step();
            if (other)
                other->Step();
            return done();
        };
        if (!PollUntil(step))
            throw std::runtime_error("waited in vain");
    }

    // Without a frame, so that no time-out runs.
    void UntilOursIs(eMatchmakingState state)
    {
        ASSERT_TRUE(PollUntil(
            [&]
            {
                systems->legacyConnectionManager->Update(0.0f);
                lobbyScreen->Process(SGameTime());
                return lobbyScreen->GetLobby().GetState() == state;
            }));
    }

    void UntilOpen(const std::string& name)
    {
        Until([&] { return IsOpen(name); });
    }

    const SGameScreenPacket& UntilBothStart()
    {
        Until([&] { return other->game && IsOpen("GameScreen"); });
        return static_cast<CGameScreen*>(systems->screenManager->FindScreenByName("GameScreen"))->m_packet;
    }

    void Pass(float seconds)
    {
        Until([&] { return lobbyScreen->GetPopupState() == CPopupScreenBase::POPUP_OPEN; });
        lobbyScreen->Process(SGameTime(seconds));
    }

    std::vector<std::string> Texts(const std::string& name) { return Shown(*WaitFor(name).GetMainRoot()); }
    std::vector<std::string> Texts() { return Shown(*lobbyScreen->GetMainRoot()); }

    static SGameScreenPacket Game(const std::string& track)
    {
        SGameScreenPacket game;
        game.mapName = track;
        game.difficulty = eGameDifficulty::Hard;
        game.mode = eGameMode::Standard;
        game.modeFiles = {"Default/Default.mode", "Modes/Coop.mode", "Difficulty/Hard.mode", "Maps/" + track + ".mode"};
        return game;
    }

    std::optional<CLocalMatchmaker> service{std::in_place};
    std::optional<SOtherMachine> other;
    CCoopLobbyScreen* lobbyScreen = nullptr;
};

} // namespace

TEST_F(CoopLobby, TheHostShowsACodeAndStartsHisGameWithWhoeverAsksForIt)
{
    SGameScreenPacket chosen = Game("dock_side");
    chosen.reverse = chosen.classic = true;
    chosen.allowedTowers = SGameScreenPacket::c_classicTowers;
    chosen.monkeyTeamEventId = "team";
    chosen.monkeyTeamEventCycle = 4;
    KeepOnly(Codes());
    systems->networkQueue->Send(CNetworkMessage()); // meant for an earlier partner
    OpenHost(chosen);
    UntilOursIs(eMatchmakingState::ConnectedToServer);
    Press("Invite");
    Press("PasteFromClipboard");
    EXPECT_THAT(Texts(), testing::IsSupersetOf({GetClipboardText(), std::string("Waiting for your friend...")}));
    Pass(3600.0f);

    other.emplace(*systems, eRole::Guest);
    other->profile.LabItems = {"../tracklist", "StartingCash", "StartingCash"}; // he chooses no file name
    other->profile.Upgrades.Specialties = {"CacheList.json", "MageSpire.json"};
    other->profile.Levels.Lab["StartingCash"] = 70.9f;
    other->profile.SpecialItems = 2;
    other->Client().LookForGameWithStrings("qz_", "qz_" + GetClipboardText());
    const SGameScreenPacket& ours = UntilBothStart();
    EXPECT_TRUE(ours.coop && other->game->coop);
    EXPECT_EQ(ours.coopSide, 0);
    EXPECT_EQ(ours.privateGameInterfaceIndex, CPrivateGameInterface::c_kindInviteCode);
    EXPECT_THAT(ours.partner.Specialties, ElementsAre("MageSpire.json"));
    EXPECT_THAT(ours.partner.LabItems, ElementsAre("StartingCash"));
    EXPECT_THAT(ours.partner.LabItemValues, ElementsAre(70u));
    EXPECT_EQ(ours.partner.SpecialItems, 2u);
    const auto setup = [](const SGameScreenPacket& game)
    {
        return std::tie(game.mapName, game.modeFiles, game.difficulty, game.mode, game.reverse, game.classic,
                        game.allowedTowers, game.monkeyTeamEventId, game.monkeyTeamEventCycle,
                        game.preferredMonkeyEventCycle);
    };
    EXPECT_EQ(setup(ours), setup(chosen));
    EXPECT_EQ(setup(*other->game), setup(chosen));
    EXPECT_EQ(other->game->coopSide, 1);
    EXPECT_FALSE(IsOpen("CoopHostPrivateGameScreen"));
    EXPECT_TRUE(systems->networkQueue->IsConnected());
}

TEST_F(CoopLobby, TheHostInvitesWhomHisServiceNamesAndCancelsWhenHeLeaves)
{
    SInvitingService platform(CPrivateGameInterface::c_kindGameCenter);
    KeepOnly(&platform);
    OpenHost();
    Press("Invite");
    platform.answer({"pal_you"});

    other.emplace(*systems, eRole::Guest);
    std::optional<std::vector<std::string>> invitations{std::in_place};
    Until(
        [&]
        {
            if (invitations && invitations->empty() &&
                other->Client().GetState() == eMatchmakingState::ConnectedToServer)
            {
                invitations.reset();
                other->Client().FindInvitedGames("pal_you", [&](const auto& games) { invitations = games; });
            }
            return invitations && !invitations->empty();
        });
    EXPECT_THAT(*invitations, ElementsAre("pal_me"));
    Press("Close");
    WaitUntilGone("CoopHostPrivateGameScreen");
    EXPECT_EQ(platform.cancelled, 1);
    runner.Step(3);
    platform.answer({"pal_late"});
}

TEST_F(CoopLobby, NobodyIsInvitedWithoutTheOverlayOrTheServer)
{
    SInvitingService steam(CPrivateGameInterface::c_kindSteam);
    (*systems->privateGameInterfaces)[CPrivateGameInterface::c_kindSteam] = &steam;
    OpenHost();
    UntilOursIs(eMatchmakingState::ConnectedToServer);
    Press("Invite");
    EXPECT_THAT(Texts("ConfirmationScreen"), Contains("Turn on the Steam overlay to do this."));
    Press("ConfirmOk");
    WaitUntilGone("ConfirmationScreen");

    service.reset();
    Until([&] { return lobbyScreen->GetLobby().GetState() != eMatchmakingState::ConnectedToServer; });
    Press("Invite");
    EXPECT_THAT(Texts("ConfirmationScreen"), Contains("This service is not available."));
    EXPECT_FALSE(steam.answer);
}

TEST_F(CoopLobby, AGuestWhoSearchesAgainAsksForTheSameCode)
{
    EnterCode("abfnkl");
    WaitUntilGone("CoopEnterCodeScreen");
    Pass(15.0f);
    EXPECT_THAT(Texts(), Contains("Searching for a partner..."));
    Pass(5.0f);
    EXPECT_FALSE(lobbyScreen->GetLobby().GetClient());

    service.emplace(); // the old one may not have heard yet that he left, and would pair him
    OtherHosts("qz_ABFNKL", Game("igloos"));
    Press("ConfirmYes");
    const SGameScreenPacket& ours = UntilBothStart();
    EXPECT_EQ(ours.modeFiles, Game("igloos").modeFiles);
    EXPECT_EQ(ours.allowedTowers, ~uint64_t{0});
    EXPECT_EQ(ours.coopSide, 1);
}

TEST_F(CoopLobby, AGuestFindsAnInvitationThatComesLater)
{
    SInvitingService platform(CPrivateGameInterface::c_kindSteam);
    (*systems->privateGameInterfaces)[CPrivateGameInterface::c_kindSteam] = &platform;
    OpenLobby("CoopJoinGameScreen");
    Press("Login");
    UntilOursIs(eMatchmakingState::ConnectedToServer);
    runner.Step(90);
    OtherHosts("pal_you", Game("stream"));
    other->Client().InvitePlayersToMatch("pal_you", {"pal_me"});
    UntilOpen("CoopAvailableGameScreen");
    Press("CardButton");
    const SGameScreenPacket& ours = UntilBothStart();
    EXPECT_EQ(ours.mapName, "stream");
    EXPECT_EQ(ours.privateGameInterfaceIndex, CPrivateGameInterface::c_kindSteam);
    EXPECT_EQ(other->game->partner.PlayerName, "Me");
}

TEST_F(CoopLobby, AGuestPlaysNoTrackOrDifficultyThatIsNotOnHisList)
{
    SGameScreenPacket tooHard = Game("igloos");
    tooHard.difficulty = static_cast<eGameDifficulty>(c_difficultyCount);
    for (const SGameScreenPacket& game : {Game("../Modes/Sandbox"), tooHard})
    {
        OtherHosts("qz_AAAKKK", game);
        EnterCode("aaakkk");
        UntilOpen("ConfirmationScreen");
        EXPECT_FALSE(IsOpen("LoadingScreen") || systems->networkQueue->IsConnected());
        Press("ConfirmNo");
        WaitUntilGone("CoopJoinGameScreen");
    }
}

TEST_F(CoopLobby, AQuickMatchIsWhatBothTicked)
{
    AddLatencySample(1000.0); // of a former partner
    OpenLobby("CoopQuickMatchScreen");
    const auto& screen = static_cast<CCoopQuickMatchScreen&>(*lobbyScreen);
    EXPECT_EQ(screen.GetSelectionMask(), 0x00030003u);
    Press("GameDifficulty");
    EXPECT_EQ(screen.GetSelectionMask(), 0x00030002u);
    for (const uint32_t mask : {0x00030003u, 0x00030002u})
    {
        runner.Click(330.0f, 130.0f); // on its name
        runner.Step(5);
        EXPECT_EQ(screen.GetSelectionMask(), mask);
    }
    Press("Play");
    Press("GameDifficulty");
    EXPECT_EQ(screen.GetSelectionMask(), 0x00030002u);
    UntilOursIs(eMatchmakingState::AwaitingMatch);

    other.emplace(*systems, eRole::QuickMatch);
    other->lobby->SetSelectionMask(0x00060007);
    other->Client().LookForGame(0x00060007, 1.0f);
    const SGameScreenPacket& ours = UntilBothStart();
    EXPECT_EQ(ours.difficulty, eGameDifficulty::Medium);
    EXPECT_THAT(ours.mapName, testing::AnyOf("igloos", "stream", "patch", "tidal_pools", "daffodils"));
    EXPECT_EQ(other->game->modeFiles, ours.modeFiles);
    EXPECT_EQ(other->game->coopSide, 1 - ours.coopSide);
    EXPECT_LT(GetAverageLatency(), 100.0);
}

TEST_F(CoopLobby, APartnerWhoLeavesBeforeHisRecordEndsInTheTimeOut)
{
    OpenLobby("CoopQuickMatchScreen");
    Press("Play");
    other.emplace(*systems, eRole::QuickMatch);
    other->stalled = true;
    other->Client().LookForGame(0x00010001, 1.0f);
    Until(
        [&]
        {
            other->Client().Update(SGameTime());
            return systems->networkQueue->IsConnected();
        });
    other.reset();
    Until([&] { return !systems->networkQueue->IsConnected(); });
    Pass(1.0f);
    EXPECT_THAT(Texts(), Contains("Partner can't be reached"));
    Pass(4.0f);
    EXPECT_FALSE(lobbyScreen->GetLobby().GetClient());

    Press("ConfirmYes");
    other.emplace(*systems, eRole::QuickMatch);
    other->lobby->SetSelectionMask(0x00010001);
    other->Client().LookForGame(0x00010001, 1.0f);
    EXPECT_EQ(UntilBothStart().mapName, other->game->mapName);
}

TEST_F(CoopLobby, APartnerWhoStaysButSaysNoMoreIsHungUpOn)
{
    OpenLobby("CoopQuickMatchScreen");
    Press("Play");
    for (const eMatchmakingState stuck : {eMatchmakingState::LatencyTest, eMatchmakingState::HandedOver})
    {
        // He sends no record; in the first case he does not even finish the handshake.
        other.emplace(*systems, eRole::QuickMatch);
        other->stalled = true;
        other->Client().LookForGame(0x00010001, 1.0f);
        Until(
            [&]
            {
                if (stuck == eMatchmakingState::HandedOver)
                    other->Client().Update(SGameTime());
                const CCoopLobby& ours = lobbyScreen->GetLobby();
                return ours.GetClient() && ours.GetState() >= stuck;
            });
        Pass(30.0f);
        EXPECT_EQ(lobbyScreen->GetLobby().GetState(), eMatchmakingState::PartnerFailed);
        Until([&] { return other->Client().GetState() == eMatchmakingState::PartnerFailed; });
        Pass(5.0f);
        EXPECT_FALSE(lobbyScreen->GetLobby().GetClient());
        Press("ConfirmYes");
    }
}

TEST_F(CoopLobby, WithoutAServiceThePlayerReadsSoAndNothingTurns)
{
    const std::string spinner = "newshared_loading_spinner";
    service.reset();
    const CMatchmakingPort port(9); // where nobody listens
    OpenLobby("CoopQuickMatchScreen");
    Press("Play");
    EXPECT_THAT(Texts(), Contains(spinner));
    Until([&] { return lobbyScreen->GetLobby().GetState() == eMatchmakingState::ServerFailed; });
    Pass(1.0f);
    EXPECT_THAT(Texts(), testing::AllOf(Contains("Connection failed"), Not(Contains(spinner))));
    Pass(4.0f);
    EXPECT_THAT(Texts("ConfirmationScreen"), Contains("Connection failed"));
    Press("ConfirmYes");
    Until([&] { return testing::Value(Texts(), Contains(spinner)); });
}

TEST_F(CoopLobby, AServiceThatNeverListsTheInvitationsEndsInTheTimeOut)
{
    CLoopbackPeer silent;
    const CMatchmakingPort port(silent.GetHost().port);
    SInvitingService platform(CPrivateGameInterface::c_kindSteam);
    KeepOnly(&platform);
    OpenLobby("CoopJoinGameScreen");
    Press("Login");
    Until([&] { return lobbyScreen->GetLobby().GetClient()->IsAwaitingInvitedGames(); });
    Pass(20.0f);
    Press("ConfirmNo");
    WaitUntilGone("CoopJoinGameScreen");
}

TEST_F(CoopLobby, AnOutdatedVersionClosesTheLobbyAfterItsDialog)
{
    service.reset();
    service.emplace(CMatchmaker::SOptions{.minVersion = 1});
    OpenLobby("CoopQuickMatchScreen");
    Press("Play");
    UntilOpen("GenericConfirmationScreen");
    runner.Step(6 * 60); // longer than the time-out of a failure
    EXPECT_FALSE(IsOpen("ConfirmationScreen"));
    Press("GenericConfirmNo");
    WaitUntilGone("CoopQuickMatchScreen");
}

TEST_F(CoopLobby, ATrackIsDrawnOnlyWhenBothHaveItsTowers)
{
    UseTracks(R"([1, "ice_flow", "", 0, 0, false, false, true, ["RezadiDad"]], [40, "bigfoot", "", 0, 0, false, false],
                 [0, "dock_side", "", 0, 0, false, false])");
    const uint64_t tower = systems->towerFactory->GetTypeByName("RezadiDad");
    SSendingPlayerInfo partner;
    partner.GameDifficultyMask = 0xFFFE0004;
    partner.UnlockedTowerMask = tower;
    EXPECT_EQ(QuickMatch::ChooseDifficulty(0x00030003, partner), 0);
    EXPECT_EQ(QuickMatch::ChooseTrack(*systems, 0xFFFF0003, partner), "z_factor");
    player->UnlockTower(tower);
    EXPECT_EQ(QuickMatch::ChooseTrack(*systems, 0xFFFF0003, partner), "ice_flow");
    partner.UnlockedTowerMask = ~tower;
    EXPECT_EQ(QuickMatch::ChooseTrack(*systems, 0xFFFF0003, partner), "z_factor");
}
