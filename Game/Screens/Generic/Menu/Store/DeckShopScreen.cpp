/*
 * Runs a popup in which cards are bought from a deck. Init makes the deck, CreateFurniture adds
 * the corners, the title and the buttons, and StartAtCard comes last, when the deck has its cards.
 * A purchase takes two steps: a press leaves the card in m_cardToBuy, and the next Process hands
 * it to Buy. Process and Draw use m_currencyButton without a check, so CreateFurniture has to run
 * before the first frame.
 */
#include "Game/Screens/Generic/Menu/Store/DeckShopScreen.h"

#include "Framework/IAP/StoreInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/Card.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

CDeckShopScreen::CDeckShopScreen(CGameSystemPointers* systems, const std::string& name)
    : CPopupScreenBase(systems, name)
{
}

CDeckShopScreen::~CDeckShopScreen() = default;

void CDeckShopScreen::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    for (const char* const font : {"oetztype_24", "oetztype_24_black_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void CDeckShopScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    m_processLayers = true;
    // On a first visit the board starts hidden, the state in which Process brings up the help.
    m_startHidden = !m_gameSystems->profile->IsScreenHelpViewed(m_name);

    // Made only to measure a card's height for the deck, and released at the end of Init.
    const OwnedTree<> sample(NewLayout(*this, "wooden_card_w_med_parch.json"));
    m_deck = new CDeck(*this, 0.0f, 0.0f, GetSeenSize().x, sample->GetHeight());
    m_deck->CreateArrowButtons(this);
    AddPopupObject(m_deck, m_main.get(), 1);
}

void CDeckShopScreen::CreateFurniture(unsigned int titleTextId, SCornerArt top, SCornerArt bottom,
                                      const std::string& helpName, CPlayerCurrencyButton* currency)
{
    SetOverlayCornerSprite(top.sheet, top.cell, POPUP_TOP_LEFT, 1.0f, 1.0f, 0);
    SetOverlayCornerSprite(top.sheet, top.cell, POPUP_TOP_RIGHT, 1.0f, 1.0f, FLIP_HORIZONTAL);
    SetOverlayCornerSprite(bottom.sheet, bottom.cell, POPUP_BOTTOM_LEFT, 1.0f, 1.0f, 0);
    SetOverlayCornerSprite(bottom.sheet, bottom.cell, POPUP_BOTTOM_RIGHT, 1.0f, 1.0f, FLIP_HORIZONTAL);
    CreateTitle(GetText(titleTextId), true);
    AddNavButton();
    m_helpButton = CreateOverlaySpriteButton(this, helpName);
    // Takes over the button, which isn't added to the popup's tree; that is why this class passes
    // processing, input, drawing and repositioning on to it.
    m_currencyButton.reset(currency);
}

void CDeckShopScreen::StartAtCard(int index)
{
    // The offset runs against the index, so card 3 is at -3. The delegate is added after the jump
    // and then told once by hand, which unlocks the card in the middle.
    m_deck->SetScrollOffset(static_cast<float>(-index));
    m_deck->AddDelegate(this);
    if (m_deck->GetItemCount() > 0)
        CurrentItemChanged(m_deck, m_deck->GetCentredItem());
}

void CDeckShopScreen::Uninit()
{
    m_currencyButton.reset();
    m_deck = nullptr;
    m_helpButton = nullptr;
    CPopupScreenBase::Uninit();
}

bool CDeckShopScreen::IsStoreAvailable() const
{
    return storeInterface && storeInterface->standardRewards;
}

bool CDeckShopScreen::TakesPresses() const
{
    return GetPopupState() == POPUP_OPEN && !m_buttonsHidden;
}

void CDeckShopScreen::SetBalance(const std::string& text)
{
    if (m_currencyButton)
        m_currencyButton->SetValueText(text);
}

// The frame

void CDeckShopScreen::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    // Marked and saved before the help opens, so the condition fails from the next frame on and
    // the help comes up by itself only once for a profile.
    if (GetPopupState() == POPUP_HIDDEN && !profile.IsScreenHelpViewed(m_name))
    {
        profile.MarkScreenHelpViewed(m_name);
        profile.Save(fileIO);
        ShowHelp();
    }
    m_currencyButton->Process(time);
    // The exchange empties m_cardToBuy before Buy runs, so one press buys once. RequestPurchase
    // stores a CCard there, which makes the cast valid.
    if (CBasePositionableObject* const card = std::exchange(m_cardToBuy, {}).Get())
        Buy(static_cast<CCard&>(*card));
}

void CDeckShopScreen::ProcessInput(const SGameTime& time)
{
    CPopupScreenBase::ProcessInput(time);
    if (TakesPresses())
        m_currencyButton->ProcessInput(time);
}

void CDeckShopScreen::Draw()
{
    CPopupScreenBase::Draw();
    m_currencyButton->Draw(true);
}

void CDeckShopScreen::ScreenSizeChanged()
{
    m_deck->LayoutArrows();
    m_currencyButton->Reposition();
    CPopupScreenBase::ScreenSizeChanged();
}

// Buttons and the screens that they open

void CDeckShopScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    if (!TakesPresses())
        return;
    m_deck->HandleArrowEvent(button, event);
    const std::string& name = button->GetName();
    // The swipe test has to come before the purchase branch for the same button name, or a drag
    // that ends on the button would buy the card.
    if (button == m_helpButton)
        HideAllButtons([this](int) { ShowHelp(); });
    else if (name == "CardButton" && m_deck->IsSwipe(event))
        SkipNextFlip();
    else if (name == "CardButton" || name == "ConfirmYes" || name == "BuyYes")
        RequestPurchase();
    else if (name == "ConfirmNo" || name == "BuyNo")
        input->Reset();
    else if (button == m_currencyButton.get() && IsStoreAvailable())
        HideAllButtons([this](int) { OpenCurrencyShop(); });
    else
        CPopupScreenBase::ButtonPressed(button, event);
}

void CDeckShopScreen::RequestPurchase()
{
    CCard* const card = m_deck->GetCurrentCard();
    if (!card)
        return;
    // Keeps the tap that hit the button from turning the card over as well.
    SkipNextFlip();
    if (CanAfford(*card))
        m_cardToBuy = card;
    else
        HideAllButtons([this](int) { OpenCurrencyShop(); });
}

void CDeckShopScreen::ShowHelp()
{
    m_currencyButton->decorations->SetVisible(false);
    SInfoBoxPopUpData help;
    DescribeHelp(help);
    AddChild(GetScreen("InfoBoxPopUp", m_gameSystems), &help, 0, -1.0f);
    input->Reset();
}

void CDeckShopScreen::ScreenClosed(SScreenClosed closed)
{
    if (!closed.flag)
        m_currencyButton->decorations->SetVisible(true);
    CPopupScreenBase::ScreenClosed(closed);
}

// The deck

void CDeckShopScreen::CurrentItemChanged(CDynamicScroller*, int index)
{
    // Locks every card first and then opens one: the card in the middle takes input, but not while
    // the deck is hidden or animating.
    m_deck->LockAllCards();
    if (CCard* const card = m_deck->GetCard(index); card && m_deck->IsVisible() && !m_deck->IsAnimating())
        card->SetInputLocked(false);
}

// A press that wandered on a card's button ended in no tap: the next one must not pay for it.
void CDeckShopScreen::ItemTouched(CDynamicScroller*, int)
{
    m_skipNextFlip = false;
}

void CDeckShopScreen::ItemSelected(CDynamicScroller*, int index)
{
    if (m_deck->ScrollToTapped(index))
        return;
    CCard* const card = m_deck->GetCurrentCard();
    if (!card || m_deck->IsDragging() || card->IsBusy())
        return;
    // Read and cleared at once, so a single flip is skipped. A tap turned away above leaves it set
    // until the next touch clears it.
    if (std::exchange(m_skipNextFlip, false))
        return;
    PlayTap();
    card->Flip();
}
