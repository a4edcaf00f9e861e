#pragma once

#include "Framework/Networking/QZAPI/SpecialEvents.h"
#include "Framework/Utilities/Json/SharedJsonObject.h"
#include "Game/Managers/SpecialEvents/CycleEvents.h"
#include "Game/Objects/Profile/GameEnums.h"

#include <array>

class CLoc;
struct CGameSystemPointers;

// The online service announces timed events, and its settings name the rewards and tracks that they use. One manager
// a kind of event follows the two, keeps the profile in step and tells the screens what to show and to start. Whatever
// is drawn by lot follows from the event alone, so all players meet the same.
//
// This is the list of events as the game reads them: an event of a known type becomes a record with the settings of its
// "metadata". A setting that can't be read is logged, and the record keeps its defaults from there on.
class CPWARSpecialEvents : public CSpecialEvents
{
public:
    using MapLists = std::vector<std::vector<std::string>>; // they take turns

    // Something to collect by winning the tracks that have it.
    struct CollectibleEvent : SpecialEvent
    {
        static constexpr const char* c_type = "pwar_collectible";
        explicit CollectibleEvent(const JsonObject& event);

        int32_t GetDayIndex(uint64_t time) const; // -1 outside the event
        bool IsMapForDay(const std::string& mapName, uint32_t dayIndex) const;
        std::string GetValueDescription(uint32_t count, CLoc& loc) const;
        int32_t GetRewardsForDifficulty(eGameDifficulty difficulty) const;
        int32_t GetRefreshTimeForDifficulty(eGameDifficulty difficulty) const; // seconds

        std::vector<int32_t> rewardLevels;
        std::vector<int32_t> rewardsForDifficulty;
        std::vector<int32_t> refreshTimeForDifficulty;
        std::vector<SharedJsonObject> levelRewards;
        MapLists mapsOnDayIndex;
        std::string titleStringID, introStringID, buttonTextID, valueDescIDSingle, valueDescIDMultiple;
        std::string introSheet = "easter_update";
        std::string introTexture = "easter_update";
        std::string uiicon, mapIcon, texture, uiLayoutLocation;
        bool usesDailyMaps = true;
        bool canShowInCoop = false;
        int32_t expiryTimer = 14400; // seconds

    private:
        void Read();
    };

    struct SPlimbHuntRewardTier
    {
        float mmMinDrop = 7.0f;
        float mmMaxDrop = 15.0f;
        uint32_t mmAvailable = 150;
        std::vector<std::string> agents;
    };

    // A golden Plimb turns up on a few tracks at a time.
    struct PlimbHuntEvent : SpecialEvent
    {
        static constexpr const char* c_type = "pwar_plimbhunt";
        explicit PlimbHuntEvent(const JsonObject& event);

        bool IsRewardAvailableForMap(const std::string& mapName, uint32_t rotationIndex) const;
        // A tower type; 0 when there is none to give.
        uint64_t GetRandomAgentRewardForDifficulty(eGameDifficulty difficulty,
                                                   const CGameSystemPointers& systems) const;

        std::string plimbType = "Golden";
        uint32_t rankUnlock = 25;
        uint32_t roundRangeMin = 30;
        uint32_t roundRangeMax = 40;
        SharedJsonObject additionalRules;
        uint32_t respawnTimerSecs = 14400;
        MapLists mapsRotation;
        std::array<SPlimbHuntRewardTier, c_difficultyCount> tiers;

    private:
        void Read();
    };

    struct SPlimbvasionDay
    {
        std::vector<std::string> rewards; // names among the settings' rewards, one a prize
        std::vector<std::string> allowedTowers;
    };

    struct PlimbvasionEvent : SpecialEvent
    {
        static constexpr const char* c_type = "pwar_plimbvasion";
        explicit PlimbvasionEvent(const JsonObject& event);

        std::string track;
        SharedJsonObject extraRules;
        std::vector<SPlimbvasionDay> days;
    };

    struct BossEvent : SpecialEvent
    {
        static constexpr const char* c_type = "pwar_boss";
        explicit BossEvent(const JsonObject& event);

        static bool IsValidBossName(const std::string& name);
        std::string GetBossName(uint32_t attackIndex) const; // they take turns; empty without any

        SharedJsonObject newsData;
        bool wrapAttackData = false;
        bool wrapRewardsData = false;
        uint64_t timeAvailableInSecs = 0;
        std::string mapSelection; // these are names among the settings' "bossData"
        std::vector<std::string> attackData;
        std::vector<std::string> rewardsData;
        std::vector<std::string> bossesActive;

    private:
        void ReadBosses(const JsonArray& names);
    };

    struct LeaderboardEvent : SpecialEvent
    {
        static constexpr const char* c_type = "pwar_weeklyleaderboard";
        explicit LeaderboardEvent(const JsonObject& event);

        std::vector<std::string> towers, plimbs, trackTypes;
        bool easy = false, medium = false, hard = false, dorovedidi = false;
        std::vector<float> percentiles; // Dorovedidi, gold, silver, bronze
        std::vector<std::string> dorovedidiRewards, goldRewards, silverRewards, bronzeRewards;
    };

    using PreferredMonkeyEvent = ::PreferredMonkeyEvent;
    using TheCrucibleEvent = ::TheCrucibleEvent;
    using MixNMatchEvent = ::MixNMatchEvent;
    using MonkeyTeamEvent = ::MonkeyTeamEvent;

    std::unique_ptr<SpecialEvent> CreateEvent(const std::string& type, const JsonObject& event) override;

    // The event of that id, when it is of that class. Keep the id, not the record: it goes with the next list.
    template <class Event> static const Event* Find(const std::string& id)
    {
        const CSpecialEvents* const events = GetInstance();
        return events && !id.empty() ? dynamic_cast<const Event*>(events->FindEventByName(id)) : nullptr;
    }

    // The event of that class that runs at the time, or null.
    template <class Event> static const Event* FindActive(uint64_t time)
    {
        const CSpecialEvents* const events = GetInstance();
        return events ? dynamic_cast<const Event*>(events->GetActiveEvent(Event::c_type, time)) : nullptr;
    }
};
