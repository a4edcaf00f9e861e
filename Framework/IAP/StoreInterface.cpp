#include "Framework/IAP/StoreInterface.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/BaseApplication/App.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/dialogs.h"

#include <utility>

void CStoreInterface::SetProducts(const std::vector<SProductInfo>& products)
{
    if (!products.empty())
        m_products = products;
    RequestProductData();
}

void CStoreInterface::SetPlatformKey(const std::string& key)
{
    m_platformKey = key;
    Init();
}

const SProductInfo* CStoreInterface::GetProductInfo(const std::string& id) const
{
    const std::string wanted = StringHelper::ToLower(id);
    for (const SProductInfo& product : m_products)
        if (StringHelper::ToLower(product.platformId) == wanted || StringHelper::ToLower(product.productId) == wanted)
            return &product;
    return nullptr;
}

SProductInfo* CStoreInterface::FindProduct(const std::string& id)
{
    return const_cast<SProductInfo*>(std::as_const(*this).GetProductInfo(id));
}

std::string CStoreInterface::_GetGenericIDFromPlatformID(const std::string& platformId)
{
    const SProductInfo* const product = GetProductInfo(platformId);
    return QZAssert(product, "Platform IAP ID not found in product list") ? product->productId : platformId;
}

bool CStoreInterface::BuyProduct(const std::string& productId, const std::string& originatingScreen,
                                 const std::string& label)
{
    if (!_IsOnline())
    {
        ShowMessageBox("An Internet Connection is required. Please Connect and try again.", "No Connection");
        return false;
    }
    const SProductInfo* const product = GetProductInfo(productId);
    if (!product)
    {
        QZLog("Tried to purchase invalid product ID %s.", productId);
        return false;
    }
    SAnalyticsEvent event("Purchase Started");
    event.AddValue("ID", productId).AddValue("Originating Screen", originatingScreen);
    CAnalyticsManager::GetInstance().LogEvent(event);
    return PurchaseProduct(*product, label);
}

bool CStoreInterface::_IsOnline()
{
    if (m_app)
        return m_app->GetReachability() != 0;
    QZLog("StoreInterface has no app!");
    return false;
}

int CStoreInterface::GetStoreState()
{
    if (!m_productDataReady)
        return c_noProductData;
    if (!m_purchasesEnabled)
        return c_purchasesDisabled;
    if (!m_platformReady)
        return c_platformNotReady;
    return _IsOnline() ? c_readyToBuy : c_offline;
}

// Notifications

void CStoreInterface::NotifyPurchaseStarted()
{
    m_delegates.Notify([](CStoreInterfaceDelegate& delegate) { delegate.PurchaseStarted(); });
}

void CStoreInterface::NotifyPurchaseCancelled(const std::string& productId)
{
    m_delegates.Notify([&](CStoreInterfaceDelegate& delegate) { delegate.PurchaseCancelled(productId); });
}

void CStoreInterface::NotifyPurchaseFailed(const SPurchaseError& error)
{
    m_delegates.Notify([&](CStoreInterfaceDelegate& delegate) { delegate.PurchaseFailed(error); });
}

void CStoreInterface::NotifyProductPurchased(const std::string& id)
{
    const SProductInfo* const product = GetProductInfo(id);
    if (!product)
        return;
    const std::string productId = product->productId; // a delegate may set other products
    m_delegates.Notify([&](CStoreInterfaceDelegate& delegate) { delegate.ProductPurchased(productId); });
}

void CStoreInterface::NotifyProductDataUpdated()
{
    m_delegates.Notify([](CStoreInterfaceDelegate& delegate) { delegate.ProductDataUpdated(); });
}

void CStoreInterface::NotifyOrderPaid(const std::string& orderId, const std::string& productId)
{
    m_delegates.Notify([&](CStoreInterfaceDelegate& delegate) { delegate.OrderPaid(orderId, productId); });
}

void CStoreInterface::NotifyOrderClosed(const std::string& orderId)
{
    m_delegates.Notify([&](CStoreInterfaceDelegate& delegate) { delegate.OrderClosed(orderId); });
}

void CStoreInterface::MarkProductDataReady()
{
    m_productDataReady = true;
    NotifyProductDataUpdated();
}
