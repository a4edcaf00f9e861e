#pragma once

#include "Game/Objects/UI/Cards/CardUnlocks.h"
#include "Game/Objects/UI/Cards/PlainCard.h"

class CSpecialtyInfo;

// A specialty building, or the land that they all need: picture, name and a light a level. Below lies "BuyFront" or,
// once the building is owned, its switch "State". A button that does not show takes no click.
class CSpecialtyBuildingItem : public CPlainCard
{
public:
    // Icon and content become its own.
    CSpecialtyBuildingItem(CBasePositionableObject* icon, const std::string& buildingFile, const CSpecialtyInfo* info,
                           const std::shared_ptr<CFont>& font, CBasePositionableObject* content,
                           CGameSystemPointers* systems, IButtonDelegate* delegate);
    ~CSpecialtyBuildingItem() override;

    void Process(const SGameTime& time) override;
    // The light of a level that it has not shown before is collapsed until StartLightReveals.
    void Refresh() override;
    void SetInputLocked(bool locked) override;
    void OnTransitionEnded(int transition) override;

    // Nothing while its deck is hidden: the lights wait for a later call.
    void StartLightReveals();
    bool IsLand() const;

    const std::string buildingFile;
    const CSpecialtyInfo* const specialtyInfo;

private:
    void AddLevelLights();
    void AddStateButton(const std::shared_ptr<CFont>& font);

    Lights m_levelLights{}; // children
    CSpriteButton* m_stateButton = nullptr;
    CSprite* m_stateLightOn = nullptr;
    CTextObject* m_stateLabel = nullptr;
    CSpriteButton* m_buyButton = nullptr;
    CTextObject* m_priceText = nullptr;
    CLightReveal m_reveal;
    bool m_inputLocked = false;
};

// One tier of a specialty building and its effect: owned, the next to buy with "BuyBack", or a later one.
class CSpecialtyBuildingUpgradeItem : public CPlainCard
{
public:
    CSpecialtyBuildingUpgradeItem(CBasePositionableObject* content, CGameSystemPointers* systems,
                                  const std::shared_ptr<CFont>& titleFont,
                                  const std::shared_ptr<CFont>& descriptionFont,
                                  const std::shared_ptr<CFont>& priceFont, IButtonDelegate* delegate);

    void Refresh() override;
    void SetInputLocked(bool locked) override;

    // The tier counts from 0.
    void SetTier(const std::string& buildingFile, const CSpecialtyInfo* info, int tier);
    void PlayUnlock() { m_opening->Play(); }

private:
    CTextObject* m_titleText; // children
    CTextObject* m_descriptionText;
    CSpriteButton* m_buyButton;
    CTextObject* m_priceText;
    CSprite* m_padlock;
    CPadlockOpening* m_opening;
    CTextObject* m_statusText;
    std::string m_buildingFile;
    int m_tier = 0;
    bool m_hasPrice = false;
    bool m_inputLocked = false;
};
