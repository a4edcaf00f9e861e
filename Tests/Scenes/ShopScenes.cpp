/*
 * Opens the game's shops on a bare lawn, with a store that takes orders but approves them only
 * when told, and shows shop cards in different states. Activating a scene runs its start function,
 * which may first change the profile or add a special and then opens a shop or popup. The store
 * keeps the id of a purchase while the scene's Process counts frames, and the approval reaches the
 * purchases object as the store's delegate. The card scene builds a deck of its own and records
 * what is pressed.
 */
#include "Tests/Scenes/ShopScenes.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/ShopItemCard.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Screens.h"
#include "Tests/Scenes/Scene.h"

#include <utility>

namespace
{

// The specials manager is shared by the whole program and is not part of the scene's systems.
// Callers add the special first and open the popup after it, so that the popup finds it running.
void StartShopSpecial(eSpecialType type, float value, std::vector<std::string> ids = {})
{
    SSpecial special;
    special.type = type;
    special.value = value;
    special.ids = std::move(ids);
    CSpecialsManager::GetInstance().AddSpecial(type, special);
}

// The profile is filled before the screen opens, so the lab has these numbers from the start.
void OpenLab(CShopScene& scene, CGameSystemPointers& systems)
{
    systems.profile->Tokens = 5;
    systems.profile->AddLabXP("StartingLives", 3.0f);
    systems.profile->AddLabXP("AttackSpeed", 1000.0f);
    scene.OpenShop("MonkeyLabScreen");
}

void OpenAgents(CShopScene& scene, CGameSystemPointers& systems)
{
    systems.profile->ZoderiVerur = 150;
    systems.profile->Levels.Towers[TOWER_PLIMBBERRY_BUSH] = 3.0f;
    systems.profile->Levels.Towers[TOWER_RADADACTYL] = 1000.0f;
    scene.OpenShop("SpecialAgentScreen");
}

void OpenMoneyShop(CShopScene& scene, CGameSystemPointers&)
{
    scene.ShowShopPopup(&scene, nullptr, false);
}

void OpenMoneySale(CShopScene& scene, CGameSystemPointers& systems)
{
    StartShopSpecial(SPECIAL_IAP_SALE, 1.0f, {"StackOZoderiVerur", "PileOZoderiVerur"});
    OpenMoneyShop(scene, systems);
}

void OpenDoubledMoney(CShopScene& scene, CGameSystemPointers& systems)
{
    StartShopSpecial(SPECIAL_ZODERI_VERUR_MODIFY, 2.0f);
    OpenMoneyShop(scene, systems);
}

void OpenDoubledTokens(CShopScene& scene, CGameSystemPointers&)
{
    StartShopSpecial(SPECIAL_TOKENS_MODIFY, 2.0f);
    scene.ShowBuyPopup(&scene);
}

// Captures by copy, because the factory runs after these parameters are gone.
CSceneEntry::Create ShopSceneOf(bool withStore, CShopScene::Start start)
{
    return [=] { return std::make_unique<CShopScene>(withStore, start); };
}

const CSceneEntry s_shopScenes[] = {
    {"Cards", "A deck of cards in every state", [] { return std::make_unique<CCardsScene>(); }},
    {"Lab", "The lab, with five tokens to spend", ShopSceneOf(false, OpenLab)},
    {"AgentShop", "The agents' shop, with one Pro version earned", ShopSceneOf(false, OpenAgents)},
    {"MoneyShop", "Monkey money from a store that approves", ShopSceneOf(true, OpenMoneyShop)},
    {"MoneySale", "The same during a sale", ShopSceneOf(true, OpenMoneySale)},
    {"MoneyDoubled", "The same while money counts double", ShopSceneOf(true, OpenDoubledMoney)},
    {"TokenShop", "Tokens, while they count double", ShopSceneOf(true, OpenDoubledTokens)}};

} // namespace

CApprovingStore::CApprovingStore() : CStoreInterface(CApp::sm_pApp)
{
    // Init and RequestProductData do nothing in this store, so the product list and the ready
    // flags are set here.
    m_products = GetStoreProducts();
    m_productDataReady = m_purchasesEnabled = m_platformReady = true;
}

bool CApprovingStore::PurchaseProduct(const SProductInfo& product, const std::string&)
{
    // Holds one purchase at a time: another one before Approve would replace this id.
    m_pending = product.productId;
    NotifyPurchaseStarted();
    return true;
}

void CApprovingStore::Approve()
{
    // The exchange empties m_pending before the delegates are told, so a purchase that they start
    // in reply is kept. With nothing pending, nothing happens.
    if (!m_pending.empty())
        NotifyProductPurchased(std::exchange(m_pending, {}));
}

CShopScene::CShopScene(bool withStore, Start start)
    : CPlimbsBaseScreen("ShopScene", GetSceneSystems()), m_purchases(*m_gameSystems), m_withStore(withStore),
      m_start(std::move(start))
{
    m_store.AddDelegate(&m_purchases);
}

void CShopScene::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    // Set after the base's Init, so that this store has the last word. Without the flag the
    // pointer stays as the base left it.
    if (m_withStore)
        storeInterface = &m_store;
}

void CShopScene::Activate()
{
    CPlimbsBaseScreen::Activate();
    // CCardsScene passes nullptr, which makes an empty function that must not be called.
    if (m_start)
        m_start(*this, *m_gameSystems);
}

void CShopScene::Uninit()
{
    DestroyChildren(); // while their store is there
    CPlimbsBaseScreen::Uninit();
}

void CShopScene::OpenShop(const std::string& name)
{
    AddChild(GetScreen(name, m_gameSystems), nullptr, 0, -1.0f);
}

void CShopScene::Process(const SGameTime&)
{
    // Counts the frames in a row that have a loading screen. The test for exactly 30 approves once
    // per wait: the count goes on to 31 and beyond, and falls to 0 when the loading screen is
    // gone.
    m_framesWaited = FindChildByName("LoadingScreen") ? m_framesWaited + 1 : 0;
    if (m_framesWaited == 30)
        m_store.Approve();
}

void CShopScene::Draw()
{
    CColouredQuad lawn(256.0f, 192.0f, GetSeenSize().x, GetSeenSize().y);
    lawn.SetColour({124, 192, 74, 255});
    lawn.Draw(false);
}

void CCardsScene::PreloadAssets()
{
    for (const char* const sheet : {"shared_sheet", "newshared", "premium_store_building"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    for (const char* const font : {"oetztype_24", "oetztype_24_black_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void CCardsScene::Init(const IScreenData* data)
{
    CShopScene::Init(data);
    root.reset(new CBasePositionableObject);
    deck = AddNode<CDeck>(*root, *this, 256.0f, 192.0f, GetSeenSize().x, 220.0f);
    deck->CreateArrowButtons(this);
    deck->AddDelegate(this);
    const auto add = [this](const char* cell, const char* productId, bool toggles)
    {
        constexpr int c_textMoreHearts = 192;
        auto* const card =
            new CShopItemCard(new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", cell), false, 0.0f, 0.0f),
                              "", c_textMoreHearts, nullptr, "What it does stands on the back.", productId, productId,
                              "1.99", toggles, fontManager->GetFont("oetztype_24"),
                              NewLayout(*this, "wooden_card_w_large_parch.json"), m_gameSystems, this);
        deck->AddItem(card);
        return card;
    };
    // UpdatePriceCurrency takes no argument, so the cost has to be in the card before the call.
    CShopItemCard* const forMoney = add("lives_shared", "plain", false);
    forMoney->zoderiVerurCost = 300;
    forMoney->SetCardButtonLabel("$300");
    forMoney->UpdatePriceCurrency();
    CShopItemCard* const sale = add("amber_barrel", "sale", false);
    sale->SetSaleState(true, "2.99");
    sale->SetPriceText("A third off");
    // This card and the next get the same call and differ in the toggles flag.
    add("amber_sack", "bought", false)->SetPurchased(true, false);
    add("money_shared", "switch", true)->SetPurchased(true, false);
    add("seeds_pouch", "pwardoublecash_sub", false);
}

void CCardsScene::Uninit()
{
    // The cards were given pointers to the scene and its systems, so they go first.
    root.reset();
    CShopScene::Uninit();
}

void CCardsScene::ProcessInput(const SGameTime& time)
{
    PassInputToButtons(root.get(), time);
}

void CCardsScene::Process(const SGameTime& time)
{
    // Does not call CShopScene::Process: without a store there is no purchase to approve.
    root->ProcessTree(time);
}

void CCardsScene::Draw()
{
    CShopScene::Draw();
    root->Draw(true);
}

void CCardsScene::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    deck->HandleArrowEvent(button, event);
    if (event.event == BE_CLICK)
        clicks.push_back(button->GetName());
}

void CCardsScene::ItemSelected(CDynamicScroller*, int index)
{
    // Recorded even if the card does not turn, as when it is busy or not the current one.
    clicks.push_back("tap");
    if (CCard* const card = deck->GetCard(index); card->IsCurrent() && !card->IsBusy())
        card->Flip();
}
