#pragma once

#include "Game/Objects/UI/Cards/CardUnlocks.h"
#include "Game/Objects/UI/Cards/PlainCard.h"

struct STowerInfo;

// A tower: portrait, name, and a light for each upgrade that the player has unlocked; or a padlock. Its buttons are
// "InfoButton" and, while the store sells and something is left to unlock, "UnlockTower". What the player has not seen
// yet stays dark until PlayUnlockAnimations.
class CTowerInfoItem : public CPlainCard
{
public:
    // Icon, glow (which may be null) and content become its own. With a glow it pulses a few times.
    CTowerInfoItem(CSprite* icon, CCompoundSprite* offerGlow, uint64_t towerType, const STowerInfo* towerInfo,
                   const std::shared_ptr<CFont>& font, CBasePositionableObject* content, CGameSystemPointers* systems,
                   IButtonDelegate* delegate, CTransitions* transitions);
    ~CTowerInfoItem() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    // Whether the tower is locked is settled when the card is built.
    void Refresh() override;
    void SetInputLocked(bool locked) override;

    // The tower was unlocked since the player last saw it here: PlayUnlockAnimations then opens a padlock, which does
    // not show before, since the tower may stand on the field already.
    void SetUnlockPending() { m_unlockPending = true; }
    // The profile then counts all unlocked upgrades as seen.
    void PlayUnlockAnimations();
    bool IsLocked() const { return m_locked; }
    bool HasSomethingToReveal() const { return m_unlockPending || m_newLevelUpsPending; }

    const uint64_t towerType;
    const STowerInfo* const towerInfo;

private:
    void AddPremiumIcon();
    void AddUnlockRow(const std::shared_ptr<CFont>& font);
    void StartPulse();
    void Pulse();
    bool ShowSeenLights(uint32_t path); // true when the path's last upgrade is unlocked
    void RevealNewLights(uint32_t path);

    CSprite* const m_icon; // children
    CTextObject* m_nameText = nullptr;
    std::array<Lights, 2> m_lights{}; // by path
    CSprite* m_padlock = nullptr;
    CPadlockOpening* m_opening = nullptr;
    CSpriteButton* m_unlockButton = nullptr;
    CTextObject* m_maxedText = nullptr;
    CLightReveal m_reveal;
    TransitionSlot m_glowTransition;
    const bool m_locked;
    bool m_pulses = false;
    bool m_unlockPending = false;
    bool m_newLevelUpsPending = false;
};

// One level of a tower's upgrades: path A above, path B below. Its one button is "InfoButton".
class CTowerUpgradeItem : public CPlainCard
{
public:
    CTowerUpgradeItem(CBasePositionableObject* background, CGameSystemPointers* systems,
                      const std::shared_ptr<CFont>& nameFont, const std::shared_ptr<CFont>& descriptionFont,
                      IButtonDelegate* delegate);

    void Draw(bool drawChildren) override;
    // The level counts from 0. It may be called again, for another tower.
    void SetUpgrade(uint64_t towerType, const STowerInfo* info, int level);

private:
    struct SHalf // its children
    {
        CSprite* icon = nullptr;
        CTextObject* name = nullptr;
        CTextObject* description = nullptr;
        CSprite* padlock = nullptr;
    };

    void ShowIcon(SHalf& half, const STowerInfo& info, uint32_t path, uint32_t level);
    void ShowTexts(SHalf& half, const std::string& name, const std::string& description, float top);
    void KeepAbovePadlock(CTextObject& description);

    std::array<SHalf, 2> m_halves; // by path
};
