#include "Game/Screens/Generic/Game/Overlays/TowerUpgradeScreen.h"

#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Screens/Generic/Game/Overlays/Reticule.h"

CTowerUpgradeScreen::CTowerUpgradeScreen(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("TowerUpgradeScreen", systems)
{
}

CTowerUpgradeScreen::~CTowerUpgradeScreen() = default;

void CTowerUpgradeScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    m_reticule = std::make_unique<CReticule>(*textureManager, CReticule::LARGE);
    m_reticule->SetVisible(false);
}

void CTowerUpgradeScreen::Uninit()
{
    CPlimbsBaseScreen::Uninit();
    m_reticule.reset();
    m_selectedTower = nullptr;
}

void CTowerUpgradeScreen::UpdateMortarReticule()
{
    if (!m_selectedTower || !m_reticule)
        return;
    m_reticule->SetVisible(m_selectedTower->TargetMode == TARGET_MANUAL_ACTIVE);
    m_reticule->SetXY(m_selectedTower->TargetPoint);
    m_reticule->FitTo(*m_selectedTower);
}
