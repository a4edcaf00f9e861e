#pragma once

#include "Framework/IAP/StoreInterface.h"
#include "Game/Screens/Generic/TransitionScreen.h"

#include <functional>

struct CGameSystemPointers;

// Buys from the store for a screen, and covers that screen while the store is busy. The application credits what was
// sold (CPurchases) before `onPurchased` is called.
class CStoreErrand : public ITransitionLoader, public CStoreInterfaceDelegate
{
public:
    CStoreErrand(CBaseScreen& screen, CGameSystemPointers* systems,
                 std::function<void(const std::string&)> onPurchased);
    ~CStoreErrand() override;
    CStoreErrand(const CStoreErrand&) = delete;
    CStoreErrand& operator=(const CStoreErrand&) = delete;

    // When the store cannot sell, a message says why.
    void Buy(const std::string& productId, const std::string& label);

    bool IsLoadingDone() override { return m_over; }
    void PurchaseStarted() override;
    void PurchaseCancelled(const std::string&) override { m_over = true; }
    void PurchaseFailed(const SPurchaseError&) override { m_over = true; }
    void ProductPurchased(const std::string& productId) override;

private:
    CBaseScreen& m_screen;
    CGameSystemPointers* const m_systems;
    const std::function<void(const std::string&)> m_onPurchased;
    bool m_over = true;
};
