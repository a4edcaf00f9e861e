#pragma once

#include "Game/Screens/Generic/Menu/Coop/CoopLobbyScreen.h"

class CToggleButton;

// Looks for a stranger: the player ticks the tracks and difficulties that he would play, and the matchmaking service
// pairs him with somebody whose ticks fit.
class CCoopQuickMatchScreen : public CCoopLobbyScreen
{
public:
    explicit CCoopQuickMatchScreen(CGameSystemPointers* systems);

    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    uint32_t GetSelectionMask() const { return m_selectionMask; } // see QuickMatchChoice.h

private:
    void OnServerIdle(const SGameTime& time) override;

    void CreateColumn(const char* toggleName, float x, unsigned int headerTextId, unsigned int firstTextId,
                      uint32_t firstBit);
    void SetTicked(CToggleButton& toggle, bool ticked);
    void UpdatePlayButton();
    void StartSearch();

    std::map<const CToggleButton*, uint32_t> m_toggleBits; // these hang in the main root
    CMainButton* m_playButton = nullptr;
    uint32_t m_selectionMask = 0;
    bool m_searching = false; // the ticks stay as they are from then on
};
