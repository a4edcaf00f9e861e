#pragma once

// The town's decks of cards: the towers and their upgrades, the specialty buildings and their tiers, and the shop of
// skins and premium goods. The last two spend monkey money, on CAskingShopScreen.

#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class CDeck;
class CDeckPair;
class CStoreErrand;
class CTowerInfoItem;

// A card for each tower, and behind it four cards of its upgrades. A card shows what is new when it comes to the
// middle. A running game waits meanwhile.
class CTowerInfoScreen : public CPopupScreenBase, public CDynamicScrollerDelegate
{
public:
    explicit CTowerInfoScreen(CGameSystemPointers* systems);
    ~CTowerInfoScreen() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void ScreenSizeChanged() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void CurrentItemChanged(CDynamicScroller* scroller, int index) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;

    CDeckPair& GetDecks() const { return *m_decks; }

private:
    void CreateDecks();
    void AddTowerCard(uint64_t type);
    int FindFirstCard(uint64_t wantedType) const;
    CTowerInfoItem* GetTowerCard(int index) const;
    void RevealCurrentCard();
    void Turn();
    void BuyLevelUps();

    CDeckPair* m_decks = nullptr; // in the main layer
    CDeck* m_towers = nullptr;
    CDeck* m_upgrades = nullptr;
    CTextObject* m_caption = nullptr;
    std::unique_ptr<CStoreErrand> m_store;
    bool m_revealDue = false;
    bool m_buttonTookPress = false; // in this input pass, so it is no tap on a card
    bool m_pausedGame = false;
};
