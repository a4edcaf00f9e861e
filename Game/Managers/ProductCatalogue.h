#pragma once

#include <string>
#include <string_view>
#include <vector>

// Something that the game sells.
struct SProductCatalogueEntry
{
    int index = 0;    // its row, by which other tables hold one value a product
    std::string name; // as the program and the definitions call it
    std::string productId;
    bool consumable = false;
    std::string defaultPrice; // without a currency sign
    std::string platformId;   // the store's; a skin and its sale row share one
    bool subscription = false;
};

const std::vector<SProductCatalogueEntry>& GetProductCatalogue();

// The first row of that name or product id, or null. Case matters.
const SProductCatalogueEntry* FindProductInfo(std::string_view nameOrId);
const SProductCatalogueEntry* FindProductInfoByPlatformId(std::string_view platformId);
