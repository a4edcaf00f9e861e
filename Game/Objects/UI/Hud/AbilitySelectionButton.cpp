/*
 * Presents the same ability of several weapons as one button. Process shows how many are ready or,
 * when none is, a sector for the cooldown that ends soonest. UseAbility fires one ready weapon and
 * queues a network event about it; the display catches up at the next Process. The weapon pointers
 * can be empty, so each is tested before use.
 */
#include "Game/Objects/UI/Hud/AbilitySelectionButton.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr float c_sectorRadius = 10.0f;
constexpr float c_fullSweep = -360.0f;
constexpr float c_sectorStart = -90.0f; // twelve o'clock
constexpr CRGBA c_sectorCentreColour = {255, 0, 0, 192};
constexpr CRGBA c_sectorRimColour = {255, 0, 0, 48};
constexpr CVec2 c_readyCountPlace = {2.5f, 2.5f};

// An empty pointer counts as not ready, which spares the callers a test of their own.
bool IsAbilityReady(const CTrackedPointer<CWeapon>& weapon)
{
    return weapon && weapon->State == WEAPON_STATE_READY;
}

} // namespace

// The sector becomes a child of m_icon, so the class must declare m_icon before it: members are
// initialised in the order of their declaration, not of this list.
CAbilitySelectionButton::CAbilitySelectionButton(SSpriteInfo* iconCell, SSpriteInfo* plateCell,
                                                 const std::vector<CWeapon*>& abilities,
                                                 const std::shared_ptr<CFont>& font)
    : m_abilities(abilities.begin(), abilities.end()), m_icon(AddNode<CSprite>(*this, iconCell, false, 0.0f, 0.0f)),
      m_cooldownSector(AddNode<CDebugCircle>(*m_icon, CVec2(), c_sectorRadius, c_sectorRimColour, c_fullSweep)),
      m_readyCountText(AddNode<CTextObject>(*this, c_readyCountPlace, font, ""))
{
    auto* const plate = new CSprite(plateCell, false, 0.0f, 0.0f);
    AttachChild(plate);
    SetWH(plate->GetWidth(), plate->GetHeight());
    m_cooldownSector->centreColour = c_sectorCentreColour;
    m_cooldownSector->rimColour = c_sectorRimColour;
    m_cooldownSector->SetAngle(c_sectorStart);
    m_cooldownSector->BuildVertices();
    m_readyCountText->SetAlignment(SA_LEFT, SA_TOP);
    m_readyCountText->SetVisible(false);
    // Gives the count and the sector their first state before any frame runs. The time passed is
    // not read.
    CAbilitySelectionButton::Process(SGameTime());
}

CAbilitySelectionButton::~CAbilitySelectionButton()
{
    DeleteChildren();
}

int CAbilitySelectionButton::GetReadyCount() const
{
    return static_cast<int>(std::ranges::count_if(m_abilities, IsAbilityReady));
}

// The text is rewritten only when the count changes. The number shows from 2 upwards, so a single
// ready weapon leaves the icon with neither number nor sector.
void CAbilitySelectionButton::Process(const SGameTime&)
{
    const int ready = GetReadyCount();
    if (std::exchange(m_lastReadyCount, ready) != ready)
    {
        m_readyCountText->SetText(std::to_string(ready));
        m_readyCountText->SetVisible(ready > 1);
    }
    // The sector is not kept up to date while hidden, so it is updated here before it is made
    // visible.
    if (ready == 0)
        UpdateCooldownSector();
    m_cooldownSector->SetVisible(ready == 0);
}

// Among equal cooldowns the earlier weapon wins. With 3 left of 12 the sweep is 0.25 * -360 = -90,
// a quarter circle. If no weapon is cooling down, the circle is full.
void CAbilitySelectionButton::UpdateCooldownSector()
{
    const CWeapon* soonest = nullptr;
    for (const auto& weapon : m_abilities)
    {
        if (weapon && weapon->State == WEAPON_STATE_COOLDOWN &&
            (!soonest || weapon->GetRemainingCooldown() < soonest->GetRemainingCooldown()))
            soonest = weapon.Get();
    }
    const float left = soonest ? Ratio(soonest->GetRemainingCooldown(), soonest->GetCooldownDuration(), 0.0f) : 1.0f;
    // The vertices are rebuilt only when the sweep has changed.
    if (std::exchange(m_cooldownSector->sweep, left * c_fullSweep) != left * c_fullSweep)
        m_cooldownSector->BuildVertices();
}

// The search itself does the firing: its test calls TryFire and ends at the first success, so one
// call fires at most one weapon. A ready weapon that fails to fire passes the turn to the next.
bool CAbilitySelectionButton::UseAbility()
{
    const auto fires = [](const auto& weapon)
    { return IsAbilityReady(weapon) && weapon->TryFire(weapon->Target.Get()); };
    const auto fired = std::ranges::find_if(m_abilities, fires);
    if (fired == m_abilities.end())
        return false;
    const CWeapon& weapon = **fired;
    // A weapon without a tower has still fired, so the result is true, but there is no tower to
    // name in an event.
    if (!weapon.Tower)
        return true;
    SOpponentUsedAbility used;
    used.TowerID = weapon.Tower->UniqueId;
    used.AbilityIndex = weapon.Tower->FindWeaponSlotIndex(&weapon);
    used.IsAircraft = weapon.Tower->IsAircraft;
    SendNetworkEvent(used, weapon.GameSystems->networkQueue);
    return true;
}
