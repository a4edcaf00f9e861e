#pragma once

// The abilities that need the game screen: to let the player choose, or for the weapons that belong to no tower.

#include "Game/Objects/Weapons/WeaponTask.h"

#include <optional>

// Lets the player pick a tower, and fires its sub-tasks there.
class COverclockTowerTask : public CWeaponTask
{
public:
    explicit COverclockTowerTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_OVERCLOCK) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;

    // Given before FireAt, as a partner's choice is, it opens no overlay.
    void ChoosePoint(CVec2 point) { m_chosenPoint = point; }
    // The overlay closes without a choice: the task ends and the ability is ready again. Nothing after a choice.
    void Cancel();

private:
    std::optional<CVec2> m_chosenPoint;
};

// Lets the player pick a tower for the helicopter to move.
class CRedeployTowerTask : public CWeaponTask
{
public:
    explicit CRedeployTowerTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_REDEPLOY_TOWER) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime&) override { Expire(); }
};

// Fires the game's own tower boost, ready or not. It stays until the game ends.
class CTowerBoostTask : public CWeaponTask
{
public:
    explicit CTowerBoostTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_TOWER_BOOST) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
};
