#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Framework/IAP/StoreInterface.h"
#include "Game/Managers/Purchases.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <functional>
#include <vector>

class CDeck;

// A store that is ready, and approves a purchase when told to.
class CApprovingStore : public CStoreInterface
{
public:
    CApprovingStore();
    void Init() override {}
    void RequestProductData() override {}
    void Approve();

private:
    bool PurchaseProduct(const SProductInfo& product, const std::string& label) override;
    bool _IsOnline() override { return true; }

    std::string m_pending;
};

// A lawn on which shops are opened. With a store, that one approves each purchase after half a second.
class CShopScene : public CPlimbsBaseScreen
{
public:
    using Start = std::function<void(CShopScene&, CGameSystemPointers&)>;

    CShopScene(bool withStore, Start start);
    void Init(const IScreenData* data) override;
    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void Draw() override;

    void OpenShop(const std::string& name);

private:
    CApprovingStore m_store;
    CPurchases m_purchases;
    bool m_withStore;
    Start m_start;
    int m_framesWaited = 0;
};

// Five cards of the upgrades' shop, each in another state. A tap turns the current one over.
class CCardsScene : public CShopScene, public IButtonDelegate, public CDynamicScrollerDelegate
{
public:
    CCardsScene() : CShopScene(false, nullptr) {}
    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void ProcessInput(const SGameTime& time) override;
    void Process(const SGameTime& time) override;
    void Draw() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;

    OwnedTree<> root;
    CDeck* deck = nullptr;
    std::vector<std::string> clicks; // the buttons' names; "tap" for a card
};
