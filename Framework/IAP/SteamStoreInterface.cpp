#include "Framework/IAP/SteamStoreInterface.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Networking/HTTP/HttpCallback.h"
#include "Framework/Networking/QZAPI/QZError.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/CurrencySymbol.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/steam_client.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <mutex>

namespace
{

constexpr std::string_view c_dlcPrefix = "DLC_"; // and the content's app id

uint32_t GetDlcApp(const std::string& platformId)
{
    return static_cast<uint32_t>(std::strtoul(platformId.c_str() + c_dlcPrefix.size(), nullptr, 10));
}

// Throws std::exception when the answer has another shape, as it has for content without a price.
void ReadDlcPrice(const std::string& answer, const std::string& app, SProductInfo& product)
{
    JsonValue value;
    ParseJson(answer, value);
    const JsonValue& price = value.at(app).at("data").at("price_overview");
    product.currencyCode = price.at("currency").get<std::string>();
    product.rawPrice = StringHelper::Format("%0.2f", static_cast<double>(price.at("final").get<int64_t>()) / 100.0);
    const std::string symbol = GetCurrencySymbol(product.currencyCode);
    product.displayPrice = symbol.empty() ? product.rawPrice + " " + product.currencyCode : symbol + product.rawPrice;
}

template <class Event> std::jthread QueueStoreEventLater(CEventManager* events, std::chrono::seconds delay)
{
    return std::jthread(
        [events, delay](const std::stop_token& stop)
        {
            std::mutex mutex;
            std::condition_variable_any never;
            std::unique_lock lock(mutex);
            never.wait_for(lock, stop, delay, [] { return false; });
            if (!stop.stop_requested())
                events->QueueEvent(std::make_unique<Event>());
        });
}

} // namespace

SteamStoreInterface::SteamStoreInterface(CApp* app, SteamClient* steam) : CStoreInterface(app), m_steam(steam)
{
    m_purchasesEnabled = true;
    if (m_steam)
        m_steam->handlers.purchaseAnswered = [this](uint64_t order, bool authorised)
        { OnPurchaseAnswered(order, authorised); };
}

SteamStoreInterface::~SteamStoreInterface()
{
    if (m_steam)
        m_steam->handlers.purchaseAnswered = nullptr;
    if (const auto request = m_dlcRequest.lock())
        request->function = nullptr;
}

// Prices

void SteamStoreInterface::RequestProductData()
{
    if (m_platformReady && HasOnlineService())
        m_service.RequestSteamIaps({std::to_string(m_steam->UserId())},
                                   [this](const QZError* error, const QZResponsePaymentSteamIaps& answer)
                                   { OnProductData(error, answer); });
}

void SteamStoreInterface::RetryLater()
{
    CObserver<UpdateProductData_Event>::Subscribe(m_app->eventManager);
    m_retry = QueueStoreEventLater<UpdateProductData_Event>(m_app->eventManager, std::chrono::seconds(10));
}

void SteamStoreInterface::OnProductData(const QZError* error, const QZResponsePaymentSteamIaps& answer)
{
    if (error)
    {
        RetryLater();
        return;
    }
    CObserver<UpdateProductData_Event>::Subscribe(nullptr);
    for (const auto& [itemId, item] : answer.iaps)
    {
        SProductInfo* const product = FindProduct(itemId);
        if (!product)
            continue;
        product->currencyCode = answer.currency;
        const auto tier = answer.tiers.find(item.tier);
        if (!QZAssert(tier != answer.tiers.end(),
                      StringHelper::Format("Couldn't find raw price for %s (%s)", item.tier, answer.currency)))
            continue;
        product->rawPrice = std::to_string(tier->second.raw);
        product->displayPrice = tier->second.localized;
    }
    for (const SProductInfo& product : m_products)
    {
        if (!product.currencyCode.empty() || !product.platformId.starts_with(c_dlcPrefix))
            continue;
        const uint32_t app = GetDlcApp(product.platformId);
        if (std::ranges::find(m_dlcPriceQueue, app, &SDlcPrice::app) == m_dlcPriceQueue.end())
            m_dlcPriceQueue.push_back({app});
    }
    if (m_steam->DlcCount() < static_cast<int>(m_dlcPriceQueue.size()))
        QZLog("Steam returning less DLCs than game is expecting");
    ProcessDlcPrices();
}

// Asks for one price at a time, from the back of the queue.
void SteamStoreInterface::ProcessDlcPrices()
{
    if (!m_dlcRequest.expired())
        return;
    while (!m_dlcPriceQueue.empty() && m_dlcPriceQueue.back().attemptsLeft == 0)
    {
        QZLog("Attempting to DL DLC data too many times");
        m_dlcPriceQueue.pop_back();
    }
    if (m_dlcPriceQueue.empty())
    {
        MarkProductDataReady();
        return;
    }
    SDlcPrice& content = m_dlcPriceQueue.back();
    --content.attemptsLeft;
    const std::string app = std::to_string(content.app);
    const auto request = std::make_shared<HttpCallbackFunctor>();
    request->function = [this](const SHttpRequest& completed) { OnDlcPrice(completed); };
    request->self = request;
    m_dlcRequest = request;
    const std::string url = GetOnlineService().url + "/api/appdetails?appids=" + app + "&cc=" + m_steam->Country();
    if (SendHttpRequest(url, {}, {}, app, HTTP_GET, request.get(), 0, 0, 0, 0) == 0)
        request->self.reset();
}

void SteamStoreInterface::OnDlcPrice(const SHttpRequest& request)
{
    m_dlcRequest.reset();
    const std::string& app = request.callbackKey;
    if (request.state == HTTP_SUCCEEDED)
    {
        try
        {
            if (SProductInfo* const product = FindProduct(std::string(c_dlcPrefix) + app))
                ReadDlcPrice(request.GetResponseBody(), app, *product);
        }
        catch (const std::exception& exception)
        {
            QZLog("No price for content %s: %s", app, exception.what());
        }
        std::erase_if(m_dlcPriceQueue, [&](const SDlcPrice& content) { return std::to_string(content.app) == app; });
    }
    ProcessDlcPrices();
}

// Purchases

bool SteamStoreInterface::PurchaseProduct(const SProductInfo& product, const std::string& label)
{
    if (!m_productDataReady)
    {
        NotifyPurchaseFailed({product.productId, SPurchaseError::c_notReady, "", "Store interface is not ready", ""});
        return false;
    }
    if (product.platformId.starts_with(c_dlcPrefix))
    {
        m_steam->ShowStorePage(GetDlcApp(product.platformId));
        return true;
    }
    // Its question may still be open, or the service slow: the answer is awaited once more, and nothing is paid twice.
    if (!m_productsOnOrder.insert(product.productId).second)
    {
        NotifyPurchaseStarted();
        return true;
    }
    // The player reads it in the platform's question.
    const std::string& title = product.title.empty() ? label : product.title;
    const std::string& description = title.empty() ? product.platformId : title;
    ++m_purchasesStarting;
    m_service.StartSteamPayment(
        {std::to_string(m_steam->UserId()), m_steam->GameLanguage(), product.platformId, description},
        [this, order = SOrder{"", product.productId, product.platformId}](const QZError* error, const auto& answer)
        { OnPurchaseStarted(error, answer, order); });
    NotifyPurchaseStarted();
    return true;
}

void SteamStoreInterface::OnPurchaseStarted(const QZError* error, const QZResponsePaymentSteamStart& answer,
                                            SOrder order)
{
    --m_purchasesStarting;
    const uint64_t number = std::strtoull(answer.orderid.c_str(), nullptr, 10);
    const auto early = m_earlyAnswers.extract(number);
    if (m_purchasesStarting == 0)
        m_earlyAnswers.clear();
    if (error || !answer.success)
        m_productsOnOrder.erase(order.productId);
    if (error)
        FailPurchase(order.productId, *error);
    else if (!answer.success)
        NotifyPurchaseFailed(
            {order.productId, SPurchaseError::c_service, "", "Microtransaction could not be initiated", ""});
    else
    {
        order.id = answer.orderid;
        m_orders[number] = std::move(order);
        if (!early.empty())
            OnPurchaseAnswered(number, early.mapped());
    }
}

void SteamStoreInterface::OnPurchaseAnswered(uint64_t number, bool authorised)
{
    const auto found = m_orders.extract(number);
    if (found.empty())
    {
        if (m_purchasesStarting > 0)
            m_earlyAnswers[number] = authorised;
        return;
    }
    const SOrder& order = found.mapped();
    if (authorised)
    {
        NotifyOrderPaid(order.id, order.productId);
        FinishPurchase(order);
    }
    else
    {
        m_productsOnOrder.erase(order.productId);
        NotifyPurchaseCancelled(order.productId);
    }
}

void SteamStoreInterface::FinishOrder(const std::string& orderId, const std::string& productId)
{
    if (const SProductInfo* const product = GetProductInfo(productId))
        FinishPurchase({.id = orderId, .productId = productId, .itemId = product->platformId, .isOfEarlierRun = true});
}

void SteamStoreInterface::FinishPurchase(const SOrder& order)
{
    m_service.EndSteamPayment({order.id, order.itemId},
                              [this, order](const QZError* error, const auto& answer)
                              {
                                  const bool answered = !error && answer.orderid == order.id;
                                  if (!answered && order.repeatsLeft > 0)
                                      return FinishLater(order);
                                  if (!order.isOfEarlierRun)
                                      m_productsOnOrder.erase(order.productId);
                                  if (answered)
                                      NotifyOrderClosed(order.id);
                                  if (answered && answer.success)
                                      NotifyProductPurchased(order.productId);
                                  else if (order.isOfEarlierRun)
                                      return;
                                  else if (error)
                                      FailPurchase(order.productId, *error);
                                  else
                                      NotifyPurchaseFailed({order.productId, SPurchaseError::c_notFinished, "",
                                                            "Microtransaction could not be finalized", ""});
                              });
}

// The player has paid, and only the answer may be missing. The service confirms a finished order again.
void SteamStoreInterface::FinishLater(SOrder order)
{
    --order.repeatsLeft;
    m_unfinished.push_back(std::move(order));
    CObserver<FinishPurchases_Event>::Subscribe(m_app->eventManager);
    m_finish = QueueStoreEventLater<FinishPurchases_Event>(m_app->eventManager, std::chrono::seconds(5));
}

void SteamStoreInterface::HandleEvent(const FinishPurchases_Event&)
{
    for (const SOrder& order : std::exchange(m_unfinished, {}))
        FinishPurchase(order);
}

void SteamStoreInterface::FailPurchase(const std::string& productId, const QZError& error)
{
    NotifyPurchaseFailed({productId, SPurchaseError::c_service, error.reason, error.type, error.fix});
}
