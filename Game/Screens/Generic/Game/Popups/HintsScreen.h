#pragma once

#include "Game/Objects/Profile/GameEnums.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

// A line or two of advice at the lower edge of the track. The game below keeps its input.
class CHintsScreen : public CPlimbsBaseScreen
{
public:
    explicit CHintsScreen(CGameSystemPointers* systems);

    // All three come before Init.
    void SetText(const std::string& text) { m_text = text; }
    void SetDisplayTime(float seconds) { m_displayTime = seconds; }
    // False when nothing is said after that round.
    virtual bool SetHint(int32_t hint, eGameDifficulty difficulty);

private:
    std::string m_text;
    float m_displayTime = 5.0f;
};
