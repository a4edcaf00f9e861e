/*
 * Runs the row of track cards: it builds the scroller, turns drags, flicks, arrows and jumps into
 * a centred card, and opens what a press on that card stands for. MoveTo merely records a target;
 * MoveCarousel carries the row there over the following frames through SwipeStep. The scroller
 * reports back through CurrentItemChanged, ItemTouched and ItemSelected. m_swipePending marks a
 * swipe under way, and m_carouselLocked a jump whose passing cards must not change the title. The
 * cards must exist before CreateTrackScroller, which adds them to the scroller and picks the one
 * to start on.
 */
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/PoppingObject.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/Objects/UI/Selection/StatsPanel.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeScreen.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionBackdrop.h"
#include "Game/Screens/Screens.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace
{

constexpr float c_cardSpacing = 240.0f;
constexpr float c_titleOverhang = 20.0f;

constexpr double c_flickSpeed = 500.0;  // units a second
constexpr float c_swipeRate = 5.0f;     // of the way left, a second
constexpr float c_swingPerUnit = 25.0f; // degrees a second for each unit that the cards move in a frame
constexpr float c_glowReach = 60.0f;    // from the middle

} // namespace

// Puts the farthest card first and the middle one last; of two equally far, the higher index comes
// first. With offsets of -240, 0 and 240 for cards 0, 1 and 2 the order becomes 2, 0, 1.
void CCenterDistScrollSorter::Sort(const std::vector<CBaseScrollerItem*>& items, std::vector<int>& order)
{
    CBaseScrollSorter::Sort(items, order);
    std::ranges::sort(order, std::greater(),
                      [&](int index)
                      { return std::pair(std::abs(items[static_cast<size_t>(index)]->pixelOffset), index); });
}

void CTrackSelectionScreen::CreateTrackScroller()
{
    const CVec2 size = GetLayoutSize();
    m_trackScroller.reset(new CDynamicScroller(*this, size.x * 0.5f, size.y * 0.5f, size.x, size.y * 0.5f));
    m_trackScroller->step = {c_cardSpacing, 0.0f};
    m_trackScroller->itemLength = c_cardSpacing;
    m_trackScroller->snap = true;
    m_trackScroller->wheelByItems = true;
    m_trackScroller->tapReach = c_cardSpacing * 0.55f; // or an arrow's release would count for the nearest card
    m_trackScroller->SetSorter(std::make_unique<CCenterDistScrollSorter>());
    m_trackScroller->AddDelegate(this);
    for (CMapSelectItem* const card : m_cards)
        m_trackScroller->AddItem(card);
    m_trackScroller->SetLimits(CDynamicScroller::LIMIT_ITEMS, 0.5f, 0.0f);

    // If the entry names no track of the list, the row starts on the first card, or on the second
    // if the first is an event card with nothing left to win.
    m_settledIndex = FindCard(m_entry.trackName);
    if (m_settledIndex < 0)
        m_settledIndex = IsEventCardDone() && m_cards.size() > 1 ? 1 : 0;
    // Scroll offsets count cards and run negative: card 3 is in the middle at -3. Storing the
    // pixel offset right afterwards keeps this first placement from counting as movement in
    // MoveCarousel.
    m_trackScroller->SetScrollOffset(static_cast<float>(-m_settledIndex));
    m_lastScrollOffset = m_trackScroller->GetPixelOffset();
}

// What the scroller tells

void CTrackSelectionScreen::CurrentItemChanged(CDynamicScroller* scroller, int index)
{
    m_focusTime = 0.0f;
    const SMapSelectInfo& info = m_cards[static_cast<size_t>(index)]->GetInfo();
    if (m_masteryToggle)
    {
        // The disabled flag doubles as the memory of the last state, so the holder pops only when
        // the row passes between an event card and a track of a group.
        const bool eventCard = !IsTrackGroup(info.difficulty);
        if (eventCard != m_masteryToggle->IsInputDisabled())
            eventCard ? m_masteryToggleHolder->PopOut() : m_masteryToggleHolder->PopIn();
        m_masteryToggle->SetInputDisabled(eventCard);
    }
    // Reaching the target ends a jump's lock. Cards passed before that stop at the check below and
    // leave the title alone.
    if (index == m_swipeTargetIndex)
        m_carouselLocked = false;
    if (m_carouselLocked)
        return;
    static_cast<CMapSelectItem*>(scroller->GetItem(scroller->GetPreviousCentredItem()))->isNew = false;
    // The group is stored in any case, but the title is rebuilt only when it differs, so moving
    // within a group does not restart the letters.
    if (std::exchange(m_shownGroup, info.difficulty) != info.difficulty)
        SetGroupTitle(info);
}

// Its letters fly in with the next frame.
void CTrackSelectionScreen::SetGroupTitle(const SMapSelectInfo& info)
{
    // A description on the card wins. Otherwise the group number is added to the first title's
    // text id, so the texts of the group titles must follow one another in group order.
    const auto groupName = static_cast<unsigned int>(c_textFirstGroupTitle + info.difficulty);
    const std::string title = info.description.empty() ? loc->GetText(groupName) : info.description;
    m_groupTitleLabel->SetColour(info.colour);
    m_groupTitleLabel->SetName(title);
    m_groupTitleLabel->ResetLetters();

    // A plain text object finds the scale at which the title fits the list's width plus the
    // overhang; the label then takes over that scale.
    CTextObject measure(m_groupTitleLabel->GetFont(), title);
    measure.ScaleToFitWidth(GetTrackList().GetSize().x + c_titleOverhang, 0.0f);
    m_groupTitleLabel->SetScale(measure.GetScale());
}

void CTrackSelectionScreen::ItemTouched(CDynamicScroller* scroller, int index)
{
    // ProcessCarouselInput clears this flag on all cards before the scroller reads its input, so a
    // card must be reported as touched again to keep it.
    if (index >= 0 && index == scroller->GetCentredItem())
        GetCentredCard()->centred = true;
}

void CTrackSelectionScreen::ItemSelected(CDynamicScroller* scroller, int index)
{
    // A press counts only on the middle card, and not during a swipe or a drag. Enter and space
    // come through here as well and obey the same rules.
    if (m_swipePending || m_viewOnly || index < 0 || index != scroller->GetCentredItem() || scroller->IsDragging())
        return;
    CMapSelectItem& card = *GetCentredCard();
    const SMapSelectInfo& info = card.GetInfo();
    // The event card has just its own lock; for other cards IsTrackPlayable decides, which also
    // depends on the card counts and the mastery display.
    if (&card == m_eventCard ? card.IsLocked()
                             : !IsTrackPlayable(*m_gameSystems, info, m_cardCounts, IsMasteryDisplayActive()))
        return card.WobblePadlock();
    PlayTap();
    if (!info.buttonName.empty())
    {
        // A temporary button that bears the card's button name sends the press down the same path
        // as a real button.
        CBaseButton button(input, info.buttonName, false);
        SButtonCB press;
        ButtonPressed(&button, press);
    }
    else
        OpenModeScreen(info);
}

void CTrackSelectionScreen::OpenModeScreen(const SMapSelectInfo& info)
{
    m_groupTitleLabel->StopLetterTransitions();
    SGameModeScreenPacket choice;
    choice.trackName = info.mapName;
    choice.isExtremeTrack = info.difficulty == TRACK_GROUP_EXTREME;
    choice.isCoop = m_isCoop;
    choice.isMastery = IsMasteryDisplayActive();
    // The packet numbers the groups one higher than the cards do: group 2 is passed on as 3.
    choice.difficultyGroup = info.difficulty + 1;
    AddTeamEvents(choice);
    screenManager->AddChild(GetScreen("GameModeScreen", m_gameSystems), &choice, 0, m_depth - 1.0f); // just in front
}

// What moves it

void CTrackSelectionScreen::ProcessCarouselInput(const SGameTime& time)
{
    if (input->GetPointer(0).kind == CInput::c_mouse)
    {
        m_prevButton->ProcessInput(time);
        m_nextButton->ProcessInput(time);
    }
    for (CMapSelectItem* const card : m_cards)
        card->centred = false;
    if (m_state == STATE_TO_BE_REMOVED)
        return;

    // The order matters: DetectFlick compares the middle card with m_settledIndex, which must
    // still be the one from before the stroke. So the index is renewed afterwards, and not at all
    // during a drag. A drag also cancels a pending swipe.
    m_trackScroller->ProcessInput(time);
    DetectFlick();
    if (m_trackScroller->IsDragging())
        m_swipePending = false;
    else
        m_settledIndex = m_trackScroller->GetCentredItem();

    if (input->IsKeyState(KEY_LEFT, CInput::KEY_WENT_UP))
        StepByArrow(-1);
    else if (input->IsKeyState(KEY_RIGHT, CInput::KEY_WENT_UP))
        StepByArrow(1);
    else if (input->IsKeyState(KEY_ENTER, CInput::KEY_WENT_UP) || input->IsKeyState(KEY_SPACE, CInput::KEY_WENT_UP))
        ItemSelected(m_trackScroller.get(), m_settledIndex);
}

// A quick stroke too short to bring the next card to the middle still asks for it.
void CTrackSelectionScreen::DetectFlick()
{
    const CInput::SPointer& pointer = input->GetPointer(0);
    if (pointer.flags & CInput::POINTER_BEGAN)
        m_pressTime = m_currentTime;
    const double seconds = m_currentTime - m_pressTime;
    const float way = pointer.end.x - pointer.start.x;
    // The stroke must end in this frame, exceed the drag threshold, average at least 500 units a
    // second and have left the middle card unchanged. A way of 100 units in 0.1 seconds passes, as
    // it needs 50; in 0.3 seconds it fails, as it needs 150.
    if (!(pointer.flags & CInput::POINTER_ENDED) || m_trackScroller->GetCentredItem() != m_settledIndex ||
        std::abs(way) <= m_trackScroller->dragThreshold || std::abs(way) < c_flickSpeed * seconds)
        return;
    // Pulling the row to the right brings up the card on the left, hence the opposite sign. At
    // either end MoveTo clamps the target.
    MoveTo(m_settledIndex + (way > 0.0f ? -1 : 1));
}

void CTrackSelectionScreen::StepByArrow(int cards)
{
    // Steps count from the target of a pending swipe, so quick presses add up: from card 3, two
    // steps to the right lead to 5 even if the row has not reached 4 yet.
    if (m_arrowRepeat.IsDue(*input, cards))
        MoveTo((m_swipePending ? m_swipeTargetIndex : m_trackScroller->GetCentredItem()) + cards);
}

void CTrackSelectionScreen::MoveTo(int index)
{
    // Without cards the upper bound would be -1, below the lower one, and std::clamp is undefined
    // for that.
    if (m_cards.empty())
        return;
    m_swipeTargetIndex = std::clamp(index, 0, m_trackScroller->GetItemCount() - 1);
    m_swipePending = true;
}

void CTrackSelectionScreen::JumpToCard(int index)
{
    if (index < 0 || index == m_trackScroller->GetCentredItem())
        return;
    MoveTo(index);
    // Locks only if MoveTo has accepted the target; without a swipe to end it, the lock would
    // stay.
    m_carouselLocked = m_swipePending;
}

void CTrackSelectionScreen::JumpToDifficulty(int32_t difficulty)
{
    const auto first =
        std::ranges::find_if(m_cards, [=](const auto* card) { return card->GetInfo().difficulty == difficulty; });
    if (first == m_cards.end())
        return;
    // Within the same group the title does not change, so its letters may finish their flight.
    if (GetCentredCard()->GetInfo().difficulty != difficulty)
        m_groupTitleLabel->StopLetterTransitions();
    JumpToCard((*first)->index);
}

// The frame

void CTrackSelectionScreen::MoveCarousel(const SGameTime& time)
{
    m_trackScroller->SetDragEnabled(!m_swipePending && !m_carouselLocked);
    if (m_swipePending)
        SwipeStep(time);
    else
        m_trackScroller->Process(time);
    m_focusTime += time.frameTime;

    const float offset = m_trackScroller->GetPixelOffset();
    const float moved = offset - std::exchange(m_lastScrollOffset, offset);
    m_backdrop->SyncCogsToList(m_trackScroller->GetScrollOffset());
    if (moved == 0.0f)
        return;
    // The sign of the movement gives the direction of the swing. In a frame of 0.02 seconds, 4
    // units of movement make 4 * 25 * 0.02 = 2 degrees.
    for (CMapSelectItem* const card : m_cards)
        card->SwingMedals(moved * c_swingPerUnit * time.frameTime);
}

// Brings the target nearer than any other card; the scroller's snapping does the rest.
void CTrackSelectionScreen::SwipeStep(const SGameTime& time)
{
    const bool targetExists = m_swipeTargetIndex < m_trackScroller->GetItemCount();
    if (targetExists)
    {
        // Each frame covers a share of the way left, so the row slows down near the target: 10% in
        // a frame of 0.02 seconds. The cap of 1 keeps a frame longer than 0.2 seconds from
        // overshooting.
        const float way = m_trackScroller->GetItem(m_swipeTargetIndex)->itemOffset;
        m_trackScroller->SetScrollOffset(m_trackScroller->GetScrollOffset() -
                                         way * std::min(1.0f, c_swipeRate * time.frameTime));
    }
    // Snapping would pull the row towards the card that is still nearest, against the swipe, so it
    // is off for this one step.
    m_trackScroller->snap = false;
    m_trackScroller->Process(time);
    m_trackScroller->snap = true;

    const int centred = m_trackScroller->GetCentredItem();
    // A target that no longer exists ends the swipe at whichever card is in the middle.
    if (targetExists && centred != m_swipeTargetIndex)
        return;
    m_swipePending = false;
    // An arrow may have turned a jump towards the card that it was just passing.
    if (std::exchange(m_carouselLocked, false) && centred >= 0)
        CurrentItemChanged(m_trackScroller.get(), centred);
}

void CTrackSelectionScreen::HighlightNewTrack(const SGameTime& time)
{
    const CMapSelectItem* const card = GetCentredCard();
    const bool isNew = card && card->isNew;
    m_cardGlow->SetVisible(isNew);
    if (!isNew)
        return m_groupTitleLabel->DeleteLetterPulses();
    m_cardGlow->Process(time);
    m_cardGlow->SetXY(card->GetAbsolutePosition());
    // Fades the glow as the card leaves the middle: full at 0 units, 0.75 at 15 and gone from 60
    // on.
    m_cardGlow->SetAlpha(1.0f - std::min(1.0f, std::abs(card->pixelOffset) / c_glowReach));
    if (m_groupTitleLabel->AreLetterTransitionsPaused())
        m_groupTitleLabel->AnimateLettersIn();
}

// They are for the mouse: fingers swipe.
void CTrackSelectionScreen::UpdateArrows()
{
    const bool mouse = input->GetPointer(0).kind == CInput::c_mouse;
    const int centred = m_trackScroller->GetCentredItem();
    // Without a mouse both arrows are hidden. With one, the arrow that leads nowhere is still
    // switched off, such as the left one at card 0.
    for (const auto& [arrow, leadsOn] :
         {std::pair(m_prevButton, centred > 0), std::pair(m_nextButton, centred < m_trackScroller->GetItemCount() - 1)})
    {
        arrow->SetVisible(mouse);
        ShowPageArrow(*arrow, mouse && leadsOn);
    }
}
