/*
 * Gives the hall of fame popups their common life cycle, player list, help and player pictures.
 * Init registers the popup with the score service and Uninit takes it off again; between them,
 * Process prompts the service to update, sets the list arrows and reloads pictures that the
 * service has changed. Derived screens build their furniture with the factory methods here. The
 * spinner's visibility doubles as the waiting state, so CreateSpinner must run before SetWaiting
 * or IsWaiting. Pictures are remembered by texture name, so that their textures can be unloaded at
 * the end.
 */
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFamePopup.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/Input.h"
#include "Framework/Steam/SteamInterface.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/RowScroller.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <set>

namespace
{

constexpr int32_t c_textFameHelpTitle = 68;
constexpr int32_t c_textFameHelp = 69;

constexpr float c_bottomButtonsY = 162.0f;
constexpr CVec2 c_platformButtonPlace = {-192.0f, c_bottomButtonsY};
constexpr CVec2 c_helpTrophyPlace = {0.0f, 124.0f};
// Measured from the middle trophy, as the lesser ones are its children.
constexpr CVec2 c_lesserTrophyOffset = {84.0f, 9.0f};
constexpr float c_lesserTrophyScale = 0.8f;

constexpr CVec2 c_playerListPlace = {0.0f, 3.0f};
constexpr CVec2 c_playerListSize = {250.0f, 230.0f};
constexpr float c_playerListSwipeSpeed = 500.0f;
constexpr CVec2 c_playerRowSize = {240.0f, 30.0f};
constexpr CRGBA c_playerRowColour = {23, 14, 14, 128};
// Here y is a distance from the list's centre: the arrows stand at 3 - 88 = -85 and 3 + 88 = 91.
constexpr CVec2 c_nextArrowPlace = {149.0f, 88.0f};
constexpr float c_idleArrowAlpha = 0.35f;

// An arrow that can go no further is dimmed and deaf rather than hidden, so the pair keeps its
// look; Process hides both when the list is empty.
void EnableListArrow(CSpriteButton* arrow, bool enabled)
{
    arrow->SetInputDisabled(!enabled);
    arrow->SetAlpha(enabled ? 1.0f : c_idleArrowAlpha);
}

} // namespace

void CHallOfFamePopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "achievements");
    for (const char* const font : {"oetztype_22_black_stroke", "oetztype_24", "oetztype_24_black_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void CHallOfFamePopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    m_processLayers = true;
    m_layout.y = c_bottomButtonsY;
    m_buttonDef.iconSheet = "achievements";
    GetService().AddDelegate(this);
}

void CHallOfFamePopup::Uninit()
{
    // Comes first, so that the service cannot call a popup that is being torn down.
    GetService().RemoveDelegate(this);
    // A derived screen can clear the flag to leave the textures loaded when it closes.
    if (m_releaseAvatars)
        ReleaseAvatars();
    // The list hangs in the main layer, so the pointer is only dropped here, not deleted;
    // ProcessInput skips a null list.
    m_rows = nullptr;
    CPopupScreenBase::Uninit();
}

// A challenge may have led here through a transition, and then nothing lies below.
void CHallOfFamePopup::OnClosed()
{
    if (m_parent == screenManager && screenManager->GetChildren().size() == 1)
        HandOver(m_gameSystems, "MainMenuScreen");
}

// Without Steam, popups share one static object, so callers need no null check, and Uninit removes
// the delegate from the object that Init added it to.
CAchievementScoreInterface& CHallOfFamePopup::GetService() const
{
    static CAchievementScoreInterface s_none;
    return steamInterface ? *steamInterface : s_none;
}

// The frame

void CHallOfFamePopup::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    // CreatePlayerList makes the list before the arrows, so this one test covers m_rows too.
    if (m_previousArrow)
    {
        for (CSpriteButton* const arrow : {m_previousArrow, m_nextArrow})
            arrow->SetVisible(m_rows->GetItemCount() > 0);
        EnableListArrow(m_previousArrow, !m_rows->IsAtStart());
        EnableListArrow(m_nextArrow, !m_rows->IsAtEnd());
    }
    if (!GetService().IsUpToDate())
        GetService().UpdateService();
    // Follows the update, so that a picture marked as changed by it is reloaded in the same frame.
    KeepAvatarsFresh();
}

// False while the popup is not fully open or its buttons are hidden, which keeps a second press
// from starting another action during the first.
bool CHallOfFamePopup::TakesPresses() const
{
    return GetPopupState() == POPUP_OPEN && !m_buttonsHidden;
}

void CHallOfFamePopup::ProcessInput(const SGameTime& time)
{
    CPopupScreenBase::ProcessInput(time);
    if (m_rows && TakesPresses())
        m_rows->ProcessInput(time);
}

void CHallOfFamePopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // On a screen without a list both arrows are null and match no pressed button, so m_rows is
    // not touched.
    if (button == m_previousArrow || button == m_nextArrow)
        m_rows->GlideBy(button == m_nextArrow ? 1 : -1);
    else if (button->GetName() == "Help")
        HideAllButtons([this](int) { ShowHelp(); });
    else
        CPopupScreenBase::ButtonPressed(button, event);
}

// Callers pass the address of a local, so the child must take what it needs from the data at once
// and not keep the pointer.
void CHallOfFamePopup::OpenChild(const std::string& name, const IScreenData* data)
{
    AddChild(GetScreen(name, m_gameSystems), data, 0, -1.0f);
    input->Reset();
}

void CHallOfFamePopup::ShowHelp()
{
    CSprite* const trophies = NewSprite("achievements", "trophy_01", c_helpTrophyPlace);
    // With these factors trophy_03 goes to (84, 9) and trophy_02 to (-84, 9), one on each side of
    // the middle trophy.
    for (const auto& [cell, side] : {std::pair("trophy_03", 1.0f), std::pair("trophy_02", -1.0f)})
    {
        CSprite* const lesser =
            NewSprite("achievements", cell, {side * c_lesserTrophyOffset.x, c_lesserTrophyOffset.y});
        lesser->SetUniformScale(c_lesserTrophyScale);
        trophies->AddChild(lesser);
    }
    SInfoBoxPopUpData help;
    help.titleTextId = c_textFameHelpTitle;
    help.bodyTextId = c_textFameHelp;
    help.ExtraIcon = trophies;
    OpenChild("InfoBoxPopUp", &help);
}

// Furniture

CSprite* CHallOfFamePopup::NewSprite(const std::string& sheet, const std::string& cell, CVec2 position) const
{
    // The new sprite has no parent; the caller must hang it somewhere.
    return new CSprite(textureManager->GetSpriteInfoPtr(sheet, cell), false, position.x, position.y);
}

CTextObject* CHallOfFamePopup::NewLabel(const std::string& font, const std::string& text, CVec2 position,
                                        SPRITE_ALIGNMENT alignment) const
{
    CTextObject* const label = new CTextObject(position, fontManager->GetFont(font), text);
    label->SetHorizontalAlignment(alignment);
    return label;
}

void CHallOfFamePopup::AddPlatformButton(const std::string& name)
{
    AddButtonAlt(m_overlay.get(), name, "newshared_button_square", "", "", c_platformButtonPlace)
        ->AddSprite(textureManager->GetSpriteInfoPtr("newshared", GetService().GetPlatformIconName()), 0.0f, -2.0f);
}

void CHallOfFamePopup::CreateSpinner()
{
    CCompoundSprite* const spinner = NewLayout(*this, "loading_spinner.json");
    spinner->SetAnimationTime(0.0f);
    spinner->SetVisible(false);
    m_overlay->AddChild(spinner);
    m_spinner = spinner;
}

void CHallOfFamePopup::SetWaiting(bool waiting)
{
    m_spinner->SetVisible(waiting);
}

bool CHallOfFamePopup::IsWaiting() const
{
    return m_spinner->IsVisible();
}

void CHallOfFamePopup::CreatePlayerList(const std::string& previousArrow, const std::string& nextArrow)
{
    AddNavButton();
    m_rows = new CRowScroller(*this, c_playerListPlace, c_playerListSize, c_playerListSwipeSpeed);
    m_rows->AddDelegate(this);
    AddPopupObject(m_rows, m_main.get(), 1);
    m_previousArrow = AddListArrow(previousArrow, -1.0f);
    m_nextArrow = AddListArrow(nextArrow, 1.0f);
}

CSpriteButton* CHallOfFamePopup::AddListArrow(const std::string& name, float direction)
{
    CSpriteButton* const arrow =
        new CSpriteButton(input, name, textureManager->GetSpriteInfoPtr("shared_sheet", "vertical_scroll_arrow_shared"),
                          true, c_nextArrowPlace.x, c_playerListPlace.y + direction * c_nextArrowPlace.y);
    // The picture points up, so the lower arrow is turned by half a circle.
    arrow->SetAngle(direction > 0.0f ? 180.0f : 0.0f);
    arrow->AddDelegate({1, BE_CLICK, this});
    AddPopupObject(arrow, m_main.get(), 2);
    return arrow;
}

CBasePositionableObject* CHallOfFamePopup::NewPlayerRow()
{
    CColouredQuad* const row = new CColouredQuad(0.0f, 0.0f, c_playerRowSize.x, c_playerRowSize.y);
    row->SetColour(c_playerRowColour);
    return row;
}

// Players' pictures

CHallOfFamePopup::SAvatar CHallOfFamePopup::NewAvatar(const std::string& playerId, CVec2 position)
{
    // Built even if a picture is found, because its width sets the size to ask the service for.
    CSprite* const placeholder = NewSprite("shared_sheet", "default_picture_shared", position);
    const auto size = static_cast<int32_t>(placeholder->GetWidth());
    CSprite* const picture =
        playerId.empty() ? nullptr : GetService().GetAvatarSprite(playerId, textureManager, fileIO, size);
    if (picture)
        picture->SetXY(position);
    // The tracked pointer turns null when a row is deleted with its picture, while the name stays
    // behind for ReleaseAvatars.
    if (picture && picture->GetTexture())
        m_avatars.push_back({CTrackedPointer<CBasePositionableObject>(picture), picture->GetTexture()->name});
    return {placeholder, picture};
}

void CHallOfFamePopup::KeepAvatarsFresh()
{
    // Only pictures that still exist are touched; entries of deleted rows are passed over.
    for (const SShownAvatar& avatar : m_avatars)
        if (avatar.picture)
            GetService().TouchAvatarTexture(avatar.texture);
    for (SAvatarTexture& texture : GetService().GetAvatarTextures())
    {
        // Reads and clears the flag in one step, so each change costs one reload. The loop needs a
        // plain reference for this, as a copy would leave the flag set.
        if (!std::exchange(texture.changed, false))
            continue;
        RenderSystem::UnloadTexture(texture.name);
        RenderSystem::LoadTexture(texture.name);
    }
}

void CHallOfFamePopup::ReleaseAvatars()
{
    // A set, since one player may appear in several rows and again in the service's own list:
    // three mentions of a texture still make one unload.
    std::set<std::string> textures;
    for (const SShownAvatar& avatar : m_avatars)
        textures.insert(avatar.texture);
    for (const SAvatarTexture& texture : GetService().GetAvatarTextures())
        textures.insert(texture.name);
    textures.erase("shared_sheet"); // a service may hand out the placeholder
    for (const std::string& texture : textures)
        RenderSystem::UnloadTexture(texture);
}
