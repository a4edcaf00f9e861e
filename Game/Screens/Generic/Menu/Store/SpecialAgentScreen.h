#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Screens/Generic/Menu/Store/DeckShopScreen.h"

class CAgentItem;
class CCompoundSprite;
struct JSON_PropertyReader;

// The agents' shop, in the town or over a game, which it pauses. A press buys one agent at once.
class CSpecialAgentScreen : public CDeckShopScreen, CObservers<CZoderiVerurUpdated, CTowerPurchaseAgentEvent>
{
public:
    explicit CSpecialAgentScreen(CGameSystemPointers* systems);
    ~CSpecialAgentScreen() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void CurrentItemChanged(CDynamicScroller* scroller, int index) override;

private:
    bool CanAfford(const CCard& card) const override;
    void Buy(CCard& card) override;
    void OpenCurrencyShop() override { ShowShopPopup(this, nullptr, false); }
    void DescribeHelp(SInfoBoxPopUpData& help) override;
    void HandleEvent(const CZoderiVerurUpdated& event) override;
    void HandleEvent(const CTowerPurchaseAgentEvent&) override { m_agentBought = true; }

    void CreateAgents();
    CAgentItem* CreateAgent(const JSON_PropertyReader& entry, uint64_t plainType);
    int GetOwnedCount(uint64_t agentType) const;
    void FadeGlow();

    std::unique_ptr<CCompoundSprite> m_glow; // lent to the card of an agent that is new
    bool m_pausedGame = false;               // one that was lost stands still by itself, and must go on doing so
    bool m_agentBought = false;
};
