#include "Game/Managers/Purchases.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/FakeSubscriptionManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/ProductCatalogue.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BasicTowers.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Platform/dialogs.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr const char* c_doubleCashMode = "pwardoublecashmode";
constexpr const char* c_healthyBananas = "pwarhealthybananas";
constexpr const char* c_biggerBeacons = "pwarbiggerbeacons";
constexpr const char* c_superComboPack = "pwarsupercombopack";
constexpr const char* c_doubleCashSubscription = "pwardoublecash_sub";
constexpr const char* c_boosterSubscription = "pwarzoderiverurbooster_sub";

constexpr uint32_t c_comboPackAgents = 20;

struct SProductWorth
{
    std::string_view productId;
    uint32_t zoderiVerur = 0;
    uint32_t tokens = 0;
};

constexpr SProductWorth c_productWorths[] = {{"pwarzoderiverur", 500, 0},
                                             {"pwarstashozoderiverur", 1500, 0},
                                             {"pwarbundleozoderiverur", 2500, 0},
                                             {"pwarpileozoderiverur", 4250, 0},
                                             {"pwarpileozoderiverur_sale", 4250, 0},
                                             {"pwarvaultozoderiverur", 18000, 0},
                                             {"pwarvaultozoderiverur_sale", 18000, 0},
                                             {"pwarmountainozoderiverur", 50000, 0},
                                             {"pwarhandfulotokens", 0, 5},
                                             {"pwarstashotokens", 0, 12},
                                             {"pwarbundleotokens", 0, 18},
                                             {"pwarpileotokens", 0, 30},
                                             {"pwarvaultotokens", 0, 65},
                                             {c_superComboPack, 5000, 30}};

SProductWorth GetProductWorth(std::string_view productId)
{
    const auto found = std::ranges::find(c_productWorths, productId, &SProductWorth::productId);
    return found == std::end(c_productWorths) ? SProductWorth() : *found;
}

} // namespace

uint32_t GetZoderiVerurAmountForProduct(std::string_view productId)
{
    return GetProductWorth(productId).zoderiVerur;
}

uint32_t GetTokenAmountForProduct(std::string_view productId)
{
    return GetProductWorth(productId).tokens;
}

std::vector<SProductInfo> GetStoreProducts()
{
    std::vector<SProductInfo> products;
    for (const SProductCatalogueEntry& entry : GetProductCatalogue())
    {
        SProductInfo& product = products.emplace_back();
        product.productId = entry.productId;
        product.displayPrice = product.rawPrice = entry.defaultPrice;
        product.platformId = entry.platformId;
        product.consumable = entry.consumable;
        product.subscription = entry.subscription;
    }
    return products;
}

CPurchases::CPurchases(CGameSystemPointers& systems) : m_systems(systems)
{
    if (systems.storeInterface)
        systems.storeInterface->AddDelegate(this);
    Subscribe(systems.eventManager);
}

CPurchases::~CPurchases()
{
    if (m_systems.storeInterface)
        m_systems.storeInterface->RemoveDelegate(this);
}

void CPurchases::PurchaseFailed(const SPurchaseError& error)
{
    ShowMessageBox(error.message, m_systems.loc->GetText(c_textPurchaseFailed));
}

void CPurchases::ProductPurchased(const std::string& productId)
{
    CPlayerProfileV1& profile = *m_systems.profile;
    Grant(productId);
    profile.SaveNow(m_systems.fileIO);
    // What an earlier run left open comes without a shop that would tell.
    m_systems.eventManager->SendEvent(CZoderiVerurUpdated(profile.ZoderiVerur));
    m_systems.eventManager->SendEvent(CTokensUpdated(profile.Tokens));
}

// The service is there. Nothing could be bought before, so the first time all orders are those that an earlier run left
// open.
void CPurchases::ProductDataUpdated()
{
    const auto orders = m_systems.profile->PaidOrders; // an answer shortens the list
    if (std::exchange(m_hasAskedForOrders, true) || orders.empty())
        return;
    // The town sets the factor of all money, and may not have opened yet.
    CSpecialsManager::GetInstance().AddZoderiVerurBoosterSpecial(*m_systems.profile);
    for (const auto& [orderId, productId] : orders)
        m_systems.storeInterface->FinishOrder(orderId, productId);
}

void CPurchases::OrderPaid(const std::string& orderId, const std::string& productId)
{
    m_systems.profile->PaidOrders.emplace_back(orderId, productId);
    m_systems.profile->SaveNow(m_systems.fileIO);
}

// Not written yet: the file holds either the order or what was bought.
void CPurchases::OrderClosed(const std::string& orderId)
{
    std::erase_if(m_systems.profile->PaidOrders, [&](const auto& order) { return order.first == orderId; });
}

void CPurchases::Grant(const std::string& productId)
{
    const SProductWorth worth = GetProductWorth(productId);
    if (productId == "pwartowerlevelup")
        GrantTowerLevelUp();
    else if (productId == "pwarrankup")
        GrantRankUp();
    else if (productId == c_superComboPack)
        GrantSuperComboPack();
    else if (worth.zoderiVerur != 0)
        m_systems.profile->EarnZoderiVerur(worth.zoderiVerur, false);
    else if (worth.tokens != 0)
    {
        // As many as the shop's card shows.
        const float factor = CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_TOKENS_MODIFY);
        m_systems.profile->EarnTokens(Truncate<uint32_t>(static_cast<float>(worth.tokens) * factor));
    }
    else if (productId == "pwarzoderiverursaver")
    {
        m_systems.fakeSubscriptionManager->StartZoderiVerurSaver();
        m_systems.eventManager->SendEvent(CFakeSubPurchasedEvent());
    }
    else if (productId == c_doubleCashMode || productId == c_healthyBananas || productId == c_biggerBeacons)
        GrantPremiumItem(productId);
    else if (productId != c_doubleCashSubscription && productId != c_boosterSubscription) // these come by event
        QZLog("Product %s purchased without corresponding ID in app.", productId);
}

void CPurchases::GrantTowerLevelUp()
{
    const uint64_t type = std::exchange(m_systems.profile->PendingLevelUpTower, 0);
    if (type == 0)
        return;
    MaxOutTower(type);
    m_systems.profile->UnlockedLevel4Upgrades[type] = true;
}

void CPurchases::GrantRankUp()
{
    CPlayerProfileV1& profile = *m_systems.profile;
    const double missing = profile.NextRankXP - profile.RankXP;
    if (missing > 0.0 && profile.NextRankXP < SPlayerState::c_unreachableXP)
    {
        // The nearest float may fall just short of the rank.
        const auto nearest = static_cast<float>(missing);
        profile.AddXP(nearest < missing ? std::nextafter(nearest, SPlayerState::c_unreachableXP) : nearest);
        profile.KeepLevels();
    }
    m_systems.towerFactory->CheckForUnlocks(profile.Rank);
}

void CPurchases::GrantPremiumItem(const std::string& productId)
{
    m_systems.profile->RecordPurchase(productId);
    m_systems.profile->SetPurchasedProduct(productId, true);
    m_systems.towerFactory->needsRefresh = true;
}

// A purchase that is restored brings the lasting things again, but nothing that can be spent.
void CPurchases::GrantSuperComboPack()
{
    CPlayerProfileV1& profile = *m_systems.profile;
    const bool boughtBefore = profile.HasPurchaseRecord(c_superComboPack);
    for (const char* const productId : {c_superComboPack, c_healthyBananas, c_biggerBeacons})
        profile.RecordPurchase(productId);
    m_systems.towerFactory->needsRefresh = true;
    MaxOutBasicTowers();
    if (boughtBefore)
        return;
    profile.EarnZoderiVerur(GetZoderiVerurAmountForProduct(c_superComboPack), false);
    profile.EarnTokens(GetTokenAmountForProduct(c_superComboPack));
    const bool pro = profile.IsTowerAtMaxLevel(TOWER_SUPER_MONKEY_STORM);
    profile.AddTowerToInventory(pro ? TOWER_SUPER_MONKEY_STORM_PRO : TOWER_SUPER_MONKEY_STORM, c_comboPackAgents);
}

void CPurchases::MaxOutBasicTowers()
{
    for (const uint64_t type : c_basicTowers)
        MaxOutTower(type);
}

void CPurchases::MaxOutTower(uint64_t towerType)
{
    CPlayerProfileV1& profile = *m_systems.profile;
    for (uint32_t path = 0; path < SPlayerState::c_upgradePaths; ++path)
    {
        const auto& gateways = m_systems.towerFactory->GetTowerInfo(towerType)->upgradeGateways[path];
        if (!gateways.empty())
            profile.Levels.Towers[towerType] = std::max(profile.GetTowerXP(towerType), gateways.back().xp);
        for (uint32_t level = 0; level < SPlayerState::c_levelUpsPerPath; ++level)
            profile.UnlockTowerLevelUp(towerType, path, level);
    }
    profile.KeepLevels();
}

void CPurchases::HandleEvent(const CIAPSubscriptionEvent& event)
{
    CPlayerProfileV1& profile = *m_systems.profile;
    // Without the service the store's report may be incomplete.
    const bool isReportWhole = QZManager::GetInstance().IsServerTimeKnown();
    for (const auto& [productId, expiry] : profile.Subscriptions)
    {
        if (isReportWhole && !event.subscriptions.contains(productId))
            SetSubscriptionContent(productId, false);
    }
    for (const auto& [productId, expiry] : event.subscriptions)
        SetSubscriptionContent(productId, true);
    profile.Subscriptions = event.subscriptions;
    profile.Save(m_systems.fileIO);
}

void CPurchases::SetSubscriptionContent(const std::string& productId, bool active)
{
    CPlayerProfileV1& profile = *m_systems.profile;
    if (productId == c_doubleCashSubscription)
    {
        if (active) // and for good
            GrantPremiumItem(c_doubleCashMode);
    }
    else if (productId != c_boosterSubscription)
        QZLog("Unhandled subscription id: %s.", productId);
    else if (profile.HasPurchasedProduct(productId) != active)
    {
        profile.SetPurchasedProduct(productId, active);
        m_systems.towerFactory->needsRefresh = true;
        CSpecialsManager::GetInstance().AddZoderiVerurBoosterSpecial(profile);
    }
}
