/*
 * Asks before a purchase and handles the money for the screens derived from it. AskToBuy remembers
 * the card and puts up the question, ButtonPressed receives the answer, and a yes calls the
 * derived Buy, which is expected to charge through Pay. Pay announces the new balance as an event,
 * and HandleEvent writes it on the screen.
 */
#include "Game/Screens/Generic/Menu/Decks/AskingShopScreen.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

void CAskingShopScreen::CreateShopFurniture(const std::string& titleKey)
{
    Subscribe(eventManager);
    CreateFurniture(static_cast<unsigned int>(GetTextId(titleKey)), {"newshared", "newshared_vines"},
                    {"premium_store_building", "front_crates"}, "Help",
                    CreateZoderiVerurButton(this, IsStoreAvailable(), "ZoderiVerur", true));
}

int32_t CAskingShopScreen::GetTextId(const std::string& key) const
{
    const SLocText* const text = loc->FindText(key);
    // An unknown key gives 0 and not an error.
    return text ? static_cast<int32_t>(text->id) : 0;
}

bool CAskingShopScreen::CanAfford(const CCard& card) const
{
    return m_gameSystems->profile->ZoderiVerur >= GetPrice(card);
}

void CAskingShopScreen::AskToBuy(CCard& card, int32_t titleTextId, const std::string& text)
{
    // No question is put here, so m_askedCard is left as it was.
    if (!CanAfford(card))
        return HideAllButtons([this](int) { OpenCurrencyShop(); });
    m_askedCard = &card;
    const SBuyPopupData question(this, true, titleTextId, CURRENCY_ZODERI_VERUR, FormatZoderiVerur(GetPrice(card)),
                                 textureManager->GetSpriteInfoPtr("shared_sheet", "monkey_money_icon_shared"), text,
                                 false);
    AddChild(GetScreen("BuyPopup", m_gameSystems), &question, 0, -1.0f);
}

void CAskingShopScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    const bool yes = button->GetName() == "BuyYes";
    if (!yes && button->GetName() != "BuyNo")
        return CDeckShopScreen::ButtonPressed(button, event);
    // The exchange forgets the card on a no as well as a yes, and does so before Buy runs. A
    // second "BuyYes" finds null and buys nothing.
    if (CCard* const card = std::exchange(m_askedCard, nullptr); card && yes)
        Buy(*card);
}

bool CAskingShopScreen::Pay(const CCard& card, const std::string& goods)
{
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    // A refused payment returns before the event and the sound, so the caller must stop without
    // handing over the goods.
    if (!profile.SpendZoderiVerur(GetPrice(card), goods, "in_frontend"))
        return false;
    eventManager->SendEvent(CZoderiVerurUpdated(profile.ZoderiVerur));
    C_GameSFXManager::GetInstance().Play(SOUND_BUY);
    return true;
}

void CAskingShopScreen::HandleEvent(const CZoderiVerurUpdated&)
{
    SetBalance(FormatZoderiVerur(m_gameSystems->profile->ZoderiVerur));
}
