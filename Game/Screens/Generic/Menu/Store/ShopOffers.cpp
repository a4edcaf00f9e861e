/*
 * Turns the packs of PremiumShop.json, and the two kinds of goods sold inside a game, into offers
 * whose texts are ready to be shown. A pack is described first, then checked against the product
 * settings, then priced, and dropped if one of the last two steps fails. Nothing is kept between
 * calls: settings, running events and store prices are asked for anew, so a list is true for the
 * moment it was made. Lives and cash take a shorter way, with a fixed price and no store.
 */
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"

#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Networking/QZAPI/QZSKUSettings.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Managers/ProductCatalogue.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ItemList.h"

#include <algorithm>
#include <optional>

namespace
{

constexpr size_t c_cardsThatFit = 4;

// How the packs of one currency are read and described; the numbers are those of texts.
struct SPackKind
{
    const char* productType;
    const char* generatedDescription;
    unsigned int description;
    unsigned int descriptionWithBonus;
    unsigned int purchaseWord;
    unsigned int offerWord;
    eSpecialType factor;
    bool isMoney; // which has sales, and shows the amount of any other day under a badge for the event's factor
};
constexpr SPackKind c_moneyPacks = {"ZoderiVerur", "ZoderiVerurValue",          1329, 1330, 406,
                                    407,           SPECIAL_ZODERI_VERUR_MODIFY, true};
constexpr SPackKind c_tokenPacks = {"Token", "TokenValue", 1331, 1332, 408, 408, SPECIAL_TOKENS_MODIFY, false};

// Sold for monkey money at a fixed price. The kind becomes both the product kind and the store id
// of the offer, and CShopPopUp compares the latter with "Cash" to tell the two apart, so the word
// can't be changed here alone.
struct SInGameGoods
{
    const char* kind;
    const char* icon;
    const char* nameKey;
    unsigned int shortName;
    unsigned int offer;
    unsigned int purchase;
    const char* sign;
    uint32_t amount;
    uint32_t price;
};
constexpr SInGameGoods c_livesGoods = {
    "Lives", "lives_shared", "LOC_SHOP_MISC_MoreLives", 192, 197, 198, "", c_LivesOnOffer, 300};
constexpr SInGameGoods c_cashGoods = {
    "Cash", "money_shared", "LOC_SHOP_MISC_GameCash", 194, 199, 200, "$", c_CashOnOffer, 500};

using ProductNames = std::vector<std::string>;

bool Lists(const ProductNames& names, const std::string& name)
{
    return std::ranges::find(names, name) != names.end();
}

// Nothing when the settings have no such list; an empty one counts.
std::optional<ProductNames> ReadDisabledProducts()
{
    const std::shared_ptr<const JsonValue> settings = QZSKUSettings::GetInstance().GetValue("settings", true);
    if (!settings->contains("disabledStoreProducts"))
        return std::nullopt;
    try
    {
        // Filled locally and returned only when complete. A list that can't be read is logged and
        // then counts as no list at all.
        ProductNames names;
        ReaderOf(settings->get_ref<const JsonObject&>()).GetValue(names, "disabledStoreProducts");
        return names;
    }
    catch (const JSON_PropertyException& error)
    {
        QZLog("%s", error.what());
    }
    return std::nullopt;
}

const SProductCatalogueEntry* FindPack(const std::string& type)
{
    const SProductCatalogueEntry* const product = FindProductInfo(type);
    if (!product)
        QZLog("Unkown product info id for type: %s", type);
    return product;
}

void DescribePack(SShopOffer& offer, const JSON_PropertyReader& entry, const SPackKind& kind, CLoc& loc)
{
    // These starting values, like the offer's own activeWithoutSettings, stand for optional fields
    // that the entry lacks.
    int total = 0, bonus = 0;
    std::string descriptionKey;
    entry.GetValue(offer.icon, "PopupIcon");
    entry.GetValue(total, "TotalEnclosed");
    entry.TryGetValue(bonus, "BonusEnclosed");
    entry.GetValue(offer.displayNameKey, "BackupDisplayName");
    entry.GetValue(descriptionKey, "BackupDescription");
    entry.TryGetValue(offer.activeWithoutSettings, "ActiveIfNoSKU");

    offer.productKind = kind.productType;
    offer.shortName = loc.GetText(offer.displayNameKey + "_short");
    const CSpecialsManager& specials = CSpecialsManager::GetInstance();
    // The fraction is cut off, not rounded: 333 at a factor of 1.5 is 499.5 and becomes 499.
    const auto multiplied = [&](int amount, float factor)
    { return GroupDigits(loc, Truncate<uint32_t>(static_cast<float>(amount) * factor)); };
    const float factor = specials.GetSpecialValue(kind.factor);
    const std::string paid = multiplied(total, factor);
    // Just the one generated key has places for amounts; any other key names a finished text. A
    // pack with a bonus needs the variant that takes two amounts.
    if (descriptionKey != kind.generatedDescription)
        offer.description = loc.GetText(descriptionKey);
    else if (bonus > 0)
        offer.description =
            StringHelper::Format(loc.GetText(kind.descriptionWithBonus), paid, multiplied(bonus, factor));
    else
        offer.description = StringHelper::Format(loc.GetText(kind.description), paid);

    offer.purchaseLabel = paid + " " + loc.GetText(kind.purchaseWord);
    offer.offerText = paid + " " + loc.GetText(kind.offerWord);
    // The card of a money pack leaves the event's factor out of its amount. With a total of 1000,
    // a factor of 2 and an everyday booster of 1, the labels above say 2000 and the card says
    // $1000.
    offer.amountText = kind.isMoney ? "$" + multiplied(total, specials.GetEverydayBooster()) : paid;
}

// False when the game knows no such product.
bool PricePack(SShopOffer& offer, const JSON_PropertyReader& entry, const std::string& type, bool onSale,
               const IBasePointers& services)
{
    std::string backup;
    entry.GetValue(backup, "BackupPrice");
    // A price in the "win" part replaces the general one; without it the general one stays.
    if (const JsonObject* const desktop = FindObject(entry, "win"))
        ReaderOf(*desktop).TryGetValue(backup, "BackupPrice");

    const SProductCatalogueEntry* const regular = FindPack(type);
    // The sale version is a product of its own, named by the type with "Sale" added. The regular
    // product is needed as well, for the price that is struck out.
    const SProductCatalogueEntry* const sold = onSale ? FindPack(type + "Sale") : regular;
    if (!regular || !sold)
        return false;
    // The id of what is really sold, so that buying from a sale card asks the store for the sale
    // product.
    offer.storeId = sold->productId;
    offer.priceText = GetStorePrice(services, *sold, backup);
    // A text here is what marks the card as a sale for CShopPopUp. If the store has no price for
    // the regular product, the sale price serves as its backup.
    if (onSale)
        offer.regularPriceText = GetStorePrice(services, *regular, offer.priceText);
    return true;
}

std::vector<SShopOffer> ReadPacks(const IBasePointers& services, const SPackKind& kind)
{
    // Settings and sale are read once, before the list, so that all packs are judged by the same
    // state.
    const std::optional<ProductNames> disabled = ReadDisabledProducts();
    const std::optional<SSpecial> sale = CSpecialsManager::GetInstance().FindSpecial(SPECIAL_IAP_SALE);
    std::vector<SShopOffer> offers;
    const auto readPack = [&](const JSON_PropertyReader& entry)
    {
        std::string productType, type;
        // The list holds packs of both currencies, and those of the other one are passed over
        // here.
        if (!entry.TryGetValue(productType, "ProductType") || productType != kind.productType)
            return;
        entry.GetValue(type, "Type");
        SShopOffer offer;
        DescribePack(offer, entry, kind, *services.loc);
        // Where the settings have a list it alone decides, and an empty list lets every pack
        // through. The pack's own flag counts only when there is no list.
        const bool offered = disabled ? !Lists(*disabled, type) : offer.activeWithoutSettings;
        if (offered && PricePack(offer, entry, type, kind.isMoney && sale && Lists(sale->ids, type), services))
            offers.push_back(std::move(offer));
    };
    ReadItemList(services.fileIO, "Assets/JSON/ScreenDefinitions/MainMenu/PremiumShop.json", readPack, "Premiums");
    // This drops the packs that depend on settings, and does not cut the list to four: of six
    // packs with three flagged three remain, while five flagged ones all stay.
    if (offers.size() > c_cardsThatFit)
        std::erase_if(offers, [](const SShopOffer& offer) { return !offer.activeWithoutSettings; });
    return offers;
}

SShopOffer DescribeGoods(const SInGameGoods& goods, CLoc& loc)
{
    const std::string amount = GroupDigits(loc, goods.amount);
    SShopOffer offer;
    // The description is left empty, as these goods have none.
    offer.productKind = offer.storeId = goods.kind;
    offer.icon = goods.icon;
    offer.displayNameKey = goods.nameKey;
    offer.shortName = loc.GetText(goods.shortName);
    offer.offerText = StringHelper::Format(loc.GetText(goods.offer), amount);
    offer.purchaseLabel = StringHelper::Format(loc.GetText(goods.purchase), amount);
    offer.amountText = goods.sign + amount;
    // The number is what gets charged; the text below is for display.
    offer.price = goods.price;
    offer.priceText = StringHelper::Format("$%lu", goods.price);
    return offer;
}

} // namespace

std::string GetStorePrice(const IBasePointers& services, const SProductCatalogueEntry& product,
                          const std::string& backup)
{
    // Without a store interface the product is treated like one the store doesn't know.
    const SProductInfo* const info =
        services.storeInterface ? services.storeInterface->GetProductInfo(product.productId) : nullptr;
    // A currency code marks a price that came from the store, which is shown just as the store
    // wrote it. The game's own prices still need their decimals put in the player's language.
    if (info && !info->currencyCode.empty())
        return info->displayPrice;
    return LocaliseDecimals(*services.loc, info ? info->displayPrice : backup);
}

std::vector<SShopOffer> GetZoderiVerurOffers(const IBasePointers& services)
{
    return ReadPacks(services, c_moneyPacks);
}

std::vector<SShopOffer> GetTokenOffers(const IBasePointers& services)
{
    return ReadPacks(services, c_tokenPacks);
}

SShopOffer GetLivesOffer(const IBasePointers& services)
{
    // The amount is c_LivesOnOffer, which CShopPopUp also hands out, so the card and the goods
    // agree.
    return DescribeGoods(c_livesGoods, *services.loc);
}

SShopOffer GetCashOffer(const IBasePointers& services)
{
    return DescribeGoods(c_cashGoods, *services.loc);
}
