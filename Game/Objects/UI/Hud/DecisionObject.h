#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Game/Events/GameEvents.h"
#include "Game/Events/NetworkEvents.h"

#include <memory>

class CFont;
class CSpinner;
class CTextObject;
struct CGameSystemPointers;

// One co-op player's answer to a question that both must answer: his name, and a spinner or what he said. The local
// player's lines end at its position, the partner's begin there. It asks nothing itself.
class CDecisionObject
    : public CBasePositionableObject,
      private CObservers<CGameNetworkEvent<NET_FREEPLAY_DECISION>, CDisconnectGameEvent, CFreeplayDecision>
{
public:
    static constexpr float c_nameWidth = 115.0f;

    // An answer that the partner gave earlier counts, but is not shown before Refresh.
    CDecisionObject(CGameSystemPointers* systems, const std::shared_ptr<CFont>& font, bool isLocal,
                    const std::string& name);
    ~CDecisionObject() override;

    void Refresh();

    int32_t decision = DECISION_OPEN; // a partner may send any number

private:
    void HandleEvent(const CGameNetworkEvent<NET_FREEPLAY_DECISION>& event) override;
    void HandleEvent(const CFreeplayDecision& event) override { Decide(event.decision); }
    void HandleEvent(const CDisconnectGameEvent&) override { Decide(DECISION_NO); }
    void Decide(int32_t answer);

    CGameSystemPointers* const m_systems;
    CTextObject* m_statusText = nullptr;
    CSpinner* m_spinner = nullptr;
};
