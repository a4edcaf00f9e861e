#pragma once

#include "Game/Screens/Generic/Game/Overlays/AimingOverlay.h"
#include "Game/Screens/Generic/Game/Overlays/PartnerHalfFade.h"

class CReticule;
class CWeapon;

// The redeploy ability: the player drags one of their towers to another spot, and a helicopter carries it there. Giving
// up gives the ability back.
class CInGameTowerSelectionScreen : public CAimingOverlay
{
public:
    explicit CInGameTowerSelectionScreen(CGameSystemPointers* systems);
    ~CInGameTowerSelectionScreen() override;

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;

private:
    void OnCancelled() override { RefundAbility(); }
    void OnTowerRemoved(const CBaseTower* tower) override;
    bool OutlastsRounds() const override;

    bool CanRedeploy(const CBaseTower& tower) const;
    std::vector<CBaseTower*> GetRedeployCandidates(CVec2 point) const;
    void ChooseTower(CVec2 point);
    void DragTo(CVec2 point, float frameTime);
    void Drop(CVec2 point);
    void RefundAbility();
    void DrawChosenTower();

    CTrackedPointer<CBaseTower> m_ownerTower; // the helicopter
    CTrackedPointer<CWeapon> m_abilityWeapon;
    CTrackedPointer<CBaseTower> m_chosenTower; // null while the player is still to pick one
    std::unique_ptr<CReticule> m_reticule;
    CVec2 m_dropPoint;
    bool m_dropValid = false;
    CPartnerHalfFade m_partnerHalf;
};
