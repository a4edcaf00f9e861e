#pragma once

#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Objects/UI/Cards/CardUpgrades.h"
#include "Game/Screens/Generic/Menu/Coop/CoopJoinData.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class CDeck;

// A friend who waits for the player, and the button that joins him.
class CAvailableGameCard : public CCardUpgrades
{
public:
    CAvailableGameCard(CGameSystemPointers* systems, IButtonDelegate* delegate, const std::string& hostName,
                       const std::string& label, const std::shared_ptr<CFont>& font);
};

// The games to which the player is invited, a card each. Its parent hears of the chosen one as an ICoopGameChooser.
class CCoopAvailableGameScreen : public CPopupScreenBase, public CDynamicScrollerDelegate
{
public:
    explicit CCoopAvailableGameScreen(CGameSystemPointers* systems)
        : CPopupScreenBase(systems, "CoopAvailableGameScreen")
    {
    }

    // Takes an SCoopAvailableGameScreenData.
    void Init(const IScreenData* data) override;
    void ScreenSizeChanged() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;

private:
    void CreateDeck();
    void ChooseGameOf(CBaseButton& cardButton);

    std::vector<SPrivateGameInfo> m_games; // in the order of the cards
    CDeck* m_deck = nullptr;               // below the main root; null without games
};
