/*
 * Fills a deck with shop cards from UpgradeShop.json and from the store's currency offers, and
 * carries out what their buttons ask. Init adds the cards, then marks what the profile owns, then
 * picks the card to start at. A press acts on the centred card: its switch puts a skin on or off,
 * a card with a cost of its own asks first and reaches Buy, and the others go to m_store, whose
 * callback ends in ProductPurchased. The profile holds the state, so purchases and switches finish
 * in RefreshCards, which works out the look of the cards from it anew.
 */
#include "Game/Screens/Generic/Menu/Decks/UpgradeShopScreen.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/ProductCatalogue.h"
#include "Game/Managers/Purchases.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/ShopItemCard.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ItemList.h"
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"
#include "Game/Screens/Generic/Menu/Store/StoreErrand.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

namespace
{

constexpr const char* c_skinType = "Skin";
constexpr float c_shopIconHeight = 76.0f;
constexpr float c_shopIconRise = 10.0f;

// Null for what is no skin.
const SProjectileSkinInfo* FindSkin(const CGameSystemPointers& systems, const std::string& productId)
{
    // Skins are looked up by the catalogue entry's name, not by the id, so an id has to pass
    // through the catalogue first. An id that the catalogue lacks gives null too.
    const SProductCatalogueEntry* const product = FindProductInfo(productId);
    return product ? systems.towerSkins->GetInfo(product->name, false) : nullptr;
}

// A skin's name holds that of its tower: at its end in English, at its beginning in Portuguese.
std::string PutTowerOnOneLine(std::string skin, const std::string& tower)
{
    // The one character between the two parts turns into the line break. "Gold Cannon" with
    // "Cannon" is found at 5, so the space at 4 goes; "Cannon Gold" is found at 0, so the space at
    // 6 goes. A skin without the tower's name, or named just like it, stays as it is.
    const size_t start = skin.find(tower);
    const size_t gap = start == 0 ? tower.size() : start - 1;
    if (start != std::string::npos && gap < skin.size())
        skin[gap] = '\n';
    return skin;
}

} // namespace

CUpgradeShopScreen::CUpgradeShopScreen(CGameSystemPointers* systems) : CAskingShopScreen(systems, "UpgradeShop") {}

CUpgradeShopScreen::~CUpgradeShopScreen() = default;

void CUpgradeShopScreen::PreloadAssets()
{
    CDeckShopScreen::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "premium_store_building");
}

void CUpgradeShopScreen::Init(const IScreenData* data)
{
    CDeckShopScreen::Init(data);
    // The event only sets m_awardDue; Process shows the award when the screen is free for it.
    CObserver<CFakeSubPurchasedEvent>::Subscribe(eventManager);
    m_store = std::make_unique<CStoreErrand>(*this, m_gameSystems, [this](const std::string&) { ProductPurchased(); });
    CreateShopFurniture("LOC_UPGRADE_SHOP_TITLE");
    ReadItemList(fileIO, "Assets/JSON/ScreenDefinitions/MainMenu/UpgradeShop.json",
                 [this](const JSON_PropertyReader& item) { AddItem(item); });
    // The packs follow the goods of the JSON file, and FindFirstOffer searches in this order.
    for (const auto& offers : {GetZoderiVerurOffers(*this), GetTokenOffers(*this)})
        for (const SShopOffer& offer : offers)
            AddPack(offer);
    RefreshCards(false);
    StartAtCard(FindFirstOffer());
}

void CUpgradeShopScreen::Uninit()
{
    // The errand holds a callback into this screen, so it goes before the base class takes the
    // screen down.
    m_store.reset();
    CAskingShopScreen::Uninit();
}

// The cards

void CUpgradeShopScreen::AddItem(const JSON_PropertyReader& item)
{
    std::string name, icon;
    item.GetValue(name, "Type");
    const SProductCatalogueEntry* const product = FindProductInfo(name);
    // A Type without a product ends the reading with an exception, so a spelling mistake in the
    // JSON file shows at once and not as a card that sells nothing.
    if (!product)
        throw JSON_PropertyException("Type", "There is no product " + name);
    // A skin takes its icon, texts and cost from the skin data, so "Icon" is read for other goods
    // only.
    if (FindSkin(*m_gameSystems, product->productId))
        return AddSkin(*product);

    // The text keys are made from Type: a product X needs both LOC_SHOP_X and LOC_SHOP_DESC_X. The
    // second may hold a place for the amount, which is put in with its digits grouped.
    item.GetValue(icon, "Icon");
    const uint32_t zoderiVerur = GetPaidZoderiVerur(GetZoderiVerurAmountForProduct(product->productId));
    AddCard(textureManager->GetSpriteInfoPtr("premium_store_building", icon), "", "LOC_SHOP_" + name,
            StringHelper::Format(loc->GetText("LOC_SHOP_DESC_" + name), GroupDigits(*loc, zoderiVerur)),
            product->productId, GetStorePrice(*this, *product, product->defaultPrice));
}

// The product must be a skin, as the result of FindSkin is used unchecked; AddItem has tested it.
void CUpgradeShopScreen::AddSkin(const SProductCatalogueEntry& product)
{
    const SProjectileSkinInfo& skin = *FindSkin(*m_gameSystems, product.productId);
    const CTowerFactory& towers = *m_gameSystems->towerFactory;
    const std::string tower = towers.GetTowerName(towers.GetTypeByName(skin.requiresTower));
    CShopItemCard& card =
        AddCard(textureManager->GetSpriteInfoPtr("premium_store_building", skin.displayIcon), c_skinType,
                "LOC_SKIN_" + skin.id, StringHelper::Format(loc->GetText("LOC_SKIN_DESC"), tower), product.productId,
                FormatZoderiVerur(static_cast<uint64_t>(skin.cost)));
    // A cost of zero or more is what makes ButtonPressed ask and Buy charge the profile, where
    // other cards go to the store. GetPrice reads it as well.
    card.zoderiVerurCost = static_cast<int>(skin.cost);
    card.UpdatePriceCurrency();
    // Only the title on the card gets the line break. The question before buying uses titleTextId
    // and so the unbroken text.
    card.SetTitle(PutTowerOnOneLine(GetText(static_cast<unsigned int>(card.titleTextId)), tower), false);
}

void CUpgradeShopScreen::AddPack(const SShopOffer& offer)
{
    // The kind of offer becomes the card's productType, which FindFirstOffer compares with
    // "Token".
    CShopItemCard& card = AddCard(textureManager->GetSpriteInfoPtr("shared_sheet", offer.icon), offer.productKind,
                                  offer.displayNameKey, offer.description, offer.storeId, offer.priceText);
    card.SetPriceText(offer.offerText);
    // An offer counts as a sale when it brings a regular price to compare with.
    card.SetSaleState(!offer.regularPriceText.empty(), offer.regularPriceText);
    // The booster that everybody has needs no badge: it would read "x1".
    if (offer.productKind == "ZoderiVerur" &&
        CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY) >= 2.0f)
        card.AttachIconBadge(CreateMultiplierBadge(0.0f, 0.0f));
}

CShopItemCard& CUpgradeShopScreen::AddCard(SSpriteInfo* icon, const std::string& productType,
                                           const std::string& titleKey, const std::string& description,
                                           const std::string& productId, const std::string& price)
{
    // In a holder, so that a badge keeps its size and place.
    auto* const holder = new CBasePositionableObject;
    // Scaled to a common height whatever the size of the sprite: one of 152 gets 76 / 152 = 0.5. A
    // sprite without height keeps its scale, as the division would fail.
    CSprite* const picture = AddNode<CSprite>(*holder, icon, false, 0.0f, -c_shopIconRise);
    if (picture->GetHeight() > 0.0f)
        picture->SetUniformScale(c_shopIconHeight / picture->GetHeight());
    auto* const card = new CShopItemCard(holder, productType, GetTextId(titleKey), icon, description, productId,
                                         productId, price, productType == c_skinType, m_font30,
                                         NewLayout(*this, "wooden_card_w_large_parch.json"), m_gameSystems, this);
    m_deck->AddItem(card);
    return *card;
}

CShopItemCard& CUpgradeShopScreen::GetCard(int index) const
{
    // The cast relies on AddCard filling the deck with CShopItemCard alone. A card of another type
    // in m_deck would break it and the loops that use it.
    return static_cast<CShopItemCard&>(*m_deck->GetCard(index));
}

// What is on sale, or the packs of tokens while these count double.
int CUpgradeShopScreen::FindFirstOffer() const
{
    // A value above 1 means a bonus. The first card that meets either condition wins, so a sale
    // further back in the deck does not beat an earlier pack of tokens. Without a match the deck
    // starts at its first card.
    const bool moreTokens = CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_TOKENS_MODIFY) > 1.0f;
    for (int index = 0; index < m_deck->GetItemCount(); ++index)
        if (const CShopItemCard& card = GetCard(index); card.onSale || (moreTokens && card.productType == "Token"))
            return index;
    return 0;
}

// The saver counts as bought while it still pays: a second one would begin anew. So does the next rank when there is
// none.
void CUpgradeShopScreen::RefreshCards(bool animate)
{
    const CPlayerProfileV1& profile = *m_gameSystems->profile;
    for (int index = 0; index < m_deck->GetItemCount(); ++index)
    {
        CShopItemCard& card = GetCard(index);
        const bool saves = card.productId == "pwarzoderiverursaver" && !profile.FakeSubscriptionArray.empty();
        const bool topRank = card.productId == "pwarrankup" && profile.NextRankXP >= SPlayerState::c_unreachableXP;
        // The profile keeps two facts apart: HasPurchaseRecord tells that a product is owned,
        // HasPurchasedProduct that its switch is on. A skin that is switched off therefore still
        // shows as bought.
        card.SetPurchased(saves || topRank || profile.HasPurchaseRecord(card.productId), animate);
        card.SetSelected(profile.HasPurchasedProduct(card.productId));
    }
}

// Buying and switching

void CUpgradeShopScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    const std::string& name = button->GetName();
    if (name != "CardButton" && name != "Toggle")
        return CAskingShopScreen::ButtonPressed(button, event);
    // The press belongs to the button, so the card must not take it for a tap and flip as well.
    SkipNextFlip();
    // The button does not tell which card it sits on; the centred card is taken to be its owner.
    CShopItemCard& card = GetCard(m_deck->GetCentredItem());
    if (name == "Toggle")
        SwitchSkin(card, !m_gameSystems->profile->HasPurchasedProduct(card.productId));
    else if (card.zoderiVerurCost >= 0)
        AskToBuy(card, card.titleTextId, card.description);
    else
        m_store->Buy(card.storeId, GetText(static_cast<unsigned int>(card.titleTextId)));
}

uint32_t CUpgradeShopScreen::GetPrice(const CCard& card) const
{
    // The cost must not be negative here, or the cast would make it a huge price. ButtonPressed
    // sends only cards with a cost of zero or more this way.
    return static_cast<uint32_t>(static_cast<const CShopItemCard&>(card).zoderiVerurCost);
}

void CUpgradeShopScreen::Buy(CCard& card)
{
    const auto& skin = static_cast<const CShopItemCard&>(card);
    // When the payment fails nothing has been recorded, and the skin stays unsold.
    if (!Pay(skin, skin.productId))
        return;
    // SwitchSkin saves the profile, so the record has to be made before it. A new skin goes on at
    // once.
    m_gameSystems->profile->RecordPurchase(skin.productId);
    SwitchSkin(skin, true);
}

// Goes through the whole catalogue and sets every skin of the same tower, which keeps it to one at
// a time. With skins A, B and C, switching B on writes off, on, off; switching B off leaves all
// three off. The card must be a skin's, as FindSkin's result is used unchecked.
void CUpgradeShopScreen::SwitchSkin(const CShopItemCard& card, bool on)
{
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    const std::string& tower = FindSkin(*m_gameSystems, card.productId)->requiresTower;
    for (const SProductCatalogueEntry& product : GetProductCatalogue())
    {
        if (const auto* const skin = FindSkin(*m_gameSystems, product.productId); skin && skin->requiresTower == tower)
            profile.SetPurchasedProduct(product.productId, on && product.productId == card.productId);
    }
    m_gameSystems->towerFactory->needsRefresh = true;
    profile.Save(fileIO);
    RefreshCards(true);
}

void CUpgradeShopScreen::ProductPurchased()
{
    // Sends the new balances to whoever displays them. Which product was bought does not matter
    // here, since the refresh covers the whole deck.
    eventManager->SendEvent(CZoderiVerurUpdated(m_gameSystems->profile->ZoderiVerur));
    eventManager->SendEvent(CTokensUpdated(m_gameSystems->profile->Tokens));
    C_GameSFXManager::GetInstance().Play(SOUND_BUY);
    RefreshCards(true);
}

// The saver's first award waits until the store's cover has gone.
void CUpgradeShopScreen::Process(const SGameTime& time)
{
    CAskingShopScreen::Process(time);
    // The order of the tests matters: std::exchange clears the flag, so it comes last. While
    // another screen lies on top or presses are not taken, the award stays due and is tried again
    // in the next frame.
    if (!m_children.empty() || !TakesPresses() || !std::exchange(m_awardDue, false))
        return;
    if (std::unique_ptr<CPlimbsBaseScreen> award = GetScreen("FakeSubscriptionAwardScreen", m_gameSystems))
        AddChild(std::move(award), nullptr, 0, -1.0f);
}

void CUpgradeShopScreen::DescribeHelp(SInfoBoxPopUpData& help)
{
    help.titleTextId = GetTextId("LOC_UPGRADE_SHOP_TITLE");
    help.bodyTextId = GetTextId("LOC_UPGRADE_SHOP_HELP");
}
