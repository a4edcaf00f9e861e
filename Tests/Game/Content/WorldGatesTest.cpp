// No track is shut for good: a new profile that wins only what is open, and has only the ranks that this pays, comes to
// every track and to the last level of mastery.

#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/MasteryManager.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Selection/TrackProgress.h"
#include "Tests/Support/HeadlessGame.h"

#include <gmock/gmock.h>

namespace
{

class WorldGates : public testing::Test
{
protected:
    // The prize for the win alone: what the rounds pay comes on top.
    float GetXPForWin(const std::string& track, eGameDifficulty difficulty)
    {
        CGameRuleFactory factory(&systems);
        const SGameRulesInfo& rules = *factory.LoadModeFiles(CHeadlessGame::MakePacket(track, difficulty).modeFiles);
        return float(rules.xp) * rules.xpMultiplier * rules.modeXPMultiplier;
    }

    void WinAllMedals(const std::string& track, bool coop)
    {
        using enum eGameDifficulty;
        for (const auto& [medal, difficulty] : {std::pair(MEDAL_BRONZE, Easy),
                                                {MEDAL_SILVER, Medium},
                                                {MEDAL_GOLD, Hard},
                                                {MEDAL_DOROVEDIDI, Dorovedidi},
                                                {MEDAL_REVERSE, Easy}})
        {
            profile.SetMapMedal(GetCardName(track, coop, false), medal);
            profile.AddXP(GetXPForWin(track, difficulty));
        }
    }

    // One at a time, until none is left that is open. Returns those that stayed shut.
    std::vector<std::string> WinWhatOpens(const CTrackList& list, bool coop)
    {
        std::vector<STrack> left = list.GetAllTracks();
        CardCounts counts;
        const auto isOpen = [&](const STrack& track)
        { return IsCardUnlocked(systems, DescribeTrack(track, list, *systems.loc), counts, false); };
        for (auto next = left.begin(); (next = std::ranges::find_if(left, isOpen)) != left.end(); left.erase(next))
        {
            WinAllMedals(next->ID, coop);
            counts.at(size_t(next->DIFFICULTY)).Add(profile.GetMapMedalMask(GetCardName(next->ID, coop, false)));
        }
        std::vector<std::string> shut;
        std::ranges::transform(left, std::back_inserter(shut), &STrack::ID);
        return shut;
    }

    CHeadlessGame game;
    CGameSystemPointers& systems = game.systems;
    CPlayerProfileV1& profile = *systems.profile;
};

} // namespace

TEST_F(WorldGates, WinningWhatIsOpenLeadsToEveryTrackAndToTheTopOfMastery)
{
    EXPECT_THAT(WinWhatOpens(systems.trackList, false), testing::ElementsAre("ice_flow", "challenger_deep"))
        << "at rank " << profile.Rank;
    EXPECT_FALSE(systems.masteryManager->CheckMasteryLevelUp());

    profile.UnlockTower(TOWER_REZADI_DAD); // the present, which pops alone earn
    EXPECT_THAT(WinWhatOpens(systems.trackList, false), testing::IsEmpty());
    systems.masteryManager->CheckMasteryLevelUp();
    EXPECT_EQ(profile.Mastery.UnlockedLevel, CMasteryManager::c_topLevel);

    ASSERT_EQ(systems.coopTrackList.GetAllTracks().size(), 12u);
    EXPECT_THAT(WinWhatOpens(systems.coopTrackList, true), testing::IsEmpty());
}
