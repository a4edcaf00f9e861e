#pragma once

#include "Game/Objects/UI/Cards/CardUpgrades.h"

#include <cstdint>

class COneShotLayout;
class CPlayerProfileV1;
class CSparkleBurst;
struct SLabInfo;

// An item of the lab: its level on the bar, the price of the next on the button. At the highest level that the player's
// mastery allows, the button gives way to a toggle.
class CMonkeyLabItem : public CCardUpgrades
{
public:
    static constexpr uint32_t c_levels = 13;
    static uint32_t GetLevelCap(const CPlayerProfileV1& profile);

    CMonkeyLabItem(CBasePositionableObject* picture, std::string labName, const SLabInfo* labInfo,
                   const std::shared_ptr<CFont>& font, CBasePositionableObject* background,
                   CGameSystemPointers* systems, IButtonDelegate* delegate, const std::shared_ptr<CFont>& barFont);
    ~CMonkeyLabItem() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override;

    void SetLevel(uint32_t level);
    void SetPrice(int price);
    void PlayLevelUpEffect();

    const std::string labName; // as the profile knows it
    const SLabInfo* const labInfo;

private:
    void CreateMasteryPreview(const std::shared_ptr<CFont>& font);

    std::unique_ptr<CSparkleBurst> m_sparkles;
    COneShotLayout* m_unlockFlare; // these hang below the card
    CBasePositionableObject* m_masteryPreview;
};
