#pragma once

#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <array>

class CDynamicScroller;
class CGameScreen;
class CTowerSelectionButtons;

// What any bar of towers does: it fills its lists from order files, and marks the towers that the running event asks
// for. An order file lists the buttons as they are shown:
//
//     {"Items": [{"FactoryName": "DiruRidaze", "Icon": "burr_tosser_icon", "KeyboardShortcut": "Q"}]}
class CTowerSelectionScreen_Base : public CPlimbsBaseScreen
{
public:
    explicit CTowerSelectionScreen_Base(CGameSystemPointers* systems);

    // On the screen, for tips that point at it; (0, 0) without a button.
    virtual CVec2 GetFirstTowerButtonPosition() = 0;

    // Appends. A tower that hides while it is locked is left out, and so is an item that names no tower or no icon.
    void LoadTowerOrder(CDynamicScroller& list, const std::string& file);
    void UpdatePreferredMarkers();

protected:
    static constexpr size_t c_markedLists = 2; // the first

    CGameScreen* m_gameScreen = nullptr;
    std::array<CDynamicScroller*, 4> m_scrollers = {}; // of CTowerSelectionButtons; the derived bar's

private:
    CTowerSelectionButtons* CreateTowerButton(uint64_t type, const std::string& icon);
    // The running event wants more of this type on the track.
    bool IsPreferredTowerMissing(uint64_t type) const;
};
