/*
 * Carries out three abilities through the game screen. The overclock task opens an overlay and
 * then waits: each Process looks for a chosen point, and once there is one it tells the partner,
 * fires the sub-tasks there and ends. The redeploy task only opens its screen, and the boost task
 * fires a weapon of the screen's dummy tower.
 */
#include "Game/Objects/Weapons/Tasks/AbilityTasks.h"

#include "Game/Events/NetworkEvents.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>

namespace
{
constexpr float c_leastBoostCooldown = 30.0f; // seconds

CWeapon* FindWeaponOfType(const CBaseTower* tower, uint32_t type)
{
    if (!tower)
        return nullptr;
    for (const auto& slot : tower->WeaponSlots)
        if (CWeapon* weapon = slot->GetWeapon(); weapon && weapon->Type == type)
            return weapon;
    return nullptr;
}

// A cooldown that has longer to run stays as it is.
void FireOutOfTurn(CWeapon& weapon)
{
    const bool wasCoolingDown = weapon.State == WEAPON_STATE_COOLDOWN;
    // Read before the calls below start a new cooldown.
    const float timer = weapon.Timer;
    weapon.Fire();
    weapon.StartCooldown();
    // The timer counts up to the duration, so this leaves 30 seconds to run. With a duration of 60
    // a ready weapon is set to 30, one at 45 goes back to 30, and one at 10 keeps its 10.
    const float latest = weapon.GetCooldownDuration() - c_leastBoostCooldown;
    weapon.Timer = wasCoolingDown ? std::min(timer, latest) : latest;
}
} // namespace

std::unique_ptr<CWeaponTask> COverclockTowerTask::Clone() const
{
    return std::make_unique<COverclockTowerTask>(*this);
}

void COverclockTowerTask::FireAt(CPlimb*, CVec2, CVec2)
{
    if (m_chosenPoint)
        return;
    if (GameSystems->gameScreen && Tower)
        GameSystems->gameScreen->OpenTowerTargetScreen(Tower, this);
    else
        Expire();
}

void COverclockTowerTask::Process(const SGameTime&)
{
    if (!m_chosenPoint)
        return;
    const IGameScreen* screen = GameSystems->gameScreen;
    // Only the owner's side sends the choice; a partner's copy must not send it back.
    if (screen && Tower && Tower->OwnerId == screen->GetLocalPlayer())
    {
        SOpponentOverclock message;
        message.TowerID = Tower->UniqueId;
        // An offset from the tower: a point at x 130 and a tower at x 100 give 30.
        message.X = m_chosenPoint->x - Tower->GetX();
        message.Y = m_chosenPoint->y - Tower->GetY();
        SendNetworkEvent(message, GameSystems->networkQueue);
    }
    FireSubTasks(nullptr, *m_chosenPoint, {});
    Expire();
}

void COverclockTowerTask::Cancel()
{
    if (m_chosenPoint || IsExpired)
        return;
    if (Weapon)
        Weapon->ResetToReady();
    Expire();
}

std::unique_ptr<CWeaponTask> CRedeployTowerTask::Clone() const
{
    return std::make_unique<CRedeployTowerTask>(*this);
}

void CRedeployTowerTask::FireAt(CPlimb*, CVec2, CVec2)
{
    // The screen gets the weapon, not this task, which ends at its next Process.
    if (GameSystems->gameScreen && Tower && Weapon)
        GameSystems->gameScreen->OpenRedeployScreen(Tower, Weapon.Get());
}

std::unique_ptr<CWeaponTask> CTowerBoostTask::Clone() const
{
    return std::make_unique<CTowerBoostTask>(*this);
}

void CTowerBoostTask::FireAt(CPlimb*, CVec2, CVec2)
{
    if (!GameSystems->gameScreen)
        return;
    CWeapon* boost = FindWeaponOfType(GameSystems->gameScreen->GetDummyTower(), WEAPON_TOWER_BOOST);
    if (boost && boost != Weapon.Get()) // which would fire itself without end
        FireOutOfTurn(*boost);
    if (GameSystems->currentGame)
        GameSystems->currentGame->UsedPlimbScrambler = true;
}
