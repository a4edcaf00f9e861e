#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Daily/DailyChallengeDraw.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

class CCompoundSprite;
class CCompoundSpriteButton;
class CMainButton;
struct SChallengeOfDay;

struct SDailyChallengeScreenData : IScreenData
{
    explicit SDailyChallengeScreenData(eGameDifficulty difficulty) : difficulty(difficulty) {}
    eGameDifficulty difficulty;
};

// The fairground stall of the daily challenge: a wheel picks the track, and a door opens on the four towers. The first
// spin of a day is free; more can be bought until the challenge has been started.
//
//     idle -> spinning -> opening -> result -> closing -> spinning ...
//
// DailyChallengeStall.cpp builds and draws it.
class CDailyChallengeScreen : public CPlimbsBaseScreen, public IButtonDelegate, CObserver<CZoderiVerurUpdated>
{
public:
    static constexpr uint32_t c_respinPrice = 150;

    explicit CDailyChallengeScreen(CGameSystemPointers* systems);

    void Init(const IScreenData* data) override;
    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void ScreenSizeChanged() override;
    void BackButtonPressed() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    // None before the day's first spin.
    const std::optional<SDrawnChallenge>& GetChallenge() const { return m_challenge; }

private:
    static constexpr unsigned int c_textSpin = 340;
    static constexpr unsigned int c_textSpinning = 343;

    enum class eStallState
    {
        Idle,
        Spinning,
        Opening,
        Result,
        Closing,
        Left
    };

    void HandleEvent(const CZoderiVerurUpdated&) override;

    SChallengeOfDay& GetRecord() const;
    void SetStallState(eStallState state);
    bool HasLasted(float seconds, const SGameTime& time);
    bool RecordSpin();
    void Spin();
    void OpenDoor();
    void OfferResult();
    void BuyRespin();
    void AskOrStartGame();
    void StartGame();
    void Leave();
    void LogSpinResult(const char* result) const;

    // The stall
    void CreateStall();
    CCompoundSprite* AddStage(const std::string& file);
    CCompoundSpriteButton* AddStageButton(const std::string& name, const std::string& file);
    void CreateButtons();
    void CreateLockedText();
    void PlaceEdges();
    void BuildTrackPicture();
    void DeleteTrackPicture();
    void PlaceTowerIcons();
    void ShowTrack();
    void SetPlayEnabled(bool enabled);
    void StartShakes();
    void AdvanceShakes();

    eGameDifficulty m_difficulty = eGameDifficulty::Easy;
    std::optional<SDrawnChallenge> m_challenge;
    bool m_locked = false; // it was started today
    eStallState m_stallState = eStallState::Idle;
    float m_stateSeconds = 0.0f;
    TransitionSlot m_stallShake;
    TransitionSlot m_pictureShake;

    OwnedTree<> m_root;
    CCompoundSprite* m_wheelBack = nullptr; // these hang in the root, in the order in which they are drawn
    CBasePositionableObject* m_towerWindow = nullptr;
    std::array<CSprite*, SDrawnChallenge::SLOT_COUNT> m_towerIcons{};
    CCompoundSpriteButton* m_door = nullptr;
    CCompoundSpriteButton* m_questionMark = nullptr;
    CBasePositionableObject* m_pictureWindow = nullptr;
    CSprite* m_trackPicture = nullptr; // null until a track is drawn
    CCompoundSprite* m_spinSprite = nullptr;
    CCompoundSprite* m_wheel = nullptr;
    std::array<CSprite*, 2> m_vines{}; // left, right
    std::array<CSprite*, 2> m_leaves{};
    CTextObject* m_title = nullptr;
    CSpriteButton* m_close = nullptr;
    CMainButton* m_spin = nullptr;
    CSprite* m_price = nullptr; // on that button
    CMainButton* m_play = nullptr;
    CPlayerCurrencyButton* m_zoderiVerurButton = nullptr;
};
