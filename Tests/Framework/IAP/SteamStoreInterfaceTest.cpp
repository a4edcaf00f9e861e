#include "Framework/IAP/SteamStoreInterface.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Json/Json.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/OnlineFixture.h"
#include "Tests/Support/SteamPlayers.h"

#include <gmock/gmock.h>

#include <fstream>

using testing::ElementsAre;

namespace
{

class CStoreApp : public CApp
{
public:
    CStoreApp() { eventManager = &events; }
    std::string GetAppName() const override { return "test"; }
    int GetReachability() override { return reachability; }

    CEventManager events;
    int reachability = 4;
};

// What the store tells, a line each.
struct SCustomer : CStoreInterfaceDelegate
{
    void PurchaseStarted() override { heard.push_back("started"); }
    void PurchaseCancelled(const std::string& id) override { heard.push_back("cancelled " + id); }
    void PurchaseFailed(const SPurchaseError& error) override
    {
        heard.push_back(StringHelper::Format("failed %s %d %s", error.productId, error.errorCode, error.message));
    }
    void ProductPurchased(const std::string& id) override
    {
        heard.push_back("purchased " + id);
        EXPECT_EQ(openOrder, "");
    }
    void ProductDataUpdated() override { heard.push_back("prices"); }
    void OrderPaid(const std::string& id, const std::string&) override { openOrder = id; }
    void OrderClosed(const std::string&) override { openOrder.clear(); }
    std::vector<std::string> heard;
    std::string openOrder;
};

SProductInfo Product(const std::string& id, const std::string& platformId)
{
    SProductInfo product;
    product.productId = id;
    product.platformId = platformId;
    return product;
}

class SteamStoreInterfaceTest : public COnlineTest
{
protected:
    SteamStoreInterfaceTest()
    {
        std::ofstream("iaps.json") << R"({"currency": "EUR", "tiers": {"T1": {"raw": 99, "localized": "0,99 €"}},
            "iaps": {"Gold": {"tier": "T1"}, "DLC_3": {"tier": "T1"}, "odd": {"tier": "T9"}, "unknown": {"tier": "T1"}}})";
        store.AddDelegate(&customer);
        store.SetPlatformKey("");
        store.SetProducts({Product("pwar_gold", "Gold"), Product("pwar_odd", "odd"), Product("pwar_skin", "DLC_1"),
                           Product("pwar_hat", "DLC_2"), Product("pwar_coat", "DLC_3")});
    }

    void WaitFor(const std::string& line)
    {
        WaitUntil(
            [&]
            {
                player->RunCallbacks();
                return !customer.heard.empty() && customer.heard.back() == line;
            });
    }
    std::string PriceOf(const std::string& id)
    {
        const SProductInfo* const product = store.GetProductInfo(id);
        return product ? product->displayPrice + "|" + product->rawPrice + "|" + product->currencyCode : "";
    }

    // The service puts orders into the player's inbox.
    std::atomic<int> finishes = 0; // how often the shop was asked to finish an order
    COnlineService shop{{.folder = ".", .key = c_key, .steamFolder = "steam", .log = [this](const std::string& line) {
                             finishes += line.find("/end ") != line.npos;
                         }}};
    SSteamPlayer player{1};
    CStoreApp app;
    SCustomer customer;
    SteamStoreInterface store{&app, player.client.get()};
};

} // namespace

TEST_F(SteamStoreInterfaceTest, ShowsThePricesOfServiceAndContentStore)
{
    service.Answer("/api/appdetails", 200,
                   R"({"1": {"data": {"price_overview": {"currency": "USD", "final": 499}}},
                       "2": {"data": {"price_overview": {"currency": "SEK", "final": 499}}}})");
    EXPECT_EQ(store.GetStoreState(), CStoreInterface::c_noProductData);
    EXPECT_FALSE(store.BuyProduct("pwar_gold", "Shop", ""));
    EXPECT_THAT(customer.heard, ElementsAre("failed pwar_gold 1 Store interface is not ready"));
    const CLogCapture log;
    WaitFor("prices");

    EXPECT_EQ(PriceOf("PWAR_GOLD"), "0,99 €|99|EUR");
    EXPECT_EQ(PriceOf("gold"), PriceOf("pwar_gold"));
    EXPECT_EQ(PriceOf("pwar_odd"), "||EUR");
    EXPECT_TRUE(log.Has("Couldn't find raw price for T9 (EUR)"));
    EXPECT_EQ(PriceOf("pwar_skin"), "$4.99|4.99|USD");
    EXPECT_EQ(PriceOf("pwar_hat"), "4.99 SEK|4.99|SEK");
    EXPECT_EQ(PriceOf("pwar_coat"), "0,99 €|99|EUR");

    EXPECT_EQ(store.GetStoreState(), CStoreInterface::c_readyToBuy);
    app.reachability = 0;
    EXPECT_EQ(store.GetStoreState(), CStoreInterface::c_offline);
    EXPECT_FALSE(store.BuyProduct("no such thing", "Shop", ""));
    EXPECT_FALSE(log.Has("invalid product"));
}

TEST_F(SteamStoreInterfaceTest, SurvivesNonsenseAboutPrices)
{
    for (const char* nonsense : {"<html>", "[]", R"({"2": []})", R"({"2": {"data": []}})",
                                 R"({"2": {"data": {"price_overview": {"currency": 5, "final": "x"}}}})"})
    {
        service.Answer("/api/appdetails", 200, nonsense);
        customer.heard.clear();
        store.RequestProductData();
        WaitFor("prices");
        EXPECT_EQ(PriceOf("pwar_hat"), "||") << nonsense;
    }
}

TEST_F(SteamStoreInterfaceTest, AsksAgainAfterAFailure)
{
    const auto waits = [this] { return app.events.HasObservers(typeid(UpdateProductData_Event)); };
    WaitFor("prices");
    EXPECT_FALSE(waits());
    service.Answer("/payment/steam/iaps", 500);
    store.RequestProductData();
    WaitUntil(waits);
    service.Answer("/payment/steam/iaps", 0);
    customer.heard.clear();
    app.events.SendEvent(std::make_unique<UpdateProductData_Event>()); // as the store does ten seconds later
    WaitFor("prices");
    EXPECT_FALSE(waits());
}

TEST_F(SteamStoreInterfaceTest, APurchaseFromTheOrderToTheProduct)
{
    WaitFor("prices");
    SetOnlineService({shop.GetUrl(), c_key, ""});
    customer.heard.clear();
    player.choice = 0;
    EXPECT_TRUE(store.BuyProduct("pwar_gold", "Shop", ""));
    WaitFor("purchased pwar_gold");
    player.choice = 1;
    EXPECT_TRUE(store.BuyProduct("pwar_gold", "Shop", "a pot of gold"));
    WaitFor("cancelled pwar_gold");
    EXPECT_EQ(player.questions, (std::vector<std::string>{"Buy Gold?", "Buy a pot of gold?"}));

    // Whoever has paid is not told that it failed before the service was asked four times.
    shop.Answer("/payment/steam/end", 500);
    player.choice = 0;
    EXPECT_TRUE(store.BuyProduct("pwar_gold", "Shop", ""));
    WaitUntil(
        [&]
        {
            player->RunCallbacks();
            app.events.SendEvent(std::make_unique<FinishPurchases_Event>()); // as the store does every five seconds
            return customer.heard.back() == "failed pwar_gold 2 ";
        });
    EXPECT_EQ(finishes, 5);
    shop.Answer("/payment/steam/start", 403, R"({"error":{"type":"T","details":{"reason":"R","fix":"F"}}})");
    EXPECT_TRUE(store.BuyProduct("pwar_gold", "Shop", ""));
    WaitFor("failed pwar_gold 2 T");
    EXPECT_TRUE(store.BuyProduct("pwar_skin", "Shop", "")); // the platform's page says the rest
    EXPECT_THAT(customer.heard, ElementsAre("started", "purchased pwar_gold", "started", "cancelled pwar_gold",
                                            "started", "failed pwar_gold 2 ", "started", "failed pwar_gold 2 T"));
}

TEST_F(SteamStoreInterfaceTest, APaidOrderOutlastsTheProgramAndTheServiceAndIsAskedForOnce)
{
    WaitFor("prices");
    SetOnlineService({shop.GetUrl(), c_key, ""});
    shop.Answer("/payment/steam/end", 500);
    customer.heard.clear();
    player.choice = 0;
    store.BuyProduct("pwar_gold", "Shop", "");
    store.BuyProduct("pwar_gold", "Shop", ""); // before the first is answered
    WaitUntil(
        [&]
        {
            player->RunCallbacks();
            return finishes == 1;
        });
    EXPECT_EQ(player.questions.size(), 1u);

    SetOnlineService({service.GetUrl(), c_key, ""});
    SteamStoreInterface next(&app, player.client.get());
    next.AddDelegate(&customer);
    next.SetProducts({Product("pwar_gold", "Gold")});
    next.FinishOrder(customer.openOrder, "pwar_gold");
    WaitFor("purchased pwar_gold");
    customer.openOrder = "17"; // void: it is closed, and nobody is told more
    next.FinishOrder(customer.openOrder, "pwar_gold");
    WaitUntil([this] { return customer.openOrder.empty(); });
    EXPECT_THAT(customer.heard, ElementsAre("started", "started", "purchased pwar_gold"));
}

TEST_F(SteamStoreInterfaceTest, AnswersBelongToTheirOrders)
{
    const auto answer = [this](const char* path, const std::string& order)
    {
        const std::string data = R"({"orderid": ")" + order + R"(", "success": true})";
        service.Answer(path, 200, WriteJson(JsonValue{{"data", data}, {"sig", HMACSHA1Hex(c_key, data)}}));
    };
    WaitFor("prices");
    customer.heard.clear();
    answer("/payment/steam/end", "1");
    answer("/payment/steam/start", "1");
    store.BuyProduct("pwar_gold", "Shop", "");
    WaitUntil([this] { return CountAnswers("/payment/steam/start", 200) == 1; });
    answer("/payment/steam/start", "2");
    store.BuyProduct("pwar_odd", "Shop", "");

    // The player is faster than the service, and answers the second first.
    player->handlers.purchaseAnswered(2, false);
    player->handlers.purchaseAnswered(3, true); // nobody's order
    player->handlers.purchaseAnswered(1, true);
    WaitUntil([this] { return customer.heard.size() == 4; });
    EXPECT_THAT(customer.heard,
                testing::UnorderedElementsAre("started", "started", "cancelled pwar_odd", "purchased pwar_gold"));

    // The confirmation of the first order buys nothing a second time.
    customer.heard.clear();
    answer("/payment/steam/start", "4");
    store.BuyProduct("pwar_gold", "Shop", "");
    WaitUntil([this] { return CountAnswers("/payment/steam/start", 200) == 3; });
    player->handlers.purchaseAnswered(4, true);
    WaitUntil([this] { return CountAnswers("/payment/steam/end", 200) == 2; });
    store.BuyProduct("pwar_odd", "Shop", ""); // one more round trip, so that the answer has surely been heard
    WaitUntil([this] { return CountAnswers("/payment/steam/start", 200) == 4; });
    EXPECT_THAT(customer.heard, testing::Not(testing::Contains("purchased pwar_gold")));
}
