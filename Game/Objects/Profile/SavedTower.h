#pragma once

#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class CBaseTower;
class CSaveDocument;
struct CGameSystemPointers;

struct SSavedCreeper
{
    CVec2 Position;
    int32_t Persists = -1; // -1: it was still growing
    float Angle = 0.0f;
};

// A placed tower as the saved game holds it: enough to build it anew from its definition and let it carry on. Members
// are spelled like the keys; one without a value is not in the file.
struct SSavedTower
{
    template <class T> using Maybe = std::optional<T>;

    static SSavedTower Capture(CBaseTower& tower, const CGameSystemPointers& systems);
    void Describe(CSaveDocument& file);
    // Brings it into play, moved by `shift`, without charge. False for an entry that is incomplete or names no tower.
    // The dummy, which may be null, boosts a tower that stands in the crucible.
    bool Rebuild(const CGameSystemPointers& systems, CVec2 shift, CBaseTower* dummyTower) const;

    Maybe<std::string> Type;
    std::vector<float> Position;
    Maybe<uint32_t> PopCount;
    Maybe<uint32_t> Target;
    uint32_t UpgradePathA = 0;
    uint32_t UpgradePathB = 0;
    uint32_t MoneySpent = 0;
    Maybe<bool> IsInCrucible;
    Maybe<bool> CanUpgradeInMenu;
    Maybe<bool> TowerHasLimitedTime;
    Maybe<float> TowerLimitedTimeRemaining;
    uint32_t Age = 0;
    Maybe<uint32_t> TowerColour;
    Maybe<CVec2> TargetPosition;

    Maybe<CVec2> HeliPosition;
    Maybe<uint32_t> HeliFlightMode;
    Maybe<CVec2> HeliPatrolPointA;
    Maybe<CVec2> HeliPatrolPointB;
    Maybe<int32_t> HeliTargetPatrolState;
    Maybe<CVec2> HeliTargetPosition;
    Maybe<int32_t> AceFlightPath;
    Maybe<float> AceFlightPathDistanceTravelled;

    Maybe<std::vector<bool>> EnabledWeaponSlots; // of a temple
    Maybe<uint32_t> TempleBonusDamage;
    Maybe<uint32_t> BankedMoney;
    Maybe<int32_t> BirdCount;
    Maybe<int32_t> BushPersists;
    Maybe<int32_t> RoundsSinceLastCreeperShot;
    Maybe<std::vector<SSavedCreeper>> Creepers;
    Maybe<std::vector<std::pair<int32_t, float>>> RootedHeaps; // of a mill: hits left, seconds old
    std::vector<std::pair<int32_t, float>> WeaponCooldowns;    // slot, seconds left
    bool CanBeSold = true;
};
