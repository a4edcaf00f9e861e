/*
 * Recomputes the player's achievement progress from the profile and publishes it.
 * CheckAchievements builds a fresh list with the Add helpers, which read the profile and append
 * entries made by Counted, Achieved or by hand. Nothing is announced or stored until a single loop
 * at the end caps each percentage, queues a pop-up for a finished entry not yet viewed, writes the
 * entry to the profile and passes it to Steam if that is ready. The two Post methods go another
 * way and send plain scores through PostStat.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Steam/SteamInterface.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Managers/AchievementIds.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>
#include <bit>
#include <limits>

namespace
{

using AchievementList = std::vector<SAchievementProgress>;

// CheckAchievements compares with this by equality, which works because it first cuts larger
// percentages down to exactly this value.
constexpr float c_complete = 100.0f;
// Stands in statValue for entries that have no running count to show.
constexpr int32_t c_noCount = -1;

// A new row is enough to add an achievement here, since CheckAchievements walks the table. The
// target divides the count, so it must not be zero.
constexpr struct
{
    const char* id;
    // A pointer to a member: the row picks the profile counter, which is read later as
    // player.*total.
    uint64_t CPlayerProfileV1::*total;
    int32_t target;
} c_totalAchievements[] = {{"PWAR_VUVAAssassin", &CPlayerProfileV1::TotalVUVAsPopped, 5000},
                           {"PWAR_BUVABrawler", &CPlayerProfileV1::TotalBUVAsPopped, 2000},
                           {"PWAR_ZUVAinator", &CPlayerProfileV1::TotalZUVAsPopped, 1000},
                           {"PWAR_Steeley", &CPlayerProfileV1::TotalLeadPlimbsPopped, 250'000},
                           {"PWAR_HardBaked", &CPlayerProfileV1::TotalCeramicPlimbsPopped, 250'000},
                           {"PWAR_Infrared", &CPlayerProfileV1::TotalCamoPlimbsPopped, 250'000},
                           {"PWAR_Dorovedidi", &CPlayerProfileV1::TotalPlimbsPopped, 50'000'000},
                           {"PWAR_TokenAffection", &CPlayerProfileV1::TotalTokensEarned, 50}};

// The item is used twice: as the key into the player's lab levels and, with ".json" added, as the
// file name given to the lab factory. Both must keep the same spelling.
constexpr struct
{
    const char* id;
    const char* item;
} c_labAchievements[] = {{"PWAR_Moneybags", "StartingCash"},     {"PWAR_PointyBits", "DoublePierce"},
                         {"PWAR_FastandFurious", "AttackSpeed"}, {"PWAR_MonkeyTycoon", "SellAmount"},
                         {"PWAR_LongLived", "StartingLives"},    {"PWAR_RORIDorira", "BigPlimbSabotage"},
                         {"PWAR_AlwaysOn", "AbilityCooldown"}};

constexpr struct
{
    const char* id;
    int32_t missions;
} c_randomMissionAchievements[] = {{"PWAR_SomewhatRandom", 10},
                                   {"PWAR_IncreasinglyRandom", 50},
                                   {"PWAR_PersistentlyRandom", 100},
                                   {"PWAR_AmazinglyRandom", 200},
                                   {"PWAR_EntirelyRandom", 250}};

constexpr uint64_t c_agentsToMaster[] = {TOWER_BANANA_FARMER,    TOWER_RADADACTYL,     TOWER_TRIBAL_TURTLE,
                                         TOWER_PLIMBSDAY_DEVICE, TOWER_MEERKAT_SPY,    TOWER_PLIMBBERRY_BUSH,
                                         TOWER_BEE_KEEPER,       TOWER_ANGRY_SQUIRREL, TOWER_SUPER_MONKEY_STORM,
                                         TOWER_PORTABLE_LAKE,    TOWER_PONTOON};

// The other medals, such as the reverse one, are masked out with this before medals are tested or
// counted.
constexpr int32_t c_difficultyMedals = MEDAL_BRONZE | MEDAL_SILVER | MEDAL_GOLD;
// Slightly more than a third, so that three medals give 100.2, which is cut to 100. With 33.3 they
// would stop at 99.9 and the achievement would not count as complete.
constexpr float c_percentPerMedal = 33.4f;
constexpr int32_t c_trackStarTracks = 22;
constexpr int32_t c_dorovedidiTracks = 25;
constexpr int32_t c_challengesPerWeek = 28;
constexpr int32_t c_centurionChallenges = 100;

// Turns a count into a percentage of its target and keeps the count as the stat value. The result
// may pass 100: 7500 of 5000 gives 150, which CheckAchievements cuts down later.
SAchievementProgress Counted(const char* id, uint64_t count, int32_t target)
{
    // The limit is applied while the value is still 64 bits wide. A count above 2,147,483,647
    // would otherwise not fit the signed type and could come out negative.
    const auto progress = static_cast<int32_t>(std::min<uint64_t>(count, std::numeric_limits<int32_t>::max()));
    // Dividing as double keeps the fraction; with two integers, 2500 of 5000 would give 0 instead
    // of 50.
    return {id, static_cast<float>(static_cast<double>(progress) / target) * c_complete, progress};
}

// For goals that are either met or not. Callers add it once the goal is met and otherwise add
// nothing, so an unmet goal has no entry in the list.
SAchievementProgress Achieved(std::string_view id)
{
    return {std::string(id), c_complete, c_noCount};
}

void AddLabAchievements(const CPlayerProfileV1& player, CLabFactory& lab, AchievementList& list)
{
    for (const auto& [id, item] : c_labAchievements)
    {
        // An item without an entry in the profile is skipped, not treated as zero experience.
        const auto xp = player.Levels.Lab.find(item);
        if (xp == player.Levels.Lab.end())
            continue;
        const std::vector<int32_t>& gateways = lab.GetInfo(std::string(item) + ".json")->levelGateway;
        // The last gateway is the one that counts: with gateways 100 and 300, 299 earns nothing
        // and 300 earns the achievement. The empty test comes first because back() needs an
        // element.
        if (!gateways.empty() && xp->second >= static_cast<float>(gateways.back()))
            list.push_back(Achieved(id));
    }
}

void AddRandomMissionAchievements(const CPlayerProfileV1& player, AchievementList& list)
{
    const auto done = static_cast<int32_t>(player.MissionCompletion.Random.size());
    // These report 0 or 100 with no steps between, but carry the real count. With 60 missions
    // done, the rows for 10 and 50 are complete, the other three stand at 0, and all five hold 60.
    for (const auto& [id, missions] : c_randomMissionAchievements)
        list.push_back({id, done >= missions ? c_complete : 0.0f, done});
}

void AddCollectionAchievements(CPlayerProfileV1& player, AchievementList& list)
{
    // One medal of the three is enough for a track to count.
    const auto hasMedal = [&](const SAchievementId& track)
    { return (player.GetMapMedalMask(std::string(track.name)) & c_difficultyMedals) != 0; };
    list.push_back(Counted("PWAR_TrackStar", std::ranges::count_if(c_trackAchievements, hasMedal), c_trackStarTracks));
    // The search stops at the first agent below its maximum level, and then no entry is added.
    if (std::ranges::all_of(c_agentsToMaster, [&](uint64_t agent) { return player.IsTowerAtMaxLevel(agent); }))
        list.push_back(Achieved("PWAR_UltimateAgent"));
    const auto isComplete = [&](const char* name)
    { return player.GetSpecialtyBuildingLevel(name) == c_topSpecialtyLevel; };
    if (std::ranges::all_of(c_specialtyBuildings, isComplete))
        list.push_back(Achieved("PWAR_UltimateSpecialist"));
}

void AddSpecialMissionAchievements(const CPlayerProfileV1& player, AchievementList& list)
{
    // A float, so that the division by the table's size keeps its fraction. An integer would give
    // 0 until the last mission was done.
    float done = 0.0f;
    for (const auto& [mission, id] : c_missionAchievements)
    {
        if (!player.IsSpecialMissionCompleted(std::string(mission)))
            continue;
        list.push_back(Achieved(id));
        ++done;
    }
    if (done > 0.0f)
        list.push_back({"PWAR_MissionAccomplished", done / c_missionAchievements.size() * c_complete, c_noCount});
}

// Both entries come from one count of tracks: a single track earns the first and puts the second
// at 4 percent, 1 of 25.
void AddDorovedidiAchievements(const CPlayerProfileV1& player, AchievementList& list)
{
    const uint32_t tracks = player.CountMapsWithMedal(MEDAL_DOROVEDIDI);
    if (tracks > 0)
        list.push_back(Achieved("PWAR_Poppable"));
    list.push_back(Counted("PWAR_NighDorovedidi", tracks, c_dorovedidiTracks));
}

void AddChallengeAchievements(const CPlayerProfileV1& player, AchievementList& list)
{
    uint64_t today = 0;
    uint64_t thisWeek = 0;
    // Sums over the difficulties, so progress made on different ones adds up to the same goal.
    for (const SChallengeOfDay& challenge : player.DailyChallenge.ByDifficulty)
    {
        today += challenge.Completed;
        thisWeek += challenge.ThisWeek;
    }
    list.push_back(Counted("PWAR_4OfAKind", today, c_difficultyCount));
    list.push_back(Counted("PWAR_PerfectWeek", thisWeek, c_challengesPerWeek));
    list.push_back(Counted("PWAR_Centurion", player.DailyChallenge.TotalEver, c_centurionChallenges));
}

void AddTrackAchievements(const CPlayerProfileV1& player, const std::string& track, AchievementList& list)
{
    // Masking comes before counting so that other medals add nothing: bronze and gold give 2, or
    // 66.8 percent. The cast is needed because popcount takes unsigned types.
    const int medals = std::popcount(static_cast<uint32_t>(player.GetMapMedalMask(track) & c_difficultyMedals));
    // An empty id means the track has no achievement of its own.
    if (const std::string id = GetTrackAchievementId(track); medals > 0 && !id.empty())
        list.push_back({id, static_cast<float>(medals) * c_percentPerMedal, c_noCount});
    if (player.CountMapsWithMedal(MEDAL_REVERSE) > 0) // the Elder's Trial has cards of its own
        list.push_back(Achieved("PWAR_Reverse"));
}

// The service may be null, in which case the score is dropped.
void PostStat(CAchievementScoreInterface* service, const char* name, int64_t value)
{
    SScoreEntry entry;
    entry.leaderboardName = name;
    entry.score = value;
    if (service)
        service->ReportScore(entry);
}

} // namespace

void CGameScreen::CheckAchievements()
{
    PostPopCountStat();
    CPlayerProfileV1& player = *m_playerProfile;
    AchievementList list;
    for (const auto& [id, total, target] : c_totalAchievements)
        list.push_back(Counted(id, player.*total, target));
    AddLabAchievements(player, *m_gameSystems->labFactory, list);
    AddRandomMissionAchievements(player, list);
    AddCollectionAchievements(player, list);
    // Special missions are looked at just in games of that type; elsewhere their entries are left
    // out of the list.
    if (m_packet.gameType == eGameType::Special)
        AddSpecialMissionAchievements(player, list);
    AddDorovedidiAchievements(player, list);
    AddChallengeAchievements(player, list);
    // Co-op medals are looked up under a key of their own, the level name with "_coop" added.
    AddTrackAchievements(player, m_gameProfile->Level + (m_packet.coop ? "_coop" : ""), list);

    // Asked once for the whole list. Pop-ups and the profile do not depend on it, so progress is
    // kept while Steam is unavailable.
    const bool serviceReady = steamInterface && steamInterface->IsReady();
    for (SAchievementProgress& entry : list)
    {
        // Must come before the comparison below, which would miss a value such as 150 or 100.2.
        entry.percentComplete = std::min(entry.percentComplete, c_complete);
        if (entry.percentComplete == c_complete && !player.IsAchievementViewed(entry.achievementId))
            m_popUpQueue.Push(CAchievementUnlockedEvent(entry.achievementId, entry.percentComplete, entry.statValue));
        // Unfinished entries are stored too, not just the ones that were announced.
        player.SetAchievementProgress(entry);
        if (serviceReady)
            steamInterface->ReportAchievementProgress(entry);
    }
}

void CGameScreen::PostPopCountStat()
{
    PostStat(steamInterface, "PWAR_Popped", static_cast<int64_t>(m_playerProfile->TotalPlimbsPopped));
}

// Posts the round reached as a score, for two modes of the standard game type; other modes and
// types post nothing.
void CGameScreen::PostModeRoundStat()
{
    if (m_packet.gameType != eGameType::Standard)
        return;
    if (m_packet.mode == eGameMode::Zerezividi)
        PostStat(steamInterface, "PWAR_zerididade", GetRound());
    else if (m_packet.mode == eGameMode::Deflation)
        PostStat(steamInterface, "PWAR_deflation", GetRound());
}
