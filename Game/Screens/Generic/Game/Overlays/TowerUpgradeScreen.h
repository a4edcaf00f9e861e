#pragma once

#include "Game/Screens/Generic/PlimbsBaseScreen.h"

class CBaseTower;
class CReticule;
struct STowerInfo;

// What every upgrade panel has: the selected tower, and a reticule on the point that the player has aimed it at.
class CTowerUpgradeScreen : public CPlimbsBaseScreen
{
public:
    explicit CTowerUpgradeScreen(CGameSystemPointers* systems);
    ~CTowerUpgradeScreen() override;

    void Init(const IScreenData* data) override;
    void Uninit() override;

protected:
    // After whatever may change the tower's target mode, target point or upgrades.
    void UpdateMortarReticule();

    CTrackedPointer<CBaseTower> m_selectedTower;
    const STowerInfo* m_selectedTowerInfo = nullptr;
    std::unique_ptr<CReticule> m_reticule;
};
