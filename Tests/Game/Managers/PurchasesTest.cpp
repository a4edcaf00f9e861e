#include "Game/Managers/Purchases.h"

#include "Framework/Networking/QZAPI/QZManager.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Managers/FakeSubscriptionManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

// Delivers every order that it is reminded of.
class CDeliveringStore : public CStoreInterface
{
public:
    CDeliveringStore() : CStoreInterface(nullptr) {}
    void Init() override {}
    void RequestProductData() override { MarkProductDataReady(); }
    void FinishOrder(const std::string& orderId, const std::string& productId) override
    {
        NotifyOrderClosed(orderId);
        NotifyProductPurchased(productId);
    }

private:
    bool PurchaseProduct(const SProductInfo&, const std::string&) override { return false; }
};

class Purchases : public testing::Test
{
protected:
    Purchases() { Reload(); }
    ~Purchases() override { QZManager::GetInstance().ForgetServerTime(); }

    // What is not in the file by then is gone.
    void Buy(const std::string& productId)
    {
        purchases.ProductPurchased(productId);
        Reload();
    }
    void Reload()
    {
        profile.ResetToDefaults();
        profile.InternalLoad(game.systems.fileIO, profile.GetFileName(), false);
    }

    CHeadlessGame game;
    CPlayerProfileV1& profile = *game.systems.profile;
    CPurchases purchases{game.systems};
};

} // namespace

TEST_F(Purchases, PacksPayWhatTheirCardShows)
{
    const CLogCapture log;
    profile.ZoderiVerur = 0;
    Buy("pwarpileozoderiverur_sale");
    Buy("PWARZODERIVERUR");
    EXPECT_EQ(profile.ZoderiVerur, 4250u);
    EXPECT_TRUE(log.Has("Product PWARZODERIVERUR purchased without"));

    SSpecial twice;
    twice.value = 2.0f;
    CSpecialsManager::GetInstance().AddSpecial(SPECIAL_TOKENS_MODIFY, twice);
    Buy("pwarstashotokens");
    EXPECT_EQ(profile.Tokens, 24u);
}

TEST_F(Purchases, WhatWasPaidComesAtTheNextStartOnce)
{
    purchases.OrderPaid("17", "pwarhandfulotokens");
    purchases.OrderPaid("18", "pwarzoderiverur");
    const uint64_t before = profile.ZoderiVerur;
    CDeliveringStore store;
    game.systems.storeInterface = &store;
    for (int start = 0; start < 2; ++start)
    {
        Reload();
        const CPurchases next(game.systems);
        store.SetProducts(GetStoreProducts());
    }
    game.systems.storeInterface = nullptr;
    Reload();
    EXPECT_EQ(profile.Tokens, 5u);
    EXPECT_EQ(profile.ZoderiVerur, before + 750); // as its card shows, though no town has opened yet
}

TEST_F(Purchases, AllThatTheStoreDeliversIsKnown)
{
    const CLogCapture log;
    for (const SProductInfo& product : GetStoreProducts())
    {
        if (!product.platformId.starts_with("DLC_"))
            purchases.ProductPurchased(product.productId);
    }
    EXPECT_FALSE(log.Has("without corresponding ID"));
    EXPECT_TRUE(profile.HasPurchasedProduct("pwarbiggerbeacons"));
}

TEST_F(Purchases, ARankUpReachesTheRankAndAddsNothingAtTheLast)
{
    profile.RankXPTable = {0, 150000};
    profile.NextRankXP = 150000.0;
    profile.RankXP = 123456.3;
    purchases.ProductPurchased("pwarrankup");
    EXPECT_EQ(profile.Rank, 2u);
    purchases.ProductPurchased("pwarrankup");
    EXPECT_EQ(profile.Rank, 2u);
    EXPECT_NEAR(profile.RankXP, 150000.0, 0.1);
}

TEST_F(Purchases, ALevelUpIsForTheChosenTowerAndTheComboPackPaysOnce)
{
    profile.PendingLevelUpTower = TOWER_TACK_TOWER;
    Buy("pwartowerlevelup");
    EXPECT_EQ(profile.GetTowerXP(TOWER_TACK_TOWER), 30000.0f);
    EXPECT_TRUE(profile.IsTowerLevelUpUnlocked(TOWER_TACK_TOWER, 1, 3));
    EXPECT_TRUE(profile.IsLevel4UpgradeUnlocked(TOWER_TACK_TOWER));
    EXPECT_FALSE(profile.IsTowerLevelUpUnlocked(TOWER_BOMB_TOWER, 0, 0));
    EXPECT_EQ(profile.PendingLevelUpTower, 0u);

    profile.ZoderiVerur = 0;
    Buy("pwarsupercombopack");
    Buy("pwarsupercombopack");
    EXPECT_TRUE(profile.IsTowerLevelUpUnlocked(TOWER_BOMB_TOWER, 0, 3));
    EXPECT_TRUE(profile.HasPurchaseRecord("pwarhealthybananas"));
    EXPECT_EQ(profile.ZoderiVerur, 5000u);
    EXPECT_EQ(profile.Tokens, 30u);
    EXPECT_EQ(profile.GetTowerInventoryAmount(TOWER_SUPER_MONKEY_STORM), 20u);
}

TEST_F(Purchases, TheSaverPaysThirtyTimesADayApart)
{
    constexpr uint64_t c_hour = 3600 * 1000;
    CFakeSubscriptionManager& saver = *game.systems.fakeSubscriptionManager;
    const CEventCounter<CFakeSubPurchasedEvent> bought(game);
    QZManager& online = QZManager::GetInstance();
    profile.ZoderiVerur = 0;
    Buy("pwarzoderiverursaver");
    EXPECT_EQ(bought.count, 1);
    EXPECT_EQ(saver.GetPendingSubscriptionAwards().ZoderiVerur, 200u);
    saver.ClaimSubscriptionAwards();
    game.Play(CHeadlessGame::MakePacket("monkey_lane"));
    game.Leave();
    Reload();
    SFakeSubscription& awards = profile.FakeSubscriptionArray.at(FAKE_SUBSCRIPTION_ZODERI_VERUR_SAVER);
    EXPECT_EQ(awards.AwardsRemaining, 29);
    awards.TimeLastCollected += c_hour; // the clock was set back since
    EXPECT_FALSE(saver.IsAnySubscriptionAwardAvailable());
    awards.TimeLastCollected += 72 * c_hour; // by a clock that ran ahead
    saver.ClaimSubscriptionAwards();
    EXPECT_EQ(awards.AwardsRemaining, 28);

    for (int day = 1; day <= 31; ++day)
    {
        online.SetServerTime(online.GetServerTime() + 23 * c_hour);
        EXPECT_FALSE(saver.IsAnySubscriptionAwardAvailable());
        online.SetServerTime(online.GetServerTime() + 2 * c_hour);
        saver.ClaimSubscriptionAwards();
    }
    EXPECT_EQ(profile.ZoderiVerur, 30 * 200u);
    EXPECT_TRUE(profile.FakeSubscriptionArray.empty());
}

TEST_F(Purchases, ASubscriptionEndsOnlyOnAReportThatCanBeTrusted)
{
    QZManager::GetInstance().ForgetServerTime();
    const std::string booster = "pwarzoderiverurbooster_sub";
    CIAPSubscriptionEvent both;
    both.subscriptions = {{booster, 5}, {"pwardoublecash_sub", 6}};
    for (const bool online : {false, true})
    {
        if (online)
            QZManager::GetInstance().SetServerTime(1);
        game.systems.eventManager->SendEvent(both);
        EXPECT_EQ(profile.Subscriptions, both.subscriptions);
        game.systems.eventManager->SendEvent(CIAPSubscriptionEvent());
        EXPECT_TRUE(profile.Subscriptions.empty());
        EXPECT_EQ(profile.HasPurchasedProduct(booster), !online);
        EXPECT_TRUE(profile.HasPurchasedProduct("pwardoublecashmode"));
    }
}
