#include "Game/Screens/Generic/Game/Popups/GamePopup.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/Input.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Towers/TowerInfo.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/ScreenData.h"

#include <algorithm>

namespace
{

constexpr int c_contentGroup = 1;
constexpr float c_labelMargin = 9.0f;
constexpr float c_restartDepth = 5.0f;

} // namespace

void CGamePopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "game_popups");
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_30_black_stroke");
}

void CGamePopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    m_processLayers = true;
    m_buttonDef.font = fontManager->GetFont("oetztype_30_black_stroke");
    m_buttonDef.labelY = -1.0f; // on the face, above the lip
    C_GameMusicManager::GetInstance().SetMaxVolume(c_musicVolume);
}

void CGamePopup::Uninit()
{
    C_GameMusicManager::GetInstance().SetMaxVolume(1.0f);
    CPopupScreenBase::Uninit();
}

void CGamePopup::ProcessInput(const SGameTime& time)
{
    constexpr float c_longestCountedFrame = 0.2f; // seconds; while a longer one hangs, the player still sees the game
    m_ignoredSeconds -= std::min(time.frameTime, c_longestCountedFrame);
    if (m_ignoredSeconds <= 0.0f)
        CPopupScreenBase::ProcessInput(time);
}

void CGamePopup::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    Choose(button->GetName());
}

void CGamePopup::Choose(const std::string& choice)
{
    if (GetPopupState() != POPUP_OPEN)
        return;
    m_choice = choice;
    input->Reset();
    ClosePopup();
}

void CGamePopup::OnClosed()
{
    if (CGameScreen* const game = GetGame())
        Act(*game, m_choice);
}

CGameScreen* CGamePopup::GetGame() const
{
    return CGameScreen::GetRunning(*m_gameSystems);
}

void CGamePopup::RestartBehindTransition(CGameScreen& game)
{
    STransitionScreenData restart;
    restart.loader = &game;
    restart.closeOtherScreens = false;
    screenManager->AddChild(std::make_unique<CTransitionScreen>(m_gameSystems), &restart, 0, c_restartDepth);
}

CSprite* CGamePopup::AddPicture(SSpriteInfo* cell, CVec2 position, float scale)
{
    CSprite* const picture = new CSprite(cell, false, position.x, position.y);
    picture->SetUniformScale(scale);
    AddPopupObject(picture, m_main.get(), c_contentGroup);
    return picture;
}

CCompoundSprite* CGamePopup::AddStage(const std::string& folder, const std::string& file, CVec2 position, float scale)
{
    auto* const stage = new CCompoundSprite(position, textureManager->LoadCompound(folder, file, false), nullptr);
    stage->SetAnimationTime(0.0f);
    stage->SetUniformScale(scale);
    AddPopupObject(stage, m_main.get(), c_contentGroup);
    return stage;
}

void CGamePopup::AddFlare(CVec2 position, float scale)
{
    AddStage("Assets/JSON/UILayout/", "popup_flare.json", position, scale);
}

CTextObject* CGamePopup::AddHeading(const std::string& text, CVec2 position, float width)
{
    CTextObject* const heading = new CTextObject(position, m_buttonDef.font, text);
    heading->SetColour(c_GoldText);
    heading->ScaleToFitWidth(width, 0.0f);
    AddPopupObject(heading, m_main.get(), c_contentGroup);
    return heading;
}

CTextObject* CGamePopup::AddParagraph(const std::string& text, CVec2 position, float width)
{
    CTextObject* const paragraph = new CTextObject(position, m_font24, text);
    paragraph->SetWrapWidth(width);
    AddPopupObject(paragraph, m_main.get(), c_contentGroup);
    return paragraph;
}

CMainButton* CGamePopup::AddChoice(const std::string& name, const std::string& cell, const std::string& label,
                                   CVec2 position)
{
    CMainButton* const button = AddButton(name, cell, "", label, position);
    if (button->GetLabel())
        button->GetLabel()->ScaleToFitWidth(button->GetWidth() - 2.0f * c_labelMargin, 0.0f);
    return button;
}

SSpriteInfo* GetTowerPortrait(CTextureManager& textures, const STowerInfo& info)
{
    const bool hasPortrait = textures.SpriteInfoExists("in_game_hud", info.frontEndAvatar);
    return textures.GetSpriteInfoPtr("in_game_hud", hasPortrait ? info.frontEndAvatar : info.icon);
}
