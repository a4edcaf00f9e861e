/*
 * Declares the achievement deck screen and the data that can open it at a chosen card. The screen
 * listens to its deck, its buttons and the score service at once, and passes what it does not
 * handle itself to CHallOfFamePopup. Init must run before the other methods, as they use the deck
 * without checking it.
 */
#pragma once

#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFamePopup.h"

class CDeck;
struct SListedAchievement;

struct SHallOfFameScreenData : IScreenData
{
    explicit SHallOfFameScreenData(std::string id) : achievementId(std::move(id)) {}

    std::string achievementId; // of the card to begin with
};

// A deck of all achievements between two curtains. The first visit begins with the help.
class CHallOfFameScreen : public CHallOfFamePopup
{
public:
    explicit CHallOfFameScreen(CGameSystemPointers* systems) : CHallOfFamePopup(systems, "HallOfFameScreen") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ScreenSizeChanged() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void CurrentItemChanged(CDynamicScroller* scroller, int index) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;

    void OnFriendsForAchievementChallenge(const std::vector<std::string>& friendIds, const std::string& achievementId,
                                          int32_t value, int32_t index) override;
    void OnRequestFailed() override;

    // An unknown identifier changes nothing.
    void ScrollToAchievement(const std::string& achievementId);
    // False opens the boards for all players, true for friends.
    void OpenLeaderboards(bool friendsOnly);
    // Null until Init has built the deck.
    CDeck* GetDeck() const { return m_deck; }

private:
    void HangCurtain(eCorner corner, int flips);
    void CreateServiceButtons();
    void CreateAchievements();
    void AddCard(const SListedAchievement& achievement);
    void ShowPlatformAchievements();
    void ShareCurrentCard();

    // Made in CreateAchievements and kept by that layer, so it must not be deleted through this
    // pointer.
    CDeck* m_deck = nullptr; // in the main layer
};
