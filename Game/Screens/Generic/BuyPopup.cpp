/*
 * Builds a popup around one offer and passes on what the player presses. Init reads the offer,
 * chooses between an item and plain text, adds the buy button and logs the offer for analytics.
 * CBuyPopupCard keeps this course and replaces the backdrop, the text's placement and the gift
 * rule through virtual methods.
 */
#include "Game/Screens/Generic/BuyPopup.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ScreenData.h"

namespace
{

constexpr unsigned int c_textMoneyWord = 201;
constexpr unsigned int c_textTokensWord = 202;

constexpr CVec2 c_buyButtonPlace = {0.0f, 100.0f};
constexpr float c_buyButtonFace = 108.0f; // wide
constexpr float c_priceIconHeight = 22.0f;
constexpr float c_iconToPrice = 2.0f;
constexpr float c_priceToWord = 5.0f;
constexpr float c_noticeAlpha = 0.7f;

// By eCurrency.
constexpr struct
{
    // Used for analytics only; the word on the button comes from the numbered texts.
    const char* name;
    CRGBA text;
    CRGBA icon;
} c_currencies[] = {{"?", c_White, c_White},
                    {"Cash", c_BlueText, c_BlueText},
                    {"MM", c_GreenText, c_White},
                    {"Tokens", c_OrangeText, c_White},
                    {"GiftedMM", c_GreenText, c_White}};

// A currency outside the known range gets row 0, the "?" in white, which keeps the index inside
// the table.
size_t GetCurrencyRow(int32_t currency)
{
    return currency >= CURRENCY_CASH && currency <= CURRENCY_GIFT ? static_cast<size_t>(currency) : 0;
}

} // namespace

void CBuyPopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    // CreateItem and CreateBuyButton fetch these fonts by name, so a font added there belongs in
    // this list too.
    for (const char* const font : {"oetztype_44", "oetztype_20_black_stroke", "oetztype_30_black_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void CBuyPopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    m_processLayers = true;
    const auto* const offer = dynamic_cast<const SBuyPopupData*>(data);
    // A gift leaves out the decline button, so accepting is its only answer. Without a usable
    // offer the button is still added, as the popup would otherwise have no way to be closed.
    if (!offer || !IsGift(*offer))
        AddNavButton("BuyNo");
    if (!offer)
        return;
    m_listener = offer->listener;
    m_closeOnAnyButton = offer->closeOnAnyButton;
    // An unknown currency is only logged. The popup is still built, with the colours of row 0.
    if (GetCurrencyRow(offer->currencyType) == 0)
        QZLog("Unhandled currency type: %d.", offer->currencyType);

    CreateBackdrop(GetText(static_cast<unsigned int>(offer->titleTextId)));
    if (offer->itemIcon)
        CreateItem(*offer);
    else
        CreateBody(offer->bodyText);
    CreateBuyButton(*offer);
    Report(*offer);
}

// A notice that names the gift currency is not a gift: it keeps its decline button and its other
// button is called "BuyPopUpOk".
bool CBuyPopup::IsGift(const SBuyPopupData& offer) const
{
    return offer.currencyType == CURRENCY_GIFT && !offer.informationOnly;
}

void CBuyPopup::CreateBackdrop(const std::string& title)
{
    CreateLargeBoard(title);
}

void CBuyPopup::CreateBody(const std::string& text)
{
    m_textFont = m_font30;
    CreateBodyText(text);
}

void CBuyPopup::CreateItem(const SBuyPopupData& offer)
{
    CBasePositionableObject* const item = new CBasePositionableObject;
    item->SetX(-50.0f);
    const CSprite* const icon = AddNode<CSprite>(*item, offer.itemIcon, false, 0.0f, -4.0f);
    CTextObject* text = nullptr;
    // The text ends 20 to the left of the icon and starts level with its top, while the label
    // below begins 3 to its right. An icon with half sizes of 30 and 25 puts them at x -50 and x
    // 33, and the text at y -25.
    SetupFontObject(&text, item, fontManager->GetFont("oetztype_20_black_stroke"),
                    {RoundHalfUp(-icon->GetHalfWidth() - 20.0f), RoundHalfUp(-icon->GetHalfHeight())}, SA_RIGHT, SA_TOP,
                    offer.itemText, c_OrangeText);
    if (text)
        text->SetWrapWidth(80.0f);
    SetupFontObject(&text, item, fontManager->GetFont("oetztype_44"), {RoundHalfUp(icon->GetHalfWidth() + 3.0f), 0.0f},
                    SA_LEFT, SA_CENTRE, offer.itemLabel, offer.itemLabelColour);
    AddPopupObject(item, m_main.get(), 1);
}

// On its face stand an icon, the price and the currency's name, in a centred row.
void CBuyPopup::CreateBuyButton(const SBuyPopupData& offer)
{
    const bool notice = offer.informationOnly;
    // A notice is tested first, then a gift. On the card IsGift is false, so an offer in the gift
    // currency that is no notice sends "BuyYes" there.
    const char* const name = notice ? "BuyPopUpOk" : IsGift(offer) ? "AcceptGift" : "BuyYes";
    CMainButton* const button = AddButton(name, "newshared_button_wide", "", "", c_buyButtonPlace);
    // Where no button has taken the back press yet, this one answers it.
    if (!m_backButton)
        m_backButton = button;

    const auto& currency = c_currencies[GetCurrencyRow(offer.currencyType)];
    CBasePositionableObject* const row = AddNode<CBasePositionableObject>(*button);
    // The right end of the row so far, before scaling. Each label is placed at it and then moves
    // it on by its own width, so the order of the calls is the order on the button.
    float width = 0.0f;
    const auto addText = [&](const std::string& text, const CRGBA& colour)
    {
        auto* const label =
            AddNode<CTextObject>(*row, CVec2(width, 0.0f), fontManager->GetFont("oetztype_30_black_stroke"), text);
        label->SetHorizontalAlignment(SA_LEFT);
        label->SetColour(colour);
        label->RefreshVertices();
        width += label->GetWidth();
        return label;
    };
    if (offer.currencyIcon && !notice)
    {
        CSprite* const icon = AddNode<CSprite>(*row, offer.currencyIcon, false, 0.0f, 0.0f);
        icon->SetHorizontalAlignment(SA_LEFT);
        // Brings icons of different sizes to the same height: one 44 high is scaled by 0.5.
        icon->SetUniformScale(Ratio(c_priceIconHeight, icon->GetHeight(), 1.0f));
        icon->SetColour(currency.icon);
        width = icon->GetScaledWidth() + c_iconToPrice;
    }
    addText(notice ? "" : offer.priceText, currency.text)->SetAlpha(notice ? c_noticeAlpha : 1.0f);
    width += c_priceToWord;
    if (notice)
        addText(GetText(c_textAcknowledge), c_White);
    else
        addText(GetText(offer.currencyType == CURRENCY_TOKENS ? c_textTokensWord : c_textMoneyWord), currency.text);

    // Fits the row to the button's face and then centres it. A row 216 wide is scaled by 0.5 and
    // starts at x -54, since its parts are laid out rightwards from its origin.
    row->SetUniformScale(Ratio(c_buyButtonFace, width, 1.0f));
    row->SetXY(-0.5f * width * row->GetScale().x, -1.0f);
}

void CBuyPopup::Report(const SBuyPopupData& offer)
{
    LogGameEvent(SAnalyticsEvent("BuyPopup")
                     .AddValue("Currency", c_currencies[GetCurrencyRow(offer.currencyType)].name)
                     .AddValue("Cost", offer.priceText)
                     .AddValue("Description", loc->GetText(static_cast<unsigned int>(offer.titleTextId),
                                                           loc->FindLanguage(false, "en"))));
}

void CBuyPopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // Closing depends on the popup being fully open, but the listener below hears the press in any
    // state, and only after the closing has begun.
    if ((m_closeOnAnyButton || button->GetName() == "BuyNo") && GetPopupState() == POPUP_OPEN)
        ClosePopup();
    if (m_listener)
        m_listener->ButtonPressed(button, event);
}

// Does not call the base version, so it has to create the title as well as the card.
void CBuyPopupCard::CreateBackdrop(const std::string& title)
{
    SCompoundSprite* const card = textureManager->LoadCompound("Assets/JSON/UILayout/", "wooden_card.json", false);
    AddPopupObject(new CCompoundSprite({}, card, eventManager), m_background.get(), 0);
    CreateTitle(title);
}

void CBuyPopupCard::CreateBody(const std::string& text)
{
    // The layout is filled in first, because CreateBodyText is handed nothing but the text.
    m_layout.body = {0.0f, -40.0f};
    m_layout.bodyWrapWidth = 100.0f;
    CreateBodyText(text);
}

// Also while its buttons are hidden.
void CBuyPopupCard::BackButtonPressed()
{
    SButtonCB press;
    // Anything in m_children gets the back press first. Otherwise it counts as a press of the back
    // button, sent straight to ButtonPressed so that the listener hears it like a tap, and only
    // while the popup is open.
    if (!m_children.empty())
        DeliverBackPress();
    else if (GetPopupState() == POPUP_OPEN)
        ButtonPressed(m_backButton, press);
}
