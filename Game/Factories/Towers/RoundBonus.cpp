#include "Game/Factories/Towers/RoundBonus.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"

void CInventoryTowerRoundBonus::Apply()
{
    if (!m_registry->currentGame)
        return;
    for (uint32_t i = 0; i < m_count; ++i)
        m_registry->currentGame->AddInventoryTower(m_towerType);
}
