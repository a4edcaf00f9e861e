/*
 * Builds an agent's shop card and animates the count on its badge. An animated SetCount only
 * stores the number and starts a swell; Process scales the text each frame and, when the swell
 * stops, calls Celebrate, which writes the number and starts the shrink, sparkles and flare.
 * Without Process the new number is never shown. SetXP, SetMaxed and SetTimeLeft write to the same
 * bar text, so the last call decides what it says.
 */
#include "Game/Objects/UI/Cards/AgentItem.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/SparkleBurst.h"

namespace
{

constexpr unsigned int c_textAgentXP = 263;
constexpr unsigned int c_textAgentMaxed = 265;

constexpr float c_agentPictureY = -50.0f;
constexpr float c_parchmentBelowEdge = 10.0f;
constexpr float c_badgeScale = 1.25f;
constexpr CVec2 c_badgeInset = {10.0f, 3.0f};
// Ends the swell in SetCount and begins the shrink in Celebrate; sharing it keeps the text from
// jumping between the two.
constexpr float c_badgePeak = 1.8f;
constexpr CRGBA c_agentSparkles = {255, 204, 0, 255};

} // namespace

CAgentItem::CAgentItem(CBasePositionableObject* picture, uint64_t agentType, const std::string& name, int price,
                       const std::shared_ptr<CFont>& font, CBasePositionableObject* background,
                       CGameSystemPointers* systems, IButtonDelegate* delegate, std::string iconName,
                       const std::shared_ptr<CFont>& barFont)
    : CCardUpgrades(picture, font, background, systems, delegate, name, "",
                    systems->textureManager->GetSpriteInfoPtr("shared_sheet", "green_xp_bar"), barFont, 0.0f,
                    c_agentPictureY),
      agentType(agentType), price(price), agentName(name), iconName(std::move(iconName)),
      unseenSpecialAgent(agentType == TOWER_TOVANIK && !systems->profile->IsAgentViewed(agentType)),
      m_sparkles(MakeCardSparkles(*systems)), m_popTransition(systems->transitions)
{
    CreateBadge(font);
    SetPriceLabel("$", price, c_GreenText);
    AddParchment(*m_frontLayer, "wooden_card_parchment_large.json");
    m_unlockFlare = AddUnlockFlare();
    m_sparkles->particleColour = c_agentSparkles;
}

// Defined here because the header only declares CSparkleBurst, and unique_ptr needs the full type
// to delete it.
CAgentItem::~CAgentItem() = default;

// In the upper left corner, level with the info button.
void CAgentItem::CreateBadge(const std::shared_ptr<CFont>& font)
{
    CSprite* const badge = AddNode<CSprite>(
        *m_commonFace, m_systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_mini_parchment"), false,
        0.0f, 0.0f);
    badge->SetUniformScale(c_badgeScale);
    // The base class must have made m_infoButton already. For a card half width of 100 and a badge
    // half width of 20, x is 25 - 100 + 10 = -65, which puts the badge's left edge at -90, 10
    // inside the card's.
    badge->SetXY(CVec2(c_badgeScale * badge->GetHalfWidth() - m_halfWidth, m_infoButton->GetY()) + c_badgeInset);
    m_countText = AddNode<CTextObject>(*badge, CVec2(0.0f, -2.0f), font, "");
    m_countText->SetColour(c_CardText);
}

CCompoundSprite* CAgentItem::AddParchment(CBasePositionableObject& layer, const std::string& file)
{
    CCompoundSprite* const parchment = NewLayout(*m_systems, file);
    // Together with the top alignment this puts the parchment's top 10 below the card's: a half
    // height of 150 gives y = -140.
    parchment->SetY(c_parchmentBelowEdge - m_halfHeight);
    parchment->SetAlignment(SA_CENTRE, SA_TOP);
    layer.AddChild(parchment);
    return parchment;
}

void CAgentItem::Draw(bool)
{
    // The argument is ignored and the children are always drawn; the sparkles come last so that
    // they lie over the card.
    CCardUpgrades::Draw(true);
    m_sparkles->Draw();
}

void CAgentItem::Process(const SGameTime& time)
{
    CCardUpgrades::Process(time);
    m_sparkles->Process(time.frameTime);
    // The running transition is tested first, so a pending swell reaches its peak before Celebrate
    // changes the number. After the shrink the last branch puts the scale back to exactly 1.
    if (m_popTransition.IsRunning())
        m_countText->SetUniformScale(m_popTransition.GetValue());
    else if (m_swelling)
        Celebrate();
    else if (m_countText->GetScale().x != 1.0f)
        m_countText->SetUniformScale(1.0f);
}

void CAgentItem::Celebrate()
{
    SetCount(m_pendingCount, true);
    // An immediate SetCount leaves this flag alone; still set, it would start another celebration
    // after the shrink.
    m_swelling = false;
    m_popTransition.Play(c_badgePeak, 1.0f, 0.15f, TRANSITION_QUAD_IN_OUT);
    m_sparkles->BurstAt(m_countText->GetAbsolutePosition());
    m_unlockFlare->Play();
}

void CAgentItem::SetCount(int count, bool immediately)
{
    // Stored for an immediate change too, so that a swell already under way ends on the newest
    // number.
    m_pendingCount = count;
    if (immediately)
    {
        m_shownCount = count;
        m_countText->SetText(StringHelper::Format("x%d", count));
        return;
    }
    // Until Celebrate runs, GetShownCount still gives the old number. The two segments of 0.2 put
    // the change 0.4 after this call.
    m_swelling = true;
    m_popTransition.Play(1.0f, 0.8f, 0.2f, TRANSITION_QUAD_OUT);
    m_popTransition.AddSegment(1.0f, c_badgePeak, 0.2f, TRANSITION_QUAD_IN_OUT);
}

void CAgentItem::SetXP(uint32_t current, uint32_t needed)
{
    SetBarText(StringHelper::Format(m_systems->loc->GetText(c_textAgentXP), current, needed), c_GreenText);
    SetBarFill(Ratio(current, needed, 1.0f));
}

void CAgentItem::SetMaxed(bool maxed)
{
    // Keeps hold of the previous back parchment, null on the first call, while the member moves on
    // to the new one.
    OwnedTree<> before(m_backParchment);
    m_backParchment =
        AddParchment(*m_backLayer, maxed ? "wooden_card_parchment_larger.json" : "wooden_card_parchment_large.json");
    // With false only the parchment changes; the bar keeps its text and fill until another setter
    // writes them.
    if (!maxed)
        return;
    SetBarText(m_systems->loc->GetText(c_textAgentMaxed), c_GreenText);
    SetBarFill(1.0f);
    m_frontFace->AddChild(m_xpBar); // the longer text behind needs its place
}

void CAgentItem::SetTimeLeft(int64_t seconds)
{
    CLoc& loc = *m_systems->loc;
    // Only the text changes. Call this after SetMaxed(true), which fills the bar but would
    // overwrite this text.
    SetBarText(StringHelper::Format(loc.GetText("LOC_AGENT_PRO_FOR"), loc.FormatTimeSpan(seconds)), c_GreenText);
}

void CAgentItem::AttachNewMarker(CBasePositionableObject& marker)
{
    marker.SetXY(GetIconPlace());
    marker.SetVisible(true);
    m_frontLayer->AddChild(&marker);
}
