#pragma once

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"

#include <memory>
#include <vector>

class CDebugCircle;
class CFont;
class CSprite;
class CTextObject;
class CWeapon;
struct SSpriteInfo;

// One kind of ability, for all the towers that have it. It shows how many are ready, or while none is, how long the
// soonest still needs.
class CAbilitySelectionButton : public CBaseScrollerItem
{
public:
    // The plate lies under the icon and gives the button its size. The weapons are used in this order. Any of them may
    // go at any time.
    CAbilitySelectionButton(SSpriteInfo* iconCell, SSpriteInfo* plateCell, const std::vector<CWeapon*>& abilities,
                            const std::shared_ptr<CFont>& font);
    ~CAbilitySelectionButton() override;

    void Process(const SGameTime& time) override;

    int GetReadyCount() const;
    // Fires the first that is ready and has what it needs, such as a target, and tells a co-op partner. False when
    // there is none.
    bool UseAbility();
    const CDebugCircle& GetCooldownSector() const { return *m_cooldownSector; }

private:
    void UpdateCooldownSector();

    std::vector<CTrackedPointer<CWeapon>> m_abilities;
    CSprite* m_icon;
    CDebugCircle* m_cooldownSector;
    CTextObject* m_readyCountText;
    int m_lastReadyCount = 0;
};
