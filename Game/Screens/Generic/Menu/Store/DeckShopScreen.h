#pragma once

// Where the player spends: the lab (tokens) and the agents' shop (monkey money) are decks of cards on this base;
// CShopPopUp sells the currencies themselves, and lives and cash in a game.

#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class CCard;
class CDeck;
class CPlayerCurrencyButton;
struct SInfoBoxPopUpData;

// A deck of things to buy, the player's balance in a corner, and a help that the first visit begins with. A tap on the
// current card turns it over. A purchase is made in the update that follows its press.
class CDeckShopScreen : public CPopupScreenBase, public CDynamicScrollerDelegate
{
public:
    CDeckShopScreen(CGameSystemPointers* systems, const std::string& name);
    ~CDeckShopScreen() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void ScreenSizeChanged() override;
    void ScreenClosed(SScreenClosed closed) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void CurrentItemChanged(CDynamicScroller* scroller, int index) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;
    void ItemTouched(CDynamicScroller* scroller, int index) override;

    CDeck* GetDeck() const { return m_deck; }

protected:
    struct SCornerArt
    {
        const char* sheet;
        const char* cell; // drawn for the left side
    };

    virtual bool CanAfford(const CCard& card) const = 0;
    virtual void Buy(CCard& card) = 0;
    // The shop for the currency, or the notice that there is none. The buttons are hidden by then.
    virtual void OpenCurrencyShop() = 0;
    virtual void DescribeHelp(SInfoBoxPopUpData& help) = 0;

    // It takes the currency button.
    void CreateFurniture(unsigned int titleTextId, SCornerArt top, SCornerArt bottom, const std::string& helpName,
                         CPlayerCurrencyButton* currency);
    // When all cards are in the deck.
    void StartAtCard(int index);
    bool IsStoreAvailable() const;
    bool TakesPresses() const;
    void SetBalance(const std::string& text);
    // The press was on a button of the card, and is no tap on the card itself.
    void SkipNextFlip() { m_skipNextFlip = true; }

    CDeck* m_deck = nullptr; // in the main layer

private:
    void RequestPurchase();
    void ShowHelp();

    std::unique_ptr<CPlayerCurrencyButton> m_currencyButton;
    CSpriteButton* m_helpButton = nullptr; // in the overlay
    // The card that was pressed; another may be the current one by the time it is bought.
    CTrackedPointer<CBasePositionableObject> m_cardToBuy;
    bool m_skipNextFlip = false;
};
