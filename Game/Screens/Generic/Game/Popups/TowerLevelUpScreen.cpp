/*
 * Shows a page for each level-up in a scroller and records them all in the profile. Init builds
 * the board, the pages and the button; OK then turns page after page and closes the popup from the
 * last one. The class doesn't descend from CGamePopup, so it has to lower and restore the music
 * and end the game's pause itself, in Init, Uninit and OnClosed.
 */
#include "Game/Screens/Generic/Game/Popups/TowerLevelUpScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/ScrollerRows.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/Popups/GamePopup.h"
#include "Game/Screens/Generic/ScreenData.h"

namespace
{

constexpr CVec2 c_pageSize = {340.0f, 196.0f};
constexpr float c_pagesY = -20.0f;

// From the middle of a page.
constexpr CVec2 c_pagePortraitPlace = {-62.0f, -46.0f};
constexpr float c_pagePortraitHeight = 72.0f;
constexpr CVec2 c_pageIconPlace = {62.0f, -46.0f};
constexpr float c_pageIconHeight = 48.0f;
constexpr CVec2 c_pageTowerPlace = {0.0f, 8.0f};
constexpr CVec2 c_pageUpgradePlace = {0.0f, 30.0f};
constexpr CVec2 c_pageDescriptionPlace = {0.0f, 64.0f};
constexpr CVec2 c_pageNumberPlace = {140.0f, -80.0f};

// Scales a picture to the given height, whatever its cell: one of 36 is doubled to reach 72. A
// picture without height keeps its scale, since the division would have no result.
CSprite* AddPagePicture(CBasePositionableObject& parent, SSpriteInfo* cell, CVec2 position, float height)
{
    CSprite* const picture = AddNode<CSprite>(parent, cell, false, position.x, position.y);
    if (picture->GetHeight() > 0.0f)
        picture->SetUniformScale(height / picture->GetHeight());
    return picture;
}

} // namespace

void CTowerLevelUpScreen::PreloadAssets()
{
    CBaseUnlockPopup::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "game_popups");
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_30_black_stroke");
}

void CTowerLevelUpScreen::Init(const IScreenData* data)
{
    CBaseUnlockPopup::Init(data);
    // Uninit sets it back to 1. The two have to stay a pair, or the music remains quiet after the
    // popup.
    C_GameMusicManager::GetInstance().SetMaxVolume(CGamePopup::c_musicVolume);
    // Set before the button is added, so that its label gets this font. CreatePage uses it again
    // for the upgrade's name.
    m_buttonDef.font = fontManager->GetFont("oetztype_30_black_stroke");
    // Added before the data is checked, so that the popup can be closed even when there is nothing
    // to show.
    AddButton("Ok", "newshared_button_wide", "", GetText(c_textOk), {0.0f, CGamePopup::c_buttonRow});
    const auto* const bundle = dynamic_cast<const STowerLevelUpBundleData*>(data);
    if (!bundle)
        return;
    CreateLargeBoard(loc->GetText(bundle->levelUps.size() > 1 ? "LOC_LEVEL_UPS_TITLE" : "LOC_LEVEL_UP_TITLE"),
                     "newshared_banner_green");
    CreatePages(bundle->levelUps);

    CPlayerProfileV1& player = *m_gameSystems->profile;
    // Records every level-up at once, also those whose pages the player never turns to.
    for (const auto& [type, path, level] : bundle->levelUps)
        player.UnlockTowerLevelUp(type, static_cast<uint32_t>(path), static_cast<uint32_t>(level));
    player.Save(fileIO);
    C_GameSFXManager::GetInstance().Play(SOUND_TOWER_LEVEL_UP);
}

// With a single level-up the page gets no number and there are no buttons for turning.
void CTowerLevelUpScreen::CreatePages(const std::vector<STowerLevelUpData>& levelUps)
{
    m_pages = new CDynamicScroller(*this, 0.0f, c_pagesY, c_pageSize.x, c_pageSize.y);
    // Step and item length both equal the scroller's width, so that with snapping exactly one page
    // fills it: the third page begins at 2 * 340 = 680.
    m_pages->step = {c_pageSize.x, 0.0f};
    m_pages->itemLength = c_pageSize.x;
    m_pages->snap = true;
    m_pages->momentum = true;
    m_pages->wheelByItems = true;
    m_pages->SetLimits(CDynamicScroller::LIMIT_ITEMS, 0.0f, 0.2f);
    const size_t count = levelUps.size();
    for (size_t i = 0; i < count; ++i)
        m_pages->AddItem(CreatePage(levelUps[i], count > 1 ? StringHelper::Format("%d / %d", i + 1, count) : ""));
    AddPopupObject(m_pages, m_main.get(), 1);
    if (count > 1)
        CreatePageButtons();
}

// Builds the page as a tree of nodes under one object and wraps it in a scroller item. For a Pro
// tower a star takes the place of the upgrade's icon, and the tower's own description that of the
// upgrade's.
CBaseScrollerItem* CTowerLevelUpScreen::CreatePage(const STowerLevelUpData& levelUp, const std::string& number)
{
    CTowerFactory& towers = *m_gameSystems->towerFactory;
    const uint64_t type = levelUp.towerType;
    const SUpgradeReference upgrade = {static_cast<uint32_t>(levelUp.path), static_cast<uint32_t>(levelUp.level)};
    const bool pro = towers.IsProTower(type); // it has no upgrade to show

    CBasePositionableObject* const page = new CBasePositionableObject;
    AddPagePicture(*page, GetTowerPortrait(*textureManager, *towers.GetTowerInfo(type)), c_pagePortraitPlace,
                   c_pagePortraitHeight);
    AddNode<CSprite>(*page, textureManager->GetSpriteInfoPtr("game_popups", "level_up_arrow"), false, 0.0f,
                     c_pageIconPlace.y);
    // Kept in a variable because the icon hangs on it and the scroller item is given it as well.
    CSprite* const plate = AddNode<CSprite>(*page, textureManager->GetSpriteInfoPtr("game_popups", "upgrade_plate"),
                                            false, c_pageIconPlace.x, c_pageIconPlace.y);
    // Its place is relative to the plate, so the empty vector means the plate's middle.
    AddPagePicture(*plate,
                   pro ? textureManager->GetSpriteInfoPtr("game_popups", "pro_star")
                       : towers.GetUpgradeIcon(type, upgrade),
                   {}, c_pageIconHeight);

    AddLine(*page, towers.GetTowerName(type), c_pageTowerPlace, CGamePopup::c_textWidth);
    CTextObject* const name = AddLine(
        *page, pro ? loc->GetText("LOC_LEVEL_UP_PRO") : towers.GetUpgradeName(type, upgrade), c_pageUpgradePlace, 0.0f);
    // AddLine gives every text the same font, so the name is set apart afterwards.
    name->SetFont(m_buttonDef.font);
    name->SetColour(c_GoldText);
    AddLine(*page, pro ? towers.GetTowerDescription(type) : towers.GetUpgradeDescription(type, upgrade),
            c_pageDescriptionPlace, CGamePopup::c_textWidth);
    AddLine(*page, number, c_pageNumberPlace, 0.0f);

    CBasePositionableObject* const sparkleTarget = AddNode<CBasePositionableObject>(*page);
    // The burst's offset is taken off beforehand, so that sparkles shifted by it come out on the
    // middle of the icon.
    sparkleTarget->SetXY(c_pageIconPlace - CTowerLevelUpScrollerItem::c_burstOffset);
    auto* const item = new CTowerLevelUpScrollerItem(*m_gameSystems, transitions, page, plate, false, sparkleTarget);
    item->StartSparkles();
    // Without this the neighbouring pages, which lie right beside the current one, would show
    // outside the scroller.
    item->clipToScroller = true;
    return item;
}

CTextObject* CTowerLevelUpScreen::AddLine(CBasePositionableObject& page, const std::string& text, CVec2 position,
                                          float width)
{
    CTextObject* const line = AddNode<CTextObject>(page, position, m_font24, text);
    line->SetWrapWidth(width);
    return line;
}

// OK means "go on" before it means "close". With three pages the first two presses turn the page;
// at the third TurnToNextPage returns false and the press goes to the base class.
void CTowerLevelUpScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    const bool ok = button->GetName() == "Ok";
    // On the last page OK is passed on as the back button, so the base class closes the popup just
    // as it would for that one. Other buttons go through as they are.
    if (!ok || !TurnToNextPage())
        CBaseUnlockPopup::ButtonPressed(ok ? m_backButton : button, event);
}

void CTowerLevelUpScreen::OnClosed()
{
    // The game may be gone by now, and there is then no pause to end.
    if (CGameScreen* const game = CGameScreen::GetRunning(*m_gameSystems))
        game->Unpause();
}

void CTowerLevelUpScreen::Uninit()
{
    C_GameMusicManager::GetInstance().SetMaxVolume(1.0f);
    CBaseUnlockPopup::Uninit();
}
