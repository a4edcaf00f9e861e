/*
 * Runs the town that serves as main menu, along with the intro that can lead into it. m_menuState
 * guides both: with an intro it goes from FadeIn through Intro and Pan to Town, without one Init
 * calls Arrive directly. Process drives AdvanceIntro for as long as m_intro exists, and the end of
 * the pan releases it and calls Arrive. Until the town is reached, input does no more than cut the
 * story short. After that, a press goes to the buttons first and then to the nearest building,
 * whose name decides which child screen opens.
 */
#include "Game/Screens/Tablet/Menu/MainMenuScreen_Tablet.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/SparkleBurst.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Objects/UI/Town/Chest.h"
#include "Game/Objects/UI/Town/NewSashNotification.h"
#include "Game/Objects/UI/Town/NewsBuilding.h"
#include "Game/Objects/UI/Town/Season.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr float c_introFadeSeconds = 0.75f;
constexpr float c_topBarStepSeconds = 0.2f; // each of its parts waits for the one before
constexpr float c_longestTap = 20.0f;       // units from press to release
constexpr float c_hoverPulseScale = 1.025f;

// Goes down through the children's children too, so a popup opened from another popup counts as
// well. Screens of other kinds fail the cast and only pass the question on.
bool ShowsBareTitle(const std::unique_ptr<CBaseScreen>& screen)
{
    const auto* const popup = dynamic_cast<const CPopupScreenBase*>(screen.get());
    return (popup && popup->HasBareTitle()) || std::ranges::any_of(screen->GetChildren(), ShowsBareTitle);
}

} // namespace

CMainMenuScreen_Tablet::CMainMenuScreen_Tablet(CGameSystemPointers* systems) : CMainMenuScreen(systems) {}

CMainMenuScreen_Tablet::~CMainMenuScreen_Tablet() = default;

CVec2 CMainMenuScreen_Tablet::GetScreenCentre()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // Half the screen in both directions; AdvancePan doubles the y again to get the height.
    return CVec2(static_cast<float>(screen.width), static_cast<float>(screen.height)) * 0.5f;
}

SCompoundSprite* CMainMenuScreen_Tablet::LoadStage(const std::string& folder, const std::string& file) const
{
    return textureManager->LoadCompound(folder, file, false);
}

void CMainMenuScreen_Tablet::Init(const IScreenData* data)
{
    CMainMenuScreen::Init(data);
    CObservers<CTowerUnlockedEvent, SProfileRefreshedEvent>::SubscribeAll(eventManager);
    // No data is allowed and means no intro. Data of another type is logged and then treated the
    // same way.
    const auto* const given = dynamic_cast<const SMainMenuScreenData*>(data);
    if (data && !given)
        QZLog("Passing an invalid screen type to MainMenu");
    if (IsWelcomeDue())
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "welcome_sheet");
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, GetSeasonalSheet("main_menu"));

    CreateShutDownButton();
    CreateTopBar();
    BuildTown();
    CreateOffer();
    // One bump of a quarter of a second, up to 1.025 and back to 1. It rests until
    // PulseHoveredBuilding restarts it.
    m_hoverPulse = TransitionSlot(transitions);
    m_hoverPulse.AddSegment(1.0f, c_hoverPulseScale, 0.1f, TRANSITION_QUAD_IN);
    m_hoverPulse.AddSegment(c_hoverPulseScale, 1.0f, 0.15f, TRANSITION_QUAD_OUT);
    m_hoverPulse.Pause();
    // Comes after the top bar and the town are built, because PrepareIntro moves the town down and
    // shrinks the bar.
    if (given && given->intro)
        PrepareIntro();
    else
        Arrive(false);
}

void CMainMenuScreen_Tablet::Uninit()
{
    CObservers<CTowerUnlockedEvent, SProfileRefreshedEvent>::UnsubscribeAll();
    // Points at an entry of m_buildings, so it must not outlive the clearing below.
    m_hovered = nullptr;
    m_buildings.clear();
    m_sashes.clear();
    m_town.reset();
    m_sky.reset();
    m_intro.reset();
    m_fadeQuad.reset();
    m_shutDownButton.reset();
    m_lodgeSheet.reset();
    m_oldLodgeSheets.clear();
    CMainMenuScreen::Uninit();
}

void CMainMenuScreen_Tablet::CreateShutDownButton()
{
    // The horizontal place is a whole number, because the division is one of integers: a width of
    // 1024 gives 5120 / 7 = 731. The height is rounded too, so a button of 51 stands at 61 and not
    // at 61.2.
    m_shutDownButton.reset(CreateNavigationSprite(this, "ShutDown", "newshared_close"));
    m_shutDownButton->SetXY(static_cast<float>(5 * CScreenSettings::GetInstance().width / 7),
                            RoundHalfUp(1.2f * m_shutDownButton->GetHeight()));
}

void CMainMenuScreen_Tablet::ScreenSizeChanged()
{
    // The size can change while the screen isn't built. The town is made after the top bar in
    // Init, so where there is a town, these two buttons exist.
    if (m_town)
    {
        m_tokensButton->Reposition();
        m_zoderiVerurButton->Reposition();
    }
    // The quad exists only during the fade, and has to go on covering the whole screen.
    if (m_fadeQuad)
        m_fadeQuad->SetWH(GetSeenSize().x, GetSeenSize().y);
    CMainMenuScreen::ScreenSizeChanged();
}

// The intro

void CMainMenuScreen_Tablet::PrepareIntro()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, GetSeasonalSheet("intro_sprites"));
    const CVec2 centre = GetScreenCentre();
    m_menuState = eMenuState::FadeIn;
    m_sky.reset(new CCompoundSprite(centre, LoadStage(GetUILayoutFolder(), "main_menu_sky.json"), nullptr));
    m_sky->SetAnimationTime(0.0f);
    m_intro.reset(new CCompoundSprite(centre, LoadStage(GetUILayoutFolder(), "intro.json"), nullptr));
    m_intro->SetTime(0.0001f);
    SetSpriteAnimationsPlaying(*m_intro, true);
    // One full screen height below its final place, which is where AdvancePan starts: on a screen
    // 768 high, 3 * 384 = 1152.
    m_town->SetY(3.0f * centre.y);
    m_fadeQuad = std::make_unique<CColouredQuad>(centre.x, centre.y, GetSeenSize().x, GetSeenSize().y);
    m_fadeQuad->SetColour(c_Black);
    // Hides the top bar by shrinking it to nothing; AdvancePan lets it grow again.
    ScaleTopBar(0.0f, 0.0f, 0.0f);
}

void CMainMenuScreen_Tablet::AdvanceIntro(float frameTime)
{
    // May be null. The intro then passes to the pan in the frame after the fade, just as when the
    // story has ended.
    CAnimationSystem* const story = m_intro->GetAnimation();
    if (m_menuState == eMenuState::FadeIn)
    {
        m_fadeTime += frameTime;
        // From opaque black to clear: after 0.3 of the 0.75 seconds, alpha is 1 - 0.4 = 0.6.
        m_fadeQuad->SetAlpha(1.0f - Ratio(m_fadeTime, c_introFadeSeconds, 1.0f));
        if (m_fadeTime < c_introFadeSeconds)
            return;
        m_fadeQuad.reset();
        m_menuState = eMenuState::Intro;
        if (story)
            story->PlayOnce(false);
    }
    else if (m_menuState == eMenuState::Pan)
        AdvancePan();
    else if (!story || !story->IsPlaying())
        StartPan();
}

void CMainMenuScreen_Tablet::StartPan()
{
    // Reached by the story's end or by a tap, both only in the Intro state. Changing the state
    // first thing keeps the pan from being started twice.
    m_menuState = eMenuState::Pan;
    m_pan = TransitionSlot(transitions);
    m_pan.Play(0.0f, 1.0f, 1.0f, TRANSITION_QUAD_IN_OUT);
}

void CMainMenuScreen_Tablet::AdvancePan()
{
    const float height = 2.0f * GetScreenCentre().y;
    // The pan's value runs from 0 to 1. On a screen 768 high the sky moves from 384 up to -384,
    // and the town, one height below it, from 1152 to 384, the middle of the screen.
    const float skyY = height * (0.5f - m_pan.GetValue());
    m_intro->SetY(skyY);
    m_sky->SetY(skyY);
    m_town->SetY(skyY + height);
    if (!m_pan.IsFinished())
        return;

    // This part is reached in every frame after the pan, but only the first may start the
    // transitions; later ones just read them. The parts start at 0, 0.2 and 0.4 seconds, so the
    // last is done at 0.6.
    if (!std::exchange(m_topBarAppears, true))
    {
        for (size_t part = 0; part < m_appearances.size(); ++part)
        {
            m_appearances[part] = TransitionSlot(transitions);
            m_appearances[part].Play(0.0f, 1.0f, c_topBarStepSeconds, TRANSITION_BACK_OUT,
                                     c_topBarStepSeconds * static_cast<float>(part));
        }
    }
    ScaleTopBar(m_appearances[0].GetValue(), m_appearances[1].GetValue(), m_appearances[2].GetValue());
    // The last part starts last and takes as long as the others, so when it is done, all are.
    if (!m_appearances.back().IsFinished())
        return;
    // AdvanceIntro is still on the stack and holds a pointer into m_intro, so it must not use that
    // pointer after this method returns.
    m_sky.reset();
    m_intro.reset();
    // A tap made during the pan must not reach a building as soon as the town takes input.
    input->Reset();
    Arrive(true);
    RefreshTrackList();
}

void CMainMenuScreen_Tablet::ScaleTopBar(float tokens, float rank, float rest)
{
    m_tokensButton->SetScale(tokens, tokens);
    m_tokensButton->GetExtraSprite()->SetScale(tokens, tokens);
    m_rankBar->SetScale(rank, rank);
    m_zoderiVerurButton->SetScale(rest, rest);
    m_zoderiVerurButton->GetExtraSprite()->SetScale(-rest, rest); // mirrored, as it was built
    m_shutDownButton->SetScale(rest, rest);
}

void CMainMenuScreen_Tablet::Arrive(bool afterIntro)
{
    // Opens the town to input, which ProcessInput holds back in the other states.
    m_menuState = eMenuState::Town;
    RunStartUpPopups(afterIntro);
    RefreshPromotion();
    BurstSashes();
}

// The frame

void CMainMenuScreen_Tablet::Process(const SGameTime& time)
{
    CMainMenuScreen::Process(time);
    m_town->ProcessTree(time);
    m_tokensButton->Process(time);
    m_zoderiVerurButton->Process(time);
    if (m_intro)
    {
        // Sky and intro are made and released together, so the test of m_intro covers both.
        // AdvanceIntro comes last because it may delete them.
        m_sky->Process(time);
        m_intro->Process(time);
        AdvanceIntro(time.frameTime);
    }
    ReleaseLodgeSheets();
    // Only a screen in front can show the player the new agents.
    if (m_agentsSash && !m_children.empty() && !m_gameSystems->towerFactory->HasUnviewedAgents())
        std::exchange(m_agentsSash, nullptr)->SetVisible(false);
}

void CMainMenuScreen_Tablet::Draw()
{
    // Drawn from back to front: the town slides in over sky and intro, and the top bar lies over
    // the town.
    if (m_intro)
    {
        m_sky->Draw(true);
        m_intro->Draw(true);
    }
    m_town->Draw(true);
    for (const auto& emitter : m_emitters)
        emitter->Draw();
    // A shop counts only while it is running; in its other states the button here is still drawn.
    const auto countsThere = [this](const char* name) // the Star Seeds, or the Amber itself
    {
        const CBaseScreen* const shop = FindChildByName(name);
        return shop && shop->GetState() == STATE_RUNNING;
    };
    if (!countsThere("MonkeyLabScreen") && !countsThere("ShopPopUp"))
        m_zoderiVerurButton->Draw(true);
    m_tokensButton->Draw(true);
    if (std::ranges::none_of(m_children, ShowsBareTitle)) // it stands right under the rank
        m_rankBar->Draw(true);
    m_offerRoot->Draw(true);
    if (m_fadeQuad)
        m_fadeQuad->Draw(true);
    // Lies over the fade quad but doesn't show there, since the top bar has a scale of 0 for as
    // long as the quad exists.
    m_shutDownButton->Draw(true);
}

// Taps

void CMainMenuScreen_Tablet::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // Called from within a button's ProcessInput; this is how the loop in ProcessInput below
    // learns that the press is taken.
    m_buttonTookPress = true;
    CMainMenuScreen::ButtonPressed(button, event);
}

void CMainMenuScreen_Tablet::ProcessInput(const SGameTime& time)
{
    // Ends the story early. The state is Pan afterwards, so the next test returns before the same
    // tap can reach the town.
    if (m_menuState == eMenuState::Intro && input->IsPointerState(0, CInput::POINTER_ENDED))
    {
        StartPan();
        input->Reset();
    }
    if (m_menuState != eMenuState::Town)
        return;
    m_buttonTookPress = false;
    // The order is the priority: once a button has taken the press, those after it get no input,
    // and neither do the buildings.
    for (CSpriteButton* const button : std::initializer_list<CSpriteButton*>{
             m_offerButton, m_shutDownButton.get(), m_zoderiVerurButton.get(), m_tokensButton.get()})
    {
        if (!m_buttonTookPress)
            button->ProcessInput(time);
    }
    const CInput::SPointer& pointer = input->GetPointer(0);
    // Released and not down again: if both flags are set, the pointer was pressed anew and this
    // isn't the end of a tap.
    const bool released = (pointer.flags & (CInput::POINTER_ENDED | CInput::POINTER_DOWN)) == CInput::POINTER_ENDED;
    // Tells a tap from a drag. Moving 12 across and 16 down makes exactly 20 units, which is
    // already too far.
    if (released && !m_buttonTookPress && (pointer.end - pointer.start).Length() < c_longestTap)
    {
        if (const SBuilding* const building = FindBuildingAt(pointer.end))
            TapBuilding(*building, pointer.end);
    }
    PulseHoveredBuilding();
}

const CMainMenuScreen_Tablet::SBuilding* CMainMenuScreen_Tablet::FindBuildingAt(CVec2 point) const
{
    // The circles may overlap, and then the nearest centre wins: a point 40 from a building of
    // radius 60 and 30 from one of radius 50 belongs to the second. Disabled buildings don't
    // count, and outside every circle the answer is null.
    const SBuilding* nearest = nullptr;
    for (const auto& [name, building] : m_buildings)
    {
        const float distance = (point - building.centre).Length();
        if (building.enabled && distance < building.radius &&
            (!nearest || distance < (point - nearest->centre).Length()))
            nearest = &building;
    }
    return nearest;
}

void CMainMenuScreen_Tablet::PulseHoveredBuilding()
{
    if (input->IsPointerState(0, CInput::POINTER_HOVERS))
    {
        const SBuilding* const under = FindBuildingAt(input->GetPointer(0).hover);
        // Stores the new building and compares it with the old one in a single step, so the pulse
        // restarts on a change and not in every frame that the pointer rests there.
        if (under != std::exchange(m_hovered, under))
            m_hoverPulse.Restart();
    }
    // Sets the scale of all buildings, so the one that the pointer has left goes back to its own.
    // A building of scale 0.8 peaks at 0.8 * 1.025 = 0.82.
    for (const auto& [name, building] : m_buildings)
        building.sprite->SetScale(building.scale * (&building == m_hovered ? m_hoverPulse.GetValue() : 1.0f));
}

void CMainMenuScreen_Tablet::TapBuilding(const SBuilding& building, CVec2 point)
{
    // Whether a screen was added shows if the tap led anywhere; only then is there a sound.
    const size_t children = m_children.size();
    if (building.screenName == "Chest")
        OpenChest();
    else if (building.screenName == "MoreGames")
        OpenNews();
    else
        OpenChild(building.screenName);
    if (m_children.size() > children)
        PlayTap();
    else if (building.screenName != "MoreGames") // which may have no news
        QZLog("Unhandled building touched: %s, near %.0f/%.0f.", building.screenName, point.x, point.y);
}

void CMainMenuScreen_Tablet::OpenChest()
{
    SDailyRewardPopupData popup;
    // A chest that takes no input has no new reward. The popup opens all the same, but then
    // nothing is taken out and nothing is saved.
    popup.isNewReward = !m_chest->IsInputDisabled();
    if (popup.isNewReward)
    {
        popup.reward = m_chest->OpenReward();
        // Saved before the popup opens, so that the opened chest is on disk even if the game is
        // closed while the popup is up.
        m_gameSystems->profile->Save(fileIO);
    }
    OpenChild("DailyRewardPopup", &popup);
}

void CMainMenuScreen_Tablet::OpenNews()
{
    // Empty when there is no news; nothing opens then, and TapBuilding leaves this case out of its
    // log.
    const std::optional<CMoreGamesData> news = m_newsBuilding->CreateMoreGamesData();
    if (!news)
        return;
    // The item's text picks the screen: pwar_boss opens the boss fight, and pwar_news the upgrade
    // shop, but only if its url says so. Anything else, a building without an item included, goes
    // to the general news screen.
    const std::string source = m_newsBuilding->HasNewsItem() ? m_newsBuilding->GetNewsText() : "";
    if (source == "pwar_boss")
    {
        const SBossFightPopUpData boss(m_newsBuilding->GetNewsTitle());
        OpenChild("BossFightPopUp", &boss);
    }
    else if (source == "pwar_news" && news->url == "UpgradeShop")
        OpenChild("UpgradeShop");
    else
        OpenChild("MoreGames", &*news);
}
