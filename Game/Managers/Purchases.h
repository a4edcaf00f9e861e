#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/IAP/StoreInterface.h"

#include <string_view>

struct CGameSystemPointers;

// What a product is worth before any special; 0 for one that holds none. Case matters.
uint32_t GetZoderiVerurAmountForProduct(std::string_view productId);
uint32_t GetTokenAmountForProduct(std::string_view productId);

// The catalogue, as the store wants it.
std::vector<SProductInfo> GetStoreProducts();

// The game's side of the store, while it lives: turns each purchase into what it stands for and writes the profile at
// once, and keeps the profile's subscriptions as the store reports them. Main thread only.
class CPurchases : public CStoreInterfaceDelegate, CObserver<CIAPSubscriptionEvent>
{
public:
    explicit CPurchases(CGameSystemPointers& systems);
    ~CPurchases() override;
    CPurchases(const CPurchases&) = delete;
    CPurchases& operator=(const CPurchases&) = delete;

    void PurchaseStarted() override {}
    void PurchaseCancelled(const std::string&) override {}
    void PurchaseFailed(const SPurchaseError& error) override;
    void ProductPurchased(const std::string& productId) override;
    void ProductDataUpdated() override;
    void OrderPaid(const std::string& orderId, const std::string& productId) override;
    void OrderClosed(const std::string& orderId) override;

private:
    void HandleEvent(const CIAPSubscriptionEvent& event) override;

    void Grant(const std::string& productId);
    void GrantTowerLevelUp();
    void GrantRankUp();
    void GrantPremiumItem(const std::string& productId);
    void GrantSuperComboPack();
    void MaxOutBasicTowers();
    void MaxOutTower(uint64_t towerType);
    void SetSubscriptionContent(const std::string& productId, bool active);

    CGameSystemPointers& m_systems;
    bool m_hasAskedForOrders = false;
};
