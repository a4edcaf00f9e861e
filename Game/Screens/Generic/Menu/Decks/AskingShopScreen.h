#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Screens/Generic/Menu/Store/DeckShopScreen.h"

// A deck of things that cost monkey money, and so much of it that the player is asked first.
class CAskingShopScreen : public CDeckShopScreen, CObserver<CZoderiVerurUpdated>
{
public:
    using CDeckShopScreen::CDeckShopScreen;

    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    virtual uint32_t GetPrice(const CCard& card) const = 0;

    void CreateShopFurniture(const std::string& titleKey);
    // After a yes, Buy is called with the card. Who lacks the money is led to the shop for it instead.
    void AskToBuy(CCard& card, int32_t titleTextId, const std::string& text);
    // False when the money is not there. The caller saves the profile.
    bool Pay(const CCard& card, const std::string& goods);
    int32_t GetTextId(const std::string& key) const;

private:
    bool CanAfford(const CCard& card) const override;
    void OpenCurrencyShop() override { ShowShopPopup(this, nullptr, false); }
    void HandleEvent(const CZoderiVerurUpdated& event) override;

    CCard* m_askedCard = nullptr; // until the answer
};
