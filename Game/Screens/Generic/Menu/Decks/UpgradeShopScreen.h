#pragma once

#include "Game/Screens/Generic/Menu/Decks/AskingShopScreen.h"

class CShopItemCard;
class CStoreErrand;
struct JSON_PropertyReader;
struct SProductCatalogueEntry;
struct SShopOffer;

// The skins and premium goods of UpgradeShop.json, and the store's packs of both currencies. A skin costs monkey money
// and has a switch once it is bought; a tower wears one at a time. All else costs real money.
class CUpgradeShopScreen : public CAskingShopScreen, CObserver<CFakeSubPurchasedEvent>
{
public:
    explicit CUpgradeShopScreen(CGameSystemPointers* systems);
    ~CUpgradeShopScreen() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    uint32_t GetPrice(const CCard& card) const override;
    void Buy(CCard& card) override;
    void DescribeHelp(SInfoBoxPopUpData& help) override;
    void HandleEvent(const CFakeSubPurchasedEvent&) override { m_awardDue = true; }

    void AddItem(const JSON_PropertyReader& item);
    void AddSkin(const SProductCatalogueEntry& product);
    void AddPack(const SShopOffer& offer);
    CShopItemCard& AddCard(SSpriteInfo* icon, const std::string& productType, const std::string& titleKey,
                           const std::string& description, const std::string& productId, const std::string& price);
    CShopItemCard& GetCard(int index) const;
    int FindFirstOffer() const;
    void RefreshCards(bool animate);
    void SwitchSkin(const CShopItemCard& card, bool on);
    void ProductPurchased();

    std::unique_ptr<CStoreErrand> m_store;
    bool m_awardDue = false;
};
