#include "Game/Managers/ProductCatalogue.h"

#include <gtest/gtest.h>

TEST(ProductCatalogue, FindsARowByItsNameOrItsIds)
{
    const std::pair<const char*, int> rows[] = {{"StackOZoderiVerur", 3},
                                                {"pwardoublecashmode", 16},
                                                {"pwar_towerskin_dartmonkey_medieval", 20},
                                                {"MedievalDiruRidazeSale", 21},
                                                {"ZoderiVerurBoosterSub", 57}};
    for (const auto& [text, index] : rows)
        EXPECT_EQ(FindProductInfo(text), &GetProductCatalogue().at(index)) << text;
    EXPECT_EQ(FindProductInfo("doublecash"), nullptr);
    EXPECT_EQ(FindProductInfoByPlatformId("pwarrankup")->index, 9);
    EXPECT_EQ(FindProductInfoByPlatformId(GetProductCatalogue()[23].platformId)->index, 22); // never the sale
}
