#pragma once

#include "Framework/Networking/QZAPI/SpecialEvents.h"

// The records of the four events that run in cycles of a few hours. See CPWARSpecialEvents.

struct JSON_PropertyReader;

struct CycleEvent : CSpecialEvents::SpecialEvent
{
    using Names = std::vector<std::string>;
    using SpecialEvent::SpecialEvent;

    // 0 for hours that make no cycle: less than a millisecond, not finite, or too many to the event.
    uint64_t CycleLengthMs() const;
    int32_t GetCycleAt(uint64_t time) const; // -1 before the start and without cycles
    bool HasWholeCycle() const;
    uint64_t GetCycleStart(int32_t cycle) const { return start + static_cast<uint64_t>(cycle) * CycleLengthMs(); }
    uint32_t GetSeed() const; // what every draw of the event starts from, on every machine alike

    float refreshHours = 4.0f;
    uint32_t rankUnlock = 0;
};

// Each cycle is a game of its own with rewards drawn for it.
struct RewardCycleEvent : CycleEvent
{
    static constexpr const char* c_defaultReward = "zoderiVerur_100";
    using CycleEvent::CycleEvent;

    uint32_t rewardAmount = 1; // draws a cycle
    Names rewardsPool;         // never empty

protected:
    void ReadRewards(const JSON_PropertyReader& reader, const std::string& prefix, const char* eventName);
};

struct TheCrucibleEvent : RewardCycleEvent
{
    static constexpr const char* c_type = "pwar_thecrucible";
    explicit TheCrucibleEvent(const JsonObject& event);

    std::string track = "the_crucible";
};

struct MixNMatchEvent : RewardCycleEvent
{
    static constexpr const char* c_type = "pwar_mixnmatch";
    explicit MixNMatchEvent(const JsonObject& event);

    Names mapPool;
    Names mapBlacklist;
    bool halloweenMode = false;
    bool christmasMode = true;
};

// Each cycle picks an ordinary track, on which some towers are cheaper and a win pays more.
struct TeamCycleEvent : CycleEvent
{
    explicit TeamCycleEvent(const JsonObject& event);

    Names mapSelectors;
    Names mapBlacklist;
    float discount = 0.2f; // fractions
    float upgradesDiscount = 0.2f;
    float rewardMultiplier = 2.0f;
};

struct PreferredMonkeyEvent : TeamCycleEvent
{
    static constexpr const char* c_type = "pwar_preferredmonkey";
    static constexpr const char* c_skinType = "pwar_preferredmonkeyskin";
    enum class eAddBuilding
    {
        Never,
        Always,
        Random
    };
    explicit PreferredMonkeyEvent(const JsonObject& event);

    std::vector<int32_t> preferredMonkeyCounts = {1}; // never empty
    Names towerPool;                                  // likewise
    eAddBuilding addPreferredBuilding = eAddBuilding::Never;
    float buildingBonus = 0.1f;
    int32_t minIndividualRequiredMonkeys = 1;
    int32_t maxIndividualRequiredMonkeys = 1;
    int32_t maxTotalRequiredMonkeys = 6;

private:
    void ReadCounts(const JSON_PropertyReader& reader);
};

struct MonkeyTeamEvent : TeamCycleEvent
{
    static constexpr const char* c_type = "pwar_monkeyteam";
    explicit MonkeyTeamEvent(const JsonObject& event);

    Names team; // never empty
};
