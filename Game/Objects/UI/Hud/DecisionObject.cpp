/*
 * Shows one player's name above a status line with a spinner beside it, and holds his answer to a
 * yes-or-no question. The local widget listens for the local decision event, the partner's for the
 * network decision and for a disconnect, which counts as a no. Each of these events ends in
 * Decide, which stores the answer and calls Refresh to bring spinner and text into line with it.
 */
#include "Game/Objects/UI/Hud/DecisionObject.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/Spinner.h"
#include "Framework/Loc/Loc.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/UI/WidgetKit.h"

namespace
{

constexpr unsigned int c_textNoAnswer = 0;

constexpr float c_decisionLineGap = 3.0f; // above and below the middle
constexpr float c_decisionStatusScale = 0.7f;
constexpr float c_decisionSpinnerX = 20.0f;
constexpr float c_decisionSpinnerScale = 0.5f;
constexpr float c_decisionSpinnerSeconds = 0.05f;
constexpr float c_decisionSpinnerDegrees = 30.0f;
constexpr CRGBA c_decisionSpinnerColour = {173, 255, 0, 255};

} // namespace

CDecisionObject::CDecisionObject(CGameSystemPointers* systems, const std::shared_ptr<CFont>& font, bool isLocal,
                                 const std::string& name)
    : m_systems(systems)
{
    const SPRITE_ALIGNMENT edge = isLocal ? SA_RIGHT : SA_LEFT;
    auto* const nameText = AddNode<CTextObject>(*this, CVec2(0.0f, -c_decisionLineGap), font, name);
    nameText->SetAlignment(edge, SA_BOTTOM);
    nameText->ScaleToFitWidth(c_nameWidth, 0.0f);
    m_statusText = AddNode<CTextObject>(*this, CVec2(0.0f, c_decisionLineGap), font, " ");
    m_statusText->SetAlignment(edge, SA_TOP);
    m_statusText->SetUniformScale(c_decisionStatusScale);
    m_spinner = AddNode<CSpinner>(*this, c_decisionSpinnerSeconds, c_decisionSpinnerDegrees,
                                  systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_loading_spinner"));
    // The spinner stands on the far side of the position from the text: at 20 for the local
    // player, whose lines end at 0, and at -20 for the partner.
    m_spinner->SetX(isLocal ? c_decisionSpinnerX : -c_decisionSpinnerX);
    m_spinner->SetColour(c_decisionSpinnerColour);
    m_spinner->SetScale(-c_decisionSpinnerScale, c_decisionSpinnerScale);

    // The local widget stops here: with the partner's events as well, his answer would overwrite
    // the local one.
    if (isLocal)
    {
        CObserver<CFreeplayDecision>::Subscribe(systems->eventManager);
        return;
    }
    // An answer that came before the subscription below raises no event here, so it is taken from
    // the partner's record.
    decision = systems->currentGame->m_partner.m_allyFreeplayDecision;
    CObserver<CGameNetworkEvent<NET_FREEPLAY_DECISION>>::Subscribe(systems->eventManager);
    CObserver<CDisconnectGameEvent>::Subscribe(systems->eventManager);
}

CDecisionObject::~CDecisionObject()
{
    DeleteChildren();
}

void CDecisionObject::HandleEvent(const CGameNetworkEvent<NET_FREEPLAY_DECISION>& event)
{
    Decide(event.Get<SAllyFreeplayDecision>().Decision);
}

void CDecisionObject::Decide(int32_t answer)
{
    decision = answer;
    Refresh();
}

void CDecisionObject::Refresh()
{
    // A number that is neither yes, no nor open hides the spinner and looks up text 0.
    const unsigned int text = decision == DECISION_YES  ? c_textYes
                              : decision == DECISION_NO ? c_textNo
                                                        : c_textNoAnswer;
    m_spinner->SetVisible(decision == DECISION_OPEN);
    m_statusText->SetText(decision == DECISION_OPEN ? " " : m_systems->loc->GetText(text));
    m_statusText->SetColour(c_GreenText);
}
