/*
 * Builds the parts that cards with one face have in common: texts, a padlock, a bar with lights,
 * buttons and prices, each hung into the tree as it is made. Clicks on the wide buttons go to
 * m_delegate, while presses come back to the card, which then keeps its deck from being dragged.
 * AddPrice also stores the font that ShowPriceWithinReach puts back, so the price has to be added
 * first.
 */
#include "Game/Objects/UI/Cards/PlainCard.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/WidgetKit.h"

namespace
{

constexpr float c_borrowedCardY = 38.0f;
constexpr float c_plainPriceX = -7.0f;
constexpr float c_moneyIconOverhang = 43.0f;
constexpr float c_moneyIconScale = 0.8f;
constexpr CRGBA c_priceOutOfReach = {23, 14, 14, 128};

} // namespace

CPlainCard::CPlainCard(CBasePositionableObject* content, CGameSystemPointers* systems, IButtonDelegate* delegate)
    : CCard(content, systems), m_delegate(delegate)
{
    // Must come before a derived class adds its parts, since AddText and AddWideButton reckon with
    // m_width and m_halfHeight.
    SetWH(content->GetWidth(), content->GetHeight());
}

void CPlainCard::Draw(bool)
{
    // A card out of view skips its whole subtree. Otherwise the children are drawn whatever the
    // argument says.
    if (inView)
        CCard::Draw(true);
}

void CPlainCard::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    if (CDeck* const deck = GetDeck(); deck && button && event.event == BE_PRESS)
        deck->SetDragEnabled(false);
}

void CPlainCard::SinkWhileBorrowed()
{
    // In its deck the parent is the owner and the card lies at 0; under another parent it is
    // lowered by 38. It has to be called again after the parent changes.
    SetY(GetParent() == owner ? 0.0f : c_borrowedCardY);
}

CTextObject* CPlainCard::AddText(const std::shared_ptr<CFont>& font, SPRITE_ALIGNMENT vertical, float margins, float y)
{
    CTextObject* const text = AddNode<CTextObject>(*this, CVec2(0.0f, y), font, "");
    text->SetAlignment(SA_CENTRE, vertical);
    // The margins count both sides together: a card 300 wide with margins of 48 wraps at 252,
    // which leaves 24 on either side of the centred text.
    text->SetWrapWidth(m_width - margins);
    return text;
}

CSprite* CPlainCard::AddPadlock(float y)
{
    CSprite* const padlock = AddNode<CSprite>(
        *this, m_systems->textureManager->GetSpriteInfoPtr("shared_sheet", "padlock_shared"), false, 0.0f, y);
    padlock->SetVisible(false);
    return padlock;
}

CCompoundSprite* CPlainCard::AddUpgradeBar(float y)
{
    CCompoundSprite* const bar = NewLayout(*m_systems, "card_upgrade_bar.json");
    bar->SetY(y);
    AddChild(bar);
    return bar;
}

float CPlainCard::GetLightWidth() const
{
    // Measures a temporary sprite, so that a caller can work out the gap before AddLights makes
    // the real ones.
    return CSprite(m_systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_xp_full"), false, 0.0f, 0.0f)
        .GetWidth();
}

CPlainCard::Lights CPlainCard::AddLights(const CCompoundSprite& bar, float inset, float gap)
{
    SSpriteInfo* const cell = m_systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_xp_full");
    Lights lights;
    // The lights are children of the card and not of the bar, so the bar's own place is added in.
    // For a bar at x 0 with half width 100 and an inset of 12, the first left edge is at -88; with
    // lights 40 wide and a gap of 10, the next is at -38.
    CVec2 place = bar.GetXY() + CVec2(inset - bar.GetHalfWidth(), 0.0f);
    for (CSprite*& light : lights)
    {
        light = AddNode<CSprite>(*this, cell, false, place.x, place.y);
        light->SetHorizontalAlignment(SA_LEFT);
        light->SetVisible(false);
        place.x += light->GetWidth() + gap;
    }
    return lights;
}

CSpriteButton* CPlainCard::AddCornerButton(const char* name, SSpriteInfo* cell)
{
    return AddCardCornerButton(*this, *this, m_systems->input, name, cell);
}

CSpriteButton* CPlainCard::AddWideButton(const char* name, float aboveEdge)
{
    CSpriteButton* const button =
        AddNode<CSpriteButton>(*this, m_systems->input, name,
                               m_systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_button_wide"), true,
                               0.0f, m_halfHeight - aboveEdge);
    button->AddDelegate({c_anyPointer, BE_CLICK, m_delegate});
    button->AddDelegate({c_anyPointer, BE_PRESS, this});
    return button;
}

CTextObject* CPlainCard::AddPrice(CSpriteButton& button, const std::shared_ptr<CFont>& font)
{
    CSprite* const icon = AddNode<CSprite>(
        button, m_systems->textureManager->GetSpriteInfoPtr("shared_sheet", "monkey_money_icon_shared"), false, 0.0f,
        0.0f);
    // A half width of 90 and an icon 50 wide give 90 - 50 + 43 = 83.
    icon->SetX(button.GetHalfWidth() - icon->GetWidth() + c_moneyIconOverhang);
    icon->SetUniformScale(c_moneyIconScale);
    CTextObject* const price = AddNode<CTextObject>(button, CVec2(c_plainPriceX, 0.0f), font, "");
    price->SetColour(c_GreenText);
    // There is one such font for the whole card, so a second price would replace it for both.
    m_priceFont = font;
    return price;
}

std::string CPlainCard::FormatPrice(int32_t price) const
{
    CLoc& loc = *m_systems->loc;
    return StringHelper::Format(loc.GetText(c_textSignAndSum), "$", GroupDigits(loc, price));
}

void CPlainCard::ShowPriceWithinReach(CSpriteButton& button, CTextObject& price, bool withinReach) const
{
    // Dark letters would drown in an outline.
    price.SetFont(withinReach ? m_priceFont : m_systems->fontManager->GetFont("oetztype_24"));
    button.SetAlphaRecursive(withinReach ? 1.0f : 0.5f);
    // Set after the recursive alpha, because the grey of a price out of reach brings its own alpha
    // of 128.
    price.SetColour(withinReach ? c_GreenText : c_priceOutOfReach);
}
