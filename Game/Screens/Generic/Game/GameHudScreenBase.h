#pragma once

#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <algorithm>

// The HUD as the game screen knows it. The popups of a game are its children.
class CGameHudScreen_Base : public CPlimbsBaseScreen
{
public:
    explicit CGameHudScreen_Base(CGameSystemPointers* systems) : CPlimbsBaseScreen("GameHudScreen", systems) {}

    // In co-op the start button spins while the partner is not ready for the next round.
    virtual void ShowWaitingForPartner(bool /*waiting*/) {}
    // The boss has arrived: its health bar and the abilities against it slide in.
    virtual void ShowBossDisplays() {}
    // The number of towers that the player has placed has changed.
    virtual void TowerCountChanged() {}

    // Whether an open panel covers the track there: no tower goes under it.
    virtual bool IsPanelAt(CVec2 /*point*/) const { return false; }
    // Whether a click there is for such a panel, a button or an ability, and not for the track below.
    virtual bool TakesClickAt(CVec2 /*point*/) { return false; }

    // While a task follows the pointer, taps on the track select no tower.
    void AddTouchGuidedTask() { ++m_touchGuidedTasks; }
    void RemoveTouchGuidedTask() { m_touchGuidedTasks = std::max(0, m_touchGuidedTasks - 1); }

protected:
    int m_touchGuidedTasks = 0;
};
