#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Networking/QZAPI/QZModuleIAPVerification.h"

#include <map>
#include <memory>
#include <set>
#include <thread>
#include <vector>

class HttpCallbackFunctor;
class SteamClient;

// Asks the store to fetch its product data again.
struct UpdateProductData_Event : IEvent
{
};

// Asks the store to finish those purchases again whose end the online service has not confirmed.
struct FinishPurchases_Event : IEvent
{
};

// Prices come from the online service, those of downloadable content from the platform's public store. A purchase is
// started by the online service, authorised by the player in the Steam client, and finished by the service:
//
//     PurchaseProduct --start--> order 17 --the player says yes--> end --> ProductPurchased
//
// Each of the three can end it with PurchaseFailed or PurchaseCancelled instead.
class SteamStoreInterface : public CStoreInterface,
                            private CObserver<UpdateProductData_Event>,
                            private CObserver<FinishPurchases_Event>
{
public:
    // The client must live longer. Null: it isn't running, and nothing is for sale.
    SteamStoreInterface(CApp* app, SteamClient* steam);
    ~SteamStoreInterface() override;

    void Init() override { m_platformReady = m_steam != nullptr; }
    void RequestProductData() override;
    void FinishOrder(const std::string& orderId, const std::string& productId) override;

protected:
    bool PurchaseProduct(const SProductInfo& product, const std::string& label) override;

private:
    // Downloadable content that waits for its price.
    struct SDlcPrice
    {
        uint32_t app = 0;
        int attemptsLeft = 2;
    };
    struct SOrder
    {
        std::string id;
        std::string productId;
        std::string itemId;
        int repeatsLeft = 3;
        bool isOfEarlierRun = false;
    };

    void HandleEvent(const UpdateProductData_Event&) override { RequestProductData(); }
    void HandleEvent(const FinishPurchases_Event&) override;
    void RetryLater();
    void OnProductData(const QZError* error, const QZResponsePaymentSteamIaps& answer);
    void ProcessDlcPrices();
    void OnDlcPrice(const SHttpRequest& request);

    void OnPurchaseStarted(const QZError* error, const QZResponsePaymentSteamStart& answer, SOrder order);
    void OnPurchaseAnswered(uint64_t number, bool authorised);
    void FinishPurchase(const SOrder& order);
    void FinishLater(SOrder order);
    void FailPurchase(const std::string& productId, const QZError& error);

    SteamClient* m_steam;
    QZModuleIAPVerification m_service;
    std::vector<SDlcPrice> m_dlcPriceQueue;
    std::weak_ptr<HttpCallbackFunctor> m_dlcRequest;

    // By the number of the order. The player can be faster than the service's answer to the start.
    std::map<uint64_t, SOrder> m_orders;
    std::map<uint64_t, bool> m_earlyAnswers;
    int m_purchasesStarting = 0;
    std::vector<SOrder> m_unfinished; // paid, but the service has not said so
    // Those that were bought in this run, until the last answer. None is asked for twice meanwhile.
    std::set<std::string> m_productsOnOrder;

    std::jthread m_retry;
    std::jthread m_finish;
};
