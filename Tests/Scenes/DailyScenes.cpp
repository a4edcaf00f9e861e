/*
 * Registers two daily screens as scenes. Each entry makes a CShopScene without a store and gives
 * it one of the functions below, which fills the scene: one adds the flying reward as a child, the
 * other opens a whole screen.
 */
#include "Game/Managers/FakeSubscriptionManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Screens/Generic/Menu/MenuData.h"
#include "Game/Screens/Screens.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Scenes/ShopScenes.h"

// The daily screens that the town opens only with a store.

namespace
{

// The reward starts at (200, 250) and ends at (440, 25), so it flies 240 units to the right and
// 225 up.
void LetRewardFly(CShopScene& scene, CGameSystemPointers& systems)
{
    SCurrencyRewardScreenData flight;
    flight.amount = 12345;
    flight.startX = 200.0f;
    flight.startY = 250.0f;
    flight.endX = 440.0f;
    flight.endY = 25.0f;
    scene.AddChild(GetScreen("CurrencyRewardScreen", &systems), &flight, 0, -1.0f);
}

void OpenSaverAward(CShopScene& scene, CGameSystemPointers& systems)
{
    // Started before the screen opens, so that there is a first award to show.
    systems.fakeSubscriptionManager->StartZoderiVerurSaver();
    scene.OpenShop("FakeSubscriptionAwardScreen");
}

const CSceneEntry s_dailyScenes[] = {
    {"CurrencyReward", "Monkey money flies to its corner",
     [] { return std::make_unique<CShopScene>(false, LetRewardFly); }},
    {"SaverAward", "The saver's first award", [] { return std::make_unique<CShopScene>(false, OpenSaverAward); }}};

} // namespace
