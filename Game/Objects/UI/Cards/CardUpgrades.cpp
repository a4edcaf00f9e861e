/*
 * Builds a card that flips between two faces and keeps its buttons in step with the deck. The
 * constructor hangs front, back and common nodes below the card, then adds the optional bar and
 * bottom row, whose pointers stay null when they are not wanted. Draw() picks one face by
 * m_showingBack, which changes when the flip-out transition ends. Visibility of the bottom row is
 * settled in UpdateBottomRow(), while Process() decides anew in each frame in view which buttons
 * take input. A change of the public switches therefore needs a call of UpdateBottomRow() to be
 * seen.
 */
#include "Game/Objects/UI/Cards/CardUpgrades.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/ToggleButton.h"

namespace
{

constexpr float c_cardTitleFoot = 18.0f;
constexpr float c_cardTitleMargins = 48.0f;
constexpr float c_backTitleY = -80.0f;
constexpr float c_backTitleMargins = 66.0f; // clear of the close button
constexpr float c_backDescriptionY = -40.0f;
constexpr float c_backDescriptionMargins = 16.0f;
constexpr float c_backDescriptionScale = 0.75f;
constexpr float c_cardBarY = 50.0f;
constexpr float c_cardBarRim = 5.0f;
constexpr float c_bottomRowAboveEdge = 27.0f;
constexpr CVec2 c_toggleLight = {50.0f, 0.0f};

} // namespace

// The layers are made in the initialiser list, before any text or button, which makes them the
// first children of their faces and keeps them underneath. Members are initialised in the order of
// their declaration, so the faces must stay declared before the layers that hang on them.
CCardUpgrades::CCardUpgrades(CBasePositionableObject* icon, const std::shared_ptr<CFont>& font,
                             CBasePositionableObject* background, CGameSystemPointers* systems,
                             IButtonDelegate* delegate, const std::string& title, const std::string& buttonLabel,
                             SSpriteInfo* barFill, const std::shared_ptr<CFont>& barFont, float iconOffsetX,
                             float iconOffsetY)
    : CCard(background, systems), m_frontFace(AddNode<CBasePositionableObject>(*this)),
      m_backFace(AddNode<CBasePositionableObject>(*this)), m_commonFace(AddNode<CBasePositionableObject>(*this)),
      m_frontLayer(AddNode<CBasePositionableObject>(*m_frontFace)),
      m_backLayer(AddNode<CBasePositionableObject>(*m_backFace)),
      m_commonLayer(AddNode<CBasePositionableObject>(*m_commonFace)), m_icon(icon)
{
    // Must come before the texts, corner buttons and bottom row, which are wrapped and placed by
    // the card's own measures.
    SetWH(background->GetWidth(), background->GetHeight());
    QuickenTransitions();

    m_titleText = AddInk(*m_frontFace, font, title, c_cardTitleFoot, c_cardTitleMargins);
    // Aligned by its foot, so a title that wraps to more lines grows upwards and keeps clear of
    // what lies below.
    m_titleText->SetAlignment(SA_CENTRE, SA_BOTTOM);
    if (m_icon)
    {
        m_frontFace->AddChild(m_icon);
        m_icon->MoveXY(iconOffsetX, iconOffsetY);
    }
    m_backTitleText = AddInk(*m_backFace, font, " ", c_backTitleY, c_backTitleMargins);
    m_backDescriptionText = AddInk(*m_backFace, font, " ", c_backDescriptionY, c_backDescriptionMargins);
    m_backDescriptionText->SetUniformScale(c_backDescriptionScale);

    CTextureManager& textures = *systems->textureManager;
    m_infoButton =
        AddCornerButton(*m_frontFace, "InfoButton", textures.GetSpriteInfoPtr("newshared", "newshared_info"), delegate);
    m_backButton =
        AddCornerButton(*m_backFace, "BackButton", textures.GetSpriteInfoPtr("newshared", "newshared_close"), delegate);
    if (barFill)
        CreateBar(barFill, barFont);
    if (delegate)
        CreateBottomRow(delegate, buttonLabel);
    UpdateBottomRow();
    // Locked from the start; the first Process() in view opens the buttons if this is the current
    // card. The call is qualified because an override in a derived class could not be reached from
    // here anyway.
    CCardUpgrades::SetInputLocked(true);
}

CCardUpgrades::~CCardUpgrades()
{
    DeleteChildren();
}

// Each half of a flip takes 0.08 s, so a whole turn takes 0.16 s. The bump is made of two
// segments, and the second must begin at the 1.2 where the first ends, or the card would jump in
// size.
void CCardUpgrades::QuickenTransitions()
{
    m_showDelayTransition.Prepare(1.0f, 0.0f, 0.18f, TRANSITION_QUAD_IN);
    m_flipInTransition.Prepare(0.0f, 1.0f, 0.08f, TRANSITION_QUAD_OUT);
    m_flipOutTransition.Prepare(1.0f, 0.0f, 0.08f, TRANSITION_QUAD_IN);
    m_bumpTransition.Prepare(1.0f, 1.2f, 0.08f, TRANSITION_QUAD_IN);
    m_bumpTransition.AddSegment(1.2f, 1.0f, 0.08f, TRANSITION_QUAD_OUT);
}

CTextObject* CCardUpgrades::AddInk(CBasePositionableObject& face, const std::shared_ptr<CFont>& font,
                                   const std::string& text, float y, float margins)
{
    CTextObject* const ink = AddNode<CTextObject>(face, CVec2(0.0f, y), font, text);
    // The margins are the sum of both sides: on a card 200 wide, the title's 48 leave 152 for a
    // line. This reads m_width, so the card must have been measured already.
    ink->SetWrapWidth(m_width - margins);
    ink->SetColour(c_CardText);
    return ink;
}

CSpriteButton* CCardUpgrades::AddCornerButton(CBasePositionableObject& face, const char* name, SSpriteInfo* cell,
                                              IButtonDelegate* delegate)
{
    CSpriteButton* const button = AddCardCornerButton(face, *this, m_systems->input, name, cell);
    button->AddDelegate({1, BE_CLICK, delegate});
    return button;
}

void CCardUpgrades::CreateBar(SSpriteInfo* fill, const std::shared_ptr<CFont>& font)
{
    m_xpBar = NewLayout(*m_systems, "xp_progress_bar.json");
    m_xpBar->SetY(c_cardBarY);
    m_commonFace->AddChild(m_xpBar);
    // The fill hangs on the bar and is aligned by its left end, so scaling it in x makes it grow
    // to the right. With a bar 110 wide it begins at 5 - 55 = -50, just inside the rim.
    m_xpFill = AddNode<CSprite>(*m_xpBar, fill, false, c_cardBarRim - m_xpBar->GetHalfWidth(), 0.0f);
    m_xpFill->SetAlignment(SA_LEFT, SA_CENTRE);
    if (font)
        m_xpText = AddNode<CTextObject>(*m_xpBar, CVec2(), font, "");
}

// Card button, toggle and status text share one place, 27 above the lower edge: y = 123 on a card
// 300 high. UpdateBottomRow() shows at most one of them. They are created together, so a test of
// m_cardButton answers for the whole row.
void CCardUpgrades::CreateBottomRow(IButtonDelegate* delegate, const std::string& label)
{
    CTextureManager& textures = *m_systems->textureManager;
    SSpriteInfo* const face = textures.GetSpriteInfoPtr("newshared", "newshared_button_wide");
    const std::shared_ptr<CFont> font = m_systems->fontManager->GetFont("oetztype_24_black_stroke");
    const CVec2 place = {0.0f, m_halfHeight - c_bottomRowAboveEdge};

    m_cardButton = AddNode<CSpriteButton>(*m_commonFace, m_systems->input, "CardButton", face, true, place.x, place.y);
    m_cardButton->AddDelegate({c_anyPointer, BE_CLICK, delegate});
    // Clicks go to the delegate, but the press comes to the card itself, which uses it in
    // ButtonPressed() to hold the deck still.
    m_cardButton->AddDelegate({c_anyPointer, BE_PRESS, this});
    m_cardButtonLabel = AddNode<CTextObject>(*m_cardButton, CVec2(), font, label);

    m_toggleButton = AddNode<CToggleButton>(*m_commonFace, m_systems->input, delegate, "Toggle", face,
                                            textures.GetSpriteInfoPtr("newshared", "newshared_lightON"),
                                            textures.GetSpriteInfoPtr("newshared", "newshared_lightOFF"), true,
                                            c_toggleLight, c_toggleLight);
    m_toggleButton->SetXY(place);
    m_toggleButton->SetCaption(font, m_systems->loc->GetText(c_textToggleOn), m_systems->loc->GetText(c_textToggleOff),
                               c_GreenText);

    m_statusText = AddNode<CTextObject>(*m_commonFace, place, font, "");
}

// Draws the parts one by one because the face turned away must be left out. The background comes
// first and the common face last, so bar and bottom row lie over either face.
void CCardUpgrades::Draw(bool)
{
    if (!inView || !m_visible || !m_content)
        return;
    UpdateTransform();
    m_content->Draw(true);
    (m_showingBack ? m_backFace : m_frontFace)->Draw(true);
    m_commonFace->Draw(true);
}

// Overrules what SetInputLocked() has set: a lock lasts until the next Process() in view, which
// opens the buttons again if the card is current.
void CCardUpgrades::Process(const SGameTime& time)
{
    CCard::Process(time);
    if (!inView || !m_content)
        return;
    const bool current = IsCurrent();
    m_infoButton->SetInputDisabled(!current);
    m_backButton->SetInputDisabled(!current);
    if (!m_cardButton)
        return;
    const bool rowWorks = current && !m_statusMode;
    // useToggle enters the two lines with opposite signs, so toggle and card button are never both
    // open to input.
    m_toggleButton->SetInputDisabled(!rowWorks || !useToggle);
    m_cardButton->SetInputDisabled(!rowWorks || useToggle || cardButtonUnavailable);
}

void CCardUpgrades::SetInputLocked(bool locked)
{
    if (!m_content) // it went with all the others
        return;
    m_infoButton->SetInputDisabled(locked);
    m_backButton->SetInputDisabled(locked);
    if (!m_cardButton)
        return;
    m_toggleButton->SetInputDisabled(locked);
    m_cardButton->SetInputDisabled(locked || cardButtonUnavailable);
}

// The face changes while the card is edge-on.
void CCardUpgrades::OnTransitionEnded(int transition)
{
    // Each completed flip-out turns the card over, so two of them bring the front back.
    if (transition == m_flipOutTransition.GetIndex())
        m_showingBack = !m_showingBack;
}

// A press on the card button starts no swipe.
void CCardUpgrades::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // The deck allows dragging again in its ProcessInput() as soon as the pointer is no longer
    // down. A card outside a deck has nothing to stop.
    if (CDeck* const deck = GetDeck(); deck && button && event.event == BE_PRESS)
        deck->SetDragEnabled(false);
}

void CCardUpgrades::SetTitle(const std::string& text, bool alsoBack)
{
    m_titleText->SetText(text);
    if (alsoBack)
        m_backTitleText->SetText(text);
}

void CCardUpgrades::SetBackDescription(const std::string& text, float x, float y)
{
    m_backDescriptionText->SetText(text);
    // Only y is counted from the usual place: (0, 10) puts the text at y = -30.
    m_backDescriptionText->SetXY(x, y + c_backDescriptionY);
}

void CCardUpgrades::SetStatusText(const std::string& text)
{
    if (m_statusText)
        m_statusText->SetText(text);
    // Set even on a card without a bottom row. Nothing in this class clears it, and Process()
    // keeps toggle and card button disabled from then on.
    m_statusMode = true;
    UpdateBottomRow();
}

// Status text goes before toggle, and toggle before card button. With cardButtonUnavailable set
// and neither of the others wanted, the row stays empty.
void CCardUpgrades::UpdateBottomRow()
{
    if (!m_cardButton)
        return;
    m_statusText->SetVisible(m_statusMode);
    m_toggleButton->SetVisible(!m_statusMode && useToggle);
    m_cardButton->SetVisible(!m_statusMode && !useToggle && !cardButtonUnavailable);
}

void CCardUpgrades::SetSelected(bool on)
{
    // The state is dropped while useToggle is off, so set the switch before calling this.
    if (useToggle && m_toggleButton)
        m_toggleButton->SetToggled(on);
    UpdateBottomRow();
}

void CCardUpgrades::SetCardButtonLabel(const std::string& text)
{
    if (!m_cardButtonLabel)
        return;
    m_cardButtonLabel->SetText(text);
    m_cardButtonLabel->RefreshVertices();
}

CSprite* CCardUpgrades::AddCardButtonIcon(SSpriteInfo* cell, float x, float y)
{
    if (!m_cardButton)
        return nullptr;
    CSprite* const icon = new CSprite(cell, false, x, y);
    // Goes in before the label, so the text is drawn over the icon. The button takes the icon as
    // its child; the caller gets a pointer to work with, or null on a card without the button.
    m_cardButton->InsertChildBefore(icon, m_cardButtonLabel);
    return icon;
}

void CCardUpgrades::SetBarFill(float fraction)
{
    // As the fill is one unit wide, its scale equals its width. A bar 110 wide has 100 between the
    // rims, so a fraction of 0.25 gives a scale of 25. The fraction is not clamped here: above 1
    // the fill runs past the rim.
    if (m_xpFill) // which is one unit wide
        m_xpFill->SetScaleX((m_xpBar->GetScaledWidth() - 2.0f * c_cardBarRim) * fraction);
}

void CCardUpgrades::SetBarText(const std::string& text, const CRGBA& colour)
{
    if (!m_xpText)
        return;
    m_xpText->SetText(text);
    m_xpText->SetColour(colour);
}

COneShotLayout* CCardUpgrades::AddUnlockFlare()
{
    // The icon's place is read once, so the flare does not follow an icon that is moved later.
    return AddNode<COneShotLayout>(*m_frontLayer, *m_systems, "padlock_unlock_flare.json", GetIconPlace());
}

void CCardUpgrades::SetPriceLabel(const std::string& sign, int price, const CRGBA& colour)
{
    SetCardButtonLabel(StringHelper::Format(m_systems->loc->GetText(c_textSignAndSum), sign, std::to_string(price)));
    if (m_cardButtonLabel)
        m_cardButtonLabel->SetColour(colour);
}
