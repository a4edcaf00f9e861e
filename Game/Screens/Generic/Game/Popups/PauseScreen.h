#pragma once

#include "Game/Screens/Generic/Game/Popups/GamePopup.h"

// Resume, restart or go home, and the switches for music, sounds and automatic rounds.
class CPauseScreen : public CGamePopup
{
public:
    explicit CPauseScreen(CGameSystemPointers* systems) : CGamePopup(systems, "PauseScreen") {}

    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ScreenClosed(SScreenClosed closed) override;

private:
    CMainButton* AddRoundButton(const std::string& name, const char* cell, const char* textKey, float x);
    void AddSwitch(const std::string& name, const char* icon, const char* textKey, float x, bool on);
    void Flip(CBaseButton& button);
    const char* GetWarningKey(const std::string& choice) const; // null when that choice loses nothing
    void GoHome(CGameScreen& game);
    void AskBefore(const std::string& choice, const char* warningKey);
    void Act(CGameScreen& game, const std::string& choice) override;

    std::string m_askedChoice;
    bool m_confirmed = false;
};
