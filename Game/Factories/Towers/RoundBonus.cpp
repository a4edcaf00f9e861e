/*
 * Adds the towers one by one to the running game's inventory, or nothing without a game.
 */
#include "Game/Factories/Towers/RoundBonus.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"

void CInventoryTowerRoundBonus::Apply()
{
    if (!m_systems->currentGame)
        return;
    for (uint32_t i = 0; i < m_count; ++i)
        m_systems->currentGame->AddInventoryTower(m_towerType);
}
