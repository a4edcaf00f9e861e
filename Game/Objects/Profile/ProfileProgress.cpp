// How far the player has come: what was shown, medals, missions, quests, achievements and pops.

#include "Framework/Steam/AchievementScoreInterface.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/ProfileLists.h"

#include <limits>
#include <ranges>
#include <utility>

using namespace ProfileLists;

// Records what the player has been shown, won and finished, and answers questions about it. The
// viewed and completed lists go through AddOnce and Holds, so marking something twice leaves one
// entry in its first place. Map records sit in a vector with an index by name beside it, and quest
// records in a vector searched from the back. Achievement percentages and pop counts are maps in
// which a missing key reads as 0. These methods change only the profile in memory; none of them
// starts a save.
void CPlayerProfileV1::MarkScreenHelpViewed(const std::string& name)
{
    AddOnce(ViewedScreenHelp, name);
}

bool CPlayerProfileV1::IsScreenHelpViewed(const std::string& name) const
{
    return Holds(ViewedScreenHelp, name);
}

void CPlayerProfileV1::MarkMapUnlockViewed(const std::string& name)
{
    AddOnce(ViewedMapUnlocks, name);
}

bool CPlayerProfileV1::IsMapUnlockViewed(const std::string& name) const
{
    return Holds(ViewedMapUnlocks, name);
}

void CPlayerProfileV1::MarkAchievementViewed(const std::string& identifier)
{
    AddOnce(ViewedAchievementUnlocks, identifier);
}

bool CPlayerProfileV1::IsAchievementViewed(const std::string& identifier) const
{
    return Holds(ViewedAchievementUnlocks, identifier);
}

void CPlayerProfileV1::MarkTowerUnlockViewed(const std::string& nameKey)
{
    AddOnce(ViewedTowerUnlocks, nameKey);
}

bool CPlayerProfileV1::IsTowerUnlockViewed(const std::string& nameKey) const
{
    return Holds(ViewedTowerUnlocks, nameKey);
}

void CPlayerProfileV1::MarkGenericUnlockViewed(const std::string& name)
{
    AddOnce(ViewedGenericUnlocks, name);
}

bool CPlayerProfileV1::IsGenericUnlockViewed(const std::string& name) const
{
    return Holds(ViewedGenericUnlocks, name);
}

void CPlayerProfileV1::MarkEventInfoViewed(const std::string& name)
{
    AddOnce(ViewedEventInfo, name);
}

bool CPlayerProfileV1::IsEventInfoViewed(const std::string& name) const
{
    return Holds(ViewedEventInfo, name);
}

void CPlayerProfileV1::MarkAgentViewed(uint64_t towerType)
{
    AddOnce(ViewedAgents, towerType);
}

bool CPlayerProfileV1::IsAgentViewed(uint64_t towerType) const
{
    return Holds(ViewedAgents, towerType);
}

// Gives null for a map without a record. The pointer leads into the Maps vector, so it must not be
// kept across FindOrAddMapProgress, which may grow that vector and move its elements.
const SMapProgress* CPlayerProfileV1::FindMapProgress(const std::string& mapName) const
{
    const auto found = MapMedals.index.find(mapName);
    return found == MapMedals.index.end() ? nullptr : &MapMedals.Maps[found->second];
}

SMapProgress* CPlayerProfileV1::FindMapProgress(const std::string& mapName)
{
    // as_const picks the const overload; without it this method would call itself forever. Casting
    // the const away is allowed because this object is not const here.
    return const_cast<SMapProgress*>(std::as_const(*this).FindMapProgress(mapName));
}

SMapProgress& CPlayerProfileV1::FindOrAddMapProgress(const std::string& mapName)
{
    // The index holds positions in Maps. The size is read before the push_back below, so it is the
    // place the new record will get: with 3 maps stored, a new name gets 3. A known name keeps its
    // old position. Removing or reordering records in Maps would make the index point at the wrong
    // ones.
    const auto [place, isNew] = MapMedals.index.try_emplace(mapName, MapMedals.Maps.size());
    if (isNew)
        MapMedals.Maps.push_back({.MapName = mapName});
    return MapMedals.Maps[place->second];
}

void CPlayerProfileV1::SetMapMedal(const std::string& mapName, int32_t kind)
{
    SMapProgress& map = FindOrAddMapProgress(mapName);
    // A kind that is not in c_medalFlags sets no flag, though the map has its record by then.
    // Flags are only switched on here, so winning a medal again changes nothing.
    for (const auto& [medal, flag] : c_medalFlags)
        if (medal == kind)
            map.*flag = true;
}

void CPlayerProfileV1::SetMapProgress(const std::string& mapName, int32_t highestRound, int32_t difficultyLevel)
{
    SMapProgress& map = FindOrAddMapProgress(mapName);
    // Both values are overwritten, even by lower ones; a caller that wants to keep the best round
    // has to compare first.
    map.HighestRound = highestRound;
    map.DifficultyLevel = difficultyLevel;
}

int32_t CPlayerProfileV1::GetMapMedalMask(const std::string& mapName) const
{
    // The values of the medals won are or-ed together, so medals with the values 1 and 4 would
    // give 5. A map without a record gives 0 and is not added.
    int32_t mask = 0;
    if (const SMapProgress* const map = FindMapProgress(mapName))
        for (const auto& [medal, flag] : c_medalFlags)
            if (map->*flag)
                mask |= medal;
    return mask;
}

uint32_t CPlayerProfileV1::CountMapsWithMedal(int32_t kind) const
{
    // The table turns the kind into a pointer to a flag, and count uses that pointer to look at
    // the same flag in each map record. A kind missing from the table counts as 0.
    for (const auto& [medal, flag] : c_medalFlags)
        if (medal == kind)
            return static_cast<uint32_t>(std::ranges::count(MapMedals.Maps, true, flag));
    return 0;
}

void CPlayerProfileV1::AddRandomMissionCompletion(int32_t mission)
{
    AddOnce(MissionCompletion.Random, mission);
}

bool CPlayerProfileV1::IsRandomMissionCompleted(int32_t mission) const
{
    return Holds(MissionCompletion.Random, mission);
}

void CPlayerProfileV1::AddCompletedSpecialMission(const std::string& mission)
{
    AddOnce(MissionCompletion.Special, mission);
}

bool CPlayerProfileV1::IsSpecialMissionCompleted(const std::string& mission) const
{
    return Holds(MissionCompletion.Special, mission);
}

void CPlayerProfileV1::AddCompletedOdyssey(const std::string& id)
{
    AddOnce(Odysseys_Completed, id);
}

bool CPlayerProfileV1::IsOdysseyCompleted(const std::string& id) const
{
    return Holds(Odysseys_Completed, id);
}

void CPlayerProfileV1::StartOdyssey(const std::string& id, int32_t progressCount)
{
    // This has to be compared before CurrentID is overwritten. Starting the same odyssey again
    // keeps its warning marked as seen.
    if (id != Odyssey.CurrentID)
        Odyssey.ExpiryWarningSeen = false;
    Odyssey.CurrentID = id;
    // Earlier progress is dropped even when the id is the same: a count of 3 leaves three zeros. A
    // negative count becomes 0 first, since the cast to size_t would turn it into a huge size.
    Odyssey.Progress.assign(static_cast<size_t>(std::max(0, progressCount)), 0);
}

SPlayerState::Names CPlayerProfileV1::GetOdysseyTracks(const std::string& tracksId) const
{
    // The stored tracks belong to one id only; for another id the answer is an empty list, not the
    // tracks of a different odyssey.
    return tracksId == Odyssey.TracksId ? Odyssey.Tracks : Names();
}

SQuestProgress* CPlayerProfileV1::FindQuestProgress(const std::string& name)
{
    // Searching from the back lets the latest record win if a name occurs twice. The view refers
    // to the profile's own vector, so the result can be used to change the record, until the
    // vector grows or loses an element.
    auto lastFirst = std::views::reverse(Quests.QuestProgress);
    const auto found = std::ranges::find(lastFirst, name, &SQuestProgress::Name);
    return found == lastFirst.end() ? nullptr : &*found;
}

bool CPlayerProfileV1::SetQuestProgress(const std::string& name, bool rewardClaimed, int32_t day, int32_t progress)
{
    const SQuestProgress record = {name, rewardClaimed, day, progress};
    // The exchange writes the new record and hands back the old one, so the result tells whether
    // anything changed. Setting the same four values again returns false.
    if (SQuestProgress* const known = FindQuestProgress(name))
        return std::exchange(*known, record) != record;
    Quests.QuestProgress.push_back(record);
    return true;
}

void CPlayerProfileV1::RemoveQuestProgress(const std::string& name)
{
    // Erases one record at most, and an unknown name changes nothing. Pointers from
    // FindQuestProgress are not to be used after this.
    const auto found = std::ranges::find(Quests.QuestProgress, name, &SQuestProgress::Name);
    if (found != Quests.QuestProgress.end())
        Quests.QuestProgress.erase(found);
}

void CPlayerProfileV1::SetAchievementProgress(const SAchievementProgress& progress)
{
    AchievementProgress[progress.achievementId] = progress.percentComplete;
}

float CPlayerProfileV1::FindAchievementProgress(const std::string& identifier) const
{
    // An achievement marked as viewed counts as complete whatever percentage is stored; otherwise
    // it is the stored value, or 0 without one.
    return IsAchievementViewed(identifier) ? 100.0f : ValueOrZero(AchievementProgress, identifier);
}

void CPlayerProfileV1::RecordPlimbPopped(const CPlimb& plimb)
{
    const uint64_t type = plimb.GetType();
    ++TotalPlimbsPopped;
    // Each comparison adds 1 or 0. Camo is a status and not a type, so a lead plimb that had it
    // raises both the lead and the camo count.
    TotalLeadPlimbsPopped += type == PLIMB_LEAD;
    TotalCeramicPlimbsPopped += type == PLIMB_CERAMIC;
    TotalVUVAsPopped += type == PLIMB_VUVA;
    TotalBUVAsPopped += type == PLIMB_BUVA;
    TotalZUVAsPopped += type == PLIMB_ZUVA;
    TotalCamoPlimbsPopped += plimb.HadStatusEffect(STATUS_CAMO);

    // The factory is asked once, at the first pop, and fills the list that emplace has just
    // created; later pops reuse it.
    if (!m_towersUnlockedByPops)
        m_systems->towerFactory->GetTowersUnlockedByPops(m_towersUnlockedByPops.emplace());
    // The lookup creates a missing count as 0, so a tower's first pop makes it 1. At the largest
    // value the count stays put, where another increment would wrap it to 0.
    for (const uint64_t tower : *m_towersUnlockedByPops)
        if (uint64_t& pops = TowerUnlockPopCount[tower]; pops < std::numeric_limits<uint64_t>::max())
            ++pops;
}

uint64_t CPlayerProfileV1::GetTowerUnlockPopCount(uint64_t towerType) const
{
    return ValueOrZero(TowerUnlockPopCount, towerType);
}
