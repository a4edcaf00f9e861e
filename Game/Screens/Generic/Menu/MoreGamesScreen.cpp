/*
 * Builds a popup from one CMoreGamesData item, taking its pictures from the single sheet that the
 * item names. A cell that the sheet lacks is left out, along with the button or caption that
 * depends on it, and the rest is still shown. The main picture is made first because the place of
 * the text depends on it. The picture and the Go button open the item's address and leave the
 * popup standing, while other buttons close it.
 */
#include "Game/Screens/Generic/Menu/MoreGamesScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Platform/dialogs.h"

#include <algorithm>

namespace
{

constexpr CVec2 c_newsPictureCentre = {0.0f, -54.0f};
constexpr CVec2 c_newsPictureRoom = {310.0f, 100.0f};
constexpr CVec2 c_newsGoButton = {112.0f, -54.0f};
constexpr float c_newsGoRoom = 104.0f; // which the picture leaves free at its right
constexpr float c_newsGoLabelWidth = 86.0f;
constexpr float c_newsTextYUnderPicture = 58.0f;
constexpr float c_newsTextRoom = 330.0f;

} // namespace

void CMoreGamesScreen::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    if (!m_news.imageContent.empty())
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, m_news.imageContent);
}

void CMoreGamesScreen::Init(const IScreenData* data)
{
    // Copied before the base's Init, so that whatever this sets going finds the item in m_news.
    // With other data the empty item remains and gives a board without content.
    if (const auto* const news = dynamic_cast<const CMoreGamesData*>(data))
        m_news = *news;
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    CreateLargeBoard(m_news.title);
    AddNavButton();

    // CreateMainPicture both makes the picture and tells whether there is one. With an offset of
    // 10 the text goes to 68 under a picture and to 10 without.
    m_layout.body = {m_news.textOffsetX, m_news.textOffsetY + (CreateMainPicture() ? c_newsTextYUnderPicture : 0.0f)};
    m_layout.bodyWrapWidth = std::min(m_news.textWidth, c_newsTextRoom);
    CreateBodyText(m_news.text);

    for (const CMoreGamesData::SPicture& extra : m_news.extraPictures)
    {
        if (SSpriteInfo* const cell = FindCell(extra.cell))
            AddPopupObject(new CSprite(cell, false, extra.position.x, extra.position.y), m_main.get(), 1);
    }
    // The caption is a child of the button, so without a picture for the button there is no
    // caption either.
    if (CSpriteButton* const button = CreatePictureButton("Picture", m_news.pictureButton))
        button->AddChild(new CTextObject(m_textFont, m_news.pictureCaption));
    // This name has no branch of its own in ButtonPressed and therefore closes the popup.
    CreatePictureButton("AdvertNo", m_news.noButton);
    if (m_news.showGoButton)
        AddButton("Go", "newshared_button_mid", "", loc->GetText("LOC_NEWS_GO"), c_newsGoButton)
            ->GetLabel()
            ->ScaleToFitWidth(c_newsGoLabelWidth, 0.0f);
}

SSpriteInfo* CMoreGamesScreen::FindCell(const std::string& cell) const
{
    return textureManager->SpriteInfoExists(m_news.imageContent, cell)
               ? textureManager->GetSpriteInfoPtr(m_news.imageContent, cell)
               : nullptr;
}

bool CMoreGamesScreen::CreateMainPicture()
{
    // A picture without a cell name falls back to the cell that is named like the sheet itself.
    SSpriteInfo* const cell = FindCell(m_news.picture.cell.empty() ? m_news.imageContent : m_news.picture.cell);
    if (!cell)
        return false;
    // The Go button takes 104 from the right side only. The room shrinks from 310 to 206 and its
    // centre moves 52 to the left, so the left edge stays at -155 while the right one goes from
    // 155 to 51.
    const CVec2 spared(m_news.showGoButton ? c_newsGoRoom : 0.0f, 0.0f);
    const CVec2 room = c_newsPictureRoom - spared;
    const CVec2 centre = c_newsPictureCentre + m_news.picture.position - spared * 0.5f;
    CSprite* const picture = new CSprite(cell, false, centre.x, centre.y);
    // The smaller ratio fits both sides and keeps the proportions. In the full room a picture of
    // 620 by 100 gets 0.5, and one of 155 by 50 is enlarged to twice its size.
    picture->SetUniformScale(std::min(room.x / picture->GetWidth(), room.y / picture->GetHeight()));
    AddPopupObject(picture, m_main.get(), 1);
    return true;
}

CSpriteButton* CMoreGamesScreen::CreatePictureButton(const std::string& name, const CMoreGamesData::SPicture& picture)
{
    SSpriteInfo* const cell = FindCell(picture.cell);
    if (!cell)
        return nullptr;
    CSpriteButton* const button = new CSpriteButton(input, name, cell, true, picture.position.x, picture.position.y);
    button->AddDelegate({c_anyPointer, BE_CLICK, this});
    AddPopupObject(button, m_main.get(), 2);
    return button;
}

void CMoreGamesScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    // Returns before the popup is closed, so the player finds the item still open afterwards.
    if (button->GetName() == "Go" || button->GetName() == "Picture")
    {
        OpenURL(m_news.url);
        return;
    }
    input->Reset();
    ClosePopup();
}
