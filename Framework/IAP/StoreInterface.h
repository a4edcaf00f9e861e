#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Utilities/DelegateList.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

class CApp;

struct SProductInfo
{
    std::string productId;
    std::string title;
    std::string displayPrice; // as the player sees it
    std::string currencyCode;
    std::string rawPrice;   // a bare number
    std::string platformId; // the platform store's id; "DLC_" and an app id for downloadable content
    bool consumable = false;
    bool subscription = false;
};

struct SPurchaseError
{
    static constexpr int32_t c_notReady = 1;
    static constexpr int32_t c_service = 2; // the online service failed or refused
    static constexpr int32_t c_notFinished = 8;

    std::string productId;
    int32_t errorCode = 0;
    std::string reason;
    std::string message;
    std::string fix;
};

// All subscriptions that are running, from a store that sells any.
struct CIAPSubscriptionEvent : IEvent
{
    std::map<std::string, int64_t> subscriptions; // product id and its expiry, in milliseconds since 1970
};

// Hears how purchases go. Screens add themselves to the store when they open, and remove themselves when they close.
class CStoreInterfaceDelegate
{
public:
    virtual ~CStoreInterfaceDelegate() = default;

    virtual void PurchaseStarted() = 0;
    virtual void PurchaseCancelled(const std::string& productId) = 0; // by the player
    virtual void PurchaseFailed(const SPurchaseError& error) = 0;
    virtual void ProductPurchased(const std::string& productId) = 0;
    virtual void ProductDataUpdated() {} // prices changed

    // The player has paid. Whoever hands out the products keeps the order until it is closed, and when the program ends
    // before that, gives it to FinishOrder at the next start.
    virtual void OrderPaid(const std::string& /*orderId*/, const std::string& /*productId*/) {}
    // Just before ProductPurchased, or when there will be none.
    virtual void OrderClosed(const std::string& /*orderId*/) {}
};

// The catalogue of what can be bought, and the way to buy it. Main thread only.
class CStoreInterface
{
public:
    enum eStoreState
    {
        c_noProductData,
        c_purchasesDisabled,
        c_platformNotReady,
        c_offline,
        c_readyToBuy
    };

    explicit CStoreInterface(CApp* app) : m_app(app) {}
    virtual ~CStoreInterface() = default;

    virtual void Init() = 0;
    virtual void RequestProductData() = 0;

    void SetProducts(const std::vector<SProductInfo>& products); // and asks for their prices
    void SetPlatformKey(const std::string& key);                 // and starts the platform's store

    // By product id or platform id, in any letter case; null when there is none.
    const SProductInfo* GetProductInfo(const std::string& id) const;

    // False when the purchase could not be handed to the platform. How it went is told to the delegates.
    bool BuyProduct(const std::string& productId, const std::string& originatingScreen, const std::string& label);
    int GetStoreState();
    // Once for each that an earlier run left open. Only its success is told.
    virtual void FinishOrder(const std::string& /*orderId*/, const std::string& /*productId*/) {}

    void AddDelegate(CStoreInterfaceDelegate* delegate) { m_delegates.Add(delegate); }
    void RemoveDelegate(CStoreInterfaceDelegate* delegate) { m_delegates.Remove(delegate); }

    virtual std::string _GetGenericIDFromPlatformID(const std::string& platformId);

    // Set until the game clears it: some screens sell, and rewards are the usual ones, only while it is set.
    bool standardRewards = true;

protected:
    virtual bool PurchaseProduct(const SProductInfo& product, const std::string& label) = 0;
    virtual bool _IsOnline();

    SProductInfo* FindProduct(const std::string& id);

    void NotifyPurchaseStarted();
    void NotifyPurchaseCancelled(const std::string& productId);
    void NotifyPurchaseFailed(const SPurchaseError& error);
    void NotifyProductPurchased(const std::string& id);
    void NotifyProductDataUpdated();
    void NotifyOrderPaid(const std::string& orderId, const std::string& productId);
    void NotifyOrderClosed(const std::string& orderId);
    void MarkProductDataReady();

    CApp* m_app;
    std::vector<SProductInfo> m_products;
    std::string m_platformKey;
    bool m_productDataReady = false;
    bool m_purchasesEnabled = false;
    bool m_platformReady = false;

private:
    CDelegateList<CStoreInterfaceDelegate> m_delegates;
};
