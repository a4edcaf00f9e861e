/*
 * Builds a headless game on one fixed mode, so that tests can start, resume and play rounds with
 * known numbers. Start writes the overriding mode file and plays the packet; Resume plays the same
 * packet as a saved game. Both renew the screen pointer, and the helpers reach the current game
 * through the shared systems, so one of the two must run before a round is played or the books are
 * read.
 */
#pragma once

#include "Game/Factories/Rules/GameRules.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

#include <algorithm>

// The game screen on a small mode of its own: 650 cash, 200 lives, 20 rounds of 20 reds in two seconds each.
class GameScreen : public testing::Test
{
protected:
    GameScreen()
    {
        std::string rounds;
        // Five rounds past the target of 20, so that a game set to start at round 20 still has
        // rounds to play.
        for (int round = 1; round <= 25; ++round)
            rounds += (round > 1 ? "," : "") + ("{\"Round\":" + std::to_string(round)) +
                      R"(,"Hint":"","Waves":[{"Plimb":"Red","IsCamo":false,"IsRegen":false,"Count":20,
                         "StartTime":0,"Duration":2}]})";
        game.Define("GameModeDefinitions/Rounds/Test.json", "{\"Rounds\":[" + rounds + "]}");
        game.Define("GameModeDefinitions/Base.mode", R"({
            "Rules": {"CanEarnMoney": true, "CanSave": true, "PauseBetweenRounds": true, "TargetRound": 20,
                      "CashPerPopModifier": 1.0, "SpeedModifier": 1.0, "PriceModifier": 1.0,
                      "Reward": {"XP": 100, "ZoderiVerur": 100, "TokensEasy": 1}},
            "Setup": {"Health": 200, "Money": 650, "StartRound": 0, "RoundFiles": ["Rounds/Test.json"]}})");
        packet.modeFiles = {"Base.mode", "Test.mode"};
    }

    // With these keys laid over the mode.
    void Start(const std::string& rules = "", const std::string& setup = "")
    {
        game.Define("GameModeDefinitions/Test.mode", "{\"Rules\":{" + rules + "},\"Setup\":{" + setup + "}}");
        screen = &game.Play(packet);
    }

    void Resume()
    {
        // Stays false afterwards: a test that wants a new game from Start later on has to set it
        // back to true.
        packet.newGame = false;
        screen = &game.Play(packet);
    }

    // Pops every Plimb as it comes, until the round has ended.
    void PopRound()
    {
        // Where rounds follow each other without a pause, the next one is already running and is
        // played out as it is.
        if (!systems.roundManager->running)
            screen->RequestStartRound();
        const CEventCounter<CRoundEndedEvent> ended(game);
        // At 60 steps a second this allows over 16 seconds for waves of two; a count of 0 below
        // means that time ran out.
        for (int step = 0; step < 1000 && ended.count == 0; ++step)
        {
            systems.plimbManager->PopAll();
            game.Step();
        }
        ASSERT_EQ(ended.count, 1);
    }

    // Empties the queue.
    std::vector<ePopupKind> TakePopups()
    {
        std::vector<ePopupKind> kinds;
        while (!screen->m_popUpQueue.IsEmpty())
            kinds.push_back(screen->m_popUpQueue.Pop()->kind);
        return kinds;
    }

    CPlimb* Find(ePlimbType type) const // null when there is none
    {
        const auto& plimbs = systems.plimbManager->GetObjects();
        const auto found = std::ranges::find(plimbs, uint32_t{type}, &CPlimb::GetType);
        return found == plimbs.end() ? nullptr : *found;
    }

    // Looked up at each call, so it follows the current game when a start or resume replaces it.
    CGameProfile& Books() { return *systems.currentGame; }
    int Round() const { return systems.roundManager->GetRoundNumber(); }
    size_t Towers() const { return systems.towerManager->GetObjects().size(); }
    bool HasSavedGame() const { return CGameProfile::HasSavedGame(systems, eGameType::Standard); }

    // Must stay the first member: systems and player are bound to what it holds, in the order of
    // declaration.
    CHeadlessGame game;
    CGameSystemPointers& systems = game.systems;
    CPlayerProfileV1& player = *systems.profile;
    SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
    CGameScreen* screen = nullptr;
};
