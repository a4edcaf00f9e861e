#pragma once

#include "Game/Managers/SpecialEvents/CycleEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/Profile/EventCycleInfo.h"

#include <set>

class CRandomNumberGenerator;

// The two events that favour some towers on one ordinary track a cycle. They keep no progress: a cycle is drawn from
// the event's seed when somebody asks for it. An empty id is the running event, the time 0 is now.
class CTeamEventManager
{
public:
    void SetupSKUData();

protected:
    CTeamEventManager(CGameSystemPointers& systems, const char* logName);

    bool IsOpenToPlayer(const TeamCycleEvent* event) const;
    // Fills what all infos have. False when the time lies in no cycle of the event.
    static bool FillCycle(SEventCycle& info, const TeamCycleEvent* event, uint64_t time);
    bool NeedsWater(const std::string& towerName) const;
    std::string DrawTrack(const TeamCycleEvent& event, bool needsWater, CRandomNumberGenerator& random) const;
    // Menus ask for the same cycle again and again. True when it is the one drawn last, from the same events and
    // settings; otherwise it counts as the last from now on.
    bool WasDrawnLast(const SEventCycle& wanted, const SEventCycle& last) const;

    CGameSystemPointers& m_systems;

private:
    const char* const m_logName;
    SpecialTimedEventHelper::CMapPools m_mapPools;
    std::set<std::string> m_waterTracks;
    mutable uint32_t m_listOfLastDraw = 0; // 0: none
};

// Picked Troop: the team's towers are cheaper, and the reward is multiplied whoever plays.
class CMonkeyTeamManager : public CTeamEventManager
{
public:
    explicit CMonkeyTeamManager(CGameSystemPointers& systems) : CTeamEventManager(systems, "MONKEY TEAM") {}

    const MonkeyTeamEvent* GetCurrentEvent(const std::string& id = "") const; // when the player's rank allows it
    std::string GetCurrentEventID() const;
    CMonkeyTeamInfo GetMonkeyTeamInfo(uint64_t time = 0, const std::string& id = "") const;
    CMonkeyTeamInfo GetMonkeyTeamInfoForCycle(int32_t cycle, const std::string& id) const;

private:
    mutable CMonkeyTeamInfo m_lastDrawn;
};

// Guest of Honour: so many of a few drawn towers must be used.
class CPreferredMonkeyManager : public CTeamEventManager
{
public:
    explicit CPreferredMonkeyManager(CGameSystemPointers& systems) : CTeamEventManager(systems, "PREFERRED MONKEY") {}

    const PreferredMonkeyEvent* GetCurrentEvent(const std::string& id = "") const; // when the player's rank allows it
    std::string GetCurrentEventID() const;
    CPreferredMonkeyInfo GetPreferredMonkeyInfo(uint64_t time = 0, const std::string& id = "") const;
    CPreferredMonkeyInfo GetPreferredMonkeyInfoForCycle(int32_t cycle, const std::string& id) const;

private:
    using TowerCounts = std::map<std::string, int32_t>;

    static TowerCounts DrawTowers(const PreferredMonkeyEvent& event, CRandomNumberGenerator& random);
    std::string DrawBuilding(TowerCounts candidates, CRandomNumberGenerator& random) const;

    mutable CPreferredMonkeyInfo m_lastDrawn;
};
