#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Events/GameEvents.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Objects/UI/WidgetKit.h"

class CSprite;
class CSpriteButton;
class CTextObject;
struct CGameSystemPointers;

// The partner's face at the edge of the track. A press slides out his cash, and the buttons to give and to ask for
// some. His requests and gifts show on the face, open or not; the game screen is who credits a gift.
class CCoopAllyInfoSlider : public CBasePositionableObject,
                            public IButtonDelegate,
                            private CObservers<CGameNetworkEvent<NET_MONEY_UPDATE>, CGameNetworkEvent<NET_REQUEST_CASH>,
                                               CGameNetworkEvent<NET_GAVE_MONEY>, CDisconnectGameEvent>
{
public:
    enum class eAllyPanelState
    {
        Closed,
        Opening,
        Open,
        Closing
    };

    // The distance is along x, to where it stands when open.
    CCoopAllyInfoSlider(float slideDistance, CGameSystemPointers* systems);
    ~CCoopAllyInfoSlider() override;

    // What one press gives away.
    static float GetSendAmount(float cash);

    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void Open();
    void Close();
    eAllyPanelState GetState() const { return m_state; }
    // Whether the open panel lies there.
    bool Covers(CVec2 point) const;
    float GetLeftEdge() const; // from its position, as far as it has slid

private:
    void HandleEvent(const CGameNetworkEvent<NET_MONEY_UPDATE>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_REQUEST_CASH>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_GAVE_MONEY>& event) override;
    void HandleEvent(const CDisconnectGameEvent&) override { m_partnerDisconnected = true; }

    CSprite* AddSprite(CBasePositionableObject& parent, const char* cell, CVec2 place = {});
    CSpriteButton* AddPanelButton(CSprite& parent, const char* name, const char* cell, CVec2 place);
    void CreateChildren();
    void CreateTransitions();
    void ShowAllyCash(double cash);
    void SendCash();
    void StartSlide(eAllyPanelState state, float from, float to);
    void UpdateSendLabel();
    void UpdateAlert();
    void UpdateGift();
    void UpdateSlide();

    CGameSystemPointers* const m_systems;
    const float m_slideDistance;
    eAllyPanelState m_state = eAllyPanelState::Closed;
    bool m_partnerDisconnected = false;
    float m_shownSendAmount = -1.0f;

    CBasePositionableObject* m_slideRoot = nullptr;
    CSpriteButton* m_faceButton = nullptr;
    CSpriteButton* m_sendButton = nullptr;
    CSpriteButton* m_requestButton = nullptr;
    CSprite* m_alertSprite = nullptr;
    CTextObject* m_allyCashText = nullptr;
    CTextObject* m_sendLabel = nullptr;
    CTextObject* m_giftText = nullptr;

    TransitionSlot m_giftMove;
    TransitionSlot m_giftFade;
    TransitionSlot m_slide;
    TransitionSlot m_alert;
};
