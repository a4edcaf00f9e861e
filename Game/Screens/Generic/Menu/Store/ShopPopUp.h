#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Screens/Generic/InfoBoxPopUp.h"
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"

class CStoreErrand;

class CShopPopUpButton : public CMainButton
{
public:
    CShopPopUpButton(CInput* input, IButtonDelegate* delegate, const std::string& name, SShopOffer offer,
                     SSpriteInfo* button, SSpriteInfo* icon, const SMainButtonDef& definition)
        : CMainButton(input, delegate, name, offer.shortName, button, icon, definition), offer(std::move(offer))
    {
    }

    const SShopOffer offer;
};

// Sells monkey money or tokens for real money, or lives and cash for monkey money; a running game waits meanwhile. The
// application credits what the store sold (CPurchases): this screen only waits for that, and closes. Its parent knows
// it as an "InfoBoxPopUp".
class CShopPopUp : public CInfoBoxPopUp, CObserver<CZoderiVerurUpdated>
{
public:
    explicit CShopPopUp(CGameSystemPointers* systems);
    ~CShopPopUp() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void Draw() override;
    void ScreenSizeChanged() override;
    void ScreenClosed(SScreenClosed closed) override;
    void SetPopupState(ePopupState state) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    void HandleEvent(const CZoderiVerurUpdated& event) override;

    void CreateZoderiVerurDisplay();
    void CreateTokenDisplay();
    void CreateCashLivesDisplay();
    void CreateZoderiVerurBalance();
    void CreateBanner(bool anyOnSale);
    void CreatePiles(const std::string& pile);
    CShopPopUpButton* AddCard(const std::string& name, const SShopOffer& offer);
    void AddAmount(CShopPopUpButton& card, const char* font, const CRGBA& colour, float y, float scale);
    void AddPrice(CShopPopUpButton& card);

    void ProductPurchased(const std::string& productId);
    void OpenCashLivesBuyPopup();
    void BuyForGame(const SShopOffer& offer);
    CPopupScreenBase* FindOpenBuyPopup();

    std::unique_ptr<CPlayerCurrencyButton> m_currencyDisplay;
    CShopPopUpButton* m_keptCard = nullptr; // of a game, until the buy popup answers
    std::unique_ptr<CStoreErrand> m_store;
    bool m_closeWhenLoadingGone = false;
    bool m_resumeGameOnClose = true;
};
