#include "Game/Objects/Profile/ProfileFormat.h"

#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/SaveDocument.h"
#include "Game/Objects/Towers/TowerTypes.h"

namespace
{

// The keys of the file, in the order in which they are written. Reading depends on that order once: which agents the
// inventory holds follows from the towers' XP.
class CProfileFormat
{
public:
    CProfileFormat(CPlayerProfileV1& profile, const CTowerFactory& towers) : m_profile(profile), m_towers(towers) {}

    bool Describe(CSaveDocument& file)
    {
        if (!Version(file))
            return false;
        Section(file, "Levels", c_required, &CProfileFormat::Levels);
        Section(file, "MapMedals", c_required, &CProfileFormat::MapMedals);
        Section(file, "Quests", c_optional, &CProfileFormat::Quests);
        Section(file, "MissionCompletion", c_required, &CProfileFormat::MissionCompletion);
        Section(file, "Items", c_required, &CProfileFormat::Items);
        ViewedLists(file);
        Unlocks(file);
        Section(file, "Upgrades", c_required, &CProfileFormat::Upgrades);
        Section(file, "AdData", c_optional, &CProfileFormat::AdData);
        Section(file, "Chest", c_required, &CProfileFormat::Chest);
        Section(file, "DailyChallenge", c_optional, &CProfileFormat::DailyChallenge);
        Section(file, "AchievementAndScoreTracking", c_required, &CProfileFormat::Totals);
        Section(file, "AchievementProgressObject", c_required, &CProfileFormat::Achievements);
        Section(file, "Odyssey", c_optional, &CProfileFormat::Odyssey);
        Section(file, "Mastery", c_optional, &CProfileFormat::Mastery);
        Section(file, "Collectibles", c_optional, &CProfileFormat::Collectibles);
        Section(file, "Bosses", c_optional, &CProfileFormat::Bosses);
        Section(file, "Plimbvasion", c_optional, &CProfileFormat::Plimbvasion);
        Section(file, "PlimbHunt", c_optional, &CProfileFormat::PlimbHunt);
        Section(file, "TheCrucible", c_optional, &CProfileFormat::TheCrucible);
        Section(file, "MixNMatch", c_optional, &CProfileFormat::MixNMatch);
        Section(file, "PreferredMonkey", c_optional, &CProfileFormat::PreferredMonkey);
        Section(file, "MonkeyTeam", c_optional, &CProfileFormat::MonkeyTeam);
        Section(file, "Timers", c_optional, &CProfileFormat::Timers);
        Section(file, "CloudSavePrompt", c_optional, &CProfileFormat::CloudSavePrompt);
        file.Required("DateTime", m_profile.DateTime);
        file.WriteOnly("BypassRanks", m_profile.BypassRanks);
        file.WriteOnly("UnlockAll", m_profile.UnlockAll);
        file.WriteOnly("DebugTime", m_profile.DebugTime);
        Purchases(file);
        return true;
    }

private:
    static constexpr auto c_required = CSaveDocument::REQUIRED;
    static constexpr auto c_optional = CSaveDocument::OPTIONAL;
    template <class T> using Entries = std::vector<std::pair<std::string, T>>;

    void Section(CSaveDocument& file, const char* key, CSaveDocument::ePresence presence,
                 void (CProfileFormat::*describe)(CSaveDocument&))
    {
        file.Object(key, presence, [&](CSaveDocument& inner) { (this->*describe)(inner); });
    }

    // A map as an array of objects with two keys. Gives the entries that were read.
    template <class Key, class T>
    Entries<T> EntryArray(CSaveDocument& file, const char* key, const std::map<Key, T>& map, const char* nameKey,
                          const char* valueKey)
    {
        Entries<T> entries;
        if (!file.IsReading())
            for (const auto& [id, value] : map)
                entries.emplace_back(NameOf(id), value);
        file.Records(key, c_required, entries,
                     [&](CSaveDocument& element, auto& entry)
                     {
                         element.Required(nameKey, entry.first);
                         element.Required(valueKey, entry.second);
                     });
        return file.IsReading() ? entries : Entries<T>();
    }

    template <class T>
    void NamedValues(CSaveDocument& file, const char* key, std::map<std::string, T>& map, const char* nameKey,
                     const char* valueKey)
    {
        for (const auto& [name, value] : EntryArray(file, key, map, nameKey, valueKey))
            map[name] = value;
    }

    // An object with a member for each tower type of the map, or of the file. Unknown towers are passed over.
    template <class T, class Describe>
    void ByTower(CSaveDocument& file, const char* key, CSaveDocument::ePresence presence,
                 const std::map<uint64_t, T>& map, const Describe& describe)
    {
        file.Object(key, presence,
                    [&](CSaveDocument& inner)
                    {
                        if (!inner.IsReading())
                            for (const auto& [type, value] : map)
                                describe(inner, NameOf(type), type);
                        else
                            for (const auto& [name, value] : inner.GetSource())
                                if (const uint64_t type = m_towers.GetTypeByName(name))
                                    describe(inner, name, type);
                    });
    }

    std::string NameOf(uint64_t towerType) const { return m_towers.GetTypeName(towerType); }
    static const std::string& NameOf(const std::string& name) { return name; }

    static void VersionNumbers(CSaveDocument& file, const char* key, std::array<int32_t, 3>& version)
    {
        std::vector<int32_t> numbers(version.begin(), version.end());
        file.Required(key, numbers);
        if (numbers.size() < version.size())
            throw JSON_IncompatibleTypeException(key);
        std::copy_n(numbers.begin(), version.size(), version.begin());
    }

    bool Version(CSaveDocument& file)
    {
        std::array<int32_t, 3> format = m_profile.Version.Profile;
        file.Object("Version", c_required,
                    [&](CSaveDocument& inner)
                    {
                        // Another version need not have anything else.
                        if (inner.IsReading())
                            VersionNumbers(inner, "Profile", format);
                        if (format != m_profile.Version.Profile)
                            return;
                        VersionNumbers(inner, "LastGame", m_profile.Version.LastGame);
                        VersionNumbers(inner, "Profile", format);
                    });
        if (format == m_profile.Version.Profile)
            return true;
        QZLog("********** incompatible save version (%d.%d.%d) was expecting (1.0.0) **************", format[0],
              format[1], format[2]);
        return false;
    }

    void Levels(CSaveDocument& file)
    {
        file.Required("Rank", m_profile.Rank);
        auto wholeXP = Truncate<uint64_t>(m_profile.RankXP);
        file.Required("RankXP", wholeXP);
        if (file.IsReading())
        {
            m_profile.RankXP = static_cast<double>(wholeXP);
            m_profile.RankStartXP = m_profile.Rank == 0 ? 0.0f : m_profile.GetRankXPThreshold(m_profile.Rank - 1);
            m_profile.NextRankXP = m_profile.GetRankXPThreshold(m_profile.Rank);
        }
        for (const auto& [name, xp] : EntryArray(file, "Towers", m_profile.Levels.Towers, "Type", "XP"))
            if (const uint64_t type = m_towers.GetTypeByName(name))
                m_profile.Levels.Towers[type] = xp;
        NamedValues(file, "Lab", m_profile.Levels.Lab, "Type", "XP");
    }

    void MapMedals(CSaveDocument& file)
    {
        std::deque<SMapProgress> read;
        file.Records("Maps", c_required, file.IsReading() ? read : m_profile.MapMedals.Maps,
                     [](CSaveDocument& element, SMapProgress& map)
                     {
                         element.Required("MapName", map.MapName);
                         element.Required("HasBronze", map.HasBronze);
                         element.Required("HasSilver", map.HasSilver);
                         element.Required("HasGold", map.HasGold);
                         element.Optional("HasDorovedidi", map.HasDorovedidi);
                         element.Optional("HasReverse", map.HasReverse);
                         element.Optional("HasClassic", map.HasClassic);
                         element.Required("HighestRound", map.HighestRound);
                         element.Required("DifficultyLevel", map.DifficultyLevel);
                     });
        for (const SMapProgress& map : read)
        {
            for (const auto& [kind, flag] : c_medalFlags)
                if (map.*flag)
                    m_profile.SetMapMedal(map.MapName, kind);
            m_profile.SetMapProgress(map.MapName, map.HighestRound, map.DifficultyLevel);
        }
    }

    void Quests(CSaveDocument& file)
    {
        std::vector<SQuestProgress> read;
        file.Records("QuestProgress", c_optional, file.IsReading() ? read : m_profile.Quests.QuestProgress,
                     [](CSaveDocument& element, SQuestProgress& quest)
                     {
                         element.Required("Name", quest.Name);
                         element.Required("RewardClaimed", quest.RewardClaimed);
                         element.Required("Day", quest.Day);
                         element.Required("Progress", quest.Progress);
                     });
        for (const SQuestProgress& quest : read)
            m_profile.SetQuestProgress(quest.Name, quest.RewardClaimed, quest.Day, quest.Progress);
    }

    void MissionCompletion(CSaveDocument& file)
    {
        file.Required("Random", m_profile.MissionCompletion.Random);
        file.Required("Special", m_profile.MissionCompletion.Special);
        file.Optional("Odyssey", m_profile.Odysseys_Completed);
        std::vector<std::string> underOtherKey;
        file.ReadOnly("Odysseys_Completed", underOtherKey);
        for (const std::string& id : underOtherKey)
            m_profile.AddCompletedOdyssey(id);
    }

    void Items(CSaveDocument& file)
    {
        file.Required("ZoderiVerur", m_profile.ZoderiVerur);
        file.Required("Tokens", m_profile.Tokens);
        file.Optional("SpecialItems", m_profile.SpecialItems);
        for (const auto& [name, amount] :
             EntryArray(file, "TowerInventory", m_profile.TowerInventory, "Type", "Amount"))
            if (const uint64_t type = m_profile.GetInventoryTypeForName(name))
                m_profile.AddTowerToInventory(type, amount);
        NamedValues(file, "Specialties", m_profile.Items.Specialties, "Type", "Level");
        file.Optional("ControlScheme", m_profile.ControlScheme);
        file.Optional("ShowHints", m_profile.ShowHints);
        file.Optional("AutoRoundOn", m_profile.AutoRoundOn);
        file.Optional("MusicOn", m_profile.MusicOn);
        file.Optional("SFXOn", m_profile.SFXOn);
        file.Optional("VideoCaptureOn", m_profile.VideoCaptureOn);
        file.Optional("UsedQuickPlay", m_profile.UsedQuickPlay);
        file.Optional("LanguageCode", m_profile.LanguageCode);
        file.Optional("HasPushedCoopButton", m_profile.HasPushedCoopButton);
        file.Optional("HasPushedChallengeButton", m_profile.HasPushedChallengeButton);
    }

    void ViewedLists(CSaveDocument& file)
    {
        file.Optional("ViewedScreenHelp", m_profile.ViewedScreenHelp);
        file.Optional("ViewedMapUnlocks", m_profile.ViewedMapUnlocks);
        file.Optional("ViewedTowerUnlocks", m_profile.ViewedTowerUnlocks);
        file.Optional("ViewedGenericUnlocks", m_profile.ViewedGenericUnlocks);
        file.Optional("ViewedEventInfo", m_profile.ViewedEventInfo);
        file.Optional("ViewedAchievementUnlocks", m_profile.ViewedAchievementUnlocks);
        file.Optional("ViewedAgents", m_profile.ViewedAgents);
    }

    // Element i is the tower type with bit i.
    static void FlagsByTower(CSaveDocument& file, const char* key, std::map<uint64_t, bool>& map)
    {
        constexpr size_t c_types = c_towerTypeCount;
        std::vector<bool> flags;
        for (size_t bit = 0; bit < std::min(map.size(), c_types); ++bit)
            flags.push_back(map.contains(1ull << bit) && map.at(1ull << bit));
        file.Required(key, flags);
        if (file.IsReading())
            for (size_t bit = 0; bit < std::min(flags.size(), c_types); ++bit)
                map[1ull << bit] = flags[bit];
    }

    void LevelUps(CSaveDocument& file, uint64_t type)
    {
        constexpr const char* c_pathKeys[] = {"PathA", "PathB"};
        for (uint32_t path = 0; path < SPlayerState::c_upgradePaths; ++path)
        {
            std::vector<bool> unlocked;
            for (uint32_t level = 0; level < SPlayerState::c_levelUpsPerPath; ++level)
                unlocked.push_back(m_profile.IsTowerLevelUpUnlocked(type, path, level));
            file.Required(c_pathKeys[path], unlocked);
            for (uint32_t level = 0; level < unlocked.size(); ++level)
                if (unlocked[level])
                    m_profile.UnlockTowerLevelUp(type, path, level);
        }
    }

    void Unlocks(CSaveDocument& file)
    {
        FlagsByTower(file, "UnlockedTowers", m_profile.UnlockedTowers);
        FlagsByTower(file, "UnlockedLevel4Upgrades", m_profile.UnlockedLevel4Upgrades);
        ByTower(file, "UnlockedTowerLevelUps", c_required, m_profile.UnlockedTowerLevelUps,
                [&](CSaveDocument& towers, const std::string& name, uint64_t type)
                { towers.Object(name, c_required, [&](CSaveDocument& paths) { LevelUps(paths, type); }); });
        ByTower(file, "UnlockedTowerLevelSeen", c_optional, m_profile.UnlockedTowerLevelSeen,
                [&](CSaveDocument& towers, const std::string& name, uint64_t type)
                {
                    std::vector<int32_t> seen = {m_profile.GetTowerLevelSeen(type, UPGRADE_PATH_A),
                                                 m_profile.GetTowerLevelSeen(type, UPGRADE_PATH_B)};
                    towers.Required(name, seen);
                    for (uint32_t path = 0; path < seen.size(); ++path)
                        m_profile.SetTowerLevelSeen(type, path, seen[path]);
                });
        file.Optional("TipsSeen", m_profile.TipsSeen);
        file.Optional("SandboxUnlocked", m_profile.SandboxUnlocked);
        file.Optional("FastTrackUnlocked", m_profile.FastTrackUnlocked);
        file.Optional("FastTrackActive", m_profile.FastTrackActive);
    }

    void Upgrades(CSaveDocument& file)
    {
        file.Required("Specialties", m_profile.Upgrades.Specialties);
        file.Required("LabItems", m_profile.LabItems);
    }

    void AdData(CSaveDocument& file)
    {
        file.Required("GamePlaysSinceAd", m_profile.GamePlaysSinceAd);
        NamedValues(file, "AdViewCount", m_profile.AdData.AdViewCount, "ID", "Count");
    }

    void Chest(CSaveDocument& file)
    {
        file.Optional("NextTime3.3", m_profile.Chest.NextTime);
        file.Required("DaysInRow", m_profile.Chest.DaysInRow);
        file.Optional("ChestRewardIndex", m_profile.Chest.ChestRewardIndex);
    }

    void DailyChallenge(CSaveDocument& file)
    {
        auto& challenge = m_profile.DailyChallenge;
        const auto forEachDifficulty = [&](const auto& describe)
        {
            for (size_t index = 0; index < c_difficultyCount; ++index)
                describe(DifficultyName(static_cast<eGameDifficulty>(index)), challenge.ByDifficulty[index]);
        };
        file.Optional("LastTime", challenge.LastTime);
        forEachDifficulty([&](const std::string& name, SChallengeOfDay& day)
                          { file.Optional(name + "ThisWeek", day.ThisWeek); });
        file.Optional("TotalEver", challenge.TotalEver);
        // The two keys differ, so a load gives the player the day's spins again.
        forEachDifficulty(
            [&](const std::string& name, SChallengeOfDay& day)
            {
                file.WriteOnly(name + "SpinsToday", day.SpinsToday);
                file.ReadOnly("Challenge" + name + "SpinsToday", day.SpinsToday);
            });
        forEachDifficulty(
            [&](const std::string& name, SChallengeOfDay& day)
            {
                file.Optional("Completed" + name, day.Completed);
                file.OptionalAs<uint32_t>("ChallengeSeed" + name, day.ChallengeSeed);
                file.Optional("ChallengeLocked" + name, day.ChallengeLocked);
            });
    }

    void Totals(CSaveDocument& file)
    {
        file.Required("TotalPlimbsPopped", m_profile.TotalPlimbsPopped);
        file.Required("TotalVUVAsPopped", m_profile.TotalVUVAsPopped);
        file.Required("TotalBUVAsPopped", m_profile.TotalBUVAsPopped);
        file.Required("TotalZUVAsPopped", m_profile.TotalZUVAsPopped);
        file.Required("TotalLeadPlimbsPopped", m_profile.TotalLeadPlimbsPopped);
        file.Required("TotalCeramicPlimbsPopped", m_profile.TotalCeramicPlimbsPopped);
        file.Required("TotalCamoPlimbsPopped", m_profile.TotalCamoPlimbsPopped);
        file.Required("TotalTokensEarned", m_profile.TotalTokensEarned);
        ByTower(file, "TowerUnlockPopCount", c_optional, m_profile.TowerUnlockPopCount,
                [&](CSaveDocument& towers, const std::string& name, uint64_t type)
                { towers.Required(name, m_profile.TowerUnlockPopCount[type]); });
    }

    void Achievements(CSaveDocument& file)
    {
        NamedValues(file, "AchievementProgressArray", m_profile.AchievementProgress, "Identifier", "Progress");
    }

    void Odyssey(CSaveDocument& file)
    {
        auto& odyssey = m_profile.Odyssey;
        file.Optional("InProgress", odyssey.InProgress);
        file.Optional("CurrentID", odyssey.CurrentID);
        if (odyssey.InProgress || file.IsReading())
            file.Optional("ExpiryWarningSeen", odyssey.ExpiryWarningSeen);
        if (!odyssey.InProgress)
            return;
        file.Optional("Status", odyssey.Status);
        file.Optional("PathIndex", odyssey.PathIndex);
        file.Optional("Health", odyssey.Health);
        file.Optional("WasRandom", odyssey.WasRandom);
        file.Optional("RandomSeed", odyssey.RandomSeed);
        file.Optional("StartTime", odyssey.StartTime);
        file.Optional("SessionCount", odyssey.SessionCount);
        file.Optional("TracksId", odyssey.TracksId);
        file.Optional("Tracks", odyssey.Tracks);
        file.Required("Progress", odyssey.Progress);
    }

    void Mastery(CSaveDocument& file)
    {
        file.Optional("UnlockedLevel", m_profile.Mastery.UnlockedLevel);
        file.Optional("Enabled", m_profile.Mastery.Enabled);
    }

    void Collectibles(CSaveDocument& file)
    {
        auto& collectibles = m_profile.Collectibles;
        file.Records("data", c_required, collectibles.data,
                     [](CSaveDocument& element, SCollectedOnMap& collected)
                     {
                         element.Optional("MapName", collected.MapName);
                         element.OptionalAs<uint64_t>("DayIndex", collected.DayIndex);
                     });
        file.Optional("currency", collectibles.currency);
        file.Optional("reward_idx", collectibles.reward_idx);
        file.Optional("last_collectible_event_popup", collectibles.last_collectible_event_popup);
        file.Optional("currentMapIndex", collectibles.currentMapIndex);
        file.OptionalAs<uint64_t>("currentMapStartTime", collectibles.currentMapStartTime);
        file.OptionalAs<uint64_t>("currentMapEndTime", collectibles.currentMapEndTime);
    }

    void Bosses(CSaveDocument& file)
    {
        auto& bosses = m_profile.Bosses;
        file.Optional("EventID", bosses.EventID);
        file.OptionalAs<uint64_t>("StartTime", bosses.StartTime);
        file.OptionalAs<uint64_t>("SeenTime", bosses.SeenTime);
        file.Optional("BossAttempt", bosses.BossAttempt);
        file.Optional("BossIndex", bosses.BossIndex);
    }

    void Plimbvasion(CSaveDocument& file)
    {
        auto& invasion = m_profile.Plimbvasion;
        file.Required("Rewards", invasion.Rewards);
        file.Optional("EventID", invasion.EventID);
        file.Optional("LastAttempt", invasion.LastAttempt);
        file.Optional("AttemptDayIndex", invasion.AttemptDayIndex);
        file.Optional("PrizeIndexSeen", invasion.PrizeIndexSeen);
        file.Optional("PrevHighestRound", invasion.PrevHighestRound);
        file.Optional("HighestRound", invasion.HighestRound);
    }

    void PlimbHunt(CSaveDocument& file)
    {
        file.Optional("EventID", m_profile.PlimbHunt.EventID);
        file.OptionalAs<uint64_t>("StartTime", m_profile.PlimbHunt.StartTime);
        file.Optional("Index", m_profile.PlimbHunt.Index);
    }

    void TheCrucible(CSaveDocument& file)
    {
        auto& event = m_profile.TheCrucible;
        file.Optional("current_the_crucible_event", event.current_the_crucible_event);
        file.Optional("last_completed_the_crucible_event", event.last_completed_the_crucible_event);
        file.Optional("last_completed_the_crucible_event_cycle", event.last_completed_the_crucible_event_cycle);
    }

    void MixNMatch(CSaveDocument& file)
    {
        auto& event = m_profile.MixNMatch;
        file.Optional("current_mix_n_match_event", event.current_mix_n_match_event);
        file.Optional("last_completed_mix_n_match_event", event.last_completed_mix_n_match_event);
        file.Optional("last_completed_mix_n_match_event_cycle", event.last_completed_mix_n_match_event_cycle);
    }

    void PreferredMonkey(CSaveDocument& file)
    {
        auto& event = m_profile.PreferredMonkey;
        file.Optional("last_preferred_monkey_event_popup", event.last_preferred_monkey_event_popup);
        file.Optional("last_completed_preferred_monkey_event", event.last_completed_preferred_monkey_event);
        file.Optional("last_completed_preferred_monkey_event_cycle", event.last_completed_preferred_monkey_event_cycle);
    }

    void MonkeyTeam(CSaveDocument& file)
    {
        auto& event = m_profile.MonkeyTeam;
        file.Optional("last_monkey_team_event_popup", event.last_monkey_team_event_popup);
        file.Optional("last_completed_monkey_team_event", event.last_completed_monkey_team_event);
        file.Optional("last_completed_monkey_team_event_cycle", event.last_completed_monkey_team_event_cycle);
    }

    void Timers(CSaveDocument& file)
    {
        file.Optional("SeenServerTime", m_profile.SeenServerTime);
        file.OptionalAs<uint64_t>("FirstServerTime", m_profile.FirstServerTime);
        file.OptionalAs<uint64_t>("OfflineTimer", m_profile.OfflineTimer);
        file.Optional("RewardZoderiVerurMultiplier", m_profile.RewardZoderiVerurMultiplier);
        if (!file.IsReading() || m_profile.RewardZoderiVerurMultiplier > 1)
            file.Optional("RewardZoderiVerurMultiplierEndTime", m_profile.RewardZoderiVerurMultiplierEndTime);
    }

    void CloudSavePrompt(CSaveDocument& file)
    {
        file.Optional("LastCloudSavePromptTime", m_profile.LastCloudSavePromptTime);
    }

    void Purchases(CSaveDocument& file)
    {
        file.Optional("PremiumUpgrades", m_profile.PremiumUpgrades);
        file.Optional("PurchaseRecords", m_profile.PurchaseRecords);
        file.Optional("PaidOrders", m_profile.PaidOrders);
        file.Object("Subscriptions", c_optional,
                    [&](CSaveDocument& products)
                    {
                        if (products.IsReading())
                            for (const auto& [id, expiry] : products.GetSource())
                                m_profile.Subscriptions[id] = 0;
                        for (auto& [id, expiry] : m_profile.Subscriptions)
                            products.Required(id, expiry);
                    });

        std::vector<SFakeSubscription> awards;
        for (const auto& [type, award] : m_profile.FakeSubscriptionArray)
            awards.push_back(award);
        file.Records("FakeSubscriptionArray", c_optional, awards,
                     [](CSaveDocument& element, SFakeSubscription& award)
                     {
                         element.Required("SubType", award.SubType);
                         element.Required("AwardsRemaining", award.AwardsRemaining);
                         element.Required("TimeLastCollected", award.TimeLastCollected);
                     });
        if (file.IsReading())
            for (const SFakeSubscription& award : awards)
                m_profile.FakeSubscriptionArray[award.SubType] = award;
    }

    CPlayerProfileV1& m_profile;
    const CTowerFactory& m_towers;
};

} // namespace

OrderedJson WriteProfile(CPlayerProfileV1& profile, const CTowerFactory& towers)
{
    OrderedJson document;
    CSaveDocument file(&document);
    CProfileFormat(profile, towers).Describe(file);
    return document;
}

bool ReadProfile(const JsonObject& document, CPlayerProfileV1& profile, const CTowerFactory& towers)
{
    CSaveDocument file(document);
    return CProfileFormat(profile, towers).Describe(file);
}
