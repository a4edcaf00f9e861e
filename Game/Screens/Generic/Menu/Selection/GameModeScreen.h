#pragma once

#include "Game/Screens/Generic/Menu/Selection/ModeChoicePopup.h"

class CCompoundSprite;

// The track that was chosen.
struct SGameModeScreenPacket : IScreenData
{
    std::string trackName;
    bool isExtremeTrack = false;
    bool isCoop = false;
    bool isMastery = false;
    int32_t difficultyGroup = 0; // from 1; a game of mastery is played at that level
    // When it is the track of such an event, whose cycle the player has yet to win.
    std::string preferredMonkeyEventId;
    int32_t preferredMonkeyCycle = -1;
    std::string monkeyTeamEventId;
    int32_t monkeyTeamCycle = -1;
};

// A button for each difficulty, with what a win pays; on ordinary tracks, for a player alone, the other modes too.
class CGameModeScreen : public CModeChoicePopup
{
public:
    explicit CGameModeScreen(CGameSystemPointers* systems) : CModeChoicePopup(systems, "GameModeScreen") {}

    void Init(const IScreenData* data) override;
    void Activate() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ScreenClosed(SScreenClosed closed) override;
    void SetPopupState(ePopupState state) override;

    SGameScreenPacket BuildGamePacket(eGameDifficulty difficulty, eGameMode mode) const;

private:
    void CreateButtonForGameMode(const SModeChoice& choice);
    bool NoteUnlockSeen(const std::string& mark);
    void RefreshSandboxLock();
    void PrepareUnlockAnimation(CMainButton& button);
    void Choose(const SModeChoice& choice);
    void AddCollectibles(SGameScreenPacket& packet) const;
    void AddPlimbHunt(SGameScreenPacket& packet) const;

    SGameModeScreenPacket m_track;
    CMainButton* m_sandboxButton = nullptr; // null unless it was for sale when the popup opened
    CBasePositionableObject* m_sandboxPrice = nullptr;
    std::vector<CCompoundSprite*> m_unlockAnimations; // wait for the popup to be open
};
