#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Screens/Generic/Menu/Store/DeckShopScreen.h"

class CMonkeyLabItem;

// The lab: each card is an item that rises a level at a time for tokens, and can be switched off once it is as high as
// the player's mastery allows.
class CMonkeyLabScreen : public CDeckShopScreen, CObserver<CTokensUpdated>
{
public:
    explicit CMonkeyLabScreen(CGameSystemPointers* systems) : CDeckShopScreen(systems, "MonkeyLabScreen") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void CurrentItemChanged(CDynamicScroller* scroller, int index) override;

private:
    bool CanAfford(const CCard& card) const override;
    void Buy(CCard& card) override;
    void OpenCurrencyShop() override { ShowBuyPopup(this); }
    void DescribeHelp(SInfoBoxPopUpData& help) override;
    void HandleEvent(const CTokensUpdated& event) override;

    void AddItem(const std::string& type);
    void RefreshItem(CMonkeyLabItem& item);
    void ToggleItem(CMonkeyLabItem& item);
    uint32_t GetProgress(const CMonkeyLabItem& item) const; // the tokens spent on it
    uint32_t GetLabLevel(const CMonkeyLabItem& item) const;
    uint32_t GetLabCostToNextLevel(const CMonkeyLabItem& item) const; // 0 at the last
    bool CanToggleItem(const CMonkeyLabItem& item) const;
    std::string GetItemDescription(const CMonkeyLabItem& item) const;
};
