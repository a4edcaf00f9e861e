#pragma once

// The tasks that change what stands on the board, and the ground below it.

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Colour.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Weapons/WeaponTask.h"

class CMapMaskModifier;

// Builds a tower at the fire point plus the direction. Its sub-tasks are fired there, and again when its time is up.
class CCreateTowerTask : public CWeaponTask, public CObserver<CTowerRemovedEvent>
{
public:
    explicit CCreateTowerTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_CREATE_TOWER) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;

    uint64_t TowerType = 0;
    CRGBA TowerColour = c_White;
    bool HasLifetime = false;
    float TowerLifetime = 0.0f; // seconds of round time; the task lives as long, and counts towards the TaskLimit
    bool HasParentTower = false;
    bool UseParentTowerUpgradeLevel = false;

    CTrackedPointer<CBaseTower> CreatedTower;

private:
    void HandleEvent(const CTowerRemovedEvent& event) override;

    void SetUpTower(CBaseTower& tower, CVec2 position) const;
};

// Lays other ground over the track for as long as its tower stands. Towers placed on that ground go with it, so while
// there are any the tower cannot be sold.
class CChangeTerrainTask : public CWeaponTask, public CObservers<CTowerRemovedEvent, CTowerSpawnedEvent>
{
public:
    explicit CChangeTerrainTask(CWeaponFactory* factory);
    CChangeTerrainTask(const CChangeTerrainTask& other);
    ~CChangeTerrainTask() override;

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    void Expire() override;

    uint32_t Mask = 0; // eMaskFlag bits
    float Radius = 0.0f;
    CVec2 AreaSize;
    bool UsesArea = false; // the rectangle, not the circle

    std::unique_ptr<CMapMaskModifier> TerrainModifier;

private:
    void HandleEvent(const CTowerRemovedEvent& event) override;
    void HandleEvent(const CTowerSpawnedEvent& event) override;

    bool CarriesTowers() const;
    void UpdateSaleBlock();
    void RestoreGround() const;

    bool m_carriedTowers = false; // when the tower was last told
};
