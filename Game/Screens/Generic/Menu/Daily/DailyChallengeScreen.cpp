/*
 * Runs the daily challenge stall as a state machine: Process times the wheel and the door, the
 * buttons start the changes, and SetStallState restarts the clock for each state. RecordSpin draws
 * a challenge and stores its seed in the profile before the wheel turns, so the animation only
 * reveals a result that is already settled. When the screen opens again on the same day, Init
 * draws the same challenge from that seed and goes straight to opening the door. Leaving and
 * starting a game both end in the state Left, which blocks a second exit.
 */
#include "Game/Screens/Generic/Menu/Daily/DailyChallengeScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Widgets/CompoundSpriteButton.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/MainButton.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Platform/calendar.h"

namespace
{

constexpr float c_wheelSpinSeconds = 2.0f;
constexpr float c_doorOpenSeconds = 1.5f;
constexpr float c_doorShutSeconds = 0.5f;
// Negative plays the door backwards, four times as fast as OpenDoor plays it forwards.
constexpr float c_doorShutSpeed = -4.0f;

void PlayChallengeSound(const char* name)
{
    C_GameSFXManager& sounds = C_GameSFXManager::GetInstance();
    sounds.Play(sounds.GetSoundID(name));
}

} // namespace

CDailyChallengeScreen::CDailyChallengeScreen(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("DailyChallengeScreen", systems)
{
}

void CDailyChallengeScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    Subscribe(eventManager);
    const auto* const choice = dynamic_cast<const SDailyChallengeScreenData*>(data);
    // Without usable data the difficulty stays Easy. It must be settled before GetRecord, which
    // uses it as an index.
    if (choice && static_cast<size_t>(choice->difficulty) < c_difficultyCount)
        m_difficulty = choice->difficulty;
    CreateStall();

    const SChallengeOfDay& today = GetRecord();
    // A seed of 0 means no spin yet today: m_challenge stays empty and the stall waits in Idle.
    if (today.ChallengeSeed != 0)
        m_challenge = DrawDailyChallenge(*m_gameSystems, m_difficulty, static_cast<uint32_t>(today.ChallengeSeed));
    if (!m_challenge)
        return;
    m_locked = today.ChallengeLocked;
    BuildTrackPicture();
    PlaceTowerIcons();
    OpenDoor();
    // Play and the respin label are offered at once here, while the door still opens. A press on
    // Spin has no effect until the state is Result.
    OfferResult();
    if (m_locked)
        CreateLockedText();
}

void CDailyChallengeScreen::Activate()
{
    CPlimbsBaseScreen::Activate();
    LoadGameAhead();
}

void CDailyChallengeScreen::Uninit()
{
    if (m_stallState == eStallState::Closing) // the program ends with a spin paid for
        RecordSpin();
    // HandleEvent writes to a button below m_root, so the subscription has to end before the tree
    // is deleted.
    Unsubscribe(eventManager);
    DeleteTrackPicture();
    m_root.reset();
    m_stallShake = TransitionSlot();
    m_pictureShake = TransitionSlot();
    CPlimbsBaseScreen::Uninit();
}

SChallengeOfDay& CDailyChallengeScreen::GetRecord() const
{
    return m_gameSystems->profile->DailyChallenge.ByDifficulty[static_cast<size_t>(m_difficulty)];
}

void CDailyChallengeScreen::HandleEvent(const CZoderiVerurUpdated&)
{
    m_zoderiVerurButton->SetValueText(FormatZoderiVerur(m_gameSystems->profile->ZoderiVerur));
}

// The wheel and the door

void CDailyChallengeScreen::SetStallState(eStallState state)
{
    m_stallState = state;
    m_stateSeconds = 0.0f;
    m_door->SetInputDisabled(true); // these two only begin the day's first spin
    m_questionMark->SetInputDisabled(true);
}

// Tests before it adds, so true comes one call after the time is reached: for 0.5 s in frames of
// 0.25 s, the third call is the first to return true.
bool CDailyChallengeScreen::HasLasted(float seconds, const SGameTime& time)
{
    if (m_stateSeconds >= seconds)
        return true;
    m_stateSeconds += time.frameTime;
    return false;
}

void CDailyChallengeScreen::Process(const SGameTime& time)
{
    AdvanceShakes();
    m_wheelBack->Process(time);
    m_door->Process(time);
    switch (m_stallState)
    {
    case eStallState::Idle:
        m_questionMark->Process(time);
        break;
    case eStallState::Spinning:
        m_spinSprite->Process(time);
        m_wheel->Process(time);
        if (HasLasted(c_wheelSpinSeconds, time))
        {
            PlayChallengeSound("CHALLENGE_STOP");
            StartShakes();
            OpenDoor();
        }
        break;
    case eStallState::Opening:
        if (HasLasted(c_doorOpenSeconds, time))
        {
            SetStallState(eStallState::Result);
            OfferResult();
        }
        break;
    case eStallState::Closing:
        if (HasLasted(c_doorShutSeconds, time))
        {
            PlayChallengeSound("CHALLENGE_SHUT");
            Spin();
        }
        break;
    default:
        break;
    }
}

// Draws a challenge and saves its seed. False, and nothing changes, when none can be drawn.
bool CDailyChallengeScreen::RecordSpin()
{
    // The profile holds the seed as a signed number, and Init casts it back to the same bits:
    // 3000000000 is stored as -1294967296 and read as 3000000000 again.
    const auto seed = static_cast<uint32_t>(g_GameTime.wallClock);
    std::optional<SDrawnChallenge> challenge = DrawDailyChallenge(*m_gameSystems, m_difficulty, seed);
    if (!challenge)
        return false;
    m_challenge = std::move(challenge);

    CPlayerProfileV1& player = *m_gameSystems->profile;
    player.RefreshDailyChallenge(); // midnight may have passed since the screen opened
    // LastTime takes the coming local midnight, not the moment of the spin.
    player.DailyChallenge.LastTime = GetNextLocalMidnight(g_GameTime.wallClock);
    GetRecord().ChallengeSeed = static_cast<int32_t>(seed);
    ++GetRecord().SpinsToday;
    player.Save(fileIO);
    return true;
}

void CDailyChallengeScreen::Spin()
{
    if (!RecordSpin())
    {
        // After a respin the earlier challenge is still there and the door opens on it again. On
        // the first spin there is none, and the stall stays in Idle.
        if (m_challenge)
            OpenDoor();
        return;
    }
    m_spin->SetInputDisabled(true);
    m_spin->SetLabelText(loc->GetText(c_textSpinning));
    m_price->SetVisible(false);
    m_questionMark->SetVisible(false);
    m_spinSprite->SetVisible(true);
    m_spinSprite->SetAnimationTime(0.0f);
    m_wheel->SetAnimationTime(0.0f);
    PlayChallengeSound("CHALLENGE_SPIN");
    SetStallState(eStallState::Spinning);
    // Both show m_challenge, so they must follow RecordSpin. The picture is prepared while the
    // wheel turns, and OpenDoor calls ShowTrack when it stops.
    BuildTrackPicture();
    PlaceTowerIcons();
}

void CDailyChallengeScreen::OpenDoor()
{
    ShowTrack();
    if (CAnimationSystem* const door = m_door->GetAnimation())
    {
        // BuyRespin runs this same animation backwards, so the forward speed is set again before
        // the restart.
        door->speed = 1.0f;
        door->Restart();
    }
    PlayChallengeSound("CHALLENGE_OPEN");
    SetStallState(eStallState::Opening);
}

void CDailyChallengeScreen::OfferResult()
{
    SetPlayEnabled(true);
    if (m_locked)
        return m_spin->SetInvisibleAndDisabled();
    m_spin->SetInputDisabled(false);
    m_spin->SetLabelText(loc->GetText(c_textSpin));
    m_price->SetVisible(true);
}

// The buttons

void CDailyChallengeScreen::ProcessInput(const SGameTime& time)
{
    PassInputToButtons(m_root.get(), time);
}

void CDailyChallengeScreen::BackButtonPressed()
{
    // An open child screen gets the press first, and while the loading screen is up the press is
    // ignored.
    if (!m_children.empty())
        DeliverBackPress();
    else if (!screenManager->FindChildByName("LoadingScreen"))
        Leave();
}

// Goes by name because the answer of the confirmation screen, "ConfirmYes", arrives here too. Spin
// has two meanings: the free first one in Idle and a bought one in Result; in the other states it
// does nothing.
void CDailyChallengeScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    const std::string& name = button->GetName();
    if (name == "Close")
        Leave();
    else if (name == "ZoderiVerur" && storeInterface && storeInterface->standardRewards)
        ShowShopPopup(this, nullptr, true);
    else if (m_stallState == eStallState::Idle && (name == "Spin" || name == "Door" || name == "QuestionMark"))
        Spin();
    else if (m_stallState == eStallState::Result && name == "Spin" && !m_locked)
        BuyRespin();
    else if (name == "Play")
        AskOrStartGame();
    else if (name == "ConfirmYes")
        StartGame();
}

void CDailyChallengeScreen::BuyRespin()
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    // Without enough money nothing has changed yet, and the shop opens instead.
    if (!player.SpendZoderiVerur(c_respinPrice, "Buying respin", "in_frontend"))
        return ShowShopPopup(this, this, false);
    m_spin->SetInputDisabled(true);
    // Must come before the state changes, since LogSpinResult only reports in Result; it still
    // describes the challenge being given up.
    LogSpinResult("ReSpin");
    SetPlayEnabled(false);
    if (CAnimationSystem* const door = m_door->GetAnimation())
        door->PlayReverse(c_doorShutSpeed, true);
    // The new challenge is not drawn until the door is shut. Until then the spin is paid for but
    // not recorded, which is why Leave and Uninit look for this state.
    SetStallState(eStallState::Closing);
    eventManager->SendEvent(CZoderiVerurUpdated(player.ZoderiVerur));
}

// Asks first when a saved challenge game would be replaced; the answer comes back through
// ButtonPressed.
void CDailyChallengeScreen::AskOrStartGame()
{
    if (!CGameProfile::HasSavedGame(*m_gameSystems, eGameType::Challenge))
        return StartGame();
    SConfirmationScreenData question;
    question.listener = this;
    question.bodyText = loc->GetText(c_textReplaceSaveBody);
    question.titleText = loc->GetText(c_textReplaceSaveTitle);
    AddChild(GetScreen("ConfirmationScreen", m_gameSystems), &question, 0, -1.0f);
}

void CDailyChallengeScreen::StartGame()
{
    if (!m_challenge || m_stallState == eStallState::Left)
        return;
    const auto packet = std::make_shared<SGameScreenPacket>(m_challenge->BuildGamePacket());
    LogGameEvent(SAnalyticsEvent("Play")
                     .AddValue("Rank", std::to_string(m_gameSystems->profile->Rank))
                     .AddValue("Map", packet->mapName)
                     .AddValue("Game Type", GameTypeName(packet->gameType))
                     .AddValue("Difficulty", DifficultyName(m_difficulty))
                     .AddValue("FastTrackEnabled", packet->fastTrack ? "Yes" : "No")
                     .AddValue("ReverseTrackEnabled", packet->reverse ? "Yes" : "No"));
    LogSpinResult("Play");
    // From now on Init finds the challenge locked and offers no more spins for it today.
    GetRecord().ChallengeLocked = true;
    SetStallState(eStallState::Left);
    HandOver(m_gameSystems, "GameScreen", packet, -1.0f);
}

void CDailyChallengeScreen::Leave()
{
    if (m_stallState == eStallState::Left)
        return;
    LogSpinResult("Cancel");
    if (m_stallState == eStallState::Closing) // it is paid for
        RecordSpin();
    // Set after RecordSpin, and it also keeps Uninit from recording the same spin again.
    SetStallState(eStallState::Left);
    HandOver(m_gameSystems, "MainMenuScreen");
}

// Reports only in Result, a state reached through OpenDoor with a challenge drawn, so m_challenge
// is set below.
void CDailyChallengeScreen::LogSpinResult(const char* result) const
{
    if (m_stallState != eStallState::Result)
        return;
    SAnalyticsEvent event("Challenge Spin");
    event.AddValue("Difficulty", DifficultyName(m_difficulty)).AddValue("Map", m_challenge->track.ID);
    // In the order of SDrawnChallenge::eSlot, as the index is used for both arrays.
    constexpr const char* c_slotNames[] = {"Cheap Tower", "Camo Tower", "Lead Tower", "Other Tower"};
    for (size_t slot = 0; slot < std::size(c_slotNames); ++slot)
        event.AddValue(c_slotNames[slot], m_gameSystems->towerFactory->GetTypeName(m_challenge->towers[slot]));
    LogGameEvent(event.AddValue("IsReplay", GetRecord().Completed ? "True" : "False")
                     .AddValue("NoOfRespins", std::to_string(GetRecord().SpinsToday))
                     .AddValue("Result", result));
}
