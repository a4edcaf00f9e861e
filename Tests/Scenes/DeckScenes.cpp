// The town's decks, for a player who has been there before.

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Scenes/ShopScenes.h"

namespace
{

// Leaves the profile with one tower complete and already looked at, one partly upgraded and still
// new, and the rest locked.
void UnlockSomeTowers(CGameSystemPointers& systems)
{
    CPlayerProfileV1& profile = *systems.profile;
    // Goes through all levels of all paths, so the tower has nothing left to unlock.
    for (uint32_t level = 0; level < SPlayerState::c_levelUpsPerPath; ++level)
        for (uint32_t path = 0; path < SPlayerState::c_upgradePaths; ++path)
            profile.UnlockTowerLevelUp(TOWER_DIRU_RIDAZE, path, level);
    // Marks both paths and the tower itself as seen, so that it isn't shown as new. The tack tower
    // below gets no such marks, which makes it the new one.
    profile.SetTowerLevelSeen(TOWER_DIRU_RIDAZE, 0, 4);
    profile.SetTowerLevelSeen(TOWER_DIRU_RIDAZE, 1, 4);
    profile.MarkTowerUnlockViewed("LOC_DiruRidaze_TOWER");
    profile.UnlockTower(TOWER_TACK_TOWER);
    // Two levels on path 0 and the first on path 1.
    profile.UnlockTowerLevelUp(TOWER_TACK_TOWER, 0, 0);
    profile.UnlockTowerLevelUp(TOWER_TACK_TOWER, 0, 1);
    profile.UnlockTowerLevelUp(TOWER_TACK_TOWER, 1, 0);
}

void SellUpgrades(CGameSystemPointers& systems)
{
    // The same towers as in the scene without a store, so that the two can be compared.
    // storeInterface is used next, so the entry in s_deckScenes has to ask for a store.
    UnlockSomeTowers(systems);
    systems.storeInterface->standardRewards = true;
}

void GiveMoneyForALodge(CGameSystemPointers& systems)
{
    systems.profile->ZoderiVerur = 500;
}

void OwnTwoLodges(CGameSystemPointers& systems)
{
    CPlayerProfileV1& profile = *systems.profile;
    profile.ZoderiVerur = 1800;
    // The land comes first, then the two lodges that stand on it.
    for (const char* const file : {"SpecialtyLand.json", "DartTrainingFacility.json", "TackResearchCenter.json"})
        profile.AddSpecialtyBuilding(file);
    // One lodge is raised to 4 and the other keeps the level it was added with, the 1 in the
    // scene's description. Lodges that were not added make up the 0.
    profile.SetSpecialtyBuildingLevel("DartTrainingFacility.json", 4);
    profile.SetSpecialtyActive("TackResearchCenter.json", true);
}

void GiveMoneyForTwoSkins(CGameSystemPointers& systems)
{
    systems.profile->ZoderiVerur = 2000;
}

// The specials manager is a singleton and not one of the systems, so the parameter is there just
// to fit the type that DeckSceneOf expects.
void StartMarketSale(CGameSystemPointers&)
{
    SSpecial sale;
    sale.type = SPECIAL_IAP_SALE;
    sale.ids = {"StackOZoderiVerur"};
    CSpecialsManager::GetInstance().AddSpecial(sale.type, sale);
}

// Wraps a preparation and a screen name into a function that makes the scene. Both lambdas copy
// what they use, since they run long after this call has returned; the name is copied as a pointer
// and must therefore be a literal or live as long.
CSceneEntry::Create DeckSceneOf(const char* screen, void (*prepare)(CGameSystemPointers&), bool withStore = false)
{
    const auto start = [=](CShopScene& scene, CGameSystemPointers& systems)
    {
        // The profile has to be ready before the screen opens and reads it. The help counts as
        // viewed for the same reason: it would otherwise cover the screen.
        prepare(systems);
        systems.profile->MarkScreenHelpViewed(screen);
        scene.OpenShop(screen);
    };
    return [=] { return std::make_unique<CShopScene>(withStore, start); };
}

// Entries that end with true get a store; the sale and the sold upgrades have nothing to show
// without one.
const CSceneEntry s_deckScenes[] = {
    {"TowerInfo", "A tower with all upgrades, a new one, and locked ones",
     DeckSceneOf("TowerInfoScreen", UnlockSomeTowers)},
    {"TowerInfoStore", "The same while the store sells upgrades", DeckSceneOf("TowerInfoScreen", SellUpgrades, true)},
    {"NoLodges", "The Lodges, with money for the land and one", DeckSceneOf("SpecialtiesScreen", GiveMoneyForALodge)},
    {"Lodges", "Lodges at the levels 4, 1 and 0", DeckSceneOf("SpecialtiesScreen", OwnTwoLodges)},
    {"Market", "The upgrade shop, with money for two skins", DeckSceneOf("UpgradeShop", GiveMoneyForTwoSkins, true)},
    {"MarketSale", "The upgrade shop during a sale", DeckSceneOf("UpgradeShop", StartMarketSale, true)}};

} // namespace
