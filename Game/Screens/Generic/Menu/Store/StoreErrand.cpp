/*
 * Carries a store purchase for a screen from the request to its outcome. Buy clears m_over,
 * PurchaseStarted covers the screen with a waiting screen that has this object as its loader, and
 * a sale, cancellation or failure sets m_over again, which IsLoadingDone reports.
 */
#include "Game/Screens/Generic/Menu/Store/StoreErrand.h"

#include "Framework/Loc/Loc.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Platform/dialogs.h"

namespace
{

constexpr float c_purchaseWaitLimit = 25.0f; // seconds
constexpr float c_purchaseCoverDepth = -2.0f;

} // namespace

CStoreErrand::CStoreErrand(CBaseScreen& screen, CGameSystemPointers* systems,
                           std::function<void(const std::string&)> onPurchased)
    : m_screen(screen), m_systems(systems), m_onPurchased(std::move(onPurchased))
{
    if (screen.storeInterface)
        screen.storeInterface->AddDelegate(this);
}

CStoreErrand::~CStoreErrand()
{
    // The store was given a plain pointer to this object, so it must be taken back before the
    // object goes.
    if (m_screen.storeInterface)
        m_screen.storeInterface->RemoveDelegate(this);
}

void CStoreErrand::Buy(const std::string& productId, const std::string& label)
{
    CStoreInterface* const store = m_screen.storeInterface;
    const int state = store ? store->GetStoreState() : CStoreInterface::c_noProductData;
    if (state != CStoreInterface::c_readyToBuy)
        return ShowMessageBox(m_systems->loc->GetText(c_textPurchaseFailed),
                              m_systems->loc->GetText(state == CStoreInterface::c_offline ? c_textStoreOffline
                                                                                          : c_textSomethingWentWrong));
    // Cleared before the call, because PurchaseStarted ignores a purchase while m_over is true.
    m_over = false;
    if (!store->BuyProduct(productId, m_screen.GetName(), label))
        m_over = true;
}

void CStoreErrand::PurchaseStarted()
{
    if (m_over) // it is another screen's
        return;
    STransitionScreenData wait;
    wait.loader = this;
    wait.loaderTimeout = c_purchaseWaitLimit;
    m_screen.AddChild(GetScreen("TransitionScreen", m_systems), &wait, 0, c_purchaseCoverDepth);
}

void CStoreErrand::ProductPurchased(const std::string& productId)
{
    // Set before the callback, so that it already finds the errand finished.
    m_over = true;
    m_onPurchased(productId);
}
