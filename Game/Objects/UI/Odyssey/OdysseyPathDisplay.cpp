/*
 * Lays one path out as a row of islands in a scroller and sends a CPressedMapEvent when one is
 * tapped. The constructor builds the islands, one for each map and then the medal's, and marks
 * them by the progress; SetCurrentMap and PlayPop then have to bring the row to life. While the
 * medal's island is the current one, a dark quad lies over the picture and that island is drawn
 * once more above it.
 */
#include "Game/Objects/UI/Odyssey/OdysseyPathDisplay.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/UI/Odyssey/OdysseyTrackInfoScrollerItem.h"

namespace
{

constexpr unsigned int c_textTrekStart = 286;

constexpr float c_islandRowHeight = 196.0f; // with the names below the islands
constexpr float c_islandOffRow = 50.0f;
constexpr float c_seaOverlayWidth = 1000.0f;
constexpr float c_seaOverlayAlpha = 0.85f;
constexpr float c_seaOverlaySeconds = 0.5f;

} // namespace

COdysseyPathDisplay::COdysseyPathDisplay(CGameSystemPointers* systems, int32_t path,
                                         const std::shared_ptr<CFont>& labelFont)
    : m_systems(systems), m_pop(systems->transitions), m_overlay(0.0f, 0.0f, c_seaOverlayWidth, GetLayoutSize().y),
      m_overlayFade(systems->transitions)
{
    m_overlay.SetXY(GetLayoutSize() * 0.5f);
    m_overlay.SetColour({0, 0, 0, 0});
    // Only prepared here: ShowPathComplete sets it going, and until then the overlay stays clear.
    m_overlayFade.Prepare(0.0f, c_seaOverlayAlpha, c_seaOverlaySeconds, TRANSITION_LINEAR);

    const COdysseyManager& odyssey = *systems->odysseyManager;
    CreateScroller(odyssey.paths[path].maps.size() + 1);
    CVec2 offset(0.0f, c_islandOffRow);
    for (const SOdysseyMapEntry& map : odyssey.paths[path].maps)
    {
        AddIsland(
            new COdysseyTrackInfoScrollerItem(*systems, odyssey.CreateRandomMapThumbnail(map.name).release(), offset));
        // The islands lie in turn on either side of the row's middle: 50, -50, 50. After three
        // maps the medal lies at -50.
        offset.y = -offset.y;
    }
    AddIsland(new COdysseyTrackInfoScrollerItem(*systems, GetOdysseyMedalLayout(path), offset));
    // BuildVisuals is given the number of items, so all islands must have been added.
    MarkIslands(path, labelFont);
    m_scroller->SetScrollOffset(0.0f);
}

// As wide as all islands: it lays them out and hears taps, but has nowhere to scroll.
void COdysseyPathDisplay::CreateScroller(size_t islands)
{
    m_scroller = AddNode<CDynamicScroller>(*this, *m_systems, 0.0f, 0.0f, c_itemSpacing * static_cast<float>(islands),
                                           c_islandRowHeight);
    m_scroller->step = {c_itemSpacing, 0.0f};
    m_scroller->itemLength = c_itemSpacing;
    m_scroller->snap = m_scroller->wheelByItems = true;
    m_scroller->SetLimits(CDynamicScroller::LIMIT_VIEW, 0.5f, 0.0f);
    m_scroller->AddDelegate(this);
}

void COdysseyPathDisplay::AddIsland(COdysseyTrackInfoScrollerItem* island)
{
    island->clipToScroller = false;
    island->SetUniformScale(0.0f);
    m_scroller->AddItem(island);
    // Kept in the same order as the scroller's items, because ItemSelected uses the scroller's
    // index on this list.
    m_rows.push_back(island);
}

void COdysseyPathDisplay::MarkIslands(int32_t path, const std::shared_ptr<CFont>& labelFont)
{
    const COdysseyManager& odyssey = *m_systems->odysseyManager;
    const int32_t won = odyssey.progress[path];
    for (COdysseyTrackInfoScrollerItem* const island : m_rows)
    {
        island->BuildVisuals(m_scroller->GetItemCount());
        island->isCompleted = island->index < won;
        if (island->index == 0 && odyssey.state == COdysseyManager::eState::NotStarted)
            island->SetUpperLabel(labelFont, m_systems->loc->GetText(c_textTrekStart));
        // The name goes to the next map to be played and to no other. Leaving out the last island
        // also keeps the index below in range, since the medal has no entry in maps.
        if (island->index != won || island == m_rows.back() || odyssey.state >= COdysseyManager::eState::Completed)
            continue;
        const std::string track = StringHelper::ToUpper(odyssey.paths[path].maps[won].name);
        island->SetLowerLabel(labelFont, m_systems->loc->GetText("LOC_TRACK_" + track));
    }
}

void COdysseyPathDisplay::SetCurrentMap(int32_t index, bool animateShipArrival)
{
    for (COdysseyTrackInfoScrollerItem* const island : m_rows)
    {
        // An index that fits no island leaves the row without a current one. An index equal to the
        // number of maps means the medal, and with it the overlay.
        island->isCurrent = island->index == index;
        if (island->isCurrent)
            island->PlayArrival(animateShipArrival);
    }
    m_finalRowCurrent = m_rows.back()->isCurrent;
}

void COdysseyPathDisplay::PlayPop(CStaggeredPop::eDirection direction)
{
    // The islands pop from first to last. The range also turns the item pointers into pointers to
    // their base.
    m_pop.Play(direction, {m_rows.begin(), m_rows.end()});
}

void COdysseyPathDisplay::ShowPathComplete(bool immediate)
{
    m_rows.back()->FinishIslandAnimation(immediate);
    m_overlayFade.Restart();
    // Takes the overlay straight to its full 0.85 instead of fading for half a second.
    if (immediate)
        m_overlayFade.Finish();
}

bool COdysseyPathDisplay::IsFinalRowAnimating() const
{
    return m_rows.back()->IsAnimating();
}

void COdysseyPathDisplay::ItemSelected(CDynamicScroller* scroller, int index)
{
    scroller->StopScrollTransition();
    // The columns reach above and below the middle, but an island lies on one side. The height of
    // the release, counted from the scroller, decides whether the tap was meant for it.
    if (!m_rows[static_cast<size_t>(index)]->IsOnItsSide(m_systems->input->GetPointer(0).end.y -
                                                         scroller->GetAbsolutePosition().y))
        return;
    m_systems->eventManager->SendEvent(CPressedMapEvent(index));
}

void COdysseyPathDisplay::Process(const SGameTime& time)
{
    for (COdysseyTrackInfoScrollerItem* const island : m_rows)
        island->Process(time);
    m_pop.Process();
    if (m_finalRowCurrent)
        m_overlay.SetAlpha(m_overlayFade.GetValue());
}

void COdysseyPathDisplay::Draw(bool)
{
    // OnDeleteChildren empties the list, and back() below needs at least one entry.
    if (!IsVisible() || m_rows.empty())
        return;
    CBasePositionableObject::Draw(true);
    // Drawn after all islands, so that no neighbour covers a label.
    for (COdysseyTrackInfoScrollerItem* const island : m_rows)
        island->DrawLabels();
    if (!m_finalRowCurrent)
        return;
    m_overlay.Draw(true);
    // The overlay has darkened the medal's island with the rest, so it is drawn again on top.
    m_rows.back()->Draw(true);
}
