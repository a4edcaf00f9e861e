#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/Utilities/TrackedPointer.h"
#include "Game/Objects/UI/Hud/BossHealthBar.h"

#include <vector>

class CBaseTower;
class CExplodedPoppingObject;
class CSprite;
class CSpriteButton;
class CWeapon;
struct SSpriteInfo;

// A grey copy of an ability's icon, which uncovers the coloured one from the bottom up.
class CBossAbilityCooldown : public CBasePositionableObject
{
public:
    CBossAbilityCooldown(const CGameSystemPointers& systems, SSpriteInfo* icon, int32_t cost);
    ~CBossAbilityCooldown() override { DeleteChildren(); }

    void Draw(bool drawChildren) override;
    void SetCovered(float fraction) { m_clip->SetHeight(fraction * m_fullHeight); }

private:
    CBasePositionableObject* m_clip;
    float m_fullHeight;
};

// A button from which a bar with four abilities against the boss slides down. Each is a weapon of the dummy tower,
// which owns it; using one starts the cooldown of all.
class CBossAbilitiesContainer : public CBossDisplay, public IButtonDelegate
{
public:
    // The HUD hears of all buttons but the information's, and answers "AbilitiesMain" with SetExpanded.
    CBossAbilitiesContainer(CGameSystemPointers* systems, IButtonDelegate* hud, CBaseTower& dummyTower,
                            CVec2 shownPlace, CVec2 hiddenPlace);

    void Process(const SGameTime& time) override;
    void HandleInput(const SGameTime& time);
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void SetExpanded(bool expand);
    bool IsExpanded() const { return m_expanded; }
    void ShowInfo(bool show);
    // Whether the open bar, or the information beside it, lies there.
    bool Covers(CVec2 point) const;

private:
    struct SAbility
    {
        CTrackedPointer<CWeapon> weapon;
        CSpriteButton* button;
        CExplodedPoppingObject* tag;
        CBossAbilityCooldown* cover;
    };

    SSpriteInfo* GetCell(const std::string& name) const;
    using IButtonDelegate::AddButton;
    CSpriteButton* AddButton(CBasePositionableObject& parent, const std::string& name, const std::string& cell,
                             float y);
    void CreateBar();
    void CreateAbility(const std::string& name, float y, CBaseTower& dummyTower);
    CExplodedPoppingObject* CreateAbilityTag(CSpriteButton& button, int32_t cost);
    static void ShowCooldown(const SAbility& ability);

    IButtonDelegate* m_hud;
    std::vector<SAbility> m_abilities;
    CBasePositionableObject* m_infoHolder = nullptr;
    CBasePositionableObject* m_mainHolder = nullptr; // it pulses; the button's own scale answers the pointer
    CSpriteButton* m_mainButton = nullptr;
    CSpriteButton* m_infoButton = nullptr;
    CSprite* m_panelEnd = nullptr;
    CExplodedPoppingObject* m_abilityPop = nullptr;
    TransitionSlot m_expansion;
    TransitionSlot m_infoSlide;
    TransitionSlot m_pulse;
    bool m_expanded = false;
    bool m_infoShown = false;
    bool m_collapsePending = false; // until the information has left
};
