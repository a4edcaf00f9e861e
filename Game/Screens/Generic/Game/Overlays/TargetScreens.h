#pragma once

#include "Game/Screens/Generic/Game/Overlays/AimingOverlay.h"

class COverclockTowerTask;
class CReticule;

// The player picks the tower that an overclock ability works on.
class CTowerTargetScreen : public CAimingOverlay
{
public:
    explicit CTowerTargetScreen(CGameSystemPointers* systems) : CAimingOverlay("TowerTargetScreen", systems) {}

    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;

private:
    void OnCancelled() override;
    void OnTowerRemoved(const CBaseTower* tower) override;
    std::vector<CBaseTower*> GetSelectableTowers(CVec2 point) const;

    const CBaseTower* m_ownerTower = nullptr; // only compared
    CTrackedPointer<COverclockTowerTask> m_task;
    bool m_done = false;
};

// The player sets the point that a tower fires at: the reticule follows the pointer until that is let go.
class CManualTargetScreen : public CAimingOverlay
{
public:
    explicit CManualTargetScreen(CGameSystemPointers* systems);
    ~CManualTargetScreen() override;

    void Init(const IScreenData* data) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;

private:
    void OnTowerRemoved(const CBaseTower* tower) override;

    CTrackedPointer<CBaseTower> m_tower;
    std::unique_ptr<CReticule> m_reticule;
    bool m_pointerSeen = false;
};
