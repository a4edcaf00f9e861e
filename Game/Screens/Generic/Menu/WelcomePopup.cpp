/*
 * Shows a board with a title, a picture, a line of text and one button, and closes when a button
 * is pressed.
 */
#include "Game/Screens/Generic/Menu/WelcomePopup.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"

namespace
{

constexpr float c_welcomePictureY = -44.0f;
constexpr float c_welcomeTextY = 52.0f;
constexpr float c_welcomeButtonY = 104.0f;

} // namespace

void CWelcomePopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "welcome_sheet");
}

void CWelcomePopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    m_dismissable = true;
    CreateLargeBoard(loc->GetText("LOC_WELCOME_TITLE"), "newshared_banner_green");
    AddPopupObject(new CSprite(textureManager->GetSpriteInfoPtr("welcome_sheet", "welcome_picture"), false, 0.0f,
                               c_welcomePictureY),
                   m_main.get(), 1);
    // Place and wrap width are set before CreateBodyText, so they are in force when the text is
    // made.
    m_layout.body = {0.0f, c_welcomeTextY};
    m_layout.bodyWrapWidth = 330.0f;
    CreateBodyText(loc->GetText("LOC_WELCOME_BODY"));
    m_backButton =
        AddButton("Ok", "newshared_button_wide", "", loc->GetText("LOC_WELCOME_OK"), {0.0f, c_welcomeButtonY});
}

void CWelcomePopup::ButtonPressed(CBaseButton*, SButtonCB&)
{
    // Which button was pressed does not matter. Input is cleared before closing, so the press is
    // not left over for the screen beneath.
    input->Reset();
    ClosePopup();
}
