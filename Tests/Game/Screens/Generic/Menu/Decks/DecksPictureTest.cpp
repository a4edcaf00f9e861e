#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Managers/ProductCatalogue.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/DeckPair.h"
#include "Game/Objects/UI/Cards/ShopItemCard.h"
#include "Game/Objects/UI/Cards/TowerCards.h"
#include "Game/Screens/Generic/Menu/Decks/SpecialtiesScreen.h"
#include "Game/Screens/Generic/Menu/Decks/TowerInfoScreen.h"
#include "Game/Screens/Screens.h"
#include "Tests/Game/Screens/Generic/Game/Overlays/PlayedGameFixture.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

constexpr const char* c_burrBarn = "DartTrainingFacility.json";
constexpr const char* c_cooperage = "TackResearchCenter.json";
constexpr CVec2 c_middleOfCard = {256.0f, 150.0f};
constexpr CVec2 c_buttonOfCard = {256.0f, 275.0f};

class TownDecks : public testing::Test
{
protected:
    template <class Screen> Screen& Enter(const std::string& scene, const std::string& name)
    {
        EXPECT_TRUE(runner.Open(scene)) << runner.GetError();
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        profile = systems->profile;
        EXPECT_TRUE(runner.WaitForScreen(name)) << runner.GetError();
        runner.Step(60);
        return dynamic_cast<Screen&>(*runner.GetScene()->FindChildByName(name));
    }

    void Click(CVec2 point)
    {
        runner.Click(point.x, point.y);
        runner.Step(45);
    }

    void Press(const std::string& button)
    {
        ASSERT_TRUE(runner.PressButton(button)) << runner.GetError();
        runner.Step(45);
    }

    void BuyCurrent()
    {
        Click(c_buttonOfCard);
        Press("BuyYes");
    }

    void TurnTo(CDeck& deck, int index)
    {
        deck.ScrollTo(index);
        runner.Step(90);
    }

    void StartGame()
    {
        profile->TipsSeen = TIP_ALL;
        profile->SaveNow(systems->fileIO); // a game begins by loading it
        HandOver(systems, "GameScreen", std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane")));
        runner.Step(2);
        ASSERT_TRUE(runner.WaitForScreen("GameHudScreen")) << runner.GetError();
    }

    bool IsAsking() const { return systems->screenManager->FindScreenByName("BuyPopup") != nullptr; }

    CSceneRunner runner{{512, 384}};
    CGameSystemPointers* systems = nullptr;
    CPlayerProfileV1* profile = nullptr;
};

TEST_F(TownDecks, LandAndLodgeBoughtWithExactlyTheirPriceLeaveNothingAndTheLodgeActs)
{
    CDeck& deck = *Enter<CSpecialtiesScreen>("NoLodges", "SpecialtiesScreen").GetDeck();
    TurnTo(deck, 1);
    Click(c_buttonOfCard); // without the land it is only a tap on the card
    EXPECT_FALSE(IsAsking());
    Click(c_buttonOfCard); // and so on the first tier
    EXPECT_FALSE(IsAsking());

    TurnTo(deck, 0);
    Click(c_buttonOfCard);
    Press("BuyNo");
    EXPECT_EQ(profile->ZoderiVerur, 500u);
    systems->dailyQuestManager->ClearActiveQuests();
    profile->SetQuestProgress("LONG_LODGE", false, 0, 0);
    systems->dailyQuestManager->PopulateQuestsFromProfile();
    BuyCurrent();
    TurnTo(deck, 1);
    BuyCurrent();
    EXPECT_EQ(systems->dailyQuestManager->GetActiveQuests().back()->progress, 1) << "the land is no Lodge";
    EXPECT_EQ(profile->ZoderiVerur, 0u);
    EXPECT_EQ(profile->GetSpecialtyBuildingLevel(c_burrBarn), 1u);
    TurnTo(deck, 2);
    Click(c_buttonOfCard);
    EXPECT_FALSE(IsAsking());

    StartGame();
    const auto getCost = [this]
    {
        const STowerInfo& info = *systems->towerFactory->GetTowerInfo(TOWER_DIRU_RIDAZE);
        return systems->gameRules->GetTowerCost(*info.prototype, info);
    };
    const int32_t withLodge = getCost();
    profile->SetSpecialtyActive(c_burrBarn, false);
    systems->towerFactory->needsRefresh = true;
    StartGame();
    EXPECT_LT(withLodge, getCost());
}

TEST_F(TownDecks, OnlyTheSwitchPutsAnotherLodgeOnAndItIsDeafUnderADialog)
{
    CSpecialtiesScreen& screen = Enter<CSpecialtiesScreen>("Lodges", "SpecialtiesScreen");
    TurnTo(*screen.GetDeck(), 1);
    Click(c_buttonOfCard);
    EXPECT_EQ(profile->Upgrades.Specialties, std::vector<std::string>{c_burrBarn});
    EXPECT_FALSE(IsAsking());
    EXPECT_FALSE(screen.GetDecks().IsShowingBack());
    TurnTo(*screen.GetDeck(), 3);
    BuyCurrent();
    EXPECT_EQ(profile->GetSpecialtyBuildingLevel("BombingRange.json"), 1u);
    EXPECT_EQ(profile->Upgrades.Specialties, std::vector<std::string>{c_burrBarn});

    screen.ShowShopPopup(&screen, nullptr, false);
    runner.Step(45);
    Click(c_buttonOfCard + CVec2(60.0f, 12.0f));
    EXPECT_TRUE(profile->IsSpecialtyActive(c_burrBarn));
    EXPECT_EQ(profile->ZoderiVerur, 1500u);
}

TEST_F(TownDecks, OnlyTheNextTierIsSoldAndTheLightsGrowWhenTheLodgeComesBack)
{
    CSpecialtiesScreen& screen = Enter<CSpecialtiesScreen>("Lodges", "SpecialtiesScreen");
    const auto countLights = [this]
    {
        const SPicture picture = runner.TakePicture();
        return std::ranges::count_if(std::array{208, 240, 272, 304},
                                     [&](int x) { return picture.At(x, 243).g > picture.At(x, 243).r + 50; });
    };
    EXPECT_EQ(countLights(), 1);

    Click(c_middleOfCard);
    CDeck& tiers = screen.GetDecks().GetShownDeck();
    EXPECT_EQ(tiers.GetCentredItem(), 1);
    BuyCurrent();
    TurnTo(tiers, 3);
    Click(c_buttonOfCard); // a tap on the card, which leads back
    EXPECT_FALSE(IsAsking());
    Click(c_middleOfCard);
    BuyCurrent();
    EXPECT_EQ(profile->GetSpecialtyBuildingLevel(c_cooperage), 3u);
    EXPECT_EQ(profile->ZoderiVerur, 0u);

    runner.PressKey(KEY_ESCAPE);
    runner.Step(120);
    EXPECT_EQ(countLights(), 3);
}

TEST_F(TownDecks, TheTowersOpenAtTheirNewsMarkItAsSeenAndSellUpgrades)
{
    CDeck& deck = Enter<CTowerInfoScreen>("TowerInfoStore", "TowerInfoScreen").GetDecks().GetShownDeck();
    EXPECT_EQ(static_cast<CTowerInfoItem*>(deck.GetCurrentCard())->towerType, TOWER_TACK_TOWER);
    EXPECT_TRUE(profile->IsTowerUnlockViewed(systems->towerFactory->GetTowerNameLocKey(TOWER_TACK_TOWER)));
    EXPECT_EQ(profile->GetTowerLevelSeen(TOWER_TACK_TOWER, 0), 2);
    EXPECT_EQ(profile->GetTowerLevelSeen(TOWER_TACK_TOWER, 1), 1);

    Click(c_buttonOfCard);
    ASSERT_TRUE(runner.WaitForScreenToClose("LoadingScreen")) << runner.GetError();
    runner.Step(2);
    EXPECT_EQ(profile->GetTowerLevelSeen(TOWER_TACK_TOWER, 1), 4);
}

TEST_F(TownDecks, TheTowerInformationHoldsARunningRoundAndLetsItGoOn)
{
    Enter<CSpecialtiesScreen>("NoLodges", "SpecialtiesScreen");
    StartGame();
    Press("StartRound");
    runner.Step(60);
    const auto findLeader = [this] { return systems->plimbManager->GetObjects().front()->GetXY(); };
    const auto transitionsBefore = systems->transitions->GetCount();
    Press("Info");
    ASSERT_TRUE(runner.WaitForScreen("TowerInfoScreen")) << runner.GetError();
    runner.Step(30);
    const CVec2 held = findLeader();
    Click(c_middleOfCard);
    EXPECT_EQ(findLeader(), held);
    Press("Close"); // the upgrades
    Press("Close");
    EXPECT_NE(findLeader(), held);
    EXPECT_EQ(systems->transitions->GetCount(), transitionsBefore);
}

TEST_F(TownDecks, ASkinIsWornWhileItIsBoughtAndSwitchedOnOneATower)
{
    CDeck& deck = *Enter<CDeckShopScreen>("Market", "UpgradeShop").GetDeck();
    const std::string medieval = FindProductInfo("MedievalDiruRidaze")->productId;
    BuyCurrent();
    TurnTo(deck, 1);
    BuyCurrent();
    EXPECT_EQ(profile->ZoderiVerur, 0u);
    EXPECT_EQ(profile->PremiumUpgrades, std::vector{FindProductInfo("HalloweenDiruRidaze")->productId});
    TurnTo(deck, 0);
    Click(c_buttonOfCard);
    EXPECT_EQ(profile->PremiumUpgrades, std::vector{medieval});

    const auto look = [this]
    { return systems->towerFactory->GetTowerInfo(TOWER_DIRU_RIDAZE)->upgradeLooks[0][3][2]->name; };
    StartGame();
    EXPECT_EQ(look(), "MedievalDiruRidaze_burr_tosser_a.json");
    EXPECT_EQ(systems->textureManager->GetSpriteInfoPtr("tower_skins", "blossom_white")->texture->state,
              eTextureState::Ready);
    profile->SetPurchasedProduct(medieval, false);
    StartGame();
    EXPECT_EQ(look(), "burr_tosser_a.json");
}

TEST_F(TownDecks, TheMarketHasEverySkinOfTheCatalogueAndSellsThroughTheStore)
{
    CDeck& deck = *Enter<CDeckShopScreen>("Market", "UpgradeShop").GetDeck();
    const auto findCard = [&](const std::string& productId) -> CShopItemCard*
    {
        for (CBaseScrollerItem* const item : deck.GetItems())
            if (auto* const card = static_cast<CShopItemCard*>(item); card->productId == productId)
                return card;
        return nullptr;
    };
    for (const SProductCatalogueEntry& product : GetProductCatalogue())
    {
        if (!product.platformId.starts_with("DLC_") || product.name.ends_with("Sale"))
            continue;
        const CShopItemCard* const card = findCard(product.productId);
        EXPECT_TRUE(card && card->zoderiVerurCost == 1000 && card->titleTextId != 0) << product.name;
    }

    const CShopItemCard& hamper = *findCard("pwarsupercombopack");
    TurnTo(deck, hamper.index);
    Click(c_buttonOfCard);
    ASSERT_TRUE(runner.WaitForScreenToClose("LoadingScreen")) << runner.GetError();
    EXPECT_TRUE(hamper.purchased);
    EXPECT_EQ(profile->ZoderiVerur, 7000u);
    EXPECT_NE(hamper.description.find("5,000 Amber"), std::string::npos) << hamper.description;
}

} // namespace
