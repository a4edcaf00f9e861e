#include "Game/Managers/SharedSeed.h"

#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"

uint32_t DrawSharedSeed(const CGameSystemPointers& systems)
{
    const bool coop = systems.gameScreen && systems.gameScreen->IsCoop();
    return coop ? systems.roundFactory->GetRawSeed() : uint32_t(EngineRand());
}
