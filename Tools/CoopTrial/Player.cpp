/*
 * Runs one side of a trial as a real game, from the main menu to the chosen end. PlayTrial sets
 * the environment and makes a CTrialPlayer, whose Play calls the stages in turn; a co-op round
 * goes through StartRound, Trade, FinishRound and NoteRound. The two processes share STrialNotes
 * and line up through Meet, so both have to make the same meetings in the same order. AfterFrame
 * sets the pace and publishes clock and cash. Whatever fails is thrown out of Play.
 */
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/IO/Input.h"
#include "Framework/Networking/PrivateGameInterface.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"
#include "Game/Screens/Screens.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Platform/clock.h"
#include "Tests/Support/CountingRenderLayer.h"
#include "Tests/Support/SceneRunner.h"
#include "Tests/Support/ScriptedPlayer.h"
#include "Tools/CoopTrial/IdleHands.h"
#include "Tools/CoopTrial/Witness.h"

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

namespace
{

constexpr int c_second = 60; // frames
constexpr int c_patience = 300 * c_second;
constexpr int c_mostFramesAhead = 4;
constexpr int c_longestWaitForQuestion = 5 * c_second; // a hint would show for longer
constexpr int c_roundsBetweenSales = 6;
constexpr int c_roundsBetweenGifts = 4;
constexpr int c_roundsBetweenBrakes = 3;
constexpr int c_lastRounds = 20;
constexpr CVec2 c_templePlace = {256.0f, 170.0f};

// The Basket Weaver comes early, for the towers that he makes.
const SShoppingList c_coopList = {"T T W10 1:12 R 2:12 P 4:11 L10 1:22 2:22 5:12 3:21 1:23 N20 4:21 5:22 6:22 2:32",
                                  "T23 P23 R31 L32"};
// A dragonfly that carries towers, and a tree with fruit: a gift, for whoever is to play with them.
const SShoppingList c_toys = {"D03 E", ""};
constexpr double c_priceOfToys = 5500.0;

const std::string c_newsPopups[] = {"TipsPopup", "TowerUnlockScreen", "TowerLevelUpScreen", "AchievementPopupScreen"};

class CTrialPlayer
{
public:
    CTrialPlayer(const STrial& trial, STrialNotes& notes, int side, const std::string& folder)
        : m_trial(trial), m_notes(notes), m_own(notes.players[side]), m_other(notes.players[1 - side]), m_side(side),
          m_folder(folder), m_runner({.width = 1024,
                                      .height = 768,
                                      .seed = trial.seed,
                                      .counts = trial.pictures.empty() ? &m_counts : nullptr,
                                      .newerRoad = trial.newerRoad[side],
                                      .afterFrame = [this] { AfterFrame(); }})
    {
    }

    void Play()
    {
        LeaveASavedGame();
        const std::string savedGame = ReadSavedGame();
        FindPartner();
        BeginGame();
        // A trial of last rounds starts its one-round games at once, without toys, hearts or
        // earlier rounds. Quit has no stage of its own and is done after this block.
        if (m_trial.end != eTrialEnd::LastRounds)
        {
            BuyToys();
            BuyHeartsTogether();
            PlayUpTo(m_trial.rounds);
            SavePicture("rounds");
        }
        if (m_trial.end == eTrialEnd::LastRounds)
            PlayLastRounds();
        else if (m_trial.end == eTrialEnd::Win)
            WinAndPlayOn();
        else if (m_trial.end == eTrialEnd::Loss)
            LoseTwice();
        else if (m_trial.end != eTrialEnd::Quit)
            PartInARound();
        Require(!savedGame.empty() && ReadSavedGame() == savedGame, "the saved game is not as it was");
    }

private:
    // Frames

    void AfterFrame()
    {
        ++m_own.frames;
        // A late frame moves the schedule instead of being made up for: if one was due at 1.000 s
        // and it is now 1.050 s, the schedule goes on from 1.050, not 1.017, so no burst of quick
        // frames follows.
        m_nextFrame = std::max(m_nextFrame + 1.0 / c_second, GetHighResolutionTime());
        // At 105 frames this side waits until the other has reached 101. Only gone lifts that
        // rule; the count of a dead partner stands still and would hold the survivor here for
        // good.
        while (GetHighResolutionTime() < m_nextFrame ||
               (m_own.frames > m_other.frames + c_mostFramesAhead && !m_other.gone))
            SleepSeconds(0.002);
        if (!m_systems || !m_systems->currentGame)
            return;
        m_own.cash = static_cast<float>(m_systems->currentGame->Money);
        CompareClocks();
        for (const std::string& name : c_newsPopups)
        {
            if (CBaseScreen* const popup = Find(name); popup && popup->GetState() == CBaseScreen::STATE_RUNNING)
                popup->BackButtonPressed();
        }
    }

    void CompareClocks()
    {
        const SGameClock own = {m_systems->roundManager->running ? m_systems->roundManager->GetRoundNumber() : 0,
                                static_cast<float>(m_systems->currentGame->TimePlayed)};
        m_own.clock = own;
        // Copied once, so that round and seconds belong to the same moment. Clocks are compared
        // only within one round: 40.25 s against 40.0 s, both in round 5, is a gap of 0.25.
        const SGameClock other = m_other.clock;
        if (own.round > 0 && own.round == other.round)
            m_own.largestClockGap = std::max(m_own.largestClockGap, std::abs(own.seconds - other.seconds));
    }

    void Require(bool holds, const std::string& complaint)
    {
        if (holds)
            return;
        SavePicture("failure");
        throw std::runtime_error(complaint);
    }

    void Until(const std::string& what, const std::function<bool()>& done, int frames = c_patience)
    {
        // done is asked before the first frame, so what is already true costs none. With frames at
        // 300, 300 steps may pass before the complaint; frames that done runs itself are not
        // counted.
        for (; !done(); m_runner.Step())
            Require(frames-- > 0, "waited in vain for " + what);
    }

    // What one wrote into the notes before it, the other can read after it.
    void Meet()
    {
        // The test below is for at least as many, not for equal: the partner may have passed this
        // meeting and be waiting at the next.
        ++m_own.meetings;
        Until("the other player", [this] { return m_other.meetings >= m_own.meetings; });
    }

    // Screens

    CBaseScreen* Find(const std::string& name) { return m_systems->screenManager->FindScreenByName(name); }
    CGameScreen& Game() { return *CGameScreen::GetRunning(*m_systems); }
    void Check(bool done) { Require(done, m_runner.GetError()); }

    void Press(std::initializer_list<const char*> buttons)
    {
        for (const char* const button : buttons)
            Check(m_runner.PressButton(button));
    }

    void WaitFor(const std::string& name)
    {
        Until(name, [&] { return Find(name); });
        Check(m_runner.WaitForScreen(name));
        m_runner.Step(c_second);
        SavePicture(name);
    }

    void SavePicture(const std::string& name)
    {
        if (!m_trial.pictures.empty())
            m_runner.TakePicture().Save(m_trial.pictures + "/" + name + (m_side == 0 ? "_host.png" : "_guest.png"));
    }

    // Before the game

    void LeaveASavedGame()
    {
        // A solo game is saved first, so that Play can check at the end that the co-op game left
        // it untouched.
        Check(m_runner.OpenGame() && m_runner.Play());
        m_systems = static_cast<CPlimbWarsGame&>(m_runner.GetApp()).GetGameSystems();
        Check(m_runner.WaitForScreen("GameHudScreen"));
        m_systems->profile->MarkGenericUnlockViewed("WelcomePopup4.0");
        Game().SaveBetweenRounds();
        HandOver(m_systems, "MainMenuScreen");
        WaitFor("MainMenuScreen");
    }

    std::string ReadSavedGame() const
    {
        std::ostringstream bytes;
        for (const auto& file : std::filesystem::recursive_directory_iterator(m_folder))
        {
            if (file.path().filename() == "Game.save")
                bytes << std::ifstream(file.path(), std::ios::binary).rdbuf();
        }
        return bytes.str();
    }

    void FindPartner()
    {
        m_systems->privateGameInterfaces->erase(CPrivateGameInterface::c_kindSteam); // its button has the same name
        m_runner.Click(c_templePlace.x, c_templePlace.y);
        Press({"COOP"});
        // The guest meets before he asks for a partner, the host after, so the guest starts only
        // when the host's presses are done. That makes side 0 the one who has waited longer, and
        // puts the invite code into the notes before JoinByCode reads it.
        if (m_side == 1)
            Meet();
        if (!m_trial.byCode)
            Press({"QuickMatch", "Play"}); // who has waited longer is the host
        else if (m_side == 0)
            HostByCode();
        else
            JoinByCode();
        if (m_side == 0)
            Meet();
    }

    void HostByCode()
    {
        Press({"PrivateMatch"});
        WaitFor("TrackSelectionScreen");
        m_runner.PressKey(KEY_ENTER);
        Press({"Easy", "Play", "Invite", "PasteFromClipboard"});
        // copy writes no closing zero; with 15 characters at the most, the last of the 16 keeps
        // its initial zero and Type gets a terminated string.
        GetPrivateGameInterface(*m_systems, CPrivateGameInterface::c_kindInviteCode)
            ->GetInviteCode()
            .copy(m_notes.inviteCode.data(), m_notes.inviteCode.size() - 1);
    }

    void JoinByCode()
    {
        Press({"JoinMatch", "Login"});
        WaitFor("CoopEnterCodeScreen");
        m_runner.Type(m_notes.inviteCode.data());
        m_runner.Step(c_second);
        Press({"join"});
    }

    void BeginGame()
    {
        WaitFor("CoopWelcomePopup");
        Press({"Close"});
        m_witness.emplace(*m_systems);
        m_hands.emplace(m_runner, *m_systems, m_own, m_trial.seed);
        m_systems->profile->BypassRanks = true;
        BeginAtFirstRound();
    }

    void BeginAtFirstRound()
    {
        // Lose throws the shopper away, so another game needs a new one; m_witness and m_hands
        // stay.
        m_shopper.emplace(*m_systems, c_coopList, m_trial.seed);
        m_round = 0;
        Meet();
    }

    void BuyToys()
    {
        // This Meet returns only when the host has reached his at the end, with his toys bought
        // and out of PendingTowers.
        if (m_side == 1) // both like the same spot in the middle
            Meet();
        CScriptedPlayer shopper(*m_systems, c_toys, m_trial.seed);
        m_systems->currentGame->AddMoney(c_priceOfToys);
        shopper.Shop();
        m_witness->NoteWaitingTowers();
        Until("the toys", [this] { return m_systems->towerManager->PendingTowers.empty(); });
        shopper.Shop();
        if (m_side == 0)
            Meet();
    }

    // Neither has heard yet of what the other buys.
    void BuyHeartsTogether()
    {
        // hearts is a reference and follows the game, while after is fixed before the first Meet,
        // when the partner cannot have sent his yet. With 100 hearts and 25 on offer, both wait
        // for exactly 150.
        const int32_t& hearts = m_systems->currentGame->Health;
        const int32_t after = hearts + 2 * static_cast<int32_t>(c_LivesOnOffer);
        Meet();
        m_systems->eventManager->SendEvent(CGiveLivesEvent(c_LivesOnOffer));
        Until("the hearts of both", [&] { return hearts == after; });
        Meet();
    }

    // Rounds

    void PlayUpTo(int32_t round)
    {
        while (m_round < round)
        {
            PlayRound();
            Require(!Game().m_gameLost, "the game is lost");
        }
    }

    // The two take turns at the buttons.
    void StartRound()
    {
        // The count goes up whoever's turn it is. Round 1 leaves 1, unlike the host's 0, so he
        // starts the odd rounds and the guest the even ones; once co-op has ended, the survivor
        // starts them all.
        const bool ownTurn = ++m_round % 2 != m_side || !Game().IsCoop();
        Shop();
        if (ownTurn)
            Game().RequestStartRound();
        Until("the round's start", [this] { return m_systems->roundManager->GetRoundNumber() == m_round; });
        m_runner.Step(c_second);
        if (ownTurn && !m_trial.slow)
            SpeedUp();
        // The last life goes with the last Plimb, and the news of it is still on its way when the guest is through.
        if (!m_shopper && m_side == 0)
            m_systems->currentGame->Health = static_cast<int32_t>(m_systems->roundManager->GetRoundTotalRBE());
    }

    // It is remembered from round to round, so the button is pressed anew now and then.
    void SpeedUp()
    {
        // In round 3, a game already fast is slowed for a second and sped up again below; in round
        // 4 it is left as it is. The round may end during that second, hence the look at running.
        if (m_round % c_roundsBetweenBrakes == 0 && Game().m_gameSpeed > 1.0f)
        {
            Game().ToggleFastForward();
            m_runner.Step(c_second);
        }
        if (Game().m_gameSpeed == 1.0f && m_systems->roundManager->running)
            Game().ToggleFastForward();
    }

    void PlayRound()
    {
        StartRound();
        if (Game().IsCoop() && m_shopper)
            Trade();
        FinishRound();
        if (Game().IsCoop() && !Game().m_gameLost)
            NoteRound();
    }

    void FinishRound()
    {
        Until("the round's end",
              [this]
              {
                  // The test is also where the playing is done, about once a second. m_nextIdea is
                  // set before acting, because DoSomething runs frames of its own: after one of
                  // 100 frames the next idea is due at once.
                  if (m_own.frames >= m_nextIdea)
                  {
                      m_nextIdea = m_own.frames + c_second;
                      Shop();
                      if (m_shopper && Game().IsCoop() && m_systems->roundManager->running && !Game().m_gameLost)
                          m_hands->DoSomething();
                  }
                  return !m_systems->roundManager->running || Game().m_gameLost;
              });
        Until("the partner's round",
              [this] { return !Game().IsCoop() || Game().m_gameLost || Game().m_partnerRoundComplete == m_round; });
    }

    void Shop()
    {
        if (m_shopper && m_round <= m_trial.lastShoppingRound)
            m_shopper->Shop();
        m_witness->NoteWaitingTowers();
    }

    void Trade()
    {
        // The host sells in rounds 2, 8 and 14, the guest in 3, 9 and 15. Gifts leave the host in
        // 2, 6 and 10, the guest in 1, 5 and 9.
        if (m_round % c_roundsBetweenSales == 2 + m_side &&
            m_round <= std::min(m_trial.rounds, m_trial.lastShoppingRound))
            m_own.sales += SellCheapestTower();
        if (m_round % c_roundsBetweenGifts == 2 - m_side)
        {
            Press({"Toggle", "SendCash", "Toggle"});
            ++m_own.gifts;
        }
    }

    bool SellCheapestTower()
    {
        CTrackedPointer<CBaseTower> cheapest;
        for (CBaseTower* const tower : m_systems->towerManager->GetObjects())
        {
            if (tower->IsLocal() && !tower->IsTaskCreated && !tower->IsExpired &&
                (!cheapest || tower->MoneySpent < cheapest->MoneySpent))
                cheapest = tower;
        }
        if (!cheapest)
            return false;
        static_cast<CGameHudScreen_Tablet*>(Game().GetHud())->OpenUpgradePanel(*cheapest.Get());
        m_runner.Step(c_second / 2);
        Press({"Sell"});
        m_runner.Step(c_second / 2);
        // The tower may be gone altogether by now, so the pointer is asked first. False tells the
        // loop in Lose to stop.
        return !cheapest || cheapest->IsExpired;
    }

    // Messages keep their order: when the partner's request for cash is here, so is all that he did before it.
    void NoteRound()
    {
        m_hands->PickFruit();
        SendNetworkEvent(SNetworkEventData(NET_REQUEST_CASH), m_systems->networkQueue);
        // One request goes out for each noted round: with three noted, the partner's fourth is
        // awaited. Rounds of earlier games count too, as the list is not cleared between them.
        const int requests = static_cast<int>(m_own.rounds.size) + 1;
        Until("the partner's messages", [&] { return m_witness->cashRequests >= requests; });
        Until("the last towers",
              [this] { return m_systems->towerManager->PendingTowers.empty() && !m_hands->IsAnythingCarried(); });
        // After this meeting nothing is pending on either side, so the cash that AfterFrame
        // publishes should be at rest and can be compared for equality.
        Meet();
        Until("the partner's cash", [this] { return m_systems->currentGame->m_partner.m_allyMoney == m_other.cash; });
        m_own.rounds.Add(m_witness->MakeNote());
        // Holds the faster one back from shopping for the next round before the partner has made
        // his note.
        Meet();
    }

    // The ends

    void WinAndPlayOn()
    {
        PlayUpTo(m_systems->gameRules->targetRound);
        WaitFor("CoopWinScreen");
        PlayOn();
        PlayUpTo(m_round + 1);
    }

    void PlayOn()
    {
        Press({"Next"});
        WaitFor("CoopFreeplayChoice");
        Press({"FreeplayYes"});
        Check(m_runner.WaitForScreenToClose("CoopFreeplayChoice"));
        Meet();
    }

    void Lose()
    {
        // Without a shopper, Shop buys nothing, Trade and DoSomething are left out, and StartRound
        // sets the host's lives by the round's total.
        m_shopper.reset();
        while (SellCheapestTower())
            ++m_own.sales;
        while (!Game().m_gameLost)
            PlayRound();
        WaitFor("CoopGameOverScreen");
    }

    void LoseTwice()
    {
        Lose();
        Retry();
        PlayUpTo(m_trial.rounds);
        Lose();
        if (m_side == 1) // one no is enough
            Press({"Home"});
        WaitFor("MainMenuScreen");
    }

    void Retry()
    {
        Press({"Retry"});
        Until("another game", [this] { return !Game().m_gameLost && !Find("LoadingScreen"); });
        BeginAtFirstRound();
    }

    // Games of one round, lost and won in turn. What is won goes on, and is lost all the same, before the next game.
    void PlayLastRounds()
    {
        for (int game = 0; game < c_lastRounds; ++game)
        {
            const bool isToBeWon = game % 2 != 0;
            m_systems->gameRules->targetRound = 1;
            // What the game before left behind, such as the loss after a victory, is taken out and
            // dropped, so the note taken below covers this game's one outcome.
            m_witness->TakeGameNote();
            if (isToBeWon)
            {
                PlayUpTo(1);
                WaitFor("CoopWinScreen");
            }
            else
                Lose();
            m_own.games.Add(m_witness->TakeGameNote());
            if (isToBeWon)
            {
                PlayOn();
                Lose();
            }
            Retry();
        }
    }

    void PartInARound()
    {
        StartRound();
        Meet();
        // SIGKILL cannot be caught, so no farewell is sent and no destructor runs. The meeting
        // before it makes sure that both are in the round.
        if (m_side == (m_trial.end == eTrialEnd::KillHost ? 0 : 1))
            std::raise(SIGKILL);
        const int64_t parted = m_own.frames;
        Until(
            "the question", [this] { return Find("GenericConfirmationScreen"); }, c_longestWaitForQuestion);
        std::cout << "The question came " << m_own.frames - parted << " frames after the partner's end." << std::endl;
        WaitFor("GenericConfirmationScreen");
        Press({"GenericConfirmYes"});
        Check(m_runner.WaitForScreenToClose("GenericConfirmationScreen"));
        FinishRound();
        PlayUpTo(m_systems->gameRules->targetRound);
        WaitFor("WinScreen");
    }

    const STrial& m_trial;
    STrialNotes& m_notes;
    SPlayerNotes& m_own;
    const SPlayerNotes& m_other;
    const int m_side;
    const std::string m_folder;
    int64_t m_nextIdea = 0; // a frame
    int32_t m_round = 0;    // the game may be in the next one already, at the partner's wish
    double m_nextFrame = 0.0;
    // Stands before m_runner, whose first frames call AfterFrame: it has to be null by then, so
    // that they return before touching a game.
    CGameSystemPointers* m_systems = nullptr;
    SRenderCounts m_counts;
    CSceneRunner m_runner; // its first frames run while it is made
    std::optional<CWitness> m_witness;
    std::optional<CIdleHands> m_hands;
    std::optional<CScriptedPlayer> m_shopper; // none while he wants to lose
};

} // namespace

void PlayTrial(const STrial& trial, STrialNotes& notes, int side, const std::string& folder)
{
    while (notes.port == 0)
        SleepSeconds(0.01);
    std::filesystem::create_directories(folder);
    // The environment has to be set before CTrialPlayer is made, since its runner already runs
    // frames in the constructor. The folder is the one that ReadSavedGame searches.
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("PWAR_ONLINE", "1", 1);
    setenv("PWAR_MATCHMAKING_HOST", ("127.0.0.1:" + std::to_string(notes.port)).c_str(), 1);
    CTrialPlayer(trial, notes, side, folder).Play();
}
