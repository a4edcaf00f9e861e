#pragma once

#include "Game/Objects/UI/Cards/CardUpgrades.h"

class COneShotLayout;

// Something in the shop of upgrades: for sale, on sale, or bought. It also keeps for its screen what the item is.
class CShopItemCard : public CCardUpgrades
{
public:
    // The delegate must be given. Once bought, a toggle item can be switched on and off.
    CShopItemCard(CBasePositionableObject* icon, std::string productType, int titleTextId, SSpriteInfo* popupIcon,
                  std::string description, std::string productId, std::string storeId, std::string buttonLabel,
                  bool isToggleItem, const std::shared_ptr<CFont>& font, CBasePositionableObject* background,
                  CGameSystemPointers* systems, IButtonDelegate* delegate);

    void Process(const SGameTime& time) override;

    // There is no way back to the button.
    void SetPurchased(bool bought, bool animate);
    void SetSaleState(bool sale, const std::string& oldPrice);
    // After a change of zoderiVerurCost.
    void UpdatePriceCurrency();
    void SetPriceText(const std::string& text);
    // It is a child from then on.
    void AttachIconBadge(CBasePositionableObject* badge);

    std::string productType; // "Skin"; empty for most
    int titleTextId;
    SSpriteInfo* popupIcon; // may be null
    std::string baseDescription;
    std::string description;
    std::string productId;
    std::string storeId;
    std::string buttonLabel;
    int zoderiVerurCost = -1; // negative: it costs real money
    bool purchased = false;
    bool onSale = false;

private:
    void CreatePriceLines(const std::shared_ptr<CFont>& font);
    void ShowBought();

    COneShotLayout* m_purchaseFlare; // these hang below the card
    CCompoundSprite* m_saleBanner;
    CTextObject* m_priceText = nullptr;
    CTextObject* m_oldPriceText = nullptr;
    CSprite* m_zoderiVerurIcon = nullptr;
    bool m_isToggleItem;
    bool m_subscribed = false;
};
