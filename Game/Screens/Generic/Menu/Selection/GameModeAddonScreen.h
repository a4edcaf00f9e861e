#pragma once

#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Screens/Generic/Menu/Selection/ModeChoicePopup.h"

struct SGameModeAddonScreenPacket : IScreenData
{
    SGameScreenPacket packet;
    bool isExtremeTrack = false;
    bool isCoop = false;
};

struct SCoopHostPrivateGameScreenData : IScreenData
{
    const SGameScreenPacket* packet = nullptr; // the opener's
};

// The last stop before a game: says what was chosen, offers fast track, reverse and classic, and starts it. The three
// switches are the profile's, and stay as they were left.
class CGameModeAddonScreen : public CModeChoicePopup
{
public:
    explicit CGameModeAddonScreen(CGameSystemPointers* systems) : CModeChoicePopup(systems, "GameModeAddonScreen") {}

    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ScreenClosed(SScreenClosed closed) override;

    const SGameScreenPacket& GetPacket() const { return m_packet; } // finished by Play

private:
    struct SOption
    {
        void Show(bool on) const;

        CMainButton* button = nullptr;
        CSprite* light = nullptr; // hidden while the option is locked
        CSprite* lightOn = nullptr;
    };

    void CreateModeDisplay();
    SOption CreateOption(const char* name, const char* labelKey, const char* icon, float x);
    void CreateFastTrackOption();
    SOption CreateRankedOption(const char* name, const char* labelKey, const char* icon, float x, bool& on);
    void PressFastTrack();
    void BuyFastTrack();
    void PressRankedOption(const SOption& option, bool& on, bool& remembered);
    void PressPlay();
    void StartGame();
    bool PayEntryFee();
    void FinishGamePacket();
    void OpenCoopHostScreen();

    SGameScreenPacket m_packet;
    SOption m_fastTrack;
    SOption m_reverse;
    SOption m_classic;
    CBasePositionableObject* m_fastTrackPrice = nullptr; // null unless it was for sale when the popup opened
    bool m_replacesSavedGame = false;                    // and the player has not agreed to that yet
    bool m_feePaid = false;
    bool m_starting = false;
};
