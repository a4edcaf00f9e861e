/*
 * Shows news that interrupts a game: tips, unlocked towers and upgrades, achievements and the
 * hunt's explanation. The base Init adds the one button and pauses the game; each derived Init
 * calls it first, then fills the board from its data, marks the news in the profile and saves.
 * Pressing the button closes the popup, and only then does Act end the pause. A screen that needs
 * extra sheets asks for them in PreloadAssets, before its Init uses them.
 */
#include "Game/Screens/Generic/Game/Popups/NoticePopups.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/AchievementList.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/HintsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/TowerSelectionScreenBase.h"
#include "Game/Screens/Generic/ScreenData.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace
{

constexpr CVec2 c_flarePlace = {0.0f, -52.0f};
constexpr float c_portraitHeight = 88.0f;
constexpr float c_fourthUpgradesX = 105.0f;
constexpr CVec2 c_noticeNamePlace = {0.0f, 18.0f};
constexpr CVec2 c_noticeDescriptionPlace = {0.0f, 50.0f};
constexpr CVec2 c_lessonPicturePlace = {0.0f, -53.0f};
constexpr CVec2 c_lessonTextPlace = {0.0f, 41.0f};

constexpr float c_pointerHeight = 36.0f; // above the middle of the button: the board ends right beside it
constexpr float c_pointerSwing = 5.0f;
// One full swing takes 2 pi / 6, a little over a second.
constexpr float c_pointerSwingSpeed = 6.0f; // radians a second

} // namespace

void CNoticePopup::Init(const IScreenData* data)
{
    CGamePopup::Init(data);
    m_backButton = AddChoice("Ok", "newshared_button_wide", GetText(c_textOk), {0.0f, c_buttonRow});
    // Act takes this pause back. Outside a game there is none to take, and GetGame gives null.
    if (CGameScreen* const game = GetGame())
        game->Pause(false);
}

void CNoticePopup::ShowCaption(const std::string& name, const std::string& description)
{
    AddHeading(name, c_noticeNamePlace);
    AddParagraph(description, c_noticeDescriptionPlace);
}

// The picture is a stage file's name without its ending: "golden_plimb" loads "golden_plimb.json".
// It may be empty, and the text then stands alone under the heading.
void CNoticePopup::ShowLesson(const std::string& heading, const std::string& picture, const std::string& text)
{
    CreateLargeBoard(heading);
    if (!picture.empty())
        AddStage("Assets/JSON/UILayout/Tips/", picture + ".json", c_lessonPicturePlace);
    AddParagraph(text, c_lessonTextPlace);
}

// The choice is ignored, since OK is the one button a notice adds.
void CNoticePopup::Act(CGameScreen& game, const std::string&)
{
    game.Unpause();
}

// Tips

void CTipsScreen::PreloadAssets()
{
    CNoticePopup::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "tip_pictures");
}

void CTipsScreen::Init(const IScreenData* data)
{
    CNoticePopup::Init(data);
    // A cast of null, or of data of another kind, gives null, and the tip is then TIP_NONE.
    const auto* const info = dynamic_cast<const STipsInfo*>(data);
    const auto tip = static_cast<uint32_t>(info ? info->tip : TIP_NONE);
    // A tip is one bit of a mask, while its texts are listed by the bit's place: tip 8 has index
    // 3.
    const auto index = static_cast<uint32_t>(std::countr_zero(tip));
    const CHintsManager& hints = CHintsManager::GetInstance();
    const bool clicks = m_gameSystems->profile->UsesMouseScheme();
    ShowLesson(hints.GetTipText(index), hints.GetTipPicture(index), hints.GetTipSecondText(index, clicks));
    if (tip == TIP_FIRST_GAME)
        PointAtFirstTower();

    // The bit is added to those of earlier tips, which have to stay set.
    m_gameSystems->profile->TipsSeen |= tip;
    m_gameSystems->profile->Save(fileIO);
}

// Needs m_overlay, whose place it subtracts and in which the arrow hangs. The zero vector stands
// for "no button", whether the bar is missing or gives no position; m_pointer then stays null,
// which Process checks for.
void CTipsScreen::PointAtFirstTower()
{
    auto* const bar = dynamic_cast<CTowerSelectionScreen_Base*>(screenManager->FindChildByName("TowerSelectionScreen"));
    const CVec2 button = bar ? bar->GetFirstTowerButtonPosition() : CVec2();
    if (button == CVec2())
        return;
    // The holder carries the button's place in the overlay's coordinates. Process can so swing the
    // arrow around a fixed height without knowing where the button is.
    CBasePositionableObject* const holder = new CBasePositionableObject;
    holder->SetXY(button - m_overlay->GetXY());
    m_pointer = AddNode<CSprite>(*holder, textureManager->GetSpriteInfoPtr("tip_pictures", "tip_arrow"), false, 0.0f,
                                 -c_pointerHeight);
    m_pointer->SetAngle(90.0f);
    AddPopupObject(holder, m_overlay.get(), 2);
}

void CTipsScreen::Process(const SGameTime& time)
{
    CNoticePopup::Process(time);
    m_time += time.frameTime;
    // The arrow's middle runs between 41 and 31 above the button's: 36 plus or minus 5.
    if (m_pointer)
        m_pointer->SetY(c_pointerSwing * std::sin(m_time * c_pointerSwingSpeed) - c_pointerHeight);
}

// Towers

void CTowerUnlockScreen::Init(const IScreenData* data)
{
    // Comes before the check of the data, so that a popup without an unlock still has its OK
    // button and can end the pause.
    CNoticePopup::Init(data);
    const auto* const unlock = dynamic_cast<const STowerUnlockScreenData*>(data);
    if (!unlock)
        return;
    const uint64_t type = unlock->towerType;
    // Decides the title, the description, the extra pictures and which record of the profile is
    // set below.
    const bool fourth = unlock->reason == UNLOCK_FOURTH_UPGRADE;
    CTowerFactory& towers = *m_gameSystems->towerFactory;

    CreateLargeBoard(loc->GetText(fourth ? "LOC_UNLOCK_FOURTH_TITLE" : "LOC_UNLOCK_TOWER_TITLE"),
                     "newshared_banner_green");
    AddFlare(c_flarePlace, 1.0f);
    // Whatever the size of its cell, the portrait comes out 88 high: a cell of 176 is scaled by
    // 0.5. With neither portrait nor icon the flare stands alone.
    SSpriteInfo* const portrait = GetTowerPortrait(*textureManager, *towers.GetTowerInfo(type));
    if (portrait)
        AddPicture(portrait, c_flarePlace, c_portraitHeight / portrait->spriteHeight);
    ShowCaption(towers.GetTowerName(type),
                fourth ? loc->GetText("LOC_UNLOCK_FOURTH_BODY") : towers.GetTowerDescription(type));

    CPlayerProfileV1& player = *m_gameSystems->profile;
    if (fourth)
    {
        ShowFourthUpgrades(type);
        player.UnlockedLevel4Upgrades[type] = true;
    }
    else
        player.UnlockTower(type);
    player.Save(fileIO);
    C_GameSFXManager::GetInstance().Play(SOUND_TOWER_UNLOCK);
}

// Sets the last upgrade of each path beside the portrait, path 0 on the left at -105 and the other
// on the right at 105.
void CTowerUnlockScreen::ShowFourthUpgrades(uint64_t type)
{
    for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
    {
        // Levels count from 0 here, so the last one is c_maxUpgradeLevel - 1. A path without an
        // icon gets no plate either.
        SSpriteInfo* const icon = m_gameSystems->towerFactory->GetUpgradeIcon(type, {path, c_maxUpgradeLevel - 1});
        if (!icon)
            continue;
        const CVec2 place = {path == 0 ? -c_fourthUpgradesX : c_fourthUpgradesX, c_flarePlace.y};
        AddPicture(textureManager->GetSpriteInfoPtr("game_popups", "upgrade_plate"), place, 0.75f);
        AddPicture(icon, place, 1.5f);
    }
}

// Achievements

void CAchievementPopupScreen::PreloadAssets()
{
    CNoticePopup::PreloadAssets();
    // Which achievement it will be is known only in Init, so the sheets of all icons are loaded.
    for (const char* const sheet : SListedAchievement::c_iconSheets)
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
}

void CAchievementPopupScreen::Init(const IScreenData* data)
{
    CNoticePopup::Init(data);
    const auto* const unlocked = dynamic_cast<const SAchievementPopupData*>(data);
    if (!unlocked)
        return;
    const std::string& id = unlocked->achievementId;
    CreateLargeBoard(loc->GetText("LOC_ACHIEVEMENT_UNLOCKED"), "newshared_banner_green");
    AddFlare(c_flarePlace, 1.0f);
    const std::vector<SListedAchievement> list = ReadAchievementList(*this);
    // An identifier that isn't in the list is no reason to stop: the player gets a trophy and a
    // general cheer instead of the achievement's own icon and texts.
    const auto listed = std::ranges::find_if(list, [&id](const auto& entry) { return entry.HasIdentifier(id); });
    if (listed != list.end())
    {
        AddStage(SListedAchievement::c_iconFolder, listed->iconFile, c_flarePlace);
        ShowCaption(listed->title, listed->descriptionAchieved);
    }
    else
    {
        AddPicture(textureManager->GetSpriteInfoPtr("achievements", "trophy_01"), c_flarePlace);
        ShowCaption(loc->GetText("LOC_WIN_CHEER"), "");
    }

    CPlayerProfileV1& player = *m_gameSystems->profile;
    // Marked by the identifier from the data, so that one missing from the list counts as viewed
    // too.
    player.MarkAchievementViewed(id);
    player.Save(fileIO);
}

// The hunt

void CPlimbHuntInfoScreen::PreloadAssets()
{
    CNoticePopup::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "tip_pictures");
}

void CPlimbHuntInfoScreen::Init(const IScreenData* data)
{
    CNoticePopup::Init(data);
    ShowLesson(loc->GetText("LOC_HUNT_INFO_TITLE"), "golden_plimb", loc->GetText("LOC_HUNT_INFO_BODY"));
    // This key is what the saved profile remembers. Under another one, players who have seen the
    // explanation would count as new to it.
    m_gameSystems->profile->MarkScreenHelpViewed("PlimbHuntInfoScreen_Golden");
    m_gameSystems->profile->Save(fileIO);
}
