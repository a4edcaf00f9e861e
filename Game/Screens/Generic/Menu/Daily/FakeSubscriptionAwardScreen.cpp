/*
 * Builds a popup that shows the pending subscription awards as a row of icons below a picture, and
 * hands them over when it is dismissed. Init reads what is due from the subscription manager and
 * draws it, while the claim itself waits for ButtonPressed.
 */
#include "Game/Screens/Generic/Menu/Daily/FakeSubscriptionAwardScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/Input.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/FakeSubscriptionManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/WidgetKit.h"

namespace
{

constexpr unsigned int c_textSaverAward = 1333;
constexpr float c_saverY = -20.0f;
constexpr float c_saverScale = 0.7f;
constexpr float c_awardRowY = 60.0f;
constexpr int c_awardButtonAboveEdge = 50;

} // namespace

void CFakeSubscriptionAwardScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    UseAssets(CAssetBag::ASSET_TEXTURE, {"daily_quests", "quest_icons", "premium_store_building"});
    HangVines();
    CreateTitle(GetText(c_textSaverAward));

    auto* const saver = new CSprite(
        textureManager->GetSpriteInfoPtr("premium_store_building", "monkey_money_saver_icon"), false, 0.0f, c_saverY);
    saver->SetUniformScale(c_saverScale);
    AddPopupObject(saver, m_main.get(), 1);

    const CGameRewardData due = m_gameSystems->fakeSubscriptionManager->GetPendingSubscriptionAwards();
    // After release() no smart pointer owns the row, so an early return before AddPopupObject
    // would leak it.
    CBasePositionableObject* const row = due.CreateRewardIcons(*m_gameSystems, m_buttonDef.font, 1.0f).release();
    row->SetY(c_awardRowY);
    AddPopupObject(row, m_main.get(), 1);
    CreateConfirmButton();
}

void CFakeSubscriptionAwardScreen::CreateConfirmButton()
{
    // Half the screen height less 50 puts the button just above the lower edge, counted from the
    // middle of the screen: a height of 720 gives 360 - 50 = 310.
    const auto y = static_cast<float>(CScreenSettings::GetInstance().height / 2 - c_awardButtonAboveEdge);
    auto* const button = new CSpriteButton(
        input, "ConfirmRewards", textureManager->GetSpriteInfoPtr("newshared", "newshared_button_wide"), true, 0.0f, y);
    button->AddDelegate({c_anyPointer, BE_CLICK, this});
    AddNode<CTextObject>(*button, CVec2(0.0f, -2.0f), m_buttonDef.font, GetText(c_textCollectAward));
    AddPopupObject(button, m_main.get(), 1);
}

void CFakeSubscriptionAwardScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    // Both names lead to the claim, so leaving by "Close" does not forfeit the awards. Other
    // buttons are ignored and not passed on to the base class.
    if (button->GetName() != "ConfirmRewards" && button->GetName() != "Close")
        return;
    m_gameSystems->fakeSubscriptionManager->ClaimSubscriptionAwards();
    ClosePopup();
    input->Reset();
}
