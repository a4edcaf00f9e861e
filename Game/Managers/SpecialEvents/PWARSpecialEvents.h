#pragma once

#include "Framework/Networking/QZAPI/SpecialEvents.h"
#include "Framework/Utilities/Json/SharedJsonObject.h"
#include "Game/Objects/Profile/GameEnums.h"

#include <array>

class CLoc;
struct CGameSystemPointers;

// The timed events as the game reads them: an event of a known type becomes a record with the settings of its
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

    std::unique_ptr<SpecialEvent> CreateEvent(const std::string& type, const JsonObject& event) override;

    // The event of that class that runs at the time, or null.
    template <class Event> static const Event* FindActive(uint64_t time)
    {
        const CSpecialEvents* const events = GetInstance();
        return events ? dynamic_cast<const Event*>(events->GetActiveEvent(Event::c_type, time)) : nullptr;
    }
};
