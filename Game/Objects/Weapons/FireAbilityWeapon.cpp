/*
 * Lets an ability fire only while the round manager is running a round.
 */
#include "Game/Objects/Weapons/FireAbilityWeapon.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Weapon.h"

bool FireAbilityWeapon(CWeapon* weapon, const CGameSystemPointers& systems)
{
    if ((weapon->RequiresTargetToFire && !weapon->Target) || !systems.roundManager->running)
        return false;
    // The target may be null here, for a weapon that does not require one.
    weapon->TryFire(weapon->Target.Get());
    return true;
}
