/*
 * Runs the panel that shows a co-op partner's cash and lets the player send and ask for money. A
 * click ends in ButtonPressed, which sends a network event or starts a slide. The partner's events
 * come in through the HandleEvent overloads, which write the labels and restart the alert or the
 * gift; Process then carries those transitions over to the sprites. m_state orders the slides: the
 * panel opens only from Closed and closes only from Open, and clicks in between are dropped.
 */
#include "Game/Objects/UI/Hud/CoopAllyInfoSlider.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"

#include <cmath>
#include <utility>

namespace
{

constexpr unsigned int c_textSendCash = 461;
constexpr unsigned int c_textRequestCash = 462;

constexpr CVec2 c_allyFacePlace = {-38.0f, -26.0f};
constexpr float c_allyFaceReach = 15.5f;  // of the wood round the face
constexpr float c_allyBoardLeft = -24.0f; // below the face there is no wood
constexpr CVec2 c_allyCashIconPlace = {-10.0f, -27.0f};
constexpr float c_allyCashGap = 5.0f;
constexpr float c_allyCashWidth = 48.0f;
constexpr CVec2 c_sendButtonPlace = {20.0f, 0.0f};
constexpr CVec2 c_requestButtonPlace = {20.0f, 23.0f};
constexpr CVec2 c_allyLabelPlace = {0.0f, -2.0f};
constexpr float c_allyLabelWidth = 59.0f;

constexpr float c_allySlideSeconds = 0.3f;
constexpr float c_allyFadeSeconds = 0.2f;
constexpr float c_giftHoldSeconds = 0.3f;
constexpr float c_giftDistance = -48.0f;
// With the first 0.2 seconds of waiting, five pulses of 0.4 make the alert last 2.2 seconds.
constexpr int c_alertPulses = 5;

constexpr float c_largeGift = 5000.0f;
constexpr float c_smallGift = 500.0f;

} // namespace

// The labels must exist before they are filled, and the events are subscribed to last, as their
// handlers write to the same children.
CCoopAllyInfoSlider::CCoopAllyInfoSlider(float slideDistance, CGameSystemPointers* systems)
    : m_systems(systems), m_slideDistance(slideDistance), m_giftMove(systems->transitions),
      m_giftFade(systems->transitions), m_slide(systems->transitions), m_alert(systems->transitions)
{
    CreateChildren();
    CreateTransitions();
    ShowAllyCash(systems->currentGame->m_partner.m_allyMoney);
    UpdateSendLabel();
    SubscribeAll(systems->eventManager);
}

CCoopAllyInfoSlider::~CCoopAllyInfoSlider()
{
    DeleteChildren();
}

CSprite* CCoopAllyInfoSlider::AddSprite(CBasePositionableObject& parent, const char* cell, CVec2 place)
{
    return AddNode<CSprite>(parent, m_systems->textureManager->GetSpriteInfoPtr("in_game_hud", cell), false, place.x,
                            place.y);
}

CSpriteButton* CCoopAllyInfoSlider::AddPanelButton(CSprite& parent, const char* name, const char* cell, CVec2 place)
{
    auto* const button = AddNode<CSpriteButton>(parent, m_systems->input, name,
                                                m_systems->textureManager->GetSpriteInfoPtr("in_game_hud", cell), true,
                                                place.x, place.y);
    button->AddDelegate({1, BE_CLICK, this});
    return button;
}

void CCoopAllyInfoSlider::CreateChildren()
{
    const std::shared_ptr<CFont> font = m_systems->fontManager->GetFont("oetztype_24");
    m_slideRoot = AddNode<CBasePositionableObject>(*this);
    CSprite& board = *AddSprite(*m_slideRoot, "ally_info");
    SetWH(board.GetScaledWidth(), board.GetScaledHeight());

    m_faceButton = AddPanelButton(board, "Toggle", "ally_info_face", c_allyFacePlace);
    m_alertSprite = AddSprite(*m_faceButton, "ally_info_alert");
    m_alertSprite->SetVisible(false);
    CSprite& icon = *AddSprite(board, "cash_icon", c_allyCashIconPlace);
    m_allyCashText = AddNode<CTextObject>(icon, CVec2(icon.GetHalfWidth() + c_allyCashGap, 0.0f), font, "");
    m_allyCashText->SetAlignment(SA_LEFT, SA_CENTRE);
    m_giftText =
        AddNode<CTextObject>(board, c_allyFacePlace, m_systems->fontManager->GetFont("oetztype_24_black_stroke"), "");
    m_giftText->SetVisible(false);

    m_sendButton = AddPanelButton(board, "SendCash", "ally_button", c_sendButtonPlace);
    // Disabled while the panel is closed; UpdateSlide enables both cash buttons once it is open.
    m_sendButton->SetInputDisabled(true);
    m_sendLabel = AddNode<CTextObject>(*m_sendButton, c_allyLabelPlace, font, "");
    m_requestButton = AddPanelButton(board, "RequestCash", "ally_button", c_requestButtonPlace);
    m_requestButton->SetInputDisabled(true);
    FitLabel(*AddNode<CTextObject>(*m_requestButton, c_allyLabelPlace, font, ""),
             m_systems->loc->GetText(c_textRequestCash), 1.0f, c_allyLabelWidth);
}

void CCoopAllyInfoSlider::CreateTransitions()
{
    m_giftMove.Prepare(0.0f, c_giftDistance, c_allyFadeSeconds, TRANSITION_QUAD_IN_OUT);
    // The gift fades in, holds and fades out in 0.7 seconds, and its movement is done after the
    // first 0.2.
    m_giftFade.AddSegment(0.0f, 1.0f, c_allyFadeSeconds, TRANSITION_LINEAR);
    m_giftFade.AddSegment(1.0f, 1.0f, c_giftHoldSeconds, TRANSITION_LINEAR);
    m_giftFade.AddSegment(1.0f, 0.0f, c_allyFadeSeconds, TRANSITION_LINEAR);
    m_giftFade.Rest();
    m_alert.AddSegment(0.0f, 0.0f, c_allyFadeSeconds, TRANSITION_LINEAR);
    for (int pulse = 0; pulse < c_alertPulses; ++pulse)
    {
        m_alert.AddSegment(0.0f, 1.0f, c_allyFadeSeconds, TRANSITION_QUAD_IN_OUT);
        m_alert.AddSegment(1.0f, 0.0f, c_allyFadeSeconds, TRANSITION_QUAD_IN_OUT);
    }
    m_alert.Rest();
}

// The slide moves m_slideRoot and not this object, so the edge is reckoned from it, in this
// object's own coordinates.
float CCoopAllyInfoSlider::GetLeftEdge() const
{
    return m_slideRoot->GetX() - GetHalfWidth();
}

// Tests two boxes that move with the slide: the board to the right of -24 at its full height, and
// a strip round the face, from x -53.5 and between y -41.5 and -10.5. Both end at the board's
// right edge. The panel covers points during a slide too, and none once it is closed.
bool CCoopAllyInfoSlider::Covers(CVec2 point) const
{
    const CVec2 offset = point - m_slideRoot->GetAbsolutePosition();
    const CVec2 fromFace = offset - c_allyFacePlace;
    const bool onBoard = offset.x > c_allyBoardLeft && std::abs(offset.y) < GetHalfHeight();
    const bool besideFace = fromFace.x > -c_allyFaceReach && std::abs(fromFace.y) < c_allyFaceReach;
    return m_state != eAllyPanelState::Closed && offset.x < GetHalfWidth() && (onBoard || besideFace);
}

// What the player does

float CCoopAllyInfoSlider::GetSendAmount(float cash)
{
    // 7200 gives 5000, 4999 gives 500 and 320.7 gives 320, so what is sent does not exceed what is
    // there.
    if (cash >= c_largeGift)
        return c_largeGift;
    return cash >= c_smallGift ? c_smallGift : std::trunc(cash);
}

void CCoopAllyInfoSlider::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    // During a slide, or with the partner gone, clicks are dropped. The buttons are told apart by
    // pointer, and one that is neither cash button is the face, which toggles the panel.
    if (!button || m_state == eAllyPanelState::Opening || m_state == eAllyPanelState::Closing || m_partnerDisconnected)
        return;
    m_systems->input->Reset(); // the click is not for the track below
    if (button == m_sendButton)
        SendCash();
    else if (button == m_requestButton)
        SendNetworkEvent(SNetworkEventData(NET_REQUEST_CASH), m_systems->networkQueue);
    else if (m_state == eAllyPanelState::Open)
        Close();
    else
        Open();
}

void CCoopAllyInfoSlider::SendCash()
{
    if (!NetworkEventsEnabled || !m_systems->networkQueue) // the cash would reach nobody
        return;
    // The amount is worked out before the money is spent, and serves for the event, the player's
    // loss and the partner's gain alike.
    SAllyGaveMoney gift;
    gift.Amount = GetSendAmount(static_cast<float>(m_systems->currentGame->Money));
    SendNetworkEvent(gift, m_systems->networkQueue);
    m_systems->currentGame->SpendMoney(gift.Amount);
    // His next count replaces it. From a dead line none comes, and who then plays on alone has his gift back.
    m_systems->currentGame->m_partner.m_allyMoney += static_cast<float>(gift.Amount);
}

// Works from Closed alone, so the slide starts from its true end. A call during another slide is
// dropped, not kept for later.
void CCoopAllyInfoSlider::Open()
{
    if (m_state == eAllyPanelState::Closed)
        StartSlide(eAllyPanelState::Opening, 0.0f, m_slideDistance);
}

void CCoopAllyInfoSlider::Close()
{
    if (m_state == eAllyPanelState::Open)
        StartSlide(eAllyPanelState::Closing, m_slideDistance, 0.0f);
}

// The request button is not switched off here; until the slide has ended, ButtonPressed drops its
// clicks.
void CCoopAllyInfoSlider::StartSlide(eAllyPanelState state, float from, float to)
{
    m_state = state;
    m_faceButton->SetInputDisabled(true);
    m_sendButton->SetInputDisabled(true);
    m_slide.Play(from, to, c_allySlideSeconds, TRANSITION_QUAD_IN_OUT);
}

// What the partner does

void CCoopAllyInfoSlider::ShowAllyCash(double cash)
{
    // Compared as rounded text, so a change from 1200.2 to 1200.4 does not fit the label again.
    const std::string text = StringHelper::Format("%.0f", cash);
    if (text != m_allyCashText->GetText())
        FitLabel(*m_allyCashText, text, 1.0f, c_allyCashWidth);
}

void CCoopAllyInfoSlider::HandleEvent(const CGameNetworkEvent<NET_MONEY_UPDATE>& event)
{
    ShowAllyCash(event.Get<SAllySentMoneyUpdate>().Amount);
}

void CCoopAllyInfoSlider::HandleEvent(const CGameNetworkEvent<NET_REQUEST_CASH>&)
{
    if (m_alertSprite->IsVisible())
        return;
    m_alert.Restart();
    // Transparent first, or it could show with an old alpha until the next UpdateAlert.
    m_alertSprite->SetAlpha(0.0f);
    m_alertSprite->SetVisible(true);
}

// Shows the gift without touching the player's money. A second gift during the animation replaces
// the number instead of adding to it, and the animation runs on.
void CCoopAllyInfoSlider::HandleEvent(const CGameNetworkEvent<NET_GAVE_MONEY>& event)
{
    const double amount = event.Get<SAllyGaveMoney>().Amount;
    if (amount <= 0.0)
        return;
    m_giftText->SetText(StringHelper::Format("+$%.0f", amount));
    if (m_giftText->IsVisible())
        return;
    m_giftFade.Restart();
    m_giftMove.Restart();
    m_giftText->SetAlpha(0.0f);
    m_giftText->SetVisible(true);
}

// The frame

void CCoopAllyInfoSlider::Process(const SGameTime&)
{
    UpdateSendLabel();
    UpdateAlert();
    UpdateGift();
    UpdateSlide();
}

void CCoopAllyInfoSlider::UpdateSendLabel()
{
    const float amount = GetSendAmount(static_cast<float>(m_systems->currentGame->Money));
    // The exchange stores the new amount and yields the old, so the text is formatted and fitted
    // again only after a change.
    if (std::exchange(m_shownSendAmount, amount) != amount)
        FitLabel(*m_sendLabel, StringHelper::Format(m_systems->loc->GetText(c_textSendCash), amount), 1.0f,
                 c_allyLabelWidth);
}

void CCoopAllyInfoSlider::UpdateAlert()
{
    if (!m_alertSprite->IsVisible())
        return;
    m_alertSprite->SetAlpha(m_alert.GetValue());
    m_alertSprite->SetVisible(!m_alert.TakeEnd());
}

void CCoopAllyInfoSlider::UpdateGift()
{
    if (!m_giftText->IsVisible())
        return;
    m_giftText->SetAlpha(m_giftFade.GetValue());
    // From the face's -38 to -86, as the gift text hangs on the board and not on the face button.
    m_giftText->SetX(m_faceButton->GetX() + m_giftMove.GetValue());
    m_giftText->SetVisible(!m_giftFade.TakeEnd());
}

void CCoopAllyInfoSlider::UpdateSlide()
{
    if (m_state == eAllyPanelState::Opening || m_state == eAllyPanelState::Closing)
    {
        m_slideRoot->SetX(m_slide.GetValue());
        if (!m_slide.IsFinished())
            return;
        m_state = m_state == eAllyPanelState::Opening ? eAllyPanelState::Open : eAllyPanelState::Closed;
        m_faceButton->SetInputDisabled(false);
        m_sendButton->SetInputDisabled(m_state == eAllyPanelState::Closed);
        m_requestButton->SetInputDisabled(m_state == eAllyPanelState::Closed);
    }
    else if (m_partnerDisconnected && m_state == eAllyPanelState::Open)
        Close();
    else if (m_partnerDisconnected)
    {
        // A lost partner takes the panel away in steps: a slide under way ends, an open panel
        // closes, and once closed it is hidden. The end of a slide enables the face, so it is
        // disabled again here.
        SetVisible(false);
        m_faceButton->SetInputDisabled(true);
    }
}
