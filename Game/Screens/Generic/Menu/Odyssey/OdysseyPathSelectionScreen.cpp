/*
 * Lets the player choose a path, set out on it or go on with it, and shows the results once it is
 * completed. The lasting state sits in m_odyssey, and its value decides which buttons and panels
 * Init makes and what a press means. Without a loaded or current trek there is no m_infoPanel,
 * only a message whose OK leads home. A change of path takes two steps: ChangePath notes
 * m_targetPath and sends the old path out, then Process builds the new one when that animation is
 * over. Arrive runs once after the screen transition, and the show of results waits for it.
 */
#include "Game/Screens/Generic/Menu/Odyssey/OdysseyPathSelectionScreen.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Odyssey/OdysseyInfoPanel.h"
#include "Game/Objects/UI/Odyssey/OdysseyResultsPanel.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

struct COdysseyPathSelectionScreen::SMessage
{
    unsigned int titleTextId;
    unsigned int bodyTextId;
    // Chooses between the No and Yes buttons and a single OK.
    bool isQuestion;
};

namespace
{

using eTrekState = COdysseyManager::eState;

constexpr unsigned int c_textSetOutTitle = 299;
constexpr unsigned int c_textSetOutBody = 300;
constexpr unsigned int c_textSetOutExtra = 301;
constexpr unsigned int c_textSetOutNo = 302;
constexpr unsigned int c_textSetOutYes = 303;
constexpr unsigned int c_textTrekHelpTitle = 309;
constexpr unsigned int c_textTrekHelpBody = 310;
constexpr unsigned int c_textTurnBackTitle = 311;
constexpr unsigned int c_textTurnBackBody = 312;

constexpr float c_trekTitleY = 16.0f;
constexpr float c_trekTitleScale = 0.85f;
constexpr float c_trekButtonInset = 40.0f;
constexpr float c_trekButtonLevel = 0.9f; // of the screen's height
constexpr float c_trekArrowX = 60.0f;
constexpr float c_trekArrowLevel = 0.8f;
// Used for the results panel and for the path layer alike, so that the two stay aligned.
constexpr float c_resultsLift = 50.0f;               // of the sea and the results, which leaves room for the tiles
constexpr CVec2 c_resultTileOffset = {0.0f, -36.0f}; // the amounts stand clear of the path's name
constexpr float c_trekPopupDepth = -7.0f;
constexpr float c_setOutBodyLift = 12.0f;
constexpr CVec2 c_setOutExtraPlace = {0.0f, 16.0f};

// Its first path could be finished without being paid.
constexpr const char* c_unpaidTrek = "i77thmau";

} // namespace

void COdysseyConfirmationScreen::Init(const IScreenData* data)
{
    CQuestionScreen::Init(data);
    // Stands in for missing data or data of another type, so the reference below is bound in
    // either case. It is static because a reference to it must not outlive it.
    static const SOdysseyConfirmationScreenData s_nothing;
    const auto* const given = dynamic_cast<const SOdysseyConfirmationScreenData*>(data);
    const SOdysseyConfirmationScreenData& question = given ? *given : s_nothing;
    // The body text gives way to the extra line that is added further down.
    m_layout.body.y -= c_setOutBodyLift;
    m_groups[2].delay = 0.5f;
    SetupQuestion(question.delegate, question.title, question.body);
    // The names are what the delegate receives. COdysseyPathSelectionScreen acts on ConfirmYes and
    // has no branch for ConfirmNo.
    AddAnswer("ConfirmNo", GetText(c_textSetOutNo), true);
    AddAnswer("ConfirmYes", GetText(c_textSetOutYes), false);
    AddPopupObject(
        new CTextObject(c_setOutExtraPlace, question.font ? question.font : m_font24, GetText(c_textSetOutExtra)),
        m_main.get(), 2);
    // Comes last, when both answers exist.
    LayoutButtons();
}

COdysseyPathSelectionScreen::COdysseyPathSelectionScreen(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("OdysseyPathScreen", systems), m_odyssey(*systems->odysseyManager)
{
}

// Defined here, where the panel classes are complete and can be deleted.
COdysseyPathSelectionScreen::~COdysseyPathSelectionScreen() = default;

// Opening

void COdysseyPathSelectionScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    UseAssets();
    const auto* const from = dynamic_cast<const COdysseyContinueData*>(data);
    m_continuing = from && from->continuing;
    // May set the state back to Completed, so it has to run before the buttons and panels are made
    // from that state.
    MakeUpForLostReward();
    Subscribe(eventManager);

    // Made before any of the early outcomes below, because Draw uses the furniture without a test.
    m_furniture.reset(new CBasePositionableObject);
    m_homeButton = CreateBackButton(this, "Home", true);
    m_furniture->AddChild(m_homeButton);
    m_title = AddNode<CBuildingName>(*m_furniture, transitions, m_mainFont, 0.0f);
    m_title->SetXY(0.5f * GetLayoutSize().x, c_trekTitleY);
    m_title->SetUniformScale(c_trekTitleScale);

    // Whether a trek is loaded is asked first, since the question of expiry concerns the current
    // one. Both of these branches leave m_infoPanel null, by which ButtonPressed and Process
    // recognise them.
    if (!m_odyssey.loaded)
        ShowMessage({c_textNoTrekTitle, c_textNoTrekBody, false});
    else if (m_odyssey.HasCurrentOdysseyExpired())
        ShowExpiry();
    else
    {
        CreateButtons();
        CreatePanels();
    }
}

void COdysseyPathSelectionScreen::Activate()
{
    CPlimbsBaseScreen::Activate();
    LoadGameAhead();
}

void COdysseyPathSelectionScreen::Uninit()
{
    // Events stop before the panels go, since HandleEvent can lead to code that uses them.
    Unsubscribe(eventManager);
    m_resultsPanel.reset();
    m_infoPanel.reset();
    m_furniture.reset();
    CPlimbsBaseScreen::Uninit();
}

void COdysseyPathSelectionScreen::UseAssets()
{
    for (const char* const sheet :
         {"newshared", "random_mission_map_thumbs", "odyssey_assets", "congrats_rewards_popup",
          "special_agent_hut_avatars_icons", "basic_avatars", "shared_sheet"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    for (const char* const font : {"oetztype_30_black_stroke", "oetztype_24_black_stroke", "oetztype_20"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void COdysseyPathSelectionScreen::MakeUpForLostReward()
{
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    // Applies only to the first path of that trek, when it is completed or beyond and the profile
    // has no record of it.
    if (m_odyssey.state < eTrekState::Completed || m_odyssey.name != c_unpaidTrek || m_odyssey.pathIndex != 0 ||
        profile.IsOdysseyCompleted(c_unpaidTrek))
        return;
    // With this state CreatePanels takes the branch that pays the reward. The record in the
    // profile keeps the next visit from doing it again.
    m_odyssey.state = eTrekState::Completed;
    profile.AddCompletedOdyssey(c_unpaidTrek);
}

void COdysseyPathSelectionScreen::ShowExpiry()
{
    // The event and the text both draw on the current trek, so they come before ResetOdyssey.
    m_odyssey.LogOdysseyEvent("OdysseyExpired");
    // Keeps the index within the arrays that are read next.
    const int32_t path = std::clamp(m_odyssey.pathIndex, 0, COdysseyManager::c_pathCount - 1);
    const std::string body = StringHelper::Format(loc->GetText(c_textTrekOverBody), m_odyssey.progress[path],
                                                  static_cast<int32_t>(m_odyssey.paths[path].maps.size()));
    m_odyssey.ResetOdyssey(); // or the hub would say it again
    ShowMessage({c_textTrekOverTitle, c_textTrekOverBody, false}, body);
}

void COdysseyPathSelectionScreen::CreateButtons()
{
    const CVec2 size = GetLayoutSize();
    // The path can be changed only until the player sets out, so the arrows are left out
    // afterwards.
    if (m_odyssey.state == eTrekState::NotStarted)
    {
        SSpriteInfo* const arrow = textureManager->GetSpriteInfoPtr("odyssey_assets", "odyssey_arrow");
        AddButton("Prev", arrow, {0.5f * size.x - c_trekArrowX, c_trekArrowLevel * size.y});
        AddButton("Next", arrow, {0.5f * size.x + c_trekArrowX, c_trekArrowLevel * size.y})->SetScaleX(-1.0f);
    }
    // Shown both before setting out and while playing. PlayNextTrack tells the two apart.
    if (m_odyssey.state < eTrekState::Completed)
        AddButton("Continue", textureManager->GetSpriteInfoPtr("odyssey_assets", "odyssey_play"),
                  {size.x - c_trekButtonInset, c_trekButtonLevel * size.y});
    if (m_odyssey.state == eTrekState::Playing)
        AddButton("Reset", textureManager->GetSpriteInfoPtr("odyssey_assets", "odyssey_reset"),
                  {c_trekButtonInset, c_trekButtonLevel * size.y});
}

CMainButton* COdysseyPathSelectionScreen::AddButton(const char* name, SSpriteInfo* cell, CVec2 place)
{
    CMainButton* const button =
        AddNode<CMainButton>(*m_furniture, input, this, name, "", cell, nullptr, SMainButtonDef());
    button->SetXY(place);
    return button;
}

void COdysseyPathSelectionScreen::CreatePanels()
{
    const CVec2 middle = GetLayoutSize() * 0.5f;
    const std::shared_ptr<CFont> titleFont = fontManager->GetFont("oetztype_30_black_stroke");
    m_infoPanel.reset(new COdysseyInfoPanel(m_gameSystems, titleFont, fontManager->GetFont("oetztype_24_black_stroke"),
                                            m_continuing));
    m_infoPanel->SetXY(middle);
    // Before the start the stored path may have no tracks, so the search begins there and takes
    // the next one that has some. Once started, the path is kept as it is.
    if (m_odyssey.state != eTrekState::Completed)
        return SelectPath(HasStarted() ? m_odyssey.pathIndex : FindPath(m_odyssey.pathIndex, 1));

    // Paid before it is shown: leaving in the middle of the show loses nothing.
    m_odyssey.GrantCompletionReward();
    m_resultsPanel.reset(new COdysseyResultsPanel(m_gameSystems, titleFont, c_resultTileOffset));
    m_resultsPanel->SetXY(middle.x, middle.y - c_resultsLift);
    // Both flags are set before SelectPath, so that they are in force when the path display is
    // built.
    m_infoPanel->dragEnabled = false;
    m_infoPanel->rewardsHidden = true;
    SelectPath(m_odyssey.pathIndex);
    m_infoPanel->GetPathLayer().SetY(-c_resultsLift);
}

void COdysseyPathSelectionScreen::ShowMessage(const SMessage& message, const std::string& body)
{
    // A local, as is the question in AskToStartOdyssey: the popup has to take what it needs from
    // it during AddChild.
    SConfirmationScreenData data;
    data.listener = this;
    data.titleText = loc->GetText(message.titleTextId);
    // A given body takes the place of the one from the id. ShowExpiry uses this for its text with
    // the numbers filled in.
    data.bodyText = body.empty() ? loc->GetText(message.bodyTextId) : body;
    data.buttonSet = message.isQuestion ? BUTTON_SET_NO_YES : BUTTON_SET_OK;
    AddChild(std::make_unique<CConfirmationScreen>(m_gameSystems), &data, 0, c_trekPopupDepth);
}

// Choosing a path

bool COdysseyPathSelectionScreen::HasStarted() const
{
    // Relies on the order of the states, as do the comparisons with Completed elsewhere. A new
    // state must be put where these still hold.
    return m_odyssey.state > eTrekState::NotStarted;
}

// The first that has tracks, from that one on and round the ends.
int32_t COdysseyPathSelectionScreen::FindPath(int32_t from, int32_t step) const
{
    constexpr int32_t c_count = COdysseyManager::c_pathCount;
    for (int32_t tried = 0; tried < c_count; ++tried)
    {
        // Adding the count makes a negative remainder positive. If there were three paths,
        // stepping back from 0 would give -1, then 2 after the correction, which is the last path.
        const int32_t path = ((from + tried * step) % c_count + c_count) % c_count;
        if (!m_odyssey.paths[path].maps.empty())
            return path;
    }
    // Reached only when none of the paths has tracks.
    return 0;
}

void COdysseyPathSelectionScreen::ChangePath(int32_t step)
{
    // A second press during the change is dropped and not queued.
    if (m_infoPanel->IsAnimating() || m_targetPath)
        return;
    const int32_t path = FindPath(m_odyssey.pathIndex + step, step);
    // The search goes round and ends at the current path, so this is the result when no other path
    // has tracks.
    if (path == m_odyssey.pathIndex)
        return;
    ++m_pathChangeCount;
    // The path index stays as it is until the old path has left the screen; SelectPath then stores
    // the new one.
    m_targetPath = path;
    m_infoPanel->PlayPopOutAnimation();
}

void COdysseyPathSelectionScreen::SelectPath(int32_t path)
{
    if (!HasStarted())
    {
        // The index is stored before the lives are computed, so that the lives can follow from the
        // chosen path, and both are then saved. After the start this is skipped, because it would
        // give back lives that were lost.
        m_odyssey.pathIndex = path;
        m_odyssey.livesLeft = m_odyssey.ComputeStartingLives();
        m_odyssey.SaveProgress();
    }
    // Comes after the index is stored, since the panel is told nothing about the path here and
    // gets no argument.
    m_infoPanel->CreatePathDisplay();
    m_infoPanel->RefreshPathInfo();
}

// Playing

void COdysseyPathSelectionScreen::PlayNextTrack()
{
    if (m_targetPath) // the path on the screen is on its way out
        return;
    if (HasStarted())
        ContinueOdyssey();
    else
        AskToStartOdyssey();
}

void COdysseyPathSelectionScreen::AskToStartOdyssey()
{
    SOdysseyConfirmationScreenData question;
    question.delegate = this;
    question.title = loc->GetText(c_textSetOutTitle);
    question.body = loc->GetText(c_textSetOutBody);
    question.font = fontManager->GetFont("oetztype_20");
    // Nothing is started yet. Only the answer ConfirmYes leads on to StartOdyssey.
    AddChild(std::make_unique<COdysseyConfirmationScreen>(m_gameSystems), &question, 0, c_trekPopupDepth);
}

void COdysseyPathSelectionScreen::StartOdyssey()
{
    m_odyssey.LogOdysseyEvent("OdysseyStart");
    LogSelection(true);
    // Goes before StartGame, which builds its packet from the progress as it then stands.
    m_odyssey.AdvanceProgress(); // which saves
    StartGame();
}

void COdysseyPathSelectionScreen::ContinueOdyssey()
{
    // A visit that was opened with the continuing flag belongs to a session that has been counted
    // already.
    if (!m_continuing)
        ++m_odyssey.sessionCount;
    StartGame();
}

void COdysseyPathSelectionScreen::StartGame()
{
    // If no packet can be built, the player simply stays on this screen.
    if (const std::optional<SGameScreenPacket> packet = m_odyssey.BuildGamePacket())
        HandOver(m_gameSystems, "GameScreen", std::make_shared<SGameScreenPacket>(*packet), -1.0f);
}

void COdysseyPathSelectionScreen::RestartOdyssey()
{
    m_odyssey.LogOdysseyEvent("OdysseyReset");
    // The order matters: reset first, then start afresh, then open the screen again so that its
    // buttons and panels are made from the new state.
    m_odyssey.ResetOdyssey();
    m_odyssey.StartOdyssey();
    HandOver(m_gameSystems, "OdysseyPathSelectionScreen");
}

void COdysseyPathSelectionScreen::GoHome()
{
    // Records a visit that ended without setting out. The panel is tested because LogSelection
    // reads from it, and it is missing when only a message was shown.
    if (m_infoPanel && !HasStarted())
        LogSelection(false);
    HandOver(m_gameSystems, "MainMenuScreen");
}

void COdysseyPathSelectionScreen::LogSelection(bool started) const
{
    SAnalyticsEvent event("OdysseySelection");
    event.AddValue("Started", started ? "true" : "false")
        .AddIntValue("PathChange", m_pathChangeCount)
        .AddIntValue("PathScroll", m_infoPanel->scrolledFar);
    CAnalyticsManager::GetInstance().LogEvent(event);
}

void COdysseyPathSelectionScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    // ConfirmYes can come from two questions. The one about setting out is asked only before the
    // start and the one about turning back only while playing, so HasStarted tells which was
    // answered. ConfirmOk leads home only without a panel; after the help text it has no further
    // effect.
    const std::string& name = button->GetName();
    if (name == "Home")
        GoHome();
    else if (name == "Back" || (name == "ConfirmOk" && !m_infoPanel))
        HandOver(m_gameSystems, "MainMenuScreen");
    else if (name == "Next" || name == "Prev")
        ChangePath(name == "Next" ? 1 : -1);
    else if (name == "Continue")
        PlayNextTrack();
    else if (name == "Reset")
        ShowMessage({c_textTurnBackTitle, c_textTurnBackBody, true});
    else if (name == "ConfirmYes")
        HasStarted() ? RestartOdyssey() : StartOdyssey();
}

void COdysseyPathSelectionScreen::HandleEvent(const CPressedMapEvent& event)
{
    const int32_t path = std::clamp(m_odyssey.pathIndex, 0, COdysseyManager::c_pathCount - 1);
    // Only the tile of the next track responds. With a progress of 3 that is the tile with index
    // 3; earlier and later ones are ignored, and so are all of them once the path is completed.
    if (m_odyssey.state >= eTrekState::Completed || event.index != m_odyssey.progress[path])
        return;
    PlayTap();
    PlayNextTrack();
}

void COdysseyPathSelectionScreen::BackButtonPressed()
{
    // An open popup gets the press first. With none open it leads home, except during a screen
    // transition, when it is ignored.
    if (!m_children.empty())
        DeliverBackPress();
    else if (!IsTransitionShown())
        GoHome();
}

// The frame

void COdysseyPathSelectionScreen::Process(const SGameTime& time)
{
    // With only a message on the screen there is nothing to move.
    if (!m_infoPanel)
        return;
    if (!m_arrived && !IsTransitionShown())
        Arrive();
    // The old path has finished leaving when the panel no longer animates, and only then is it
    // replaced.
    if (m_targetPath && !m_infoPanel->IsAnimating())
    {
        // The target is cleared as it is read. Until then ChangePath and PlayNextTrack refuse to
        // act.
        SelectPath(*std::exchange(m_targetPath, std::nullopt));
        m_infoPanel->PlayPopInAnimation();
    }
    m_title->Process(time);
    m_infoPanel->Process(time);
    // Held back until the arrival, so that no part of the show is lost behind the transition.
    if (m_resultsPanel && m_arrived)
    {
        AdvanceResults();
        m_resultsPanel->Process(time);
    }
}

void COdysseyPathSelectionScreen::Arrive()
{
    m_arrived = true;
    m_title->SetName(loc->GetText(c_textTrekTitle));
    m_title->StartLetterTransitions();
    m_infoPanel->PlayPopInAnimation();
    // Past Completed and without a results panel, the reward was dealt with earlier. The finished
    // path and its message are then shown without the show.
    if (!m_resultsPanel && m_odyssey.state > eTrekState::Completed)
    {
        m_infoPanel->GetPathDisplay().ShowPathComplete(true);
        m_infoPanel->FadeInStatusMessage(true);
    }

    CPlayerProfileV1& profile = *m_gameSystems->profile;
    if (profile.IsScreenHelpViewed(GetName()))
        return;
    // Marked and saved before the help appears, so it is not shown again even if the game ends
    // while it is open.
    profile.MarkScreenHelpViewed(GetName());
    profile.Save(fileIO);
    ShowMessage({c_textTrekHelpTitle, c_textTrekHelpBody, false});
}

// The ship lands, the medal rises, the rewards fly in, and when they are tapped away the last word follows.
void COdysseyPathSelectionScreen::AdvanceResults()
{
    COdysseyPathDisplay& path = m_infoPanel->GetPathDisplay();
    // Called in each frame and takes at most one step. Once the results are closed,
    // FadeInStatusMessage is called in every further frame, so it has to bear repeated calls.
    if (m_resultsPanel->started)
    {
        if (m_resultsPanel->closed)
            m_infoPanel->FadeInStatusMessage(false);
    }
    else if (path.IsFinalRowAnimating() || m_infoPanel->IsAnimating())
        return;
    else if (!std::exchange(m_medalRaised, true))
        path.ShowPathComplete(false);
    else
        m_resultsPanel->started = true;
}

void COdysseyPathSelectionScreen::ProcessInput(const SGameTime& time)
{
    // The furniture is there in every case, while the panels are tested because a message may
    // stand alone or there may be no results.
    PassInputToButtons(m_furniture.get(), time);
    if (m_infoPanel)
        m_infoPanel->HandleInput(time);
    if (m_resultsPanel)
        m_resultsPanel->DismissOnTap();
}

void COdysseyPathSelectionScreen::Draw()
{
    if (m_infoPanel)
    {
        // Drawn from back to front: the path, its header, the results and last the furniture, so
        // that the buttons stay visible above the results.
        m_infoPanel->Draw(true);
        m_infoPanel->GetHeaderLayer().Draw(true);
    }
    if (m_resultsPanel)
        m_resultsPanel->Draw(true);
    m_furniture->Draw(true);
}

void COdysseyPathSelectionScreen::ScreenSizeChanged()
{
    PlaceBackButton(*m_homeButton);
    // The panel is missing when the trek is not loaded or has expired, and the size can change
    // then too.
    if (m_infoPanel)
        m_infoPanel->Relayout();
    CPlimbsBaseScreen::ScreenSizeChanged();
}
