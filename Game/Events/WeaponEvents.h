#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Math/Vec2.h"

#include <cstdint>

// What weapons and their pickups earn for the player. All are sent at once.
// Whoever sends a CGive... event for a tower asks its IsLocal first: in co-op each machine plays both players' towers,
// and both would be paid.

// The player gets twice what the definitions say.
constexpr double c_cashFactor = 2.0;

class CGiveMoneyEvent : public IEvent
{
public:
    CGiveMoneyEvent(uint32_t amount, uint64_t towerType, bool collectedFromWeapon)
        : Amount(amount), TowerType(towerType), CollectedFromWeapon(collectedFromWeapon)
    {
    }

    uint32_t Amount;
    uint64_t TowerType;       // of the tower that earned it; 0 without one
    bool CollectedFromWeapon; // out of a weapon's bank, not from a pickup
};

class CGiveLivesEvent : public IEvent
{
public:
    explicit CGiveLivesEvent(uint32_t amount) : Amount(amount) {}

    uint32_t Amount;
};

class CGiveZoderiVerurEvent : public IEvent
{
public:
    explicit CGiveZoderiVerurEvent(uint32_t amount) : Amount(amount) {}

    uint32_t Amount;
};

class CGiveAgentEvent : public IEvent
{
public:
    explicit CGiveAgentEvent(CVec2 position) : Position(position) {}

    CVec2 Position; // where the pickup was
};

// The player has fired an ability.
struct SFiredSpecialAbilityEvent : public IEvent
{
    explicit SFiredSpecialAbilityEvent(uint64_t weaponType) : WeaponType(weaponType) {}

    uint64_t WeaponType;
};
