#pragma once

#include "Framework/Events/Event.h"
#include "Framework/IAP/StoreInterface.h"

#include <memory>

// Asks the store to fetch its product data again.
struct UpdateProductData_Event : IEvent
{
};

// Prices come from the online service, those of downloadable content from the platform's public store. A purchase is
// started and finished by the online service; in between the player authorises it in the Steam client.
class SteamStoreInterface : public CStoreInterface
{
public:
    explicit SteamStoreInterface(CApp* app);
    ~SteamStoreInterface() override;

    void Init() override;
    void RequestProductData() override;

protected:
    bool PurchaseProduct(const SProductInfo& product, const std::string& label) override;

private:
    struct Impl; // requests, pending purchases and the retry after a failed request
    std::unique_ptr<Impl> m_impl;
};
