#pragma once

#include "Game/Objects/UI/Cards/CardUpgrades.h"

#include <cstdint>

class COneShotLayout;
class CSparkleBurst;

// An agent in its shop: picture, price, how many the player has, and the way to its Pro version.
class CAgentItem : public CCardUpgrades
{
public:
    CAgentItem(CBasePositionableObject* picture, uint64_t agentType, const std::string& name, int price,
               const std::shared_ptr<CFont>& font, CBasePositionableObject* background, CGameSystemPointers* systems,
               IButtonDelegate* delegate, std::string iconName, const std::shared_ptr<CFont>& barFont);
    ~CAgentItem() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;

    // Unless immediately, the badge pops and changes at its largest.
    void SetCount(int count, bool immediately);
    int GetShownCount() const { return m_shownCount; }
    void SetXP(uint32_t current, uint32_t needed);
    // Also gives the back its parchment.
    void SetMaxed(bool maxed);
    // Instead of "complete", for a Pro that stays one only so long.
    void SetTimeLeft(int64_t seconds);
    // Behind the picture. It is a child from then on.
    void AttachNewMarker(CBasePositionableObject& marker);

    const uint64_t agentType;
    const int price;
    const std::string agentName;
    const std::string iconName;
    const bool unseenSpecialAgent; // when the card was made

private:
    void CreateBadge(const std::shared_ptr<CFont>& font);
    CCompoundSprite* AddParchment(CBasePositionableObject& layer, const std::string& file);
    void Celebrate();

    std::unique_ptr<CSparkleBurst> m_sparkles;
    TransitionSlot m_popTransition;
    CTextObject* m_countText = nullptr; // these hang below the card
    CCompoundSprite* m_backParchment = nullptr;
    COneShotLayout* m_unlockFlare = nullptr;
    int m_shownCount = 0;
    int m_pendingCount = 0;
    bool m_swelling = false; // the pop is on the way to its peak
};
