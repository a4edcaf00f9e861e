#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct IBasePointers;
struct SProductCatalogueEntry;

// What one card of CShopPopUp sells.
struct SShopOffer
{
    std::string productKind; // "ZoderiVerur" or "Token"; in a game "Lives" or "Cash"
    std::string storeId;
    std::string icon;           // a cell of "shared_sheet"
    std::string displayNameKey; // its text exists with "_short" too, in a game with "_CAPS"
    std::string shortName;
    std::string description;
    std::string purchaseLabel; // for the store
    std::string offerText;
    std::string amountText;
    std::string priceText;
    std::string regularPriceText; // only while it is on sale
    uint32_t price = 0;           // in monkey money, for what is sold in a game
    bool activeWithoutSettings = true;
};

// As the store writes it. Until that has answered it is the game's own price, or the backup for what it doesn't sell.
std::string GetStorePrice(const IBasePointers& services, const SProductCatalogueEntry& product,
                          const std::string& backup);

// The packs of PremiumShop.json that the product's settings leave on offer, with the running sale and factor.
std::vector<SShopOffer> GetZoderiVerurOffers(const IBasePointers& services);
std::vector<SShopOffer> GetTokenOffers(const IBasePointers& services);

constexpr uint32_t c_LivesOnOffer = 200;
constexpr uint32_t c_CashOnOffer = 10000;
SShopOffer GetLivesOffer(const IBasePointers& services);
SShopOffer GetCashOffer(const IBasePointers& services);
