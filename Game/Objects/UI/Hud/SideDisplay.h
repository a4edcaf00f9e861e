#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Game/Events/GameEvents.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"

struct CGameSystemPointers;

// Marks the player's part of the track, until the player has understood or the game has begun. It lies around its
// position.
class CSideDisplay : public CBasePositionableObject,
                     private CObservers<CRoundStartedEvent, CTowerSpawnedEvent, CDisconnectGameEvent>
{
public:
    explicit CSideDisplay(CGameSystemPointers* systems);
    ~CSideDisplay() override;

private:
    void HandleEvent(const CRoundStartedEvent&) override { SetVisible(false); }
    void HandleEvent(const CTowerSpawnedEvent& event) override;
    void HandleEvent(const CDisconnectGameEvent&) override { SetVisible(false); }
};
