/*
 * Shows one of three shop pages and carries out what is bought there. Packs are paid for with real
 * money: the card's store id goes to CStoreErrand, which reports back through ProductPurchased.
 * Lives and cash are paid for with monkey money: a BuyPopup asks first, its answer comes back to
 * ButtonPressed, and BuyForGame charges the profile and supplies the running game. Between
 * question and answer m_keptCard remembers the card. Init must have made m_currencyDisplay before
 * the pop-up is drawn, resized or changes state, since those methods mostly use it unchecked.
 */
#include "Game/Screens/Generic/Menu/Store/ShopPopUp.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Events/WeaponEvents.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/Purchases.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Store/StoreErrand.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textCost = 267;
constexpr unsigned int c_textBooster = 409;

// By eShopPage.
constexpr struct
{
    int32_t titleTextId;
    CRGBA textColour;
    float wrapWidth;
    float gridY;
    float cellHeight;
    const char* board;
} c_shopPages[] = {{185, c_GreenText, 130.0f, 0.0f, 90.0f, "shop_board_tall"},
                   {187, c_OrangeText, 130.0f, 0.0f, 90.0f, "shop_board_tall"},
                   {189, {255, 204, 0, 255}, 150.0f, -20.0f, 100.0f, "shop_board_low"}};

constexpr float c_shopGridX = -60.0f;
constexpr float c_shopCellWidth = 220.0f;
constexpr int c_shopCardsInRow = 2;
constexpr float c_boardBelowGrid = 6.0f; // the amounts hang under the cards
constexpr float c_cardTextX = 40.0f;
constexpr float c_cardPriceY = 20.0f;
constexpr float c_costToPrice = 4.0f;
constexpr float c_salePriceShift = 8.0f;
constexpr CVec2 c_saleSealPlace = {-28.0f, -28.0f};
constexpr float c_saleSealScale = 0.65f;
constexpr float c_boosterBadgeY = -100.0f;
constexpr float c_saleBannerY = -112.0f;
constexpr CRGBA c_shopBlue = {65, 175, 248, 255};
constexpr CRGBA c_cashAmountColour = {255, 222, 0, 255};
constexpr CRGBA c_livesAmountColour = {249, 128, 106, 255}; // a deeper red is lost on the wood

// The price leaves the profile at once, so the goods must outlast a game that is left, or killed, before its next save.
void SavePurchaseWithGame(const CGameSystemPointers& systems, bool cash)
{
    // Without a running game, or with one that can't be saved, there is nothing to add the goods
    // to.
    CGameScreen* const screen = CGameScreen::GetRunning(systems);
    if (!screen || !screen->CanSaveGame())
        return;
    // During a round the goods are added to the save that exists already. Between rounds the game
    // is saved as it stands, so the goods must have been handed over before this is called.
    if (systems.roundManager->running)
        systems.currentGame->AddToSavedGame(cash ? c_CashOnOffer : 0, cash ? 0 : c_LivesOnOffer);
    else
        screen->SaveBetweenRounds();
}

} // namespace

CShopPopUp::CShopPopUp(CGameSystemPointers* systems) : CInfoBoxPopUp(systems)
{
    // The base class is to draw no board, because Init lays down the one that belongs to the page.
    m_hasBoard = false;
    m_passInputToLayers = true;
    m_processLayers = true;
}

// Defined here, where CStoreErrand is a complete type, which the owning pointer needs in order to
// delete it.
CShopPopUp::~CShopPopUp() = default;

void CShopPopUp::PreloadAssets()
{
    CInfoBoxPopUp::PreloadAssets();
    // Covers all three pages, since the page is known only from the data that Init receives.
    for (const char* const font : {"oetztype_30", "oetztype_30_black_stroke", "oetztype_36"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
    for (const char* const sheet : {"pile_of_cash", "pile_of_tokens", "premium_store_building"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
}

void CShopPopUp::Init(const IScreenData* data)
{
    // Data that is missing or of another type gives null here, and the default page data is used.
    // The copy is needed because the fields below are filled in before the base class reads them.
    const auto* const given = dynamic_cast<const SShopPopUpData*>(data);
    SShopPopUpData shop = given ? *given : SShopPopUpData();
    const auto& page = c_shopPages[shop.shopPage];
    m_resumeGameOnClose = shop.resumeGameOnClose;
    shop.navButtonName = "ShopPopupClose";
    shop.titleTextId = page.titleTextId;
    CInfoBoxPopUp::Init(&shop);
    // The page for lives and cash has no errand, so m_store stays null there.
    if (shop.shopPage != SHOP_LIVES_AND_CASH)
        m_store = std::make_unique<CStoreErrand>(*this, m_gameSystems,
                                                 [this](const std::string& id) { ProductPurchased(id); });
    // The game stands still while the shop is open; whether it goes on afterwards is decided in
    // Uninit by m_resumeGameOnClose.
    if (CGameScreen* const game = CGameScreen::GetRunning(*m_gameSystems))
        game->Pause(false);

    SSpriteInfo* const board = textureManager->GetSpriteInfoPtr("premium_store_building", page.board);
    // The board goes to the background and the cards to the main layer, so that it lies beneath
    // them.
    AddPopupObject(new CSprite(board, false, 0.0f, page.gridY + c_boardBelowGrid), m_background.get(), 0);
    // AddCard hands this definition to every card, so it has to be complete before a page is
    // created.
    m_buttonDef.font = m_font30;
    m_buttonDef.labelColour = page.textColour;
    m_buttonDef.labelX = c_cardTextX;
    m_buttonDef.labelWrapWidth = page.wrapWidth;
    m_buttonDef.labelAlignH = SA_LEFT;
    m_buttonDef.labelAlignV = SA_BOTTOM;
    if (shop.shopPage == SHOP_ZODERI_VERUR)
        CreateZoderiVerurDisplay();
    else if (shop.shopPage == SHOP_TOKENS)
        CreateTokenDisplay();
    else
        CreateCashLivesDisplay();
    // Comes after the page, because the grid is laid out from the cards that AddCard has
    // collected.
    LayoutButtons(m_main.get(), c_shopGridX, page.gridY, c_shopCellWidth, page.cellHeight, c_shopCardsInRow);
}

void CShopPopUp::Uninit()
{
    // The errand calls back into this pop-up, so it is the first to go.
    m_store.reset();
    m_currencyDisplay.reset();
    // Points to a card of this pop-up and must not outlive the cards, which the base class is
    // about to clear away.
    m_keptCard = nullptr;
    CInfoBoxPopUp::Uninit();
    if (CGameScreen* const game = CGameScreen::GetRunning(*m_gameSystems); game && m_resumeGameOnClose)
        game->Unpause();
}

// The three pages

void CShopPopUp::CreateZoderiVerurDisplay()
{
    bool anyOnSale = false;
    for (const SShopOffer& offer : GetZoderiVerurOffers(*this))
    {
        // The card is named after its product kind, and not "CashLives", which sends its press to
        // the store in ButtonPressed.
        CShopPopUpButton& card = *AddCard(offer.productKind, offer);
        AddAmount(card, "oetztype_30_black_stroke", c_GreenText, 32.0f, 0.84f);
        AddPrice(card);
        // A single pack on sale is enough for the banner.
        anyOnSale |= !offer.regularPriceText.empty();
    }
    CreateBanner(anyOnSale);
    CreateZoderiVerurBalance();
}

void CShopPopUp::CreateTokenDisplay()
{
    for (const SShopOffer& offer : GetTokenOffers(*this))
    {
        CShopPopUpButton& card = *AddCard(offer.productKind, offer);
        AddAmount(card, "oetztype_30_black_stroke", c_OrangeText, 38.0f, 0.84f);
        // The sign is left empty because the price text already carries its currency.
        const std::string price = StringHelper::Format(GetText(c_textSignAndSum), "", offer.priceText);
        card.AddLabel(m_font30, price, c_cardTextX, c_cardPriceY, c_White)->SetHorizontalAlignment(SA_LEFT);
    }
    m_currencyDisplay.reset(CreateTokensButton(nullptr, false, true));
    CreatePiles("pile_of_tokens");
}

void CShopPopUp::CreateCashLivesDisplay()
{
    std::vector<SShopOffer> offers = {GetCashOffer(*this)};
    // Cash is on this page in any case. Lives stand before it, except in a game of this one
    // difficulty; with no game at all they are shown too.
    const CGameProfile* const game = m_gameSystems->currentGame;
    if (!game || game->Difficulty != eGameDifficulty::Dorovedidi)
        offers.insert(offers.begin(), GetLivesOffer(*this));
    for (const SShopOffer& offer : offers)
    {
        CShopPopUpButton& card = *AddCard("CashLives", offer);
        AddAmount(card, "oetztype_36", c_White, 46.0f, 1.0f);
        AddPrice(card);
    }
    CreateZoderiVerurBalance();
}

CShopPopUpButton* CShopPopUp::AddCard(const std::string& name, const SShopOffer& offer)
{
    CShopPopUpButton* const card = new CShopPopUpButton(
        input, this, name, offer, textureManager->GetSpriteInfoPtr("newshared", "newshared_button"),
        textureManager->GetSpriteInfoPtr("shared_sheet", offer.icon), m_buttonDef);
    AddPopupObject(card, m_main.get(), 1);
    // The second list is for the layout: a card that was added to the layer alone would get no
    // place in the grid.
    m_layoutObjects.emplace_back(card);
    return card;
}

void CShopPopUp::AddAmount(CShopPopUpButton& card, const char* font, const CRGBA& colour, float y, float scale)
{
    card.AddLabel(fontManager->GetFont(font), card.offer.amountText, 0.0f, y, colour)->SetUniformScale(scale);
}

// In a sale the regular price stands above it, struck out.
void CShopPopUp::AddPrice(CShopPopUpButton& card)
{
    const auto addLabel = [&](const std::string& text, float x, float y)
    {
        CTextObject* const label = card.AddLabel(m_font30, text, x, y, c_White);
        label->SetHorizontalAlignment(SA_LEFT);
        return label;
    };
    // The price starts behind the word for the cost, whose width is measured because it differs by
    // language. A word 60 wide puts it at 40 + 60 + 4 = 104.
    const float x = c_cardTextX + addLabel(GetText(c_textCost), c_cardTextX, c_cardPriceY)->GetWidth() + c_costToPrice;
    CTextObject* const price = addLabel(card.offer.priceText, x, c_cardPriceY);
    if (card.offer.regularPriceText.empty())
        return;
    // Both prices share the x, and the line is split around its usual height of 20: the sale price
    // moves to 28 and the regular one stands at 12.
    price->MoveY(c_salePriceShift);
    const CTextObject* const regular = addLabel(card.offer.regularPriceText, x, c_cardPriceY - c_salePriceShift);
    // The label starts at x, so its middle, where the stroke belongs, is half a width further on.
    CSprite* const stroke = card.AddSprite(textureManager->GetSpriteInfoPtr("premium_store_building", "price_stroke"),
                                           x + regular->GetHalfWidth(), regular->GetY());
    // Stretches the stroke to the length of the text: a label 50 wide and a stroke 100 wide give a
    // scale of 0.5.
    stroke->SetScaleX(regular->GetWidth() / stroke->GetWidth());
    card.AddSprite(textureManager->GetSpriteInfoPtr("newshared", "sale_banner_rounded"), c_saleSealPlace.x,
                   c_saleSealPlace.y)
        ->SetUniformScale(c_saleSealScale);
}

void CShopPopUp::CreateBanner(bool anyOnSale)
{
    // Badge and banner would cover the same place, so the badge goes first and the sale banner
    // appears only without it. A factor of 1.5 earns no badge and leaves room for the banner.
    if (CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY) >= 2.0f)
    {
        CSprite* const badge = CreateMultiplierBadge(0.0f, c_boosterBadgeY);
        CTextObject* const word = AddNode<CTextObject>(
            *badge, CVec2(0.0f, -20.0f), fontManager->GetFont("oetztype_30_black_stroke"), GetText(c_textBooster));
        word->SetColour(c_shopBlue);
        word->SetUniformScale(0.8f);
        AddPopupObject(badge, m_main.get(), 1);
    }
    else if (anyOnSale)
    {
        SSpriteInfo* const banner = textureManager->GetSpriteInfoPtr("shared_sheet", "popup_sale_banner");
        AddPopupObject(new CSprite(banner, false, 0.0f, c_saleBannerY), m_main.get(), 1);
    }
}

void CShopPopUp::CreateZoderiVerurBalance()
{
    // Done on the two pages that show monkey money, so that HandleEvent can keep the balance
    // current.
    Subscribe(eventManager);
    m_currencyDisplay.reset(CreateZoderiVerurButton(nullptr, false, "ZoderiVerur", true));
    CreatePiles("pile_of_cash");
}

// The sheet and its one cell have the same name.
void CShopPopUp::CreatePiles(const std::string& pile)
{
    SetBackgroundCornerSprite(pile, pile, POPUP_BOTTOM_LEFT, 1.0f, 1.0f, 0);
    // The same picture serves for the right corner, mirrored.
    SetBackgroundCornerSprite(pile, pile, POPUP_BOTTOM_RIGHT, 1.0f, 1.0f, FLIP_HORIZONTAL);
}

void CShopPopUp::HandleEvent(const CZoderiVerurUpdated&)
{
    // The subscription begins before the display is made, and Uninit removes the display, so an
    // event may find none.
    if (m_currencyDisplay)
        m_currencyDisplay->SetValueText(FormatZoderiVerur(m_gameSystems->profile->ZoderiVerur));
}

// The frame

void CShopPopUp::Process(const SGameTime& time)
{
    CInfoBoxPopUp::Process(time);
    // A purchase merely sets the flag. Closing waits until the loading screen above has gone and
    // the pop-up is fully open, so that it doesn't cut into another change of state.
    if (m_closeWhenLoadingGone && GetPopupState() == POPUP_OPEN && !FindChildByName("LoadingScreen"))
    {
        ClosePopup();
        input->Reset();
    }
}

void CShopPopUp::Draw()
{
    // An alert is to stand alone, so the shop shows nothing but its dimming meanwhile.
    if (screenManager->FindScreenByName("AlertScreen"))
        return DrawDimming();
    CInfoBoxPopUp::Draw();
    // Drawn last, so that the balance lies above the rest of the pop-up.
    m_currencyDisplay->Draw(true);
}

void CShopPopUp::ScreenSizeChanged()
{
    m_currencyDisplay->Reposition();
    CInfoBoxPopUp::ScreenSizeChanged();
}

// The balance comes and goes with the cards.
void CShopPopUp::SetPopupState(ePopupState state)
{
    CInfoBoxPopUp::SetPopupState(state);
    // States that are not named here leave the balance as it was.
    if (state == POPUP_OPENING)
        m_currencyDisplay->SetInputDisabled(false);
    else if (state == POPUP_HIDING || state == POPUP_CLOSING || state == POPUP_HIDING_BUTTONS)
        m_currencyDisplay->SetInputDisabled(true);
}

void CShopPopUp::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    const std::string& name = button->GetName();
    // Null for any button that is not a card of this shop, such as those of the question; these
    // are told apart by name further down.
    auto* const card = dynamic_cast<CShopPopUpButton*>(button);
    if (card && name == "CashLives")
    {
        // Set before the buttons are hidden, because the callback opens the question from this
        // card.
        m_keptCard = card;
        HideAllButtons([this](int) { OpenCashLivesBuyPopup(); });
    }
    else if (card)
    {
        // The errand exists here: cards with another name than "CashLives" are made only on the
        // two pages for which Init creates it.
        m_store->Buy(card->offer.storeId, card->offer.purchaseLabel);
        input->Reset();
    }
    else if (name == "ConfirmYes" || name == "BuyYes")
    {
        // The card is taken out and forgotten in one step, so a second confirmation finds null and
        // buys nothing.
        if (const CShopPopUpButton* const kept = std::exchange(m_keptCard, nullptr))
            BuyForGame(kept->offer);
    }
    else if (name == "ConfirmNo" || name == "BuyNo")
    {
        m_keptCard = nullptr;
        input->Reset();
    }
    else
        CInfoBoxPopUp::ButtonPressed(button, event);
}

// For real money

// The application is the store's first delegate: the pack is in the profile by now.
void CShopPopUp::ProductPurchased(const std::string& productId)
{
    // Set before the product is looked at, so that the shop also closes after one it doesn't
    // recognise.
    m_closeWhenLoadingGone = true;
    const CPlayerProfileV1& profile = *m_gameSystems->profile;
    const bool money = GetZoderiVerurAmountForProduct(productId) > 0;
    // Exactly one of the amounts has to be positive. If both are, or neither is, the two sides are
    // equal and no event is sent. For a money pack true is compared with false, and it goes on.
    if (money == (GetTokenAmountForProduct(productId) > 0)) // a pack holds one currency
    {
        QZLog("Product %s purchased without corrosponding ID in app.", productId);
        return;
    }
    // Nothing is credited here. The events tell the balances on display about the new total.
    if (money)
        eventManager->SendEvent(CZoderiVerurUpdated(profile.ZoderiVerur));
    else
        eventManager->SendEvent(CTokensUpdated(profile.Tokens));
    C_GameSFXManager::GetInstance().Play(SOUND_BUY);
}

// For monkey money

void CShopPopUp::OpenCashLivesBuyPopup()
{
    const SShopOffer& offer = m_keptCard->offer;
    // A missing title is no obstacle: the question then gets 0 as its text number.
    const SLocText* const title = loc->FindText(offer.displayNameKey + "_CAPS");
    const SBuyPopupData question(this, title ? static_cast<int32_t>(title->id) : 0, offer.priceText,
                                 m_keptCard->GetIcon()->GetSpriteInfo(), offer.offerText,
                                 offer.storeId == "Cash" ? c_cashAmountColour : c_livesAmountColour, offer.description);
    // As a child under this name the question can be found again by FindOpenBuyPopup.
    AddChild(GetScreen("BuyPopup", m_gameSystems), &question, 0, -1.0f);
}

CPopupScreenBase* CShopPopUp::FindOpenBuyPopup()
{
    auto* const popup = dynamic_cast<CPopupScreenBase*>(FindChildByName("BuyPopup"));
    // A question that is still opening, or already on its way out, counts as none.
    return popup && popup->GetPopupState() == POPUP_OPEN ? popup : nullptr;
}

void CShopPopUp::BuyForGame(const SShopOffer& offer)
{
    CPopupScreenBase* const question = FindOpenBuyPopup();
    CGameProfile* const game = m_gameSystems->currentGame;
    // Nothing has been charged yet. An answer is ignored if its question is no longer open or the
    // game has gone.
    if (!question || !game)
        return;
    const auto close = [&]
    {
        question->HidePopup();
        ClosePopup();
    };
    // Tested before the payment, so that nobody pays for goods in a game that has ended.
    if (game->m_gameOver) // in co-op the game runs on behind the shop
        return close();
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    const bool cash = offer.storeId == "Cash";
    // When the balance is too small nothing is taken and nothing handed over; the shop for monkey
    // money opens once the question's buttons are hidden.
    if (!profile.SpendZoderiVerur(offer.price, cash ? "Cash Injection" : "More Lives", game->GetLevelName()))
        return question->HideAllButtons([this](int) { ShowShopPopup(this, nullptr, false); });

    if (cash)
        game->AddMoney(c_CashOnOffer);
    else
        eventManager->SendEvent(CGiveLivesEvent(c_LivesOnOffer));
    // Follows the handing over, since a save between rounds writes the game as it is at this
    // moment.
    SavePurchaseWithGame(*m_gameSystems, cash);
    // The payment is in the profile, which is saved separately from the game.
    profile.SaveInBackground(fileIO);
    // Without this the figures on the HUD would be left to its own next update. On a screen of
    // another type, or with none, the step is skipped.
    if (auto* const hud = dynamic_cast<CGameHudScreen_Tablet*>(screenManager->FindScreenByName("GameHudScreen")))
        hud->UpdateHudTexts();
    C_GameSFXManager::GetInstance().Play(SOUND_BUY);
    close();
}

// After the shop for monkey money, or its notice, the question is withdrawn too; then the cards come back.
void CShopPopUp::ScreenClosed(SScreenClosed closed)
{
    if (closed.flag)
        return;
    // An open question means that what closed had been lying above it. With no question open the
    // base class deals with the closing.
    if (CPopupScreenBase* const question = FindOpenBuyPopup())
        question->ClosePopup();
    else
        CInfoBoxPopUp::ScreenClosed(closed);
}
