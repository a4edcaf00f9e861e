#pragma once

#include "Framework/Graphics/Colour.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Game/Objects/Towers/TowerTypes.h"

#include <array>
#include <string>

class CBaseTower;
class CFillBar;
class CSprite;
class CSpriteButton;
class CTextObject;
class IButtonDelegate;
struct CGameSystemPointers;
struct SSpriteInfo;
struct STowerInfo;

enum class eUpgradeButtonState : int32_t
{
    CanBuy = 0,
    CannotAfford = 1,
    Unchanged = 2, // but for the experience bar, which goes
    Capped = 3,    // by the other path, or by the rules
    RankLocked = 4,
    XPLocked = 5,
    Complete = 6
};

// One upgrade path of the selected tower: the last upgrade bought with four pips under it, and the button that buys the
// next one or says why it cannot. The button is named "FirstUpgrade" or "SecondUpgrade".
class CTowerUpgradeButtons : public CBasePositionableObject
{
public:
    CTowerUpgradeButtons(IButtonDelegate* delegate, CGameSystemPointers* systems, uint32_t pathIndex);
    ~CTowerUpgradeButtons() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;

    // SetState follows each SetTower, and reads that tower.
    void SetTower(const CBaseTower* tower);
    void SetState(eUpgradeButtonState state);
    // Of the tower's next upgrade on that path; 0 when there is none.
    int32_t GetUpgradeCost(const CBaseTower* tower, const STowerInfo* info, uint32_t path) const;

    CSpriteButton& GetBuyButton() const { return *m_buyButton; }
    bool IsOverBoughtBox(CVec2 screenPoint) const;

private:
    SSpriteInfo* GetCell(const char* name) const;
    void CreatePips();
    CTextObject* CreateText(CBasePositionableObject& parent, CVec2 position, float scale);

    void SetCost(int32_t cost);
    void SetNameKey(const std::string& key);
    void SetNameText(const std::string& text);
    void ShowOffer(const CRGBA& colour, float iconAlpha, bool withCost);
    void ShowEndOfPath(unsigned int textId);

    CGameSystemPointers* m_systems;
    uint32_t m_pathIndex;
    const CBaseTower* m_tower = nullptr;
    CSprite* m_boughtBox;
    CSpriteButton* m_buyButton;
    CSprite* m_currentIcon;
    CSprite* m_nextIcon;
    CFillBar* m_xpBar;
    std::array<CSprite*, c_maxUpgradeLevel> m_greenCells;
    CTextObject* m_boughtLabel;
    CTextObject* m_nameLabel;
    CTextObject* m_costText;
    CTextObject* m_statusText;
};
