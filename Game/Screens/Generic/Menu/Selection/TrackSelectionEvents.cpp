/*
 * Ties the timed events to the track selection: it keeps a copy of each manager's current cycle,
 * puts an event card in front of the tracks, marks tracks with badges and starts event games.
 * PrepareEvents loads textures and reads the cycles before the screen is built; BuildEventCard and
 * ChooseEventFocus then use them. Afterwards ProcessEvents runs each frame and calls RefreshEvents
 * about once a second, which compares the managers' cycles with the copies and updates whatever
 * has changed. m_eventCard, m_eventCardId and m_eventCardEnded describe the one event card, which
 * comes first in m_cards while it exists.
 */
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/GameEvents.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/PoppingObject.h"
#include "Game/Objects/UI/Selection/EventButton.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/Objects/UI/Selection/TrackBadges.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

// All that sets one event card apart from another. buttonName is also the key by which
// PressEventCard knows what to start, so several looks may share it. completedText stays 0 for an
// event that StartCycleGame does not handle.
struct SEventCardLook
{
    const char* buttonName;
    const char* border;
    const char* titleBar; // a cell, or a stage file
    const char* icon;
    unsigned int name;
    unsigned int description;
    CRGBA titleColour;
    int32_t completedText = 0;
};

namespace
{

constexpr unsigned int c_textFloodDescription = 2884;
constexpr unsigned int c_textTwoStones = 3109;
constexpr unsigned int c_textTwoStonesDescription = 3110;
constexpr int32_t c_textTwoStonesDone = 3116;
constexpr unsigned int c_textPotLuck = 3119;
constexpr unsigned int c_textPotLuckDescription = 3120;
constexpr int32_t c_textPotLuckDone = 3122;
constexpr unsigned int c_textHalloween = 3125;
constexpr unsigned int c_textHalloweenDescription = 3126;
constexpr int32_t c_textHalloweenDone = 3128;
constexpr unsigned int c_textChristmas = 3131;
constexpr unsigned int c_textChristmasDescription = 3132;
constexpr int32_t c_textChristmasDone = 3134;

constexpr SEventCardLook c_plimbvasionLook = {"PlimbvasionEvent",
                                              "map_border_compound_gold.json",
                                              "Plimbvasion/plimbvasion_title_bar.json",
                                              "plimbvasion_icon",
                                              c_textFlood,
                                              c_textFloodDescription,
                                              {80, 24, 0, 255}};
constexpr SEventCardLook c_crucibleLook = {
    "TheCrucibleEvent", "map_border_compound_grey.json", "stone_title_bar", "icon_crucible",
    c_textTwoStones,    c_textTwoStonesDescription,      c_EventText,       c_textTwoStonesDone};
constexpr SEventCardLook c_mixNMatchLook = {"MixNMatchEvent",
                                            "map_border_compound_red.json",
                                            "mix_n_match_title_bar",
                                            "mix_n_match_icon",
                                            c_textPotLuck,
                                            c_textPotLuckDescription,
                                            c_EventText,
                                            c_textPotLuckDone};
// The seasonal looks keep the button name of the plain one, so presses and RefreshMixNMatchCard
// treat all three as the same event.
constexpr SEventCardLook c_halloweenLook = {
    "MixNMatchEvent", "map_border_compound_green.json", "trick_or_treat_title_bar", "icon_trick_or_treat",
    c_textHalloween,  c_textHalloweenDescription,       {205, 245, 0, 255},         c_textHalloweenDone};
constexpr SEventCardLook c_christmasLook = {"MixNMatchEvent",
                                            "map_border_compound_striped.json",
                                            "stocking_fillers_title_bar",
                                            "stocking_fillers_icon",
                                            c_textChristmas,
                                            c_textChristmasDescription,
                                            c_White,
                                            c_textChristmasDone};

constexpr unsigned int c_textEventOver = 314;
constexpr int32_t c_textCycleCompleted = 3115;
constexpr CRGBA c_eventCardColour = {255, 179, 1, 255};
constexpr CVec2 c_eventTitleBarPlace = {0.0f, -73.0f};
constexpr float c_eventTitleWidth = 165.0f;
constexpr float c_titleIconGap = 4.0f;
constexpr float c_eventRefreshSeconds = 1.0f;

template <class Event> bool IsEventRunning()
{
    return CPWARSpecialEvents::FindActive<Event>(SpecialTimedEventHelper::GetNow()) != nullptr;
}

const SEventCardLook& GetMixNMatchLook(const CMixNMatchInfo& cycle)
{
    // Halloween wins if both modes are set.
    if (cycle.halloweenMode)
        return c_halloweenLook;
    return cycle.christmasMode ? c_christmasLook : c_mixNMatchLook;
}

// True when the cycle is another than the one shown.
template <class Cycle> bool TakeCycle(Cycle& shown, Cycle current)
{
    // The comparison must come before the move. The event's id counts too, as two events can have
    // the same cycle number. The copy is replaced even when nothing is new, so its other values
    // stay current.
    const bool changed = current.eventId != shown.eventId || current.cycle != shown.cycle;
    shown = std::move(current);
    return changed;
}

} // namespace

// Before anything is built

void CTrackSelectionScreen::PrepareEvents()
{
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    if (const auto* const collection = CPWARSpecialEvents::FindActive<CPWARSpecialEvents::CollectibleEvent>(now);
        collection && !collection->texture.empty())
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, collection->texture);
    if (const auto* const hunt = CPWARSpecialEvents::FindActive<CPWARSpecialEvents::PlimbHuntEvent>(now);
        hunt && m_profile.Rank >= hunt->rankUnlock)
    {
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "plimbhunt_sheet");
        // Progress belongs to one hunt. When another begins, the old progress is cleared and the
        // new id saved, so this happens once per hunt; a player below the required rank is left
        // untouched.
        if (hunt->id != m_profile.PlimbHunt.EventID)
        {
            m_profile.ClearPlimbHuntEvent();
            m_profile.PlimbHunt.EventID = hunt->id;
            m_profile.Save(fileIO);
        }
    }
    // The managers are updated first, because ReadCycles copies what they hold.
    UpdateEventManagers();
    ReadCycles();
}

// A popup of an event shows what its manager had when it opened, or updates the manager itself.
void CTrackSelectionScreen::UpdateEventManagers()
{
    if (!FindChildByName("BossFightPopUp"))
        m_gameSystems->bossManager->Update();
    if (!FindChildByName("CPlimbvasionScreen"))
        m_gameSystems->plimbvasionManager->Update();
    m_gameSystems->crucibleManager->Update();
    m_gameSystems->mixNMatchManager->Update();
}

// True when any of them is new.
bool CTrackSelectionScreen::ReadCycles()
{
    // The |= makes sure that every copy is renewed. With || the first change would skip the calls
    // after it.
    bool changed = TakeCycle(m_crucible, m_gameSystems->crucibleManager->GetTheCrucibleInfo());
    changed |= TakeCycle(m_mixNMatch, m_gameSystems->mixNMatchManager->GetMixNMatchInfo());
    changed |= TakeCycle(m_preferredMonkey, m_gameSystems->preferredMonkeyManager->GetPreferredMonkeyInfo());
    changed |= TakeCycle(m_monkeyTeam, m_gameSystems->monkeyTeamManager->GetMonkeyTeamInfo());
    return changed;
}

bool CTrackSelectionScreen::IsPreferredMonkeyOpen() const
{
    // Open means that the cycle is valid and the player has not completed it yet. Buttons, banners
    // and the packet for the mode screen all depend on this.
    return IsPreferredMonkeyInfoValid(m_preferredMonkey) &&
           !m_profile.HasCompletedPreferredMonkeyEvent(m_preferredMonkey.eventId, m_preferredMonkey.cycle);
}

bool CTrackSelectionScreen::IsMonkeyTeamOpen() const
{
    return IsMonkeyTeamInfoActive(m_monkeyTeam) &&
           !m_profile.HasCompletedMonkeyTeamEvent(m_monkeyTeam.eventId, m_monkeyTeam.cycle);
}

// Must run after BuildEventCard, whose card it tests, and before CreateTrackScroller, which looks
// for the track named here.
void CTrackSelectionScreen::ChooseEventFocus()
{
    const bool cardWanted = m_entry.plimbvasion || m_entry.theCrucible || m_entry.mixNMatch;
    // With no track name, CreateTrackScroller falls back to the front of the row, where the event
    // card is.
    if (m_eventCard && cardWanted)
        m_entry.trackName.clear();
    else if (m_eventCard && m_entry.trackName.empty() && m_cards.size() > 1 && !(m_profile.TipsSeen & TIP_FIRST_GAME))
        m_entry.trackName = m_cards[1]->GetInfo().mapName; // who has never played begins with an ordinary track

    const bool preferred = m_entry.preferredMonkey;
    // If the entry names both events, the preferred monkey goes first. An event that is no longer
    // valid leaves the choice of track and the mastery mode alone.
    if (!(preferred ? IsPreferredMonkeyInfoValid(m_preferredMonkey)
                    : m_entry.monkeyTeam && IsMonkeyTeamInfoActive(m_monkeyTeam)))
        return;
    if (preferred ? IsPreferredMonkeyOpen() : IsMonkeyTeamOpen())
        m_entry.trackName = preferred ? m_preferredMonkey.mapName : m_monkeyTeam.mapName;
    // Applies even if the cycle is already completed and the track therefore stays unchanged:
    // whoever comes from these events returns to the normal display.
    m_profile.Mastery.Enabled = false;
    ShowMasteryState();
}

// The event's card

// Of the first event that runs, and only when its manager has it too.
void CTrackSelectionScreen::BuildEventCard()
{
    if (m_isCoop)
        return;
    const CPlimbvasionManager& flood = *m_gameSystems->plimbvasionManager;
    // The order of the branches is the order of precedence. A running Crucible without a valid
    // cycle gives no card at all; the later events are not tried in its place.
    if (IsEventRunning<TheCrucibleEvent>())
    {
        if (IsEventCycleInfoValid(m_crucible))
            InsertEventCard(c_crucibleLook, m_crucible.mapName, m_crucible.eventId);
    }
    else if (IsEventRunning<MixNMatchEvent>())
    {
        if (IsEventCycleInfoValid(m_mixNMatch) && GetTrackList().HasTrack(m_mixNMatch.mapName))
            InsertEventCard(GetMixNMatchLook(m_mixNMatch), m_mixNMatch.mapName, m_mixNMatch.eventId);
    }
    else if (IsEventRunning<CPWARSpecialEvents::PlimbvasionEvent>() && flood.GetCurrentTrack() == "plimbvasion")
        InsertEventCard(c_plimbvasionLook, flood.GetCurrentTrack(), flood.GetCurrentEventID());
}

void CTrackSelectionScreen::InsertEventCard(const SEventCardLook& look, const std::string& track,
                                            const std::string& eventId)
{
    SMapSelectInfo info;
    info.mapName = track;
    // Both pictures follow from the track's name: a track called "abc" uses "abc_thumb".
    info.thumbName = info.previewName = track + "_thumb";
    info.buttonName = look.buttonName;
    info.displayName = loc->GetText(look.name);
    info.description = loc->GetText(look.description);
    info.eventIcon = textureManager->GetSpriteInfoPtr("newshared", look.icon);
    info.colour = c_eventCardColour;

    // A name that ends in .json is loaded as a layout; any other is taken as a cell of the shared
    // sheet.
    CSprite* const bar =
        std::string_view(look.titleBar).ends_with(".json")
            ? NewLayout(*this, look.titleBar)
            : new CSprite(textureManager->GetSpriteInfoPtr("newshared", look.titleBar), false, 0.0f, 0.0f);
    bar->SetXY(c_eventTitleBarPlace);
    auto* const title =
        AddNode<CTextObject>(*bar, CVec2(0.0f, -3.0f), fontManager->GetFont("oetztype_36"), info.displayName);
    // The title becomes a child of the bar, so it moves with it, and is scaled to fit the bar's
    // width.
    title->SetColour(look.titleColour);
    title->ScaleToFitWidth(c_eventTitleWidth, 0.0f);

    m_eventCard = CreateCard(info, look.border);
    m_eventCard->SetOverlay(bar);
    m_eventCard->HideMedals();
    m_eventCardId = eventId;
    // A replacement card starts unlocked, so LockEndedEventCard may lock it in its turn.
    m_eventCardEnded = false;
    // The card goes to the front: CreateTrackScroller and ChooseEventFocus both count on the first
    // ordinary track being at index 1 when there is an event card.
    m_cards.insert(m_cards.begin(), m_eventCard);
    // Comes last, because it reads the icon and the description from m_eventCard.
    CreateTitleIcons();
}

// Each cycle has another track. Without a next cycle the card stays, to be locked.
void CTrackSelectionScreen::RefreshMixNMatchCard()
{
    // The button name covers the seasonal looks too. Cards of other events, an invalid cycle and a
    // track missing from the list all leave the row as it is.
    if (!m_eventCard || m_eventCard->GetInfo().buttonName != c_mixNMatchLook.buttonName ||
        !IsEventCycleInfoValid(m_mixNMatch) || !GetTrackList().HasTrack(m_mixNMatch.mapName))
        return;
    CMapSelectItem* const stale = m_eventCard;
    const float offset = m_trackScroller->GetScrollOffset();
    std::erase(m_cards, stale); // before the scroller changes, which may ask for cards
    // From here on m_eventCard points to the new card, so the old one can be deleted below without
    // leaving a stale pointer behind.
    InsertEventCard(GetMixNMatchLook(m_mixNMatch), m_mixNMatch.mapName, m_mixNMatch.eventId);
    m_trackScroller->DeleteItem(stale);
    m_trackScroller->InsertItem(m_eventCard, 0);
    // The saved offset is set again, so swapping the card does not move the row under the player.
    m_trackScroller->SetScrollOffset(offset);
}

void CTrackSelectionScreen::LockEndedEventCard()
{
    const auto* const event = CPWARSpecialEvents::Find<CSpecialEvents::SpecialEvent>(m_eventCardId);
    // An event that can no longer be found counts as ended. The flag makes the lock happen once;
    // afterwards ItemSelected answers a press with the padlock's wobble.
    if (!m_eventCard || m_eventCardEnded || (event && event->IsActive(SpecialTimedEventHelper::GetNow())))
        return;
    m_eventCardEnded = true;
    m_eventCard->SetLocked(true, loc->GetText(c_textEventOver));
}

// Nothing is left to win on it, and the player does not come from it.
bool CTrackSelectionScreen::IsEventCardDone() const
{
    if (!m_eventCard)
        return false;
    // The id tells which event the card belongs to. If neither matches, the card is the
    // Plimbvasion one.
    if (m_eventCardId == m_crucible.eventId)
        return !m_entry.theCrucible && m_profile.HasCompletedTheCrucibleEvent(m_eventCardId, m_crucible.cycle);
    if (m_eventCardId == m_mixNMatch.eventId)
        return !m_entry.mixNMatch && m_profile.HasCompletedMixNMatchEvent(m_eventCardId, m_mixNMatch.cycle);
    const std::vector<int32_t>& rounds = m_gameSystems->plimbvasionManager->GetPrizeRounds();
    // The last entry of the prize rounds is the goal: with rounds 10, 20 and 30, a best of 28
    // leaves something to win and 30 does not. Without any prize rounds the card never counts as
    // done.
    return !rounds.empty() &&
           std::max(m_profile.Plimbvasion.HighestRound, m_profile.Plimbvasion.PrevHighestRound) >= rounds.back();
}

void CTrackSelectionScreen::CreateTitleIcons()
{
    const SMapSelectInfo& info = m_eventCard->GetInfo();
    // Measures the description in the same font and to the same width as SetGroupTitle does, so
    // the icons stand right beside the title as it will appear.
    CTextObject measure(m_groupTitleLabel->GetFont(), info.description);
    measure.ScaleToFitWidth(GetTrackList().GetSize().x + 20.0f, 0.0f);
    // Replacing the overlay also drops the icons of an earlier event card.
    m_eventTrackOverlay.reset(new CBasePositionableObject);
    m_eventTrackOverlay->SetXY(m_groupTitleLabel->GetXY());
    for (const float side : {-1.0f, 1.0f})
    {
        auto* const holder = AddNode<CPoppingObject>(*m_eventTrackOverlay, this, CPoppingObject::Hidden,
                                                     TRANSITION_BACK_OUT, TRANSITION_BACK_IN, 0.2f);
        const auto* const icon = AddNode<CSprite>(*holder, info.eventIcon, false, 0.0f, 0.0f);
        // One icon on each side, at half the title's width plus half the icon's and the gap. A
        // title 200 wide and an icon 32 wide put the middles at -120 and 120.
        holder->SetX(side * (measure.GetScaledWidth() * 0.5f + icon->GetHalfWidth() + c_titleIconGap));
    }
}

void CTrackSelectionScreen::ProcessTitleIcons(const SGameTime& time)
{
    // During a jump the icons stay away even as the event card passes the middle, just as the
    // title does not change.
    const bool shown = GetCentredCard() == m_eventCard && !m_carouselLocked;
    for (CBasePositionableObject* const child : m_eventTrackOverlay->GetChildren())
    {
        // The cast holds because CreateTitleIcons adds nothing but popping objects to the overlay.
        auto* const holder = static_cast<CPoppingObject*>(child);
        // Acts only on an icon at rest in the opposite state. One that is still popping finishes
        // first and is turned round in a later frame.
        if (holder->GetState() == (shown ? CPoppingObject::Hidden : CPoppingObject::Shown))
            shown ? holder->PopIn() : holder->PopOut();
    }
    m_eventTrackOverlay->ProcessTree(time);
}

// Badges and banners

void CTrackSelectionScreen::RefreshEventBadges()
{
    const bool normal = !m_isCoop && !IsMasteryDisplayActive();
    // The hunt's badge waits for its fly-in to end. Since the slot of the button is tested, the
    // buttons must be refreshed before the badges.
    const bool huntOpen = m_eventButtons[EVENT_PLIMB_HUNT] && GetSecondsToNextHunt() <= 0 && !m_plimbHuntFlyIn;
    for (CMapSelectItem* const card : m_cards)
    {
        CTrackBadges& badges = card->GetBadges();
        // In co-op the event badge follows the same rule as the collectible button, so an event
        // closed to co-op leaves no badge.
        if (card != m_eventCard && (!m_isCoop || IsEventButtonDue(EVENT_COLLECTIBLE)))
            badges.ShowEventBadge();
        badges.SetHighlighted(normal && m_eventButtons[EVENT_COLLECTIBLE]);
        badges.ShowPlimbHunt(normal && huntOpen);
        badges.UpdateTimers();
    }
}

void CTrackSelectionScreen::RefreshBanners()
{
    const bool preferred = IsPreferredMonkeyOpen();
    const bool team = IsMonkeyTeamOpen();
    // The sheets are requested before the badges that are set up below.
    if (m_eventCard || preferred || team)
        for (const char* const sheet : {"prize_sheet", "basic_avatars", "special_agent_hut_avatars_icons"})
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    if (preferred && !m_preferredMonkey.buildingName.empty())
        if (const CSpecialtyInfo* const lodge =
                m_gameSystems->specialtyFactory->GetInfo(m_preferredMonkey.buildingName))
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, lodge->name);

    for (CMapSelectItem* const card : m_cards)
    {
        // The event card may show the same track as an ordinary card, but the team badges belong
        // on the ordinary one alone.
        const auto isOn = [&](const SEventCycle& cycle)
        { return card != m_eventCard && card->GetInfo().mapName == cycle.mapName; };
        // A null cycle is passed for every other card, so a badge left from an earlier cycle goes
        // away.
        card->GetBadges().ShowMonkeyTeamBadge(team && isOn(m_monkeyTeam) ? &m_monkeyTeam : nullptr);
        card->GetBadges().ShowPreferredMonkeyBadge(preferred && isOn(m_preferredMonkey) ? &m_preferredMonkey : nullptr);
    }
    if (!m_eventCard)
        return;
    // The banner needs a valid cycle of the event that the card was made for; in any other case it
    // is taken off.
    CTrackBadges& badges = m_eventCard->GetBadges();
    if (m_eventCardId == m_crucible.eventId && IsEventCycleInfoValid(m_crucible))
        badges.ShowCycleBanner(m_gameSystems->crucibleManager,
                               m_profile.HasCompletedTheCrucibleEvent(m_eventCardId, m_crucible.cycle));
    else if (m_eventCardId == m_mixNMatch.eventId && IsEventCycleInfoValid(m_mixNMatch))
        badges.ShowCycleBanner(m_gameSystems->mixNMatchManager,
                               m_profile.HasCompletedMixNMatchEvent(m_eventCardId, m_mixNMatch.cycle));
    else
        badges.ShowCycleBanner(nullptr, false);
}

// A track that was not won in its time gives way to the next.
void CTrackSelectionScreen::UpdateCollectibleMap()
{
    SPlayerState::SCollectibles& progress = m_profile.Collectibles;
    const int64_t now = g_GameTime.GetServerSeconds();
    // Nothing to do before the track's start, without an end time, or up to and including its last
    // second: with an end at 200 the track still counts at 200 and is given up at 201.
    if (now < progress.currentMapStartTime || progress.currentMapEndTime == 0 || progress.currentMapEndTime >= now)
        return;
    ++progress.currentMapIndex;
    // The zeros mark the next track as not started. They also make the next call return early, so
    // the index rises by one and not again every second.
    progress.currentMapStartTime = progress.currentMapEndTime = 0;
}

// The frame

void CTrackSelectionScreen::ProcessEvents(const SGameTime& time)
{
    AnimateEventButtons(time);
    if (m_eventTrackOverlay)
        ProcessTitleIcons(time);
    // The exchange stands last on purpose: the wish to open the event's screen is used up only
    // once the unlock popup has been dealt with and no child screen is open. It then opens a
    // single time.
    if (m_unlockPopupChecked && m_children.empty() && std::exchange(m_entry.plimbvasion, false))
        OpenPlimbvasionScreen();
    m_eventRefreshTimer += time.frameTime;
    if (m_eventRefreshTimer >= c_eventRefreshSeconds)
        RefreshEvents();
}

void CTrackSelectionScreen::RefreshEvents()
{
    // The steps build on each other: the managers feed the cycles, and the cycles decide the card
    // and its banner. A new card must be in place before the lock is checked and the banners are
    // set, and the badges read the buttons that were refreshed just before.
    m_eventRefreshTimer = 0.0f;
    UpdateEventManagers();
    if (ReadCycles())
    {
        RefreshMixNMatchCard();
        RefreshBanners();
    }
    LockEndedEventCard();
    if (m_eventButtons[EVENT_COLLECTIBLE])
        UpdateCollectibleMap();
    RefreshEventButtons();
    RefreshEventBadges();
}

// Presses

void CTrackSelectionScreen::AddTeamEvents(SGameModeScreenPacket& choice) const
{
    // Both events may fall on the same track, in which case the packet carries both. A completed
    // cycle is left out, so the game is not played for it again.
    if (IsPreferredMonkeyOpen() && m_preferredMonkey.mapName == choice.trackName)
    {
        choice.preferredMonkeyEventId = m_preferredMonkey.eventId;
        choice.preferredMonkeyCycle = m_preferredMonkey.cycle;
    }
    if (IsMonkeyTeamOpen() && m_monkeyTeam.mapName == choice.trackName)
    {
        choice.monkeyTeamEventId = m_monkeyTeam.eventId;
        choice.monkeyTeamCycle = m_monkeyTeam.cycle;
    }
}

void CTrackSelectionScreen::LeaveMasteryMode()
{
    if (IsMasteryDisplayActive())
        SetMasteryMode(false);
}

void CTrackSelectionScreen::PressEventCard(const std::string& name)
{
    // The name comes from the card's look by way of the temporary button in ItemSelected. Names
    // that match no look do nothing.
    if (name == c_plimbvasionLook.buttonName)
        OpenPlimbvasionScreen();
    else if (name == c_crucibleLook.buttonName)
        StartCycleGame(m_crucible, m_profile.HasCompletedTheCrucibleEvent(m_crucible.eventId, m_crucible.cycle),
                       c_crucibleLook.completedText,
                       CTheCrucibleManager::CreateGamePacket(m_crucible.cycle, m_crucible.mapName));
    else if (name == c_mixNMatchLook.buttonName)
        StartCycleGame(m_mixNMatch, m_profile.HasCompletedMixNMatchEvent(m_mixNMatch.eventId, m_mixNMatch.cycle),
                       GetMixNMatchLook(m_mixNMatch).completedText,
                       CMixNMatchManager::CreateGamePacket(m_mixNMatch.cycle, m_mixNMatch.mapName));
}

void CTrackSelectionScreen::StartCycleGame(const SEventCycle& cycle, bool completed, int32_t completedText,
                                           const SGameScreenPacket& packet)
{
    // The cycle can end between two refreshes, and the copy can already hold another track than
    // the card. In both cases nothing starts, so the player does not land on a track other than
    // the one shown. The event card must exist here.
    if (!IsEventCycleInfoValid(cycle) || cycle.cycleEndTime <= SpecialTimedEventHelper::GetNow() ||
        cycle.mapName != m_eventCard->GetInfo().mapName)
        return;
    if (completed)
    {
        SAlertScreenData alert;
        alert.titleTextId = c_textCycleCompleted;
        alert.bodyTextId = completedText;
        return OpenInFront(*this, m_gameSystems, "AlertScreen", &alert);
    }
    // The mode is left only when a game really starts; the alert above keeps the display as it
    // was.
    LeaveMasteryMode();
    // The packet is copied into shared ownership, since the one passed in is a temporary of the
    // caller.
    HandOver(m_gameSystems, "GameScreen", std::make_shared<SGameScreenPacket>(packet), -1.0f);
}

void CTrackSelectionScreen::OpenPlimbvasionScreen()
{
    // Reached from a press and, without one, from ProcessEvents, so it checks for itself that the
    // card exists, has not ended and belongs to the manager's current event.
    if (!m_eventCard || m_eventCardEnded || m_eventCardId != m_gameSystems->plimbvasionManager->GetCurrentEventID())
        return;
    LeaveMasteryMode();
    OpenInFront(*this, m_gameSystems, "CPlimbvasionScreen", nullptr);
    input->Reset();
    // Brings the event's card to the middle behind the new screen, so the player returns to it.
    JumpToCard(m_eventCard->index);
}
