/*
 * Runs the track selection menu: a scroller of cards between two arrows, with event buttons, a
 * mastery switch and a stats panel that covers them. Init builds the parts in dependency order and
 * subscribes to events last. In each frame ProcessInput routes the pointer to the buttons and then
 * to either the carousel or the open stats panel, while Process announces news, moves the carousel
 * and fades card focus, and Draw paints from back to front. The shared profile holds the mastery
 * flag and level, which together with the co-op flag decide how cards are shown and what may be
 * announced.
 */
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/MasteryManager.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/PoppingObject.h"
#include "Game/Objects/UI/Selection/EventButton.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/Objects/UI/Selection/StatsPanel.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionBackdrop.h"
#include "Game/Screens/Generic/Menu/Selection/UnlockPopups.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr int32_t c_textMasteryInfoTitle = 2759;
constexpr int32_t c_textMasteryInfoBody = 2760;

constexpr float c_groupTitleAboveMiddle = 114.0f;
constexpr float c_cardGlowScale = 4.5f;
constexpr float c_arrowInset = 50.0f;
constexpr float c_masteryToggleScale = 0.7f;
constexpr float c_masteryBadgeScale = 1.6f;
constexpr CVec2 c_masteryLightPlace = {20.0f, -6.0f};
constexpr CVec2 c_masteryLampPlace = {14.0f, -16.0f};    // on the light
constexpr CVec2 c_masteryInfoBadgePlace = {0.0f, 40.0f}; // it hangs from the lower rim
constexpr CRGBA c_masteryOffTint = {175, 175, 175, 255};
constexpr CVec2 c_collectibleIntroFoot = {0.0f, 128.0f};

// Focus runs from 0 to 1, so at this rate full growth from nothing takes a third of a second.
constexpr float c_focusPerSecond = 3.0f;
// The centred card never shrinks below this focus; the others go down to 0.
constexpr float c_touchedFocus = 0.2f;

const std::string c_modeScreenName = "GameModeScreen";

// Looks at the clock on each call, so an event found in one frame may be null in a later one.
// Callers must test the result.
const CPWARSpecialEvents::CollectibleEvent* FindRunningCollectibleEvent()
{
    return CPWARSpecialEvents::FindActive<CPWARSpecialEvents::CollectibleEvent>(SpecialTimedEventHelper::GetNow());
}

} // namespace

// The profile is held by reference: what this screen changes is changed for everyone who uses that
// profile. It must exist before the screen does and outlive it.
CTrackSelectionScreen::CTrackSelectionScreen(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("TrackSelectionScreen", systems), m_profile(*systems->profile)
{
}

CTrackSelectionScreen::~CTrackSelectionScreen() = default;

// Building

void CTrackSelectionScreen::PreloadAssets()
{
    for (const char* const sheet :
         {"map_select", "map_preview_thumbs", "newshared", "shared_sheet", "medal_icons", "flames"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    for (const char* const font : {"map_name_font", "oetztype_36", "oetztype_24", "oetztype_30_black_stroke",
                                   "oetztype_24_black_stroke", "oetztype_22_grey_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

// The order matters. ReadScreenData settles co-op before CreateButtons decides on a mastery
// switch, and PlaceEdges dereferences buttons and scroller, so it has to follow both.
void CTrackSelectionScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    ReadScreenData(data);
    PrepareEvents();

    m_backdrop = std::make_unique<CSelectionBackdrop>(*this);
    m_cardGlow.reset(new CCompoundSprite({},
                                         textureManager->LoadCompound("Assets/JSON/ScreenDefinitions/MapSelectScreen/",
                                                                      "unlock_rotating_glow_compoundsprite.json", true),
                                         eventManager));
    m_cardGlow->SetAnimationTime(0.0f);
    m_cardGlow->SetUniformScale(c_cardGlowScale);
    m_cardGlow->SetVisible(false);
    m_groupTitleLabel.reset(new CBuildingName(transitions, fontManager->GetFont("map_name_font"), 0.0f));
    m_groupTitleLabel->SetXY(GetLayoutSize() * 0.5f - CVec2(0.0f, c_groupTitleAboveMiddle));
    // The callback captures this screen, so the panel must not outlive it; Uninit resets the
    // panel.
    m_statsPanel = std::make_unique<CStatsPanel>(m_gameSystems, GetTrackList(),
                                                 [this](int32_t difficulty) { JumpToDifficulty(difficulty); });
    CreateButtons();
    LoadJsonTrackList();
    BuildEventCard();
    ChooseEventFocus();
    CreateTrackScroller();
    CreateEventButtons();
    RefreshCards();
    RefreshBanners();
    PlaceEdges();
    CreateFlyIns();
    UpdateArrows();
    // Subscribed only now because HandleEvent writes to a button that CreateButtons has to make
    // first.
    SubscribeAll(eventManager);
}

// Unsubscribing comes first, so that no event reaches HandleEvent once the button layer is gone.
// The base class is taken down last, the reverse of Init.
void CTrackSelectionScreen::Uninit()
{
    UnsubscribeAll();
    UnloadThumbnails();
    m_cards.clear();
    m_trackScroller.reset();
    m_buttonLayer.reset();
    m_eventTrackOverlay.reset();
    m_statsPanel.reset();
    m_groupTitleLabel.reset();
    m_cardGlow.reset();
    m_backdrop.reset();
    CPlimbsBaseScreen::Uninit();
}

void CTrackSelectionScreen::ReadScreenData(const IScreenData* data)
{
    // A null pointer fails both casts, as does data of another type; the entry and co-op members
    // then keep the values they had.
    if (const auto* const entry = dynamic_cast<const CTrackSelectData*>(data))
        m_entry = *entry;
    else if (const auto* const coop = dynamic_cast<const SCoopTrackSelectData*>(data))
    {
        m_isCoop = true;
        m_viewOnly = coop->viewOnly;
    }
}

void CTrackSelectionScreen::CreateButtons()
{
    m_buttonLayer.reset(new CBasePositionableObject);
    // The store may be absent, so the pointer is tested before its rewards are read; ButtonPressed
    // makes the same test.
    m_zoderiVerurButton =
        CreateZoderiVerurButton(this, storeInterface && storeInterface->standardRewards, "ZoderiVerur", true);
    m_buttonLayer->AddChild(m_zoderiVerurButton);
    m_homeButton = CreateBackButton(this, "Home", true);
    m_buttonLayer->AddChild(m_homeButton);
    // In co-op the switch is never made. Code that touches it or its lamps has to check
    // m_masteryToggle first.
    if (!m_isCoop)
        CreateMasteryToggle();

    const auto addArrow = [&](const char* name)
    {
        SSpriteInfo* const cell = textureManager->GetSpriteInfoPtr("newshared", "newshared_blue_arrow");
        CSpriteButton* const arrow = AddNode<CSpriteButton>(*m_buttonLayer, input, name, cell, true, 0.0f, 0.0f);
        arrow->AddDelegate({c_anyPointer, BE_PRESS | BE_MOVE_INSIDE, this}); // in every frame while it is held
        return arrow;
    };
    m_prevButton = addArrow("PrevMission");
    m_nextButton = addArrow("NextMission");
    // Both arrows use the same picture; the negative scale mirrors it for the right-hand side.
    m_nextButton->SetScaleX(-1.0f);
}

// It stands off the top left corner of the card in the middle.
void CTrackSelectionScreen::CreateMasteryToggle()
{
    const CVec2 half = GetTrackList().GetSize() * 0.5f;
    m_masteryToggleHolder = AddNode<CPoppingObject>(*m_buttonLayer, this, CPoppingObject::PoppingIn,
                                                    TRANSITION_BACK_OUT, TRANSITION_BACK_IN, 0.2f);
    // Truncation keeps the offset in whole units. A list of 200 by 300 has halves of 100 and 150,
    // which give 145 to the left and 166 (from 166.5) upwards.
    m_masteryToggleHolder->SetXY(GetLayoutSize() * 0.5f -
                                 CVec2(std::trunc(half.x + 45.0f), std::trunc(half.y * 1.11f)));

    const auto cell = [&](const char* name) { return textureManager->GetSpriteInfoPtr("newshared", name); };
    m_masteryToggle =
        AddNode<CMainButton>(*m_masteryToggleHolder, input, this, "MasteryToggle", "", cell("newshared_button"),
                             textureManager->GetSpriteInfoPtr("shared_sheet", "mastery_badge"), SMainButtonDef());
    m_masteryToggle->SetUniformScale(c_masteryToggleScale);
    m_masteryToggle->GetIcon()->SetUniformScale(c_masteryBadgeScale);
    m_masteryToggle->CreateOverlay(CMainButton::OVERLAY_LOCK,
                                   textureManager->GetSpriteInfoPtr("shared_sheet", "padlock_shared"), 0.0f, 0.0f);
    CSprite* const light =
        m_masteryToggle->AddSprite(cell("newshared_button_light"), c_masteryLightPlace.x, c_masteryLightPlace.y);
    const auto addLamp = [&](const char* name)
    { return AddNode<CSprite>(*light, cell(name), false, c_masteryLampPlace.x, c_masteryLampPlace.y); };
    // The unlit lamp stays in place for good and needs no pointer. The lit lamp and the info icon
    // are added later at the same spot, and ShowMasteryState switches them on and off.
    addLamp("newshared_lightOFF_small");
    m_masteryLightOn = addLamp("newshared_lightON_small");
    m_masteryInfoIcon = addLamp("newshared_info");
    m_masteryInfoIcon->SetUniformScale(0.7f);
    // Has to come last: once m_masteryToggle is set, ShowMasteryState also dereferences the lock
    // overlay's button, the lit lamp and the info icon.
    ShowMasteryState();
}

void CTrackSelectionScreen::ScreenSizeChanged()
{
    PlaceEdges();
    CPlimbsBaseScreen::ScreenSizeChanged();
}

void CTrackSelectionScreen::PlaceEdges()
{
    const float seenWidth = static_cast<float>(CScreenSettings::GetInstance().logicalWidth);
    const CVec2 centre = GetLayoutSize() * 0.5f;
    // The distance is rounded, not the two positions, so the arrows stay symmetrical about the
    // centre. A visible width of 800 gives 400 - 50 = 350 to either side.
    const float reach = RoundHalfUp(seenWidth * 0.5f - c_arrowInset);
    m_prevButton->SetXY(centre.x - reach, centre.y);
    m_nextButton->SetXY(centre.x + reach, centre.y);
    PlaceBackButton(*m_homeButton);
    m_zoderiVerurButton->Reposition();
    ArrangeEventButtons();
    // The width has to be set before Layout, which arranges the scroller anew.
    m_trackScroller->SetWidth(seenWidth);
    m_trackScroller->Layout();
}

// Mastery

bool CTrackSelectionScreen::IsMasteryDisplayActive() const
{
    // Co-op ignores the flag without clearing it, so the player's choice is still there on the
    // next solo visit.
    return !m_isCoop && m_profile.Mastery.Enabled;
}

void CTrackSelectionScreen::SetMasteryMode(bool on)
{
    // Stored first, because ShowMasteryState reads the flag back from the profile.
    m_profile.Mastery.Enabled = on;
    ShowMasteryState();
    RefreshCards();
}

void CTrackSelectionScreen::ShowMasteryState()
{
    if (!m_masteryToggle)
        return;
    // Locked and enabled are separate states: level 0 brings up the padlock and the info icon,
    // while tint and lit lamp follow the flag alone.
    const bool locked = m_profile.Mastery.UnlockedLevel == 0;
    m_masteryToggle->SetColour(m_profile.Mastery.Enabled ? c_White : c_masteryOffTint);
    m_masteryToggle->ShowOverlay(CMainButton::OVERLAY_LOCK, locked);
    m_masteryLightOn->SetVisible(m_profile.Mastery.Enabled);
    m_masteryInfoIcon->SetVisible(locked);
}

void CTrackSelectionScreen::PressMasteryToggle()
{
    input->Reset();
    // From level 1 on a press flips the mode. At level 0 it leaves the mode alone and opens a box
    // of information instead.
    if (m_profile.Mastery.UnlockedLevel > 0)
        return SetMasteryMode(!m_profile.Mastery.Enabled);
    SInfoBoxPopUpData box;
    box.titleTextId = c_textMasteryInfoTitle;
    box.bodyTextId = c_textMasteryInfoBody;
    box.ExtraIcon = new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "mastery_badge"), false,
                                c_masteryInfoBadgePlace.x, c_masteryInfoBadgePlace.y);
    box.ExtraIcon->SetUniformScale(c_masteryBadgeScale);
    OpenInFront(*this, m_gameSystems, "InfoBoxPopUp", &box);
}

// What is announced on entry, one popup at a time

void CTrackSelectionScreen::ShowPendingPopups()
{
    // Process calls this in every frame. It waits while a child screen is open and takes at most
    // one step per call: mastery, then the collectible event, then new tracks. The last step sets
    // m_unlockPopupChecked, which ends the sequence for this screen.
    if (m_unlockPopupChecked || !m_children.empty())
        return;
    // The exchange sets the flag and returns its old value, so the check is made once. It uses up
    // this call even if there is no new level to show; the next step follows in a later frame.
    if (!m_isCoop && !std::exchange(m_masteryPopupChecked, true))
        return AnnounceMastery();
    if (AnnounceCollectibleEvent())
        return;
    m_unlockPopupChecked = true;
    if (!m_isCoop)
        AnnounceUnlockedTracks();
}

void CTrackSelectionScreen::AnnounceMastery()
{
    SMasteryUnlockData levels;
    // Must be read before CheckMasteryLevelUp, which can raise the level in the profile. A rise
    // from 1 to 2 is then reported as previous 1, new 2.
    levels.previousLevel = m_profile.Mastery.UnlockedLevel;
    if (!m_gameSystems->masteryManager->CheckMasteryLevelUp())
        return;
    levels.newLevel = m_profile.Mastery.UnlockedLevel;
    OpenInFront(*this, m_gameSystems, "MasteryUnlockPopupScreen", &levels);
    // A first level takes the switch from locked to usable, so padlock and info icon have to be
    // updated.
    ShowMasteryState();
    RefreshCards(); // in mastery the new level opens a group
}

bool CTrackSelectionScreen::AnnounceCollectibleEvent()
{
    const auto* const event = FindRunningCollectibleEvent();
    // The stored id lets each event be announced once: a different id counts as new, the same one
    // is passed over.
    if (!event || !IsEventButtonDue(EVENT_COLLECTIBLE) || event->id == m_profile.GetLastCollectibleEventPopup())
        return false;
    m_profile.ClearCollectibleEvent();
    // With the id stored, the next call returns false and ShowPendingPopups can move on to the
    // tracks. Without it the popup would return each time it was closed.
    m_profile.Collectibles.last_collectible_event_popup = event->id;
    m_profile.Save(fileIO);
    RefreshEventBadges();
    ShowCollectibleEventPopup();
    return true;
}

void CTrackSelectionScreen::ShowCollectibleEventPopup()
{
    // Looks the event up again instead of relying on the caller, so one that has ended in the
    // meantime shows nothing.
    const auto* const event = FindRunningCollectibleEvent();
    if (!event)
        return;
    SInfoBoxPopUpData box;
    box.titleText = loc->GetText(event->titleStringID);
    box.bodyText = loc->GetText(event->introStringID);
    box.textures = {event->introSheet};
    box.ExtraIcon = new CSprite(textureManager->GetSpriteInfoPtr(event->introSheet, event->introTexture), false,
                                c_collectibleIntroFoot.x, c_collectibleIntroFoot.y);
    // Aligned by its foot, the picture keeps standing at the same place whatever its height.
    box.ExtraIcon->SetAlignment(SA_CENTRE, SA_BOTTOM);
    // The event's own screen may ask for it, and then waits to hear that it has closed.
    OpenInFront(m_children.empty() ? *this : *m_children.back(), m_gameSystems, "InfoBoxPopUp", &box);
}

void CTrackSelectionScreen::AnnounceUnlockedTracks()
{
    // Gathers all newly opened tracks for a single popup: three new tracks give three entries, one
    // save and one screen.
    SMapUnlockBundleData bundle;
    for (const CMapSelectItem* const card : m_cards)
    {
        const SMapSelectInfo& track = card->GetInfo();
        // Passes over beginner tracks, tracks already shown and those still locked. The lock test
        // depends on whether mastery is displayed, so a track skipped now can be announced on a
        // later visit.
        if (track.difficulty <= TRACK_GROUP_BEGINNER || m_profile.IsMapUnlockViewed(track.mapName) ||
            !IsCardUnlocked(*m_gameSystems, track, m_cardCounts, IsMasteryDisplayActive()))
            continue;
        m_profile.MarkMapUnlockViewed(track.mapName);
        bundle.entries.push_back({UNLOCK_TRACK, track.mapName});
    }
    if (bundle.entries.empty())
        return;
    m_profile.Save(fileIO);
    OpenInFront(*this, m_gameSystems, "MapUnlockPopupScreen", &bundle);
}

// Input

void CTrackSelectionScreen::ProcessInput(const SGameTime& time)
{
    m_currentTime = time.totalTime;
    m_homeButton->ProcessInput(time);
    if (m_masteryToggle && !m_statsPanel->IsOpen()) // which covers it
        m_masteryToggle->ProcessInput(time);
    m_zoderiVerurButton->ProcessInput(time);
    for (CEventButton* const button : m_eventButtons)
    {
        // A slot of the array can be null, as its index stands for an event kind and not for a
        // running count.
        if (button && !m_statsPanel->IsOpen())
            button->ProcessInput(time);
    }
    m_statsPanel->HandleInput(time);

    // A press that begins outside the open panel only closes it. The carousel does not get the
    // pointer in that frame, so the same press cannot also move the cards at once.
    if (!m_statsPanel->IsOpen())
        ProcessCarouselInput(time);
    else if (input->IsPointerState(0, CInput::POINTER_BEGAN) && !m_statsPanel->Contains(input->GetPointer(0).start))
        m_statsPanel->SetOpen(false);
}

// Finds the sender by comparing pointers. An event button's position in m_eventButtons is its
// eEventButton value, so that array has to keep the order of the enum. Buttons that no branch
// claims are passed on to PressEventCard by name.
void CTrackSelectionScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (button == m_prevButton)
        StepByArrow(-1);
    else if (button == m_nextButton)
        StepByArrow(1);
    else if (button == m_homeButton)
        HandOver(m_gameSystems, "MainMenuScreen");
    else if (button == m_masteryToggle)
        PressMasteryToggle();
    else if (button == m_zoderiVerurButton && storeInterface && storeInterface->standardRewards)
        ShowShopPopup(this, nullptr, true);
    else if (const auto event = std::ranges::find(m_eventButtons, button); event != m_eventButtons.end())
        PressEventButton(static_cast<eEventButton>(event - m_eventButtons.begin()));
    else
        PressEventCard(button->GetName());
}

void CTrackSelectionScreen::BackButtonPressed()
{
    CPlimbsBaseScreen::BackButtonPressed();
    const auto isOpen = [&](const char* name) { return screenManager->FindScreenByName(name) != nullptr; };
    // A child or one of these screens takes precedence, and this screen then does nothing more.
    // Otherwise the first press closes an open stats panel and the next one leaves for the main
    // menu.
    if (!m_children.empty() ||
        std::ranges::any_of(std::array{"AlertScreen", "GameModeScreen", "LoadingScreen"}, isOpen))
        return;
    if (m_statsPanel->IsOpen())
        m_statsPanel->SetOpen(false);
    else
        HandOver(m_gameSystems, "MainMenuScreen");
}

void CTrackSelectionScreen::HandleEvent(const CZoderiVerurUpdated&)
{
    // The event serves only as a signal; the amount shown is read from the profile.
    m_zoderiVerurButton->SetValueText(FormatZoderiVerur(m_profile.ZoderiVerur));
}

// The frame

void CTrackSelectionScreen::Process(const SGameTime& time)
{
    m_buttonLayer->ProcessTree(time);
    ShowPendingPopups();
    RevealNewMedals();
    m_backdrop->Process(time);
    m_statsPanel->Process(time);
    MoveCarousel(time);
    StreamThumbnails();
    FollowModeScreen(time.frameTime);
    m_groupTitleLabel->Process(time);
    HighlightNewTrack(time);
    ProcessEvents(time);
    UpdateArrows();
}

// While the mode is chosen the card grows, and title and Home make way. The add-ons open below that popup.
void CTrackSelectionScreen::FollowModeScreen(float frameTime)
{
    // Scaled by frame time, so the speed does not depend on the frame rate. At 60 frames a second
    // a step is 0.05, and a card grows from 0.2 to 1 in 16 frames.
    const float step = c_focusPerSecond * frameTime;
    if (const CBaseScreen* const modeScreen = screenManager->FindScreenByName(c_modeScreenName))
    {
        if (CMapSelectItem* const card = GetCentredCard())
            card->focus = std::min(1.0f, card->focus + step);
        // Home disappears only once the mode screen is running, not while it is still arriving,
        // and returns when that screen can no longer be found.
        if (modeScreen->GetState() == STATE_RUNNING)
            m_homeButton->SetVisible(false);
        // Leaves before the loop below, which would otherwise take back the growth just added.
        return;
    }
    m_homeButton->SetVisible(true);
    // Letters are started only when all are hidden. Otherwise this would restart the title in
    // every frame.
    if (!m_carouselLocked && m_groupTitleLabel->AllLettersHidden())
        m_groupTitleLabel->StartLetterTransitions();
    // A newly centred card jumps from 0 straight to 0.2, the larger of the two values. One that
    // loses the centre glides from 0.2 down to 0, in 4 frames at a step of 0.05.
    for (CMapSelectItem* const card : m_cards)
        card->focus = std::max(card->centred ? c_touchedFocus : 0.0f, card->focus - step);
}

void CTrackSelectionScreen::Draw()
{
    // Later calls paint over earlier ones: the glow lies behind the cards, and the stats panel
    // comes last because it covers the buttons, which is why ProcessInput withholds the pointer
    // from the covered ones.
    m_backdrop->DrawRear();
    m_cardGlow->Draw(true);
    m_trackScroller->Draw(true);
    m_backdrop->DrawFront();
    if (m_eventTrackOverlay)
        m_eventTrackOverlay->Draw(true);
    m_groupTitleLabel->Draw(true);
    m_buttonLayer->Draw(true);
    m_statsPanel->Draw();
}
