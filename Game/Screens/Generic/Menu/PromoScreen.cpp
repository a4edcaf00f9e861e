/*
 * Shows a popup with one promotion's picture and opens its store page on a click. Init looks the
 * promotion up and starts loading its texture, and Activate builds the picture from it, so the two
 * must run in that order. When there is no promotion or no ready texture, a board with a text
 * takes the picture's place.
 */
#include "Game/Screens/Generic/Menu/PromoScreen.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/LiveContent.h"
#include "Platform/dialogs.h"

#include <algorithm>

namespace
{

constexpr CVec2 c_promoPictureRoom = {480.0f, 320.0f};
constexpr float c_promoPictureY = 22.0f; // clear of the close button

} // namespace

void CPromoScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    AddNavButton();
    const CLiveContent* const live = m_gameSystems->liveContent;
    const SCrossPromotion* const promotion = live ? live->GetCrossPromo().FindPromotionByTag(c_pictureTag) : nullptr;
    // Both strings then stay empty, which CreatePicture takes as having no picture.
    if (!promotion)
        return;
    m_textureName = promotion->textureName;
    m_storeUrl = promotion->storeUrl;
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, m_textureName);
}

// Only now is the picture's size known, and whether it is a picture at all.
void CPromoScreen::Activate()
{
    if (!CreatePicture())
    {
        CreateBoard();
        CreateBodyText(GetText(c_textServiceUnavailable));
    }
    CPopupScreenBase::Activate();
}

// Returns false, with nothing added to the popup, when the texture is missing or not ready.
bool CPromoScreen::CreatePicture()
{
    CTexture* const texture = m_textureName.empty() ? nullptr : textureManager->GetTexturePtr(m_textureName);
    if (!texture || texture->state != eTextureState::Ready)
        return false;
    const CVec2 pixels(static_cast<float>(texture->width), static_cast<float>(texture->height));
    SSpriteCell whole;
    whole.textureWidth = whole.textureHeight = 1;
    whole.width = whole.height = 1.0f;
    // The smaller ratio keeps the proportions and fits both sides: 1024 by 512 pixels gives
    // min(0.46875, 0.625), so 480 by 240. Smaller pictures are enlarged the same way.
    whole.scale = pixels * std::min(c_promoPictureRoom.x / pixels.x, c_promoPictureRoom.y / pixels.y);
    SetupSpriteInfo(m_picture, whole);
    m_picture.texture = texture;

    auto* const picture = new CSpriteButton(input, "Picture", &m_picture, false, 0.0f, c_promoPictureY);
    picture->AddDelegate({c_anyPointer, BE_CLICK, this});
    AddPopupObject(picture, m_main.get(), 0);
    return true;
}

void CPromoScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    if (button == m_backButton)
        CPopupScreenBase::ButtonPressed(button, event);
    else
        OpenURL(m_storeUrl);
}
