/*
 * Shows an item of the shop with its icon, price and description, and marks it as on sale or
 * bought. The screen drives it through the setters, and must call UpdatePriceCurrency itself after
 * writing zoderiVerurCost. Two product ids count as subscriptions; Process watches for them and
 * puts the card into its bought state without any call to SetPurchased. Each change of state ends
 * in UpdateBottomRow, once the flags and texts are set.
 */
#include "Game/Objects/UI/Cards/ShopItemCard.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"

namespace
{

constexpr float c_shopIconY = -40.0f;
constexpr float c_priceLineY = 35.0f;
constexpr float c_oldPriceLineY = 60.0f;
constexpr float c_priceLineMargins = 20.0f;
constexpr float c_currencyIconOverhang = 43.0f;
constexpr float c_currencyIconScale = 0.8f;
constexpr CVec2 c_iconBadgePlace = {-35.0f, -50.0f};

} // namespace

// Base classes are initialised before members, so CCardUpgrades still gets the full buttonLabel,
// although the member of that name later moves the parameter away.
CShopItemCard::CShopItemCard(CBasePositionableObject* icon, std::string productType, int titleTextId,
                             SSpriteInfo* popupIcon, std::string description, std::string productId,
                             std::string storeId, std::string buttonLabel, bool isToggleItem,
                             const std::shared_ptr<CFont>& font, CBasePositionableObject* background,
                             CGameSystemPointers* systems, IButtonDelegate* delegate)
    : CCardUpgrades(icon, font, background, systems, delegate,
                    systems->loc->GetText(static_cast<unsigned int>(titleTextId)), buttonLabel, nullptr, nullptr, 0.0f,
                    c_shopIconY),
      productType(std::move(productType)), titleTextId(titleTextId), popupIcon(popupIcon),
      description(std::move(description)), productId(std::move(productId)), storeId(std::move(storeId)),
      buttonLabel(std::move(buttonLabel)), m_purchaseFlare(AddUnlockFlare()),
      m_saleBanner(NewLayout(*systems, "store_sale_banner.json")), m_isToggleItem(isToggleItem)
{
    // The parameter of the same name hides the member and has already been moved from, so only
    // this->description still holds the text.
    SetBackDescription(this->description, 0.0f, 0.0f);
    m_frontLayer->AddChild(m_saleBanner);
    m_saleBanner->SetAnimationTime(0.0f);
    m_saleBanner->SetVisible(false);
    CreatePriceLines(font);

    m_zoderiVerurIcon = AddCardButtonIcon(
        systems->textureManager->GetSpriteInfoPtr("shared_sheet", "monkey_money_icon_shared"), 0.0f, 0.0f);
    m_zoderiVerurIcon->SetX(m_cardButton->GetHalfWidth() - m_zoderiVerurIcon->GetWidth() + c_currencyIconOverhang);
    m_zoderiVerurIcon->SetUniformScale(c_currencyIconScale);
    m_zoderiVerurIcon->SetVisible(false);
}

void CShopItemCard::CreatePriceLines(const std::shared_ptr<CFont>& font)
{
    m_oldPriceText = AddNode<CTextObject>(*m_frontFace, CVec2(0.0f, c_oldPriceLineY),
                                          m_systems->fontManager->GetFont("oetztype_24_black_stroke"), "");
    m_oldPriceText->SetWrapWidth(m_width - c_priceLineMargins);
    m_oldPriceText->SetVisible(false);
    AddNode<CSprite>(*m_oldPriceText,
                     m_systems->textureManager->GetSpriteInfoPtr("premium_store_building", "price_stroke"), false, 0.0f,
                     0.0f);

    m_priceText = AddNode<CTextObject>(*m_frontFace, CVec2(0.0f, c_priceLineY), font, "");
    m_priceText->SetWrapWidth(m_width - c_priceLineMargins);
    m_priceText->SetColour(c_CardText);
}

// A subscription always shows as bought.
void CShopItemCard::Process(const SGameTime& time)
{
    CCardUpgrades::Process(time);
    // Compared on every pass, since productId is public and may change. For other products both
    // sides are false from the start, and nothing more happens.
    const bool subscribed = productId == "pwardoublecash_sub" || productId == "pwarzoderiverurbooster_sub";
    if (subscribed == m_subscribed)
        return;
    // Runs only when the answer changes, in either direction: a subscription hides the button's
    // label and blocks its input, and a change to another id gives both back.
    m_subscribed = m_statusMode = subscribed;
    m_cardButtonLabel->SetVisible(!subscribed);
    m_cardButton->SetInputDisabled(subscribed);
    if (subscribed)
        ShowBought();
    UpdateBottomRow();
}

void CShopItemCard::ShowBought()
{
    SetStatusText(m_systems->loc->GetText(c_textBought));
}

void CShopItemCard::SetPurchased(bool bought, bool animate)
{
    // There are three outcomes for a bought item. A toggle item gets its toggle, another one with
    // an empty productType gets the bought text, and one with a type, such as "Skin", gets neither
    // of the two here.
    if (bought && m_isToggleItem)
        useToggle = true;
    else if (bought && productType.empty())
        ShowBought();
    UpdateBottomRow();
    // The old value of purchased is still needed here, which is why it is written last. Two calls
    // in a row with both arguments true play the flare once.
    if (bought && !purchased && animate)
        m_purchaseFlare->Play();
    purchased = bought;
}

void CShopItemCard::SetSaleState(bool sale, const std::string& oldPrice)
{
    onSale = sale;
    m_saleBanner->SetVisible(sale);
    m_oldPriceText->SetText(oldPrice);
}

void CShopItemCard::UpdatePriceCurrency()
{
    // Zero still counts as a price in monkey money: 0 gives green letters and the icon, -1 gives
    // white letters without it.
    m_cardButtonLabel->SetColour(zoderiVerurCost >= 0 ? c_GreenText : c_White);
    m_zoderiVerurIcon->SetVisible(zoderiVerurCost >= 0);
}

void CShopItemCard::SetPriceText(const std::string& text)
{
    m_priceText->SetText(text);
}

// The badge sits at the same offset from the icon or, on a card without one, from the front face.
void CShopItemCard::AttachIconBadge(CBasePositionableObject* badge)
{
    (m_icon ? m_icon : m_frontFace)->AddChild(badge);
    badge->SetXY(c_iconBadgePlace);
}
