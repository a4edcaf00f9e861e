#pragma once

#include "Game/Objects/Profile/GameRewardData.h"
#include "Game/Screens/Generic/Game/Popups/GamePopup.h"
#include "Game/Screens/Generic/ScreenData.h"

class CQuickPlayPlimbs;
class CWinRewardItem;

// Shows what a won game has paid already, and leads on: to where the game was chosen, or into more rounds.
class CWinScreen : public CGamePopup
{
public:
    explicit CWinScreen(CGameSystemPointers* systems, const std::string& name = "WinScreen") : CGamePopup(systems, name)
    {
    }

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    virtual void CreateButtons(const CGameScreen& game);
    // The cell's name, with %s for the kind of medal.
    virtual const char* GetMedalCell(const CGameScreen& game) const;

private:
    int32_t GetMedalMask() const;
    bool ShowMedals(const CGameScreen& game); // false without any
    bool ShowBoss();
    void ShowCheer();
    float ShowMultiplier(); // and gives it
    void CreateTiles(float multiplier, uint32_t prizeMoney);
    void CreateTowerTiles(const CGameRewardData& prize);
    void ArrangeTiles();
    void AddTile(SSpriteInfo* icon, const std::string& amount, const std::string& multiplied);
    void CreatePlimbs();
    void Act(CGameScreen& game, const std::string& choice) override;
    bool LeaveForSelection(const SGameScreenPacket& packet); // false when there is none for that game

    SWinScreenData m_win;
    std::vector<CWinRewardItem*> m_tiles; // these hang in the main root
    CQuickPlayPlimbs* m_plimbs = nullptr;
    float m_untilNextTile = 0.0f;
};
