/*
 * Manages the column of buttons for timed events, from their creation to their presses.
 * IsEventButtonDue decides which kinds have one: CreateEventButtons fills the slots of
 * m_eventButtons by it, RefreshEventButtons later empties them, and a null slot means that there
 * is no button. The refresh also sets timers and flares, while AnimateEventButtons moves the
 * fly-in icons and completes the boss button's fade. Event times are in milliseconds, but hunts
 * and collectible tracks are timed in server seconds. The buttons must be created before the
 * fly-ins, one of which aims at a button.
 */
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Selection/EventButton.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/Objects/UI/Selection/TrackBadges.h"
#include "Game/Screens/Generic/Menu/MenuData.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

namespace
{

using CollectibleEvent = CPWARSpecialEvents::CollectibleEvent;
using PlimbHuntEvent = CPWARSpecialEvents::PlimbHuntEvent;

// Indexed by the value of eEventButton, so the order here must follow that enum.
constexpr const char* c_eventButtonNames[] = {"CollectibleEvent", "BossEvent", "PlimbHuntEvent", "PreferredMonkeyEvent",
                                              "MonkeyTeamEvent"};
constexpr unsigned int c_textBossLastChance = 2902;
constexpr unsigned int c_textPlimbHunt = 2911;
constexpr CRGBA c_restingBossText = {170, 190, 150, 255};
constexpr float c_eventColumnInset = 20.0f;
constexpr float c_eventColumnTop = 0.85f; // of the screen's height, for up to two buttons
constexpr float c_eventButtonSpacing = 40.0f;
constexpr int64_t c_lastChanceSeconds = 60;

template <class Event> const Event* FindEventOfNow()
{
    return CPWARSpecialEvents::FindActive<Event>(SpecialTimedEventHelper::GetNow());
}

int64_t GetSecondsUntilTime(uint64_t time)
{
    // Both times become signed before the subtraction, so a past time gives a negative result
    // instead of wrapping round to a huge one. The division drops the rest: 1999 milliseconds
    // count as 1 second, 999 as 0.
    return (static_cast<int64_t>(time) - static_cast<int64_t>(SpecialTimedEventHelper::GetNow())) / 1000;
}

} // namespace

// The event runs, and has something left for the player before its end.
bool CTrackSelectionScreen::IsEventButtonDue(eEventButton kind) const
{
    if (kind == EVENT_COLLECTIBLE)
    {
        const auto* const collection = FindEventOfNow<CollectibleEvent>();
        // In co-op this is the one kind that can have a button, and only if the event allows it.
        return collection && (!m_isCoop || collection->canShowInCoop);
    }
    if (m_isCoop)
        return false;
    if (kind == EVENT_BOSS)
    {
        const CBossManager& bosses = *m_gameSystems->bossManager;
        // StartTime is when the next attack may begin; if that falls on the event's end or later,
        // there is no fight left to offer.
        return bosses.IsEventApplied() && bosses.GetCurrentEvent() &&
               m_profile.Bosses.StartTime < static_cast<int64_t>(bosses.GetCurrentEvent()->end);
    }
    if (kind == EVENT_PLIMB_HUNT)
    {
        const auto* const hunt = FindEventOfNow<PlimbHuntEvent>();
        // The hunt needs the player's rank, and the wait for the next one must be over before the
        // event ends. With 300 seconds to wait and 200 left, no button is due.
        return hunt && m_profile.Rank >= hunt->rankUnlock && GetSecondsToNextHunt() < GetSecondsUntilTime(hunt->end);
    }
    const bool preferred = kind == EVENT_PREFERRED_MONKEY;
    const SEventCycle& cycle = preferred ? static_cast<const SEventCycle&>(m_preferredMonkey) : m_monkeyTeam;
    const auto* const event = CPWARSpecialEvents::Find<TeamCycleEvent>(cycle.eventId);
    // Once the current cycle is completed, the button stays only if another can follow, that is,
    // if this cycle ends before the whole event does.
    return event && IsEventCycleInfoValid(cycle) &&
           ((preferred ? IsPreferredMonkeyOpen() : IsMonkeyTeamOpen()) || cycle.cycleEndTime < event->end);
}

int64_t CTrackSelectionScreen::GetSecondsToNextHunt() const
{
    // Zero or less means that a hunt is open now.
    return m_profile.PlimbHunt.StartTime - g_GameTime.GetServerSeconds();
}

void CTrackSelectionScreen::CreateEventButtons()
{
    // Kinds that are not due keep an empty slot. RefreshEventButtons only removes buttons, so this
    // is where they are made.
    for (size_t kind = 0; kind < m_eventButtons.size(); ++kind)
    {
        if (IsEventButtonDue(static_cast<eEventButton>(kind)))
            m_eventButtons[kind] =
                AddNode<CEventButton>(*m_buttonLayer, *m_gameSystems, this, c_eventButtonNames[kind]);
    }
    // Skips empty slots, so the calls below need not check which buttons exist. The boss button is
    // left out because its icon and title change with the cooldown; RefreshBossButton sets them
    // through the refresh at the end.
    const auto dress = [&](eEventButton kind, const std::string& sheet, const std::string& icon,
                           const std::string& title, CRGBA colour)
    {
        if (!m_eventButtons[kind])
            return;
        m_eventButtons[kind]->SetIcon(textureManager->GetSpriteInfoPtr(sheet, icon));
        m_eventButtons[kind]->SetTitle(title, colour);
    };
    if (const auto* const collection = FindEventOfNow<CollectibleEvent>())
        dress(EVENT_COLLECTIBLE, collection->texture, collection->uiicon, loc->GetText(collection->buttonTextID),
              c_GreenText);
    if (const auto* const hunt = FindEventOfNow<PlimbHuntEvent>())
        dress(EVENT_PLIMB_HUNT, "plimbhunt_sheet", "collection_" + hunt->plimbType, loc->GetText(c_textPlimbHunt),
              c_EventText);
    dress(EVENT_PREFERRED_MONKEY, "newshared", "preferred_monkey_icon", loc->GetText(c_textPreferredMonkey),
          c_EventText);
    dress(EVENT_MONKEY_TEAM, "newshared", "challenge_monkey_icon", loc->GetText(c_textMonkeyTeam), c_EventText);
    RefreshEventButtons();
}

// Not for an event that has ended during the game.
void CTrackSelectionScreen::CreateFlyIns()
{
    const CVec2 half = GetTrackList().GetSize() * 0.5f;
    // The corner of the track list at which the icons start: half the list's width to the right of
    // the layout's middle and half its height above it.
    const CVec2 corner = GetLayoutSize() * 0.5f + CVec2(half.x, -half.y);
    const auto* const collection = FindEventOfNow<CollectibleEvent>();
    if (collection && m_eventButtons[EVENT_COLLECTIBLE] && m_entry.collectedCount > 0)
    {
        const CVec2 target = m_eventButtons[EVENT_COLLECTIBLE]->GetIconPlace();
        m_collectFlyIn = AddNode<CEventFlyIn>(*m_buttonLayer, *m_gameSystems,
                                              textureManager->GetSpriteInfoPtr(collection->texture, collection->uiicon),
                                              corner, &target);
        // The button has already been refreshed once without the fly-in. Refreshing it again takes
        // its flare away until the icon has landed.
        RefreshCollectibleButton();
    }
    // This icon has no button to land on, so it gets no target.
    if (const auto* const hunt = FindEventOfNow<PlimbHuntEvent>(); hunt && m_entry.goldenPlimbPopped)
        m_plimbHuntFlyIn = AddNode<CEventFlyIn>(
            *m_buttonLayer, *m_gameSystems,
            textureManager->GetSpriteInfoPtr("plimbhunt_sheet", "collection_" + hunt->plimbType), corner, nullptr);
}

// Each button beyond two lifts the column, so that the last stays on the screen.
void CTrackSelectionScreen::ArrangeEventButtons()
{
    const auto count =
        std::ranges::count_if(m_eventButtons, [](const CEventButton* button) { return button != nullptr; });
    // The right edge of the seen area, which is centred in the layout: with a layout 1000 wide and
    // 800 seen it lies at 900, and the buttons stand at 880.
    const float seenEdge = (GetLayoutSize().x + GetSeenSize().x) * 0.5f;
    const float x =
        (CScreenSettings::GetInstance().alternateEdgeLayout ? GetLayoutSize().x : seenEdge) - c_eventColumnInset;
    // With a layout 600 high, two buttons stand at 490 and 530, and four at 410, 450, 490 and 530.
    // From two buttons on, the last one thus keeps its place.
    float y = GetLayoutSize().y * c_eventColumnTop -
              c_eventButtonSpacing * (0.5f + std::max(0.0f, static_cast<float>(count - 2)));
    for (CEventButton* const button : m_eventButtons)
    {
        // The exchange places the button at the old height and moves on by one spacing. Empty
        // slots do not advance it, so the column has no gaps.
        if (button)
            button->SetXY(x, std::exchange(y, y + c_eventButtonSpacing));
    }
}

void CTrackSelectionScreen::RefreshEventButtons()
{
    for (size_t kind = 0; kind < m_eventButtons.size(); ++kind)
    {
        // The slot is emptied together with the deletion, because the rest of the code takes a
        // filled slot for a living button.
        if (m_eventButtons[kind] && !IsEventButtonDue(static_cast<eEventButton>(kind)))
            delete std::exchange(m_eventButtons[kind], nullptr);
    }
    // A wait that is over shows as an empty timer and a flare; passing 0 therefore means that the
    // event is open.
    const auto showWait = [&](eEventButton kind, int64_t seconds)
    {
        if (!m_eventButtons[kind])
            return;
        m_eventButtons[kind]->SetTimer(seconds > 0 ? loc->FormatTimeSpan(seconds) : "");
        m_eventButtons[kind]->ShowFlare(seconds <= 0);
    };
    showWait(EVENT_PLIMB_HUNT, GetSecondsToNextHunt());
    showWait(EVENT_PREFERRED_MONKEY, IsPreferredMonkeyOpen() ? 0 : GetSecondsUntilTime(m_preferredMonkey.cycleEndTime));
    showWait(EVENT_MONKEY_TEAM, IsMonkeyTeamOpen() ? 0 : GetSecondsUntilTime(m_monkeyTeam.cycleEndTime));
    RefreshCollectibleButton();
    // A fading boss button keeps its old look. AnimateEventButtons clears the flag when the fade
    // ends and refreshes again.
    if (m_eventButtons[EVENT_BOSS] && !m_bossButtonFades)
        RefreshBossButton();
}

// It shines while a prize can be claimed.
void CTrackSelectionScreen::RefreshCollectibleButton()
{
    CEventButton* const button = m_eventButtons[EVENT_COLLECTIBLE];
    const auto* const event = FindEventOfNow<CollectibleEvent>();
    if (!button || !event)
        return;
    const SPlayerState::SCollectibles& progress = m_profile.Collectibles;
    // Events with daily maps show no timer. Neither does a track that has not started: its end
    // time is 0, which makes the difference negative.
    const int64_t seconds = event->usesDailyMaps ? 0 : progress.currentMapEndTime - g_GameTime.GetServerSeconds();
    button->SetTimer(seconds > 0 ? loc->FormatTimeSpan(seconds) : "");
    // No flare while the icon is still flying. The index check comes before the lookup, since it
    // reaches the size of the list once the last reward is claimed.
    button->ShowFlare(!m_collectFlyIn && progress.reward_idx < event->rewardLevels.size() &&
                      static_cast<int64_t>(progress.currency) >= event->rewardLevels[progress.reward_idx]);
}

void CTrackSelectionScreen::RefreshBossButton()
{
    // The caller must have checked that the slot is filled.
    CEventButton& button = *m_eventButtons[EVENT_BOSS];
    const CBossManager& bosses = *m_gameSystems->bossManager;
    const bool rests = bosses.IsAttackOnCooldown();
    button.SetIcon(
        textureManager->GetSpriteInfoPtr("map_select", StringHelper::ToLower(bosses.GetBossName()) + "_icon"), rests);
    button.SetTitle(loc->GetText(rests ? c_textBossRests : c_textBossAttack),
                    rests ? c_restingBossText : CBossManager::GetDefaultTextColour());
    button.ShowFlare(!rests);
    // A resting boss cannot be pressed; the timer tells when he returns.
    button.SetInputDisabled(rests);

    const uint64_t start = static_cast<uint64_t>(m_profile.Bosses.StartTime);
    // While the boss rests, StartTime lies ahead and is what the timer counts down to. During an
    // attack it lies behind, and the attack's end is one cooldown later.
    const int64_t seconds = GetSecondsUntilTime(rests ? start : start + bosses.GetCooldownMs());
    if (rests)
        button.SetTimer(loc->FormatTimeSpan(seconds));
    else
        button.SetTimer(
            m_profile.Bosses.SeenTime != 0 && seconds < c_lastChanceSeconds ? loc->GetText(c_textBossLastChance) : "");
}

void CTrackSelectionScreen::HandleEvent(const CBossUpdatedEvent&)
{
    // The new state is not shown at once: the old button fades out first, and AnimateEventButtons
    // brings in the new look afterwards.
    m_bossButtonFades = m_eventButtons[EVENT_BOSS] != nullptr;
    if (m_bossButtonFades)
        m_eventButtons[EVENT_BOSS]->FadeOut();
}

void CTrackSelectionScreen::AnimateEventButtons(const SGameTime& time)
{
    if (m_eventButtons[EVENT_BOSS] && m_eventButtons[EVENT_BOSS]->TakeFadeEnd())
    {
        m_bossButtonFades = false;
        RefreshEventButtons();
    }
    // The fade above goes on under an open child screen, but the fly-ins wait until the player can
    // see them.
    if (!m_children.empty())
        return;
    if (m_plimbHuntFlyIn && !m_plimbHuntFlyIn->Advance(time))
        delete std::exchange(m_plimbHuntFlyIn, nullptr);
    if (!m_collectFlyIn || m_collectFlyIn->Advance(time))
        return;
    // The pointer must be null before the refresh, because RefreshCollectibleButton withholds the
    // flare as long as a fly-in exists.
    delete std::exchange(m_collectFlyIn, nullptr);
    RefreshCollectibleButton();
    if (m_eventButtons[EVENT_COLLECTIBLE])
        m_eventButtons[EVENT_COLLECTIBLE]->Bounce();
}

// Presses

void CTrackSelectionScreen::PressEventButton(eEventButton kind)
{
    input->Reset();
    // Checked again at the press, since the event may have ended after the last periodic refresh.
    if (!IsEventButtonDue(kind))
        return;
    if (kind == EVENT_COLLECTIBLE)
    {
        ScriptedScreenData script;
        script.scriptPath = "Assets/Scripts/collectionEvent_popup.lua";
        AddChild(std::make_unique<ScriptedScreen>(m_gameSystems), &script, 0, -1.0f);
        // The row moves behind the popup, so the track is in the middle when the popup closes.
        JumpToBadge(&CTrackBadges::HasCollectibleBadge);
    }
    else if (kind == EVENT_BOSS)
    {
        const SBossFightPopUpData boss(m_gameSystems->bossManager->GetCurrentEventID());
        OpenInFront(*this, m_gameSystems, "BossFightPopUp", &boss);
    }
    else if (kind == EVENT_PREFERRED_MONKEY)
        ShowTeamEvent(m_preferredMonkey, IsPreferredMonkeyOpen(), c_textPreferredMonkey, "LOC_PREFERRED_INFO");
    else if (kind == EVENT_MONKEY_TEAM)
        ShowTeamEvent(m_monkeyTeam, IsMonkeyTeamOpen(), c_textMonkeyTeam, "LOC_TEAM_INFO");
    else if (GetSecondsToNextHunt() <= 0)
        JumpToBadge(&CTrackBadges::HasPlimbHuntBadge);
}

void CTrackSelectionScreen::JumpToBadge(bool (CTrackBadges::*hasBadge)() const)
{
    // Hunt badges are shown only outside the mastery display, so that mode is left before the
    // search. The first card with the badge wins; if there is none, the row stays where it is.
    LeaveMasteryMode();
    const auto card = std::ranges::find_if(m_cards, [=](const auto* each) { return (each->GetBadges().*hasBadge)(); });
    if (card != m_cards.end())
        JumpToCard((*card)->index);
}

// The first press leads to the event's track, the next explains the event.
void CTrackSelectionScreen::ShowTeamEvent(const SEventCycle& cycle, bool open, int32_t title, const char* explanation)
{
    // An event that is completed or not yet open has no track to lead to, so the first press
    // explains it at once.
    if (open)
    {
        LeaveMasteryMode();
        if (const int index = FindCard(cycle.mapName); index != m_trackScroller->GetCentredItem())
            return JumpToCard(index);
    }
    SInfoBoxPopUpData box;
    box.titleTextId = title;
    box.bodyText = loc->GetText(explanation);
    OpenInFront(*this, m_gameSystems, "InfoBoxPopUp", &box);
}
