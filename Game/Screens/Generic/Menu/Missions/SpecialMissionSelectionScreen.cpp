/*
 * Lines up one panel for each name in c_missions, so that a panel's index is also its place in
 * that array. Arrow buttons, arrow keys and quick swipes all move the strip by setting
 * m_autoScrollTarget, and a drag clears it again. FollowSwipe compares the centred panel with
 * m_settledIndex, the one from before the drag, to tell whether a flick fell short. A mission
 * starts only from the centred panel at rest, whether by tap or by key.
 */
#include "Game/Screens/Generic/Menu/Missions/SpecialMissionSelectionScreen.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Generic/Menu/Selection/UnlockPopups.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float c_missionArrowInset = 50.0f;
constexpr uint8_t c_idleMissionArrowAlpha = 125;
// A swipe of 60 units in 0.1 seconds makes 600 and counts; the same way in 0.2 seconds makes 300
// and does not.
constexpr double c_slowestMissionSwipe = 500.0; // units a second

} // namespace

void CSpecialMissionSelectionScreen::Init(const IScreenData* data)
{
    CMissionScreenBase::Init(data);
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "special_mission_map_thumbs");
    CreateMapThumbnails();
    // Without a mission name the strip stays at offset 0, on the first panel.
    if (const auto* const won = dynamic_cast<const CSpecialMissionSelectData*>(data); won && !won->mission.empty())
        JumpTo(won->mission, won->justCompleted);
    // The arrows take their height and centre from the list, so they are placed after it has been
    // created.
    m_previousArrow = AddArrow("PrevMission");
    m_nextArrow = AddArrow("NextMission");
    // Both arrows use the same picture; a negative scale mirrors it for this side.
    m_nextArrow->SetScaleX(-1.0f);
    PlaceArrows();
}

void CSpecialMissionSelectionScreen::CreateMapThumbnails()
{
    CreateList(GetSeenSize().x);
    for (const char* const mission : c_missions)
    {
        std::unique_ptr<CMissionInfoPanel> panel = CreatePanel();
        // A panel is added for the name whatever comes of loading it. Leaving one out would shift
        // the indices on which JumpTo and AnnounceUnlocks rely.
        panel->LoadSpecialMission(mission);
        m_list->AddItem(panel.release());
    }
    m_list->SetScrollOffset(0.0f);
}

void CSpecialMissionSelectionScreen::JumpTo(const std::string& mission, bool justCompleted)
{
    // An unknown name gives 10, one past the last index, for which GetPanel returns null.
    const auto index = static_cast<int>(std::ranges::find(c_missions, mission) - std::begin(c_missions));
    CMissionInfoPanel* const panel = GetPanel(index);
    if (!panel)
    {
        QZLog("Could not find special mission by name '%s' to jump to.", mission);
        return;
    }
    // Set together with the offset, so that a first flick is measured from this panel and not from
    // panel 0. For the last mission the index is 9 and the offset -9.
    m_settledIndex = index;
    m_list->SetScrollOffset(static_cast<float>(-index));
    if (justCompleted)
        StampOnArrival(*panel);
}

void CSpecialMissionSelectionScreen::AnnounceUnlocks()
{
    // Set even when nothing turns out to be new, so the panels are gone through once and not in
    // each idle frame.
    if (std::exchange(m_announced, true))
        return;
    SMapUnlockBundleData unlocks;
    for (int index = 0; const char* const mission : c_missions)
    {
        const CMissionInfoPanel& panel = *GetPanel(index++);
        // A mission is announced when its panel is playable, the player's rank is high enough and
        // the profile has not marked it as seen. All that qualify share one popup.
        if (!panel.unplayable && !panel.IsRankTooLow() && !m_gameSystems->profile->IsMapUnlockViewed(mission))
            unlocks.entries.push_back({UNLOCK_SPECIAL_MISSION, mission});
    }
    if (!unlocks.entries.empty())
        ShowUnlocks(unlocks);
}

// The arrows

CSpriteButton* CSpecialMissionSelectionScreen::AddArrow(const char* name)
{
    CSpriteButton* const arrow =
        AddNode<CSpriteButton>(*m_furniture, input, name,
                               textureManager->GetSpriteInfoPtr("newshared", "newshared_blue_arrow"), true, 0.0f, 0.0f);
    // Both events arrive in ButtonPressed and lead to Step, where m_arrowRepeat decides which of
    // them count.
    arrow->AddDelegate({c_anyPointer, BE_MOVE_INSIDE, this});
    arrow->AddDelegate({c_anyPointer, BE_PRESS, this});
    return arrow;
}

void CSpecialMissionSelectionScreen::PlaceArrows()
{
    // Measured from the middle of the list. A seen width of 480 gives 190, which puts one arrow
    // 190 to the left and the other 190 to the right.
    const float x = 0.5f * GetSeenSize().x - c_missionArrowInset;
    m_previousArrow->SetXY(m_list->GetX() + RoundHalfUp(-x), m_list->GetY());
    m_nextArrow->SetXY(m_list->GetX() + RoundHalfUp(x), m_list->GetY());
}

void CSpecialMissionSelectionScreen::UpdateArrow(CSpriteButton& arrow, int end)
{
    // Arrows are shown only while the first pointer is a mouse. At its own end of the strip an
    // arrow stays visible but is dimmed and takes no input.
    const bool mouse = input->GetPointer(0).kind == CInput::c_mouse;
    const bool idle = !mouse || m_list->GetCentredItem() == end;
    arrow.SetVisible(mouse);
    if (arrow.IsInputDisabled() == idle)
        return;
    arrow.SetInputDisabled(idle);
    arrow.SetAlphaByte(idle ? c_idleMissionArrowAlpha : 255);
}

void CSpecialMissionSelectionScreen::Step(int direction)
{
    if (!m_arrowRepeat.IsDue(*input, direction))
        return;
    // Counts from a target that is still ahead, so that quick steps add up: with panel 3 centred
    // and 5 as target, a step to the right gives 6. The clamp holds it at the first and last
    // panel.
    m_autoScrollTarget =
        std::clamp(m_autoScrollTarget.value_or(m_list->GetCentredItem()) + direction, 0, m_list->GetItemCount() - 1);
}

void CSpecialMissionSelectionScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    if (button == m_previousArrow || button == m_nextArrow)
        Step(button == m_nextArrow ? 1 : -1);
    else
        CMissionScreenBase::ButtonPressed(button, event);
}

// The strip

void CSpecialMissionSelectionScreen::ItemSelected(CDynamicScroller*, int index)
{
    // A tap on a neighbour or during a movement does nothing. Since the index equals the centred
    // one, GetPanel finds a panel for it.
    const bool atRest = !m_autoScrollTarget && !m_list->IsDragging() && index == m_list->GetCentredItem();
    if (atRest && !IsLocked(*GetPanel(index)))
        StartMission(*GetPanel(index));
}

// A flick that is too short to bring the next panel to the middle still goes on to it.
void CSpecialMissionSelectionScreen::FollowSwipe()
{
    const CInput::SPointer& pointer = input->GetPointer(0);
    const double seconds = pointer.endTime - pointer.startTime;
    // Looks only at a pointer that has just ended and left the same panel centred. The test of the
    // time also guards the division below.
    if ((pointer.flags & CInput::POINTER_ENDED) && m_list->GetCentredItem() == m_settledIndex && seconds > 0.0)
    {
        const double speed = (pointer.end.x - pointer.start.x) / seconds;
        // A swipe to the right brings in the panel on the left, hence the lower index. Past either
        // end there is no panel and the swipe is dropped.
        const int target = m_settledIndex + (speed > 0.0 ? -1 : 1);
        if (std::abs(speed) >= c_slowestMissionSwipe && GetPanel(target))
            m_autoScrollTarget = target;
    }
    // Has to come after the comparison above, which needs the panel from before the drag. While
    // the drag lasts, m_settledIndex keeps its value and the pointer overrules a scroll set
    // earlier.
    if (m_list->IsDragging())
        m_autoScrollTarget.reset();
    else
        m_settledIndex = m_list->GetCentredItem();
}

void CSpecialMissionSelectionScreen::ProcessListInput(const SGameTime& time)
{
    // The list goes first, so that FollowSwipe sees its dragging state and centred panel as of
    // this frame.
    m_list->ProcessInput(time);
    FollowSwipe();
    if (input->IsKeyState(KEY_LEFT, CInput::KEY_HELD))
        Step(-1);
    if (input->IsKeyState(KEY_RIGHT, CInput::KEY_HELD))
        Step(1);
    // The keys go through ItemSelected and so meet the same tests for rest and lock as a tap.
    if (input->IsKeyState(KEY_ENTER, CInput::KEY_HELD) || input->IsKeyState(KEY_SPACE, CInput::KEY_HELD))
        ItemSelected(m_list.get(), m_settledIndex);
}

void CSpecialMissionSelectionScreen::Process(const SGameTime& time)
{
    CMissionScreenBase::Process(time);
    // The ends are 0 and the last index, at which the arrow in question has nowhere to go.
    UpdateArrow(*m_previousArrow, 0);
    UpdateArrow(*m_nextArrow, m_list->GetItemCount() - 1);
}

void CSpecialMissionSelectionScreen::ScreenSizeChanged()
{
    PlaceArrows();
    m_list->SetWidth(GetSeenSize().x);
    m_list->Layout();
    CMissionScreenBase::ScreenSizeChanged();
}
