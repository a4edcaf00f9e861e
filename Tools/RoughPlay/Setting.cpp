/*
 * Works out from a seed who plays, when and under which conditions, puts that into words, and
 * gives a player profile the matching possessions. Profile and service come from the seed by plain
 * arithmetic, the rest from a generator started with it. GrowProfile changes the live profile of
 * the running game and then saves it.
 */
#include "Tools/RoughPlay/Setting.h"

#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BasicTowers.h"
#include "Game/Objects/Towers/TowerTypes.h"

#include <ctime>
#include <random>

namespace
{

constexpr int64_t c_firstDay = 1'798'761'600; // 1 January 2027
constexpr int64_t c_secondsADay = 24 * 60 * 60;

struct SFortune
{
    uint64_t rank;
    uint64_t money;
    uint64_t tokens;
    uint64_t lastTower;
    uint32_t levelUps; // of each path
    uint32_t agents;   // of each kind
    size_t tracksWon;
};
constexpr SFortune c_middleFortune = {18, 1500, 30, TOWER_MONKEY_BUCCANEER, 2, 1, 6};
// SIZE_MAX stands for all tracks: GrowProfile cuts it down to the length of the list.
constexpr SFortune c_richFortune = {55, 900'000, 5000, c_basicTowers.back(), 4, 20, SIZE_MAX};

void UnlockTowers(CPlayerProfileV1& player, const SFortune& fortune)
{
    for (const uint64_t type : c_basicTowers)
    {
        // Stopping here relies on c_basicTowers being in ascending order.
        if (type > fortune.lastTower)
            break;
        player.UnlockTower(type);
        player.UnlockedLevel4Upgrades[type] = fortune.levelUps == SPlayerState::c_levelUpsPerPath;
        for (uint32_t path = 0; path < SPlayerState::c_upgradePaths; ++path)
        {
            // Levels count from 0: with 2 level-ups these are levels 0 and 1 of each path.
            for (uint32_t level = 0; level < fortune.levelUps; ++level)
                player.UnlockTowerLevelUp(type, path, level);
            player.SetTowerLevelSeen(type, path, static_cast<int32_t>(fortune.levelUps));
        }
    }
    // Types are single bits, and a shift by 2 passes over the one between.
    for (uint64_t type = TOWER_MEERKAT_SPY; type <= TOWER_TOVANIK; type <<= 2) // every other one is a Pro version
        player.AddTowerToInventory(type, fortune.agents);
}

} // namespace

// Seed 7 gives 7 % 3 = 1, the middle profile, and 7 / 3 % 3 = 2, the halting service.
SSetting::SSetting(uint32_t seed)
    : seed(seed), profile(static_cast<eProfile>(seed % 3)), service(static_cast<eService>(seed / 3 % 3))
{
    // The order of the draws is part of the result: one more in between would change what follows
    // for each seed.
    std::mt19937 random(seed);
    matchmaker = random() % 3 != 0;
    steam = random() % 5 != 0;
    portuguese = random() % 4 == 0;
    const int64_t day = c_firstDay + random() % 365 * c_secondsADay;
    const bool beforeMidnight = random() % 3 == 0; // quests and events then end under the player's hands
    // Before midnight means 20 to 119 seconds before the day begins, so for the first day it is
    // still 31 December 2026.
    startTime = beforeMidnight ? day - 20 - random() % 100 : day + random() % c_secondsADay;
}

std::string SSetting::Describe() const
{
    // Both lists follow the order of the enumerators, whose values are the indices.
    constexpr const char* c_profiles[] = {"empty", "middle", "rich"};
    constexpr const char* c_services[] = {"up", "down", "halting"};
    const std::time_t time = startTime;
    char date[32];
    // In UTC, so the text does not depend on the machine's time zone.
    std::strftime(date, sizeof date, "%F %R", std::gmtime(&time));
    return StringHelper::Format("seed %u: %s profile, service %s, matchmaker %s, Steam %s, %s, %s", seed,
                                c_profiles[static_cast<int>(profile)], c_services[static_cast<int>(service)],
                                matchmaker ? "up" : "down", steam ? "on" : "off", portuguese ? "Portuguese" : "English",
                                std::string(date));
}

void SSetting::GrowProfile(CGameSystemPointers& systems) const
{
    CPlayerProfileV1& player = *systems.profile;
    player.SetLanguage(portuguese ? "pt-br" : "en");
    // An empty profile gets only its language, but it is saved below like the others.
    if (profile != eProfile::Empty)
    {
        const SFortune& fortune = profile == eProfile::Rich ? c_richFortune : c_middleFortune;
        player.AddXP(player.GetRankXPThreshold(fortune.rank) - 100.0f); // the next rank comes in the first game
        player.ZoderiVerur = fortune.money;
        player.Tokens = fortune.tokens;
        UnlockTowers(player, fortune);
        const std::vector<STrack> tracks = systems.trackList.GetAllTracks();
        for (size_t track = 0; track < std::min(tracks.size(), fortune.tracksWon); ++track)
        {
            for (const eMedal medal : {MEDAL_BRONZE, MEDAL_SILVER, MEDAL_GOLD})
                player.SetMapMedal(tracks[track].ID, medal);
        }
    }
    if (profile == eProfile::Rich)
    {
        player.SandboxUnlocked = player.FastTrackUnlocked = true;
        player.Mastery.UnlockedLevel = 1;
    }
    player.SaveNow(systems.fileIO);
}
