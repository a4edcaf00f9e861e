#pragma once

#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFamePopup.h"

struct SHallOfFameLeaderboardScreenData : IScreenData
{
    explicit SHallOfFameLeaderboardScreenData(bool friends) : friendsOnly(friends) {}

    bool friendsOnly;
};

// One of three leaderboards, under a bar with the player's own standing. It holds a hundred rows at a time: scrolling
// near either end fetches another page and drops one at the other end.
class CHallOfFameLeaderboardsScreen : public CHallOfFamePopup
{
public:
    explicit CHallOfFameLeaderboardsScreen(CGameSystemPointers* systems)
        : CHallOfFamePopup(systems, "HallOfFameLeaderboards")
    {
    }

    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void CurrentItemChanged(CDynamicScroller* scroller, int index) override;

    void OnScoresReceived(const std::vector<SScoreEntry>& scores) override;
    void OnFriendsForScoreChallenge(const std::vector<std::string>& friendIds, const SScoreEntry& entry) override;
    void OnRequestFailed() override;
    void OnChallengesChanged() override;

    void RequestFriendScores() { StartBoard(m_board, true); }
    void RequestGlobalScores() { StartBoard(m_board, false); }
    int32_t GetRank(int row) const;

private:
    struct SPlayerBar
    {
        CSprite* medal;
        CTextObject* rank;
        CTextObject* name;
        CTextObject* score;
    };

    void CreateButtons();
    void CreateModeButtons();
    void CreatePlayerBar();
    CMainButton* AddIconButton(const std::string& name, const std::string& icon, CVec2 position);
    CSprite* NewMedal(int32_t rank) const;
    void ShowMedal(CSprite& medal, int32_t rank) const;
    CBaseScrollerItem* NewRow(const SScoreEntry& entry);

    void StartBoard(size_t board, bool friendsOnly);
    void RequestRanks(int32_t first, int32_t count);
    int FindRow(int32_t rank) const; // the first that is not before that rank
    void MergeRows(const std::vector<SScoreEntry>& scores);
    void AddPage(const std::vector<SScoreEntry>& scores);
    void ShowOwnStanding();
    void ShowBoardAndMode();
    SScoreEntry GetOwnEntry() const;
    void PressWhileIdle(const std::string& name);
    void ChallengeOrShare(bool challenge);

    size_t m_board = 0;
    bool m_friendsOnly = false;
    int32_t m_frontRank = 0; // at the last scrolling
    bool m_pagingDown = true;
    bool m_hasFirstRank = false; // there is nothing more to ask for at that end
    bool m_hasLastRank = false;

    SPlayerBar m_bar = {}; // all of these hang in the layers, and are null where the service does not offer them
    CMainButton* m_leftButton = nullptr;
    CMainButton* m_rightButton = nullptr;
    CMainButton* m_friendsButton = nullptr;
    CMainButton* m_globalButton = nullptr;
    CSprite* m_badge = nullptr;
    CTextObject* m_badgeCount = nullptr;
    CTextObject* m_emptyCaption = nullptr;
};
