#pragma once

// The boards from which the two events with a screen of their own are played.

#include "Game/Screens/Generic/PopupScreenBase.h"

struct SGameScreenPacket;

// A large board with a button that starts the game, or in its place a line that says how long that must wait.
class CEventPopup : public CPopupScreenBase
{
public:
    using CPopupScreenBase::CPopupScreenBase;

    void PreloadAssets() override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    void CreateFrame(unsigned int title, const std::string& playName, const std::string& playLabel);
    CTextObject* AddLine(const std::string& text, CVec2 place, CRGBA colour = c_White, bool large = false);
    void ShowWait(const std::string& wait); // an empty one shows the button
    void StartGame(const SGameScreenPacket& packet);

    virtual void Refresh() = 0; // once a second
    virtual void Play() = 0;

    CBasePositionableObject* m_content = nullptr;
    CMainButton* m_playButton = nullptr;

private:
    CTextObject* m_waitText = nullptr;
    float m_sinceRefresh = 0.0f;
};

// The current attack of a Family Visit. Looking at it opens its window.
class CBossFightPopUp : public CEventPopup
{
public:
    explicit CBossFightPopUp(CGameSystemPointers* systems) : CEventPopup(systems, "BossFightPopUp") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override; // an SBossFightPopUpData

    SGameScreenPacket BuildGamePacket() const; // of the current attack

private:
    void Refresh() override;
    void Play() override;
    void OpenWindow();
    void ShowAttack();
    void ShowTrackDifficulty(const std::string& trackName);
    void ReportStart() const;

    std::string m_eventId;
    CTextObject* m_timeText = nullptr;
    CSprite* m_timeIcon = nullptr;
};

// Today's towers and prizes of a Flash Flood.
class CPlimbvasionScreen : public CEventPopup
{
public:
    explicit CPlimbvasionScreen(CGameSystemPointers* systems) : CEventPopup(systems, "CPlimbvasionScreen") {}

    void Init(const IScreenData* data) override;

private:
    void Refresh() override;
    void Play() override;
    void ShowDay();
    void ShowPrizes(int32_t bestRound);
    bool IsEventOver() const;
    bool HasAttemptToResume() const;

    std::string m_eventId;
    int32_t m_shownDay = -1;
    bool m_resumes = false;
    CTextObject* m_dayText = nullptr;
};
