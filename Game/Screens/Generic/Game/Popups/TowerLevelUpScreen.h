#pragma once

#include "Game/Screens/Generic/BaseUnlockPopup.h"

class CBaseScrollerItem;
struct STowerLevelUpData;

// The upgrades that towers have earned, and the agents that have become Pro: a page for each.
class CTowerLevelUpScreen : public CBaseUnlockPopup
{
public:
    explicit CTowerLevelUpScreen(CGameSystemPointers* systems) : CBaseUnlockPopup(systems, "TowerLevelUpScreen") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    void CreatePages(const std::vector<STowerLevelUpData>& levelUps);
    CBaseScrollerItem* CreatePage(const STowerLevelUpData& levelUp, const std::string& number);
    CTextObject* AddLine(CBasePositionableObject& page, const std::string& text, CVec2 position, float width);
    void OnClosed() override;
};
