#pragma once

// What towers announce. All of it is delivered at once, so the tower is alive while an observer runs.

#include "Framework/Events/Event.h"

#include <cstdint>

class CBaseTower;
class CWeapon;

class CBaseTowerEvent : public IEvent
{
public:
    explicit CBaseTowerEvent(CBaseTower* tower) : Tower(tower) {}
    CBaseTower* Tower;
};

// The tower came into play: placed, restored, built by a partner, or launched as an aircraft.
class CTowerSpawnedEvent : public CBaseTowerEvent
{
public:
    using CBaseTowerEvent::CBaseTowerEvent;
};

// Also for one that never came into play: a pending tower that expired, a cancelled placement.
class CTowerRemovedEvent : public CBaseTowerEvent
{
public:
    using CBaseTowerEvent::CBaseTowerEvent;
};

// CTowerRemovedEvent follows in the next step.
class CTowerSoldEvent : public CBaseTowerEvent
{
public:
    using CBaseTowerEvent::CBaseTowerEvent;
};

class CTowerUpgradedEvent : public CBaseTowerEvent
{
public:
    using CBaseTowerEvent::CBaseTowerEvent;
};

// An aircraft put the tower down, or the player drags it before placing it.
class CTowerMovedEvent : public CBaseTowerEvent
{
public:
    static constexpr float c_noPreviousX = -9999.0f; // of a dragged tower

    CTowerMovedEvent(CBaseTower* tower, bool byAircraft, float previousX)
        : CBaseTowerEvent(tower), ByAircraft(byAircraft), PreviousX(previousX)
    {
    }
    bool ByAircraft;
    float PreviousX;
};

class CTowerAddedManualWeaponEvent : public CBaseTowerEvent
{
public:
    CTowerAddedManualWeaponEvent(CBaseTower* tower, CWeapon* weapon) : CBaseTowerEvent(tower), Weapon(weapon) {}
    CWeapon* Weapon;
};

class CTowerRemovedManualWeaponEvent : public CBaseTowerEvent
{
public:
    CTowerRemovedManualWeaponEvent(CBaseTower* tower, CWeapon* weapon) : CBaseTowerEvent(tower), Weapon(weapon) {}
    CWeapon* Weapon;
};

// After every attempt to place a tower, and when the player gives up.
class CTowerPlacementDone : public CBaseTowerEvent
{
public:
    CTowerPlacementDone(CBaseTower* tower, bool placed, bool continuing)
        : CBaseTowerEvent(tower), Placed(placed), Continuing(continuing)
    {
    }
    bool Placed;
    bool Continuing; // another tower of the same type is placed straight away
};

// An agent was bought; there is no tower yet.
class CTowerPurchaseAgentEvent : public CBaseTowerEvent
{
public:
    CTowerPurchaseAgentEvent(uint64_t agentType, bool inGame)
        : CBaseTowerEvent(nullptr), AgentType(agentType), InGame(inGame)
    {
    }
    uint64_t AgentType;
    bool InGame;
};
