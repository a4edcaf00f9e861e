#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/GameEvents.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Tools/CoopTrial/Trial.h"

#include <map>

struct CGameSystemPointers;

// Notes what happens in one side's game. It must subscribe after the game screen, to see what that made of a message.
class CWitness
    : private CObservers<CRoundStartedEvent, CRoundEndedEvent, CPlimbPoppedEvent, CPlimbEscapedEvent,
                         CTowerSpawnedEvent, CWonGameEvent, CLostGameEvent, CGameNetworkEvent<NET_BUILT_TOWER>,
                         CGameNetworkEvent<NET_CONFIRM_BUILT_TOWER>, CGameNetworkEvent<NET_REQUEST_CASH>>
{
public:
    explicit CWitness(CGameSystemPointers& systems);

    // After the player has built: a tower's agreed time is known only while it waits.
    void NoteWaitingTowers();
    // Of the last round, and the game as it stands.
    SRoundNote MakeNote() const;
    // Since the last call.
    SGameNote TakeGameNote();

    int cashRequests = 0;

private:
    void HandleEvent(const CRoundStartedEvent& event) override;
    void HandleEvent(const CRoundEndedEvent& event) override;
    void HandleEvent(const CPlimbPoppedEvent&) override { ++m_round.pops; }
    void HandleEvent(const CPlimbEscapedEvent&) override { ++m_round.escapes; }
    void HandleEvent(const CTowerSpawnedEvent& event) override;
    void HandleEvent(const CWonGameEvent&) override { ++m_game.victories; }
    void HandleEvent(const CLostGameEvent&) override { ++m_game.losses; }
    void HandleEvent(const CGameNetworkEvent<NET_BUILT_TOWER>&) override { NoteWaitingTowers(); }
    void HandleEvent(const CGameNetworkEvent<NET_CONFIRM_BUILT_TOWER>&) override { NoteWaitingTowers(); }
    void HandleEvent(const CGameNetworkEvent<NET_REQUEST_CASH>&) override { ++cashRequests; }

    CGameSystemPointers& m_systems;
    SRoundNote m_round;
    SGameNote m_game;
    uint64_t m_paidBefore;
    double m_roundStart = 0.0;
    std::map<uint32_t, STowerNote> m_times; // by id
};
