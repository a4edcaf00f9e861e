#include "Game/Factories/Rules/ModeFileList.h"

#include "Game/Objects/Profile/GameScreenPacket.h"

#include <gtest/gtest.h>

// Later files override earlier ones: a changed order changes the rules of a game.
TEST(ModeFileList, EveryKindOfGameHasItsOrder)
{
    using namespace ModeFileList;
    constexpr eGameDifficulty hard = eGameDifficulty::Hard;
    SGameScreenPacket packet;
    packet.difficulty = hard;
    packet.mode = eGameMode::Deflation;
    packet.mapName = "pond";
    packet.mastery = packet.fastTrack = true;
    packet.masteryLevel = 2;
    packet.gameType = eGameType::Challenge;

    const std::pair<Files, const char*> rows[] = {
        {ForChosenGame(packet, true),
         "Modes/Coop Difficulty/Hard Modes/Deflation Modes/Mastery2 Maps/pond Modes/FastTrack"},
        {ForResumedGame(packet),
         "Difficulty/Hard Modes/Deflation Modes/Mastery2 Maps/pond Modes/FastTrack Modes/ChallengeHard"},
        {ForTrack(hard, "pond"), "Difficulty/Hard Maps/pond"},
        {ForTrack(eGameDifficulty::NotSet, "pond", true), "Modes/Coop Difficulty/Medium Maps/pond"},
        {ForBossFight(hard, "pond"), "Difficulty/Hard Maps/pond Modes/Boss"},
        {ForOdyssey(hard, "pond"), "Difficulty/Hard Maps/pond Modes/Odyssey"},
        {ForMission(hard, eGameMode::Zerezividi, "pond", SpecialMissionFile("ducks")),
         "Difficulty/Hard Modes/Zerezividi Maps/pond special_missions/ducks"},
        {ForDailyChallenge(hard, "pond"), "Maps/pond Difficulty/Hard Modes/ChallengeHard"},
        {ForPlimbvasion(), "Difficulty/Easy Modes/Plimbvasion"},
        {ForTheCrucible(), "Difficulty/Medium special_missions/the_crucible"},
        {ForMixNMatch(), "Difficulty/Medium special_missions/mix_n_match"}};
    for (const auto& [files, afterDefault] : rows)
    {
        std::string names;
        for (const std::string& file : files)
            names += " " + file.substr(0, file.rfind(".mode"));
        EXPECT_EQ(names, std::string(" Default/Default ") + afterDefault);
    }
}
