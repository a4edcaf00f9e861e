/*
 * Runs the hub from which games are started, resumed or looked for. Init brings the Odyssey state
 * up to date and then builds the board, the route buttons and the quick play decoration; that
 * order matters, as the sashes ask about the Odyssey. A press goes from ButtonPressed to
 * FollowRoute, which either leaves the hub through LeaveFor or puts a child in front through
 * OpenWhenHidden, and ScreenClosed brings the buttons back. Quick play runs on its own track: its
 * press starts an animation, and Process acts when that has ended. The routes share
 * m_savedGameExists, which must follow what happens to the saved game.
 */
#include "Game/Screens/Generic/Menu/Selection/GameSelectPopup.h"

#include "Framework/BaseApplication/VideoCaptureInterface.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/LiveContent.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Rewards/QuickPlayPlimbs.h"
#include "Game/Objects/UI/Town/NewSashNotification.h"
#include "Game/Objects/UI/Town/Season.h"
#include "Game/Screens/Generic/Menu/MenuData.h"
#include "Game/Screens/Generic/Menu/Selection/HubGames.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>
#include <utility>

namespace
{

enum eHubText : unsigned int
{
    HUB_TEXT_CHALLENGE_OVER_SAVE = 86,
    HUB_TEXT_ODYSSEY_ENDED = 305,
    HUB_TEXT_OFFLINE_TITLE = 324,
    HUB_TEXT_OFFLINE = 325,
    HUB_TEXT_TITLE = 465,
    HUB_TEXT_NEW_GAME = 466,
    HUB_TEXT_COOP = 467,
    HUB_TEXT_RESUME = 468,
    HUB_TEXT_RANDOM_MISSIONS = 469,
    HUB_TEXT_DAILY_CHALLENGE = 470,
    HUB_TEXT_SPECIAL_MISSIONS = 471,
    HUB_TEXT_ODYSSEY = 472,
    HUB_TEXT_RANK_NEEDED = 473
};

constexpr CVec2 c_hubCell = {120.0f, 105.0f};
constexpr int c_hubColumns = 4;
constexpr CVec2 c_hubBoardScale = {1.42f, 1.3f};
constexpr float c_hubLabelY = 48.0f;
constexpr float c_hubLabelWidth = 108.0f;
constexpr float c_hubRankY = 14.0f;
constexpr float c_hubPadlockY = -12.0f;
constexpr CVec2 c_hubSashPlace = {25.0f, -25.0f};
constexpr float c_hubSashScale = 0.65f;
constexpr float c_hubBurstScale = 0.8f;
constexpr float c_cameraInset = 50.0f;
// Counted from the right and lower edges. On a screen 800 wide the decoration stands at x 560, or
// at 580 with the narrow inset of 220.
constexpr CVec2 c_quickPlayInset = {240.0f, 160.0f}; // its stage file puts the Plimbs into the corner
constexpr float c_narrowQuickPlayInset = 220.0f;
constexpr float c_quickPlayRise = 90.0f;
constexpr CVec2 c_quickPlayIconPlace = {0.0f, 22.0f};
constexpr float c_quickPlayLabelY = 21.0f;

} // namespace

CGameSelectPopup::CGameSelectPopup(CGameSystemPointers* systems) : CPopupScreenBase(systems, "GameSelectionScreen") {}

// The decoration is held by a unique_ptr, which needs the complete type of CQuickPlayPlimbs to
// destroy it; the includes above provide that.
CGameSelectPopup::~CGameSelectPopup() = default;

void CGameSelectPopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "title"); // the three Plimbs
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, GetSeasonalSheet("main_menu"));
}

void CGameSelectPopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    // The flag is taken back in Uninit, so the two belong together.
    if (m_parent && m_parent->GetName() == "MainMenuScreen")
        m_parent->AddFlags(SCREEN_NO_UPDATE);
    m_passInputToLayers = m_processLayers = true;
    m_buttonDef.labelY = c_hubLabelY;
    UpdateOdyssey();
    CreateBackdrop();
    AddNavButton();
    AddCameraButton();
    CreateRoutes();
    // CreateQuickPlayDecoration plays this slide, so the slot must be tied to the transitions
    // first.
    m_quickPlaySlide = TransitionSlot(transitions);
    CreateQuickPlayDecoration();
    LayoutButtons(m_main.get(), 0.0f, 0.0f, c_hubCell.x, c_hubCell.y, c_hubColumns);
}

void CGameSelectPopup::Activate()
{
    CPopupScreenBase::Activate();
    LoadGameAhead();
    // The sash and its "!" go on the button that CreateRoutes made, so Init has to come before
    // Activate.
    if (!m_gameSystems->odysseyManager->IsOdysseyEndingSoon())
        return;
    m_odysseyButton
        ->AddSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "new_sash"), c_hubSashPlace.x, c_hubSashPlace.y)
        ->SetScale(c_hubSashScale, c_hubSashScale);
    m_odysseyButton->AddLabel(m_buttonDef.font, "!", c_hubSashPlace.x, c_hubSashPlace.y, c_White);
}

// However the hub ends: a town that is not updated would never close either.
void CGameSelectPopup::Uninit()
{
    if (m_parent)
        m_parent->ClearFlags(SCREEN_NO_UPDATE);
    m_quickPlayDecoration.reset();
    m_quickPlaySlide = TransitionSlot();
    CPopupScreenBase::Uninit();
}

// What it shows

void CGameSelectPopup::UpdateOdyssey()
{
    // A path under way is synchronised if its data is loaded or it has already been won. An
    // unfinished path with nothing loaded goes to the second branch instead, which loads the
    // running event if there is one.
    COdysseyManager& odyssey = *m_gameSystems->odysseyManager;
    // After a start without the service nothing is loaded yet, and the running event must not push a won path aside.
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    const bool won = static_cast<COdysseyManager::eState>(player.Odyssey.Status) == COdysseyManager::eState::Completed;
    if (player.IsOdysseyInProgress() && (odyssey.loaded || won))
        odyssey.SyncWithProfile();
    else if (COdysseyManager::IsOdysseyEventActive())
        odyssey.LoadActiveOdyssey();
    odyssey.RestoreFromProfile(); // also that there is none: the profile may be another one by now
}

// The town would show through the locked buttons.
void CGameSelectPopup::CreateBackdrop()
{
    CBasePositionableObject* const backdrop = new CBasePositionableObject;
    AddNode<CSprite>(*backdrop, textureManager->GetSpriteInfoPtr("newshared", "newshared_board"), false, 0.0f, 0.0f)
        ->SetScale(c_hubBoardScale);
    AddNode<CSprite>(*backdrop, textureManager->GetSpriteInfoPtr("newshared", "newshared_banner_green"), false, 0.0f,
                     m_layout.title.y + 5.0f);
    AddPopupObject(backdrop, m_background.get(), 0);
    m_standsOnBoard = true;
    CreateTitle(GetText(HUB_TEXT_TITLE));
}

// Sets m_odysseyButton, m_resumeGameButton and m_savedGameExists, on which the handlers below
// depend. AddSashes needs the Odyssey button, and FitCaptions comes last because it compares all
// seven captions.
void CGameSelectPopup::CreateRoutes()
{
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    m_buttonDef.iconX = 3.0f; // a triangle looks centred a little to the right
    CMainButton* const newGame = AddRoute("NewGame", "new_icon_shared", HUB_TEXT_NEW_GAME);
    m_buttonDef.iconX = 0.0f;
    CMainButton* const coop = AddRoute("COOP", "coop_icon_shared", HUB_TEXT_COOP);
    m_odysseyButton = AddRoute("Odyssey", "odyssey_shared", HUB_TEXT_ODYSSEY, COdysseyManager::c_unlockRank);
    // The burst draws attention to an open route whose help has not been viewed; a locked one gets
    // none.
    if (m_odysseyButton->IsEnabled() && !player.IsScreenHelpViewed("OdysseyPathScreen"))
        AddBurst(*m_odysseyButton);
    AddSashes(*newGame, *coop);

    m_resumeGameButton = AddRoute("ResumeGame", "load_icon_shared", HUB_TEXT_RESUME);
    // This tells that a save exists, not that it can be read. ResumeGame and EnterDailyChallenge
    // find that out by loading it.
    m_savedGameExists = CGameProfile::HasSavedGame(*m_gameSystems, eGameType::Standard);
    if (!m_savedGameExists)
        DisableResume();
    CMainButton* const missions =
        AddRoute("RandomMissions", "random_icon_shared", HUB_TEXT_RANDOM_MISSIONS, c_missionsRank);
    CMainButton* const challenge =
        AddRoute("DailyChallenge", "dc_icon_shared", HUB_TEXT_DAILY_CHALLENGE, c_dailyChallengeRank);
    // The pointer is kept because the first press removes this burst for good.
    if (challenge->IsEnabled() && !player.HasPushedChallengeButton)
        m_dailyChallengeBurst = AddBurst(*challenge);
    CMainButton* const special =
        AddRoute("SpecialMissions", "special_icon_shared", HUB_TEXT_SPECIAL_MISSIONS, c_missionsRank);
    FitCaptions({newGame, coop, m_odysseyButton, m_resumeGameButton, missions, challenge, special});
}

// All get the size at which the longest fits.
void CGameSelectPopup::FitCaptions(std::initializer_list<CMainButton*> routes)
{
    // Starting from 1 means captions are never enlarged. If the single fits come out as 1, 0.8 and
    // 0.9, the second loop gives every caption 0.8.
    float scale = 1.0f;
    for (CMainButton* const route : routes)
    {
        route->GetLabel()->ScaleToFitWidth(c_hubLabelWidth, 0.0f);
        scale = std::min(scale, route->GetLabel()->GetScale().x);
    }
    for (CMainButton* const route : routes)
        route->GetLabel()->SetUniformScale(scale);
}

CMainButton* CGameSelectPopup::AddRoute(const char* name, const char* icon, unsigned int textId, uint64_t rank)
{
    CMainButton* const button = AddButton(name, "newshared_button", icon, GetText(textId), {});
    // Reaching the rank exactly is enough: a route of rank 10 is open at 10 and locked at 9. A
    // locked button is disabled, which is what keeps ButtonPressed from following it.
    if (m_gameSystems->profile->Rank >= rank)
        return button;
    button->SetEnabled(false);
    button->CreateOverlay(CMainButton::OVERLAY_LOCK, textureManager->GetSpriteInfoPtr("shared_sheet", "padlock_shared"),
                          0.0f, c_hubPadlockY);
    button->ShowOverlay(CMainButton::OVERLAY_LOCK, true);
    button->AddLabel(m_buttonDef.font, StringHelper::Format(GetText(HUB_TEXT_RANK_NEEDED), rank), 0.0f, c_hubRankY,
                     c_White);
    return button;
}

void CGameSelectPopup::AddCameraButton()
{
    // Where capture is not available there is no button; where it is available but not ready, the
    // button is shown disabled.
    if (!videoCapture || !videoCapture->IsAvailable())
        return;
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // Positions on this layer count from the middle of the screen with y downwards, so this is the
    // lower left corner. At 800 by 600 it is (-400, 300), and the button stands at (-350, 250).
    const CVec2 corner(static_cast<float>(-screen.width / 2), static_cast<float>(screen.height / 2));
    AddButtonAlt(m_overlay.get(), "VideoCapture", "newshared_button", "camera_icon", "",
                 corner + CVec2(c_cameraInset, -c_cameraInset))
        ->SetEnabled(videoCapture->IsReady());
}

CCompoundSprite* CGameSelectPopup::AddBurst(CMainButton& button)
{
    auto* const burst = AddNode<CCompoundSprite>(
        button, CVec2(), textureManager->LoadCompound("Assets/JSON/UILayout/", "coop_button_burst.json", false),
        nullptr);
    burst->SetScale(c_hubBurstScale, c_hubBurstScale);
    burst->SetAnimationTime(0.0f);
    return burst;
}

void CGameSelectPopup::AddSashes(CMainButton& newGame, CMainButton& coop)
{
    // A locked Odyssey counts as nothing new, so its button gets no sash.
    const bool newOdyssey = m_odysseyButton->IsEnabled() && m_gameSystems->odysseyManager->IsOdysseyAvailable();
    const std::pair<CMainButton*, int> counts[] = {{&newGame, CountTracksInListFile("tracklist.json", "")},
                                                   {&coop, CountTracksInListFile("coop_tracklist.json", "_coop")},
                                                   {m_odysseyButton, newOdyssey ? 1 : 0}};
    // The delay grows just for sashes that are made. With new tracks for all three they play after
    // 1.0, 1.5 and 2.0; if coop has none, the Odyssey sash moves up to 1.5.
    float delay = 0.5f;
    for (const auto& [button, count] : counts)
    {
        if (count == 0)
            continue;
        auto* const sash =
            AddNode<CNewSashNotification>(*button, textureManager, m_buttonDef.font, static_cast<uint32_t>(count));
        sash->SetXY(c_hubSashPlace);
        sash->SetScale(c_hubSashScale, c_hubSashScale);
        sash->playDelay = delay += 0.5f;
    }
}

void CGameSelectPopup::DisableResume()
{
    m_resumeGameButton->SetEnabled(false);
    m_resumeGameButton->SetInputDisabled(true);
}

// Called by Init, and again by ScreenClosed once the pops have been used up; the assignment
// destroys the former decoration. The decoration is not a child of the screen, so Process,
// ProcessInput and Draw have to pass their calls on to it.
void CGameSelectPopup::CreateQuickPlayDecoration()
{
    m_quickPlayDecoration = std::make_unique<CQuickPlayPlimbs>(
        input, "QuickPlay", transitions,
        textureManager->LoadCompound("Assets/JSON/UILayout/", "quick_play_plimbs.json", false),
        textureManager->GetSpriteInfoPtr(GetSeasonalSheet("main_menu"), "main_menu_pop"));
    CSprite* const icon = new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "quick_play_icon"), false,
                                      c_quickPlayIconPlace.x, c_quickPlayIconPlace.y);
    AddNode<CTextObject>(*icon, CVec2(0.0f, c_quickPlayLabelY), m_buttonDef.font, loc->GetText("LOC_HUB_QUICK_PLAY"));
    m_quickPlayDecoration->AttachToActorThree(icon);
    // Makes its click arrive in ButtonPressed under the name "QuickPlay".
    m_quickPlayDecoration->AddDelegate({c_anyPointer, BE_CLICK, this});

    // Unlike the camera button, this is placed from the upper left corner. At a height of 600 the
    // slide runs from 530 up to 440, and the position is read right after Play so that the first
    // frame already shows its start.
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float y = static_cast<float>(screen.height) - c_quickPlayInset.y;
    m_quickPlaySlide.Play(y + c_quickPlayRise, y, 0.25f, TRANSITION_QUAD_IN);
    m_quickPlayDecoration->SetXY(static_cast<float>(screen.width) -
                                     (IsNarrowScreen() ? c_narrowQuickPlayInset : c_quickPlayInset.x),
                                 m_quickPlaySlide.GetValue());
}

// The frame

void CGameSelectPopup::SetPopupState(ePopupState state)
{
    CPopupScreenBase::SetPopupState(state);
    // There is no decoration before Init has made it or after Uninit has dropped it, yet the state
    // may change then.
    if (!m_quickPlayDecoration)
        return;
    if (state == POPUP_OPENING)
        m_quickPlayDecoration->SlideIn();
    else if (state == POPUP_HIDING || state == POPUP_CLOSING || state == POPUP_HIDING_BUTTONS)
        m_quickPlayDecoration->SlideOut();
}

void CGameSelectPopup::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    // The slide only yields a value; the decoration moves because it is copied here each frame.
    m_quickPlayDecoration->SetY(m_quickPlaySlide.GetValue());
    m_quickPlayDecoration->Process(time);
    // Quick play goes on when the pops have ended. Visibility serves as the mark that this has
    // been dealt with: it is cleared below, so the question or the start comes once and not in
    // each later frame.
    if (!m_quickPlayDecoration->AreTransitionsDone() || !m_quickPlayDecoration->IsVisible())
        return;
    m_quickPlayDecoration->SetVisible(false);
    if (CGameProfile::HasSavedGame(*m_gameSystems, eGameType::Standard))
        AskBeforeReplacingSave(c_textReplaceSaveBody, &CGameSelectPopup::StartQuickPlay);
    else
        StartQuickPlay();
}

void CGameSelectPopup::ProcessInput(const SGameTime& time)
{
    CPopupScreenBase::ProcessInput(time);
    // Input stops as soon as the pops start, so that a second click cannot begin them again, and
    // while the buttons are hidden for a child.
    if (GetPopupState() == POPUP_OPEN && !m_buttonsHidden && !m_quickPlayDecoration->HavePopsStarted())
        m_quickPlayDecoration->ProcessInput(time);
}

void CGameSelectPopup::Draw()
{
    CPopupScreenBase::Draw();
    // Drawn after the base class, so it lies over the popup's own content.
    m_quickPlayDecoration->Draw(true);
}

// After a "yes" the hub is already closing or hiding its buttons for the next screen.
void CGameSelectPopup::ScreenClosed(SScreenClosed closed)
{
    // What remains is a child that was closed without such an answer, and the hub takes up where
    // it was.
    if (closed.flag || GetPopupState() != POPUP_OPEN)
        return;
    // Quick play was begun but not confirmed. The used decoration is invisible and its pops are
    // spent, so a new one is needed before it can be pressed again.
    if (m_quickPlayDecoration->AreTransitionsDone())
        CreateQuickPlayDecoration();
    ShowAllButtons();
}

// The routes

void CGameSelectPopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    const std::string name = button->GetName();
    // Must come before the test for started pops. The question about quick play is asked after
    // they have run, so a "yes" would otherwise be swallowed. m_replaceSave was set when the
    // question was asked.
    if (name == "ConfirmYes")
        return (this->*m_replaceSave)();
    if (m_quickPlayDecoration->HavePopsStarted()) // that road has been taken
        return;
    if (name == "QuickPlay")
        m_quickPlayDecoration->Animate();
    else if (const auto* const route = dynamic_cast<CMainButton*>(button); route && route->IsEnabled())
        FollowRoute(name);
    else
        CPopupScreenBase::ButtonPressed(button, event);
}

// Comes with the name of an enabled main button; a name without a branch does nothing.
void CGameSelectPopup::FollowRoute(const std::string& name)
{
    if (name == "NewGame")
        LeaveFor("TrackSelectionScreen");
    else if (name == "ResumeGame")
        ResumeGame();
    else if (name == "RandomMissions")
        LeaveFor("MissionSelectionScreen");
    else if (name == "SpecialMissions")
        LeaveFor("SpecialMissionSelectionScreen");
    else if (name == "COOP")
        OpenWhenHidden("CoopGameSelectScreen");
    else if (name == "DailyChallenge")
        EnterDailyChallenge();
    else if (name == "Odyssey")
        EnterOdyssey();
    else if (name == "VideoCapture")
        videoCapture->Share();
}

// For routes that replace the hub: the next screen is handed over first, then the popup closes.
// The shared pointer lets the data outlive the caller.
void CGameSelectPopup::LeaveFor(const std::string& screen, std::shared_ptr<const IScreenData> data)
{
    HandOver(m_gameSystems, screen, std::move(data));
    ClosePopup();
}

// For children that leave the hub standing behind them. The callback runs after the caller has
// returned, so it holds its own copies of the name and the data pointer, which keeps the data
// alive until AddChild has it.
void CGameSelectPopup::OpenWhenHidden(const std::string& screen, std::shared_ptr<const IScreenData> data)
{
    HideAllButtons(
        [this, screen, data](int)
        {
            if (std::unique_ptr<CPlimbsBaseScreen> child = GetScreen(screen, m_gameSystems))
                AddChild(std::move(child), data.get(), 0, -1.0f);
            else
                ShowAllButtons();
        });
}

// The hub is the listener, so "ConfirmYes" reaches ButtonPressed, which calls the method stored
// here. Any other way out ends in ScreenClosed and leaves the save alone.
void CGameSelectPopup::AskBeforeReplacingSave(unsigned int textId, void (CGameSelectPopup::*replace)())
{
    m_replaceSave = replace;
    const auto question = std::make_shared<SConfirmationScreenData>();
    question->listener = this;
    question->titleText = GetText(c_textReplaceSaveTitle);
    question->bodyText = GetText(textId);
    OpenWhenHidden("ConfirmationScreen", question);
}

// With one button: a "yes" would be taken for leave to delete the saved game.
void CGameSelectPopup::ShowMessage(const std::string& title, const std::string& body, CVec2 buttonOrigin,
                                   CVec2 bodyOffset)
{
    const auto message = std::make_shared<SConfirmationScreenData>();
    message->titleText = title;
    message->bodyText = body;
    message->buttonSet = BUTTON_SET_OK;
    message->buttonOrigin = buttonOrigin;
    message->bodyTextOffset = bodyOffset;
    OpenWhenHidden("ConfirmationScreen", message);
}

void CGameSelectPopup::StartQuickPlay()
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    // Built before the flag below is set, so the builder still sees the profile as it was.
    const auto packet =
        std::make_shared<SGameScreenPacket>(BuildQuickPlayPacket(player, m_gameSystems->trackList.GetAllTracks()));
    player.UsedQuickPlay = true;
    player.Save(fileIO);
    LogGameEvent(SAnalyticsEvent("QuickPlay")
                     .AddValue("Rank", std::to_string(player.Rank))
                     .AddValue("Map", packet->mapName)
                     .AddValue("Game Type", "Standard")
                     .AddValue("FastTrackEnabled", "No")
                     .AddValue("Difficulty", DifficultyName(packet->difficulty))
                     .AddValue("ReverseTrackEnabled", "No"));
    HandOver(m_gameSystems, "GameScreen", packet, -1.0f);
    s_openPopups = 0;
    ClosePopup();
}

// Loads into a temporary profile, from which the packet is made. A save that exists but fails to
// load leads to the message instead of a game.
void CGameSelectPopup::ResumeGame()
{
    CGameProfile saved(*m_gameSystems, 0);
    if (m_savedGameExists && saved.Load(eGameType::Standard, false))
        LeaveFor("GameScreen", std::make_shared<SGameScreenPacket>(BuildResumePacket(saved)));
    else
        ShowDamagedSaveMessage();
}

void CGameSelectPopup::ShowDamagedSaveMessage()
{
    // From here on the hub behaves as if there were no save. A second press on the daily challenge
    // therefore skips the loading and opens the difficulty screen instead of showing the message
    // again.
    m_savedGameExists = false;
    DisableResume();
    ShowMessage(loc->GetText("LOC_GAME_PROBLEM_TITLE"), loc->GetText("LOC_SAVED_GAME_PUT_ASIDE"));
}

void CGameSelectPopup::EnterDailyChallenge()
{
    if (m_dailyChallengeBurst)
    {
        // The exchange clears the member before the delete, so the next press finds null and
        // neither deletes nor saves again.
        delete std::exchange(m_dailyChallengeBurst, nullptr);
        m_gameSystems->profile->HasPushedChallengeButton = true;
        m_gameSystems->profile->Save(fileIO);
    }
    // Three outcomes: an unreadable save gives the message, a saved challenge raises the question,
    // and no save or one of another type leads straight to the difficulty screen.
    CGameProfile saved(*m_gameSystems, 0);
    if (m_savedGameExists && !saved.Load(eGameType::Challenge, false))
        ShowDamagedSaveMessage();
    else if (m_savedGameExists && saved.GameType == eGameType::Challenge)
        AskBeforeReplacingSave(HUB_TEXT_CHALLENGE_OVER_SAVE, &CGameSelectPopup::ReplaceSaveByChallenge);
    else
        OpenDailyChallengeDifficulty();
}

// Runs after a "yes". The flag and the resume button are changed along with the deletion, or the
// hub would go on offering a game that is gone.
void CGameSelectPopup::ReplaceSaveByChallenge()
{
    CGameProfile::DeleteSavedGame(*m_gameSystems, eGameType::Standard);
    m_savedGameExists = false;
    DisableResume();
    OpenDailyChallengeDifficulty();
}

void CGameSelectPopup::OpenDailyChallengeDifficulty()
{
    OpenWhenHidden("DailyChallengeSelectDifficulty", std::make_shared<SDailyChallengeSelectDifficultyPacket>());
}

// Goes from the best case to the worst. The tests for missing event data come before the one for
// an ended path, because ShowOdysseyEndedMessage wipes the progress; a player whose events merely
// could not be fetched must not lose it.
void CGameSelectPopup::EnterOdyssey()
{
    COdysseyManager& odyssey = *m_gameSystems->odysseyManager;
    const bool online = m_gameSystems->liveContent && m_gameSystems->liveContent->WereSettingsDownloaded();
    const auto sayOffline = [this] { ShowMessage(GetText(HUB_TEXT_OFFLINE_TITLE), GetText(HUB_TEXT_OFFLINE)); };
    const auto sayNone = [this] { ShowMessage(GetText(c_textNoTrekTitle), GetText(c_textNoTrekBody)); };
    const bool inProgress = m_gameSystems->profile->IsOdysseyInProgress();

    // A path that was won is paid even when its event has ended.
    if (inProgress && odyssey.loaded && !odyssey.HasCurrentOdysseyExpired())
    {
        odyssey.RestoreFromProfile();
        return LeaveFor("OdysseyPathSelectionScreen");
    }
    // An events file kept from earlier is enough to go on without a connection.
    if (!online && !CSpecialEvents::HasEventsFile(*fileIO))
        return sayOffline();
    if (COdysseyManager::GetOdysseyEventCount() == 0)
        return sayNone();
    // Event data is there, but the path under way is no longer open to the player and was not won,
    // or nothing of it is loaded.
    if (inProgress && (!odyssey.loaded || odyssey.state < COdysseyManager::eState::Completed))
        return ShowOdysseyEndedMessage();
    if (!COdysseyManager::IsOdysseyEventActive())
        return online ? sayNone() : sayOffline();
    // Reached with an active event and no unfinished path in the way, so a new one begins.
    odyssey.StartOdyssey();
    LeaveFor("OdysseyPathSelectionScreen");
}

void CGameSelectPopup::ShowOdysseyEndedMessage()
{
    COdysseyManager& odyssey = *m_gameSystems->odysseyManager;
    std::string body = GetText(HUB_TEXT_ODYSSEY_ENDED);
    // The count is shown only when the path is known; otherwise the general text stays. A negative
    // index turns into a huge number in the cast and fails the bounds test as well.
    if (const auto path = static_cast<size_t>(odyssey.pathIndex); odyssey.loaded && path < odyssey.paths.size())
        body =
            StringHelper::Format(GetText(c_textTrekOverBody), odyssey.progress[path], odyssey.paths[path].maps.size());
    // The text above reads the progress, so the reset must follow it. Saving makes the reset last
    // beyond this session.
    odyssey.ResetOdyssey();
    odyssey.SaveProgress();
    ShowMessage(GetText(c_textTrekOverTitle), body, {0.0f, 50.0f}, {0.0f, -20.0f});
}
