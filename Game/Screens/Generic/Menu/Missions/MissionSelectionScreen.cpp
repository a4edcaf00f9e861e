/*
 * Keeps a strip of up to three panels, with the middle one on offer, and fills it by drawing from
 * a pool of missions not yet won. The random button and the end of a stamp both lead to
 * SlideToNextMission, which drops the first panel, appends a fresh draw and scrolls on by one.
 * Missions that fail to load or are locked are remembered in m_rejected, so later draws pass over
 * them. While m_autoScrollTarget is set, neither a tap nor the random button has an effect.
 * RefreshTexts has to follow a change to the strip or to the won missions, because it also
 * switches the random button.
 */
#include "Game/Screens/Generic/Menu/Missions/MissionSelectionScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/MainButton.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Generic/Menu/Selection/UnlockPopups.h"

namespace
{

constexpr unsigned int c_textResetMissionsTitle = 120;
constexpr unsigned int c_textResetMissionsBody = 121;
constexpr unsigned int c_textAnotherMission = 208;
constexpr unsigned int c_textAllMissionsWon = 210;
constexpr unsigned int c_textNoMissionInReach = 211;
constexpr unsigned int c_textMissionsWon = 212;

// Index of the middle one of three panels. Negated it is the scroll offset that centres that
// panel.
constexpr int c_offeredPanel = 1;
// Lies outside the valid numbers 0 to 249 and makes FillList draw the middle mission too.
constexpr int32_t c_noMission = -1;
constexpr float c_missionCountInset = 20.0f;
constexpr CRGBA c_missionCountColour = {65, 38, 21, 255};
constexpr float c_resetButtonInset = 35.0f;
constexpr CVec2 c_randomButtonPlace = {0.875f, 0.5f}; // of the screen
constexpr float c_randomLabelY = 42.0f;
constexpr float c_cogTurnSeconds = 0.5f;

} // namespace

CMissionSelectionScreen::CMissionSelectionScreen(CGameSystemPointers* systems)
    : CMissionScreenBase("MissionSelectionScreen", systems), m_cogTurn(systems->transitions)
{
    // A full turn ends at the angle where it began, so the icon can restart without a jump.
    m_cogTurn.Prepare(0.0f, 360.0f, c_cogTurnSeconds, TRANSITION_BOUNCE_OUT);
}

void CMissionSelectionScreen::Init(const IScreenData* data)
{
    CMissionScreenBase::Init(data);
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "quest_icons");
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "random_mission_map_thumbs");
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_36");
    // The furniture and the list must both exist before FillList and RefreshTexts, which write to
    // them without a check.
    CreateFurniture();
    CreateList(GetLayoutSize().x);
    // The strip moves only by m_autoScrollTarget here; a drag could bring a neighbour to the
    // middle that ItemSelected would not start.
    m_list->dragScrolling = false;
    // Null when the screen was opened with other data or none, and then all three missions are
    // drawn.
    const auto* const won = dynamic_cast<const CMissionSelectData*>(data);
    FillList(won ? won->mission : c_noMission, won && won->justCompleted);
    RefreshTexts();
}

void CMissionSelectionScreen::CreateFurniture()
{
    const CVec2 size = GetLayoutSize();
    const std::shared_ptr<CFont> font = fontManager->GetFont("oetztype_36");
    m_header = AddNode<CTextObject>(*m_furniture, CVec2(0.5f * size.x, size.y - c_missionCountInset), font, "");
    m_header->SetColour(c_missionCountColour);
    // Stands in the centre, where the offered panel would be, and stays blank while there is a
    // panel.
    m_emptyListText = AddNode<CTextObject>(*m_furniture, size * 0.5f, font, "");
    m_emptyListText->SetColour(c_missionCountColour);
    m_emptyListText->SetWrapWidth(0.5f * size.x);

    SMainButtonDef look;
    look.font = fontManager->GetFont("oetztype_24_black_stroke");
    look.labelColour = c_White;
    look.labelY = c_randomLabelY;
    m_randomButton = AddNode<CMainButton>(*m_furniture, input, this, "Random", loc->GetText(c_textAnotherMission),
                                          textureManager->GetSpriteInfoPtr("newshared", "newshared_button"),
                                          textureManager->GetSpriteInfoPtr("mission_select", "new_mission_btn"), look);
    m_randomButton->SetXY(c_randomButtonPlace.x * size.x, c_randomButtonPlace.y * size.y);
    // No pointer is kept to this button; ButtonPressed knows it by its name.
    AddNode<CMainButton>(*m_furniture, input, this, "Reset", "",
                         textureManager->GetSpriteInfoPtr("newshared", "newshared_reset"), nullptr, look)
        ->SetXY(c_resetButtonInset, size.y - c_resetButtonInset);
}

int32_t CMissionSelectionScreen::CountCompleted() const
{
    return static_cast<int32_t>(m_gameSystems->profile->MissionCompletion.Random.size());
}

void CMissionSelectionScreen::RefreshTexts()
{
    m_header->SetText(StringHelper::Format(loc->GetText(c_textMissionsWon), CountCompleted(), c_missionCount));
    // An empty strip has two causes. With 250 won there is nothing left; with 249 won and the last
    // one locked or unreadable, the count is short of 250 and the other text is shown.
    const bool empty = m_list->GetItemCount() == 0;
    const unsigned int reason = CountCompleted() >= c_missionCount ? c_textAllMissionsWon : c_textNoMissionInReach;
    m_emptyListText->SetText(empty ? loc->GetText(reason) : "");
    m_randomButton->SetEnabled(!empty);
    m_randomButton->SetInputDisabled(empty);
}

const std::string& CMissionSelectionScreen::GetEmptyListText() const
{
    return m_emptyListText->GetText();
}

// Drawing missions

void CMissionSelectionScreen::FillList(int32_t middleMission, bool justCompleted)
{
    // The order of adding gives the indices: left neighbour 0, middle 1, right neighbour 2.
    AddRandomMission();
    std::unique_ptr<CMissionInfoPanel> panel = middleMission == c_noMission ? nullptr : CreatePanel();
    // The given mission is not tested for being locked or won, unlike those that are drawn. If it
    // cannot be loaded, a drawn one takes its place.
    if (panel && panel->LoadMission(middleMission))
    {
        // Hidden whether or not the mission was just won; only a fresh win goes on to
        // StampOnArrival.
        panel->HideCompletedStamp();
        if (justCompleted)
            StampOnArrival(*panel);
        m_list->AddItem(panel.release());
    }
    else
        AddRandomMission();
    AddRandomMission();
    m_list->SetScrollOffset(-c_offeredPanel);
}

// It may find none.
void CMissionSelectionScreen::AddRandomMission()
{
    // Enough draws to use up what is left of the pool and then one whole refill. With 248 won, 2
    // remain and the limit is 4, so the loop makes at most 5 draws before it gives up. Without a
    // limit it would refill for ever once all that remain are rejected.
    const int32_t mostRejections = 2 * (c_missionCount - CountCompleted());
    for (int32_t rejections = 0; rejections <= mostRejections; ++rejections)
    {
        if (m_pool.empty())
            RefillPool();
        // Still empty after a refill means that every mission is won.
        if (m_pool.empty())
            return;
        const auto drawn = m_pool.begin() + SceneRand() % std::ssize(m_pool);
        const int32_t mission = *drawn;
        // The number was copied out first, since erasing makes the iterator invalid. An erased
        // mission cannot be drawn again until the pool has run dry.
        m_pool.erase(drawn);
        // The test of m_rejected comes first and spares building a panel for a mission that is
        // already known to fail.
        if (!m_rejected[mission] && TryAddMission(mission))
            return;
        m_rejected[mission] = true;
    }
}

bool CMissionSelectionScreen::TryAddMission(int32_t mission)
{
    std::unique_ptr<CMissionInfoPanel> panel = CreatePanel();
    // The lock is only asked of a panel that has loaded its mission. On refusal the unique_ptr
    // deletes the panel and the strip is unchanged.
    if (!panel->LoadMission(mission) || IsLocked(*panel))
        return false;
    m_list->AddItem(panel.release());
    return true;
}

void CMissionSelectionScreen::RefillPool()
{
    // Runs only on an empty pool, so no number gets in twice. Missions already on the strip do
    // come back: with a single one left, all three panels show it.
    for (int32_t mission = 0; mission < c_missionCount; ++mission)
    {
        if (!m_gameSystems->profile->IsRandomMissionCompleted(mission))
            m_pool.push_back(mission);
    }
}

// The offered panel stays where it is and becomes the first.
void CMissionSelectionScreen::SlideToNextMission()
{
    // Offered panel 1 becomes panel 0, and offset 0 keeps it in the middle, so nothing seems to
    // move. The new panel then joins at the end, and the scroll to index 1 brings in the former
    // right neighbour.
    m_list->RemoveFirstItem();
    m_list->SetScrollOffset(0.0f);
    AddRandomMission();
    m_autoScrollTarget = c_offeredPanel;
    RefreshTexts();
}

void CMissionSelectionScreen::ResetMissions()
{
    m_gameSystems->profile->MissionCompletion.Random.clear();
    SaveProfile();
    // Panels that are already on the strip stay. The missions made available again join the pool
    // at its next refill, which for an empty strip happens at once.
    if (m_list->GetItemCount() == 0)
        FillList(c_noMission, false);
    RefreshTexts();
}

// What the player does

void CMissionSelectionScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // A press on the random button counts only when no scroll is under way and a panel waits to
    // the right of the centre, since that is the one to slide in.
    if (button->GetName() == "Reset")
        Ask(c_textResetMissionsTitle, c_textResetMissionsBody, [this] { ResetMissions(); });
    else if (button != m_randomButton)
        CMissionScreenBase::ButtonPressed(button, event);
    else if (!m_autoScrollTarget && GetPanel(m_list->GetCentredItem() + 1))
    {
        SlideToNextMission();
        m_cogTurn.Restart();
    }
}

void CMissionSelectionScreen::ItemSelected(CDynamicScroller*, int index)
{
    // The neighbours at 0 and 2 cannot be started, nor can the middle one while the strip moves.
    if (!m_autoScrollTarget && index == c_offeredPanel)
        StartMission(*GetPanel(index));
}

// The slide may delete this very panel, so it waits for the next frame.
void CMissionSelectionScreen::MissionPanelAnimationEnded(CMissionInfoPanel* panel)
{
    CMissionScreenBase::MissionPanelAnimationEnded(panel);
    m_slideIsDue = true;
    m_autoScrollTarget = m_list->GetCentredItem(); // no tap starts the mission again meanwhile
}

void CMissionSelectionScreen::AnnounceUnlocks()
{
    // Asked again in each idle frame, so this mark in the profile is what keeps the popup from
    // returning.
    if (m_gameSystems->profile->IsMapUnlockViewed(c_randomMissionsUnlock))
        return;
    SMapUnlockBundleData unlocks;
    unlocks.entries.push_back({UNLOCK_RANDOM_MISSIONS, ""});
    ShowUnlocks(unlocks);
}

void CMissionSelectionScreen::Process(const SGameTime& time)
{
    // The flag is cleared as it is read, so one stamp gives one slide. The slide comes before the
    // base's Process, which then works with the changed strip.
    if (std::exchange(m_slideIsDue, false))
        SlideToNextMission();
    m_cogTurn.TakeEnd();
    m_randomButton->GetIcon()->SetAngle(m_cogTurn.GetValue());
    CMissionScreenBase::Process(time);
}
