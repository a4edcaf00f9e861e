#pragma once

#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFamePopup.h"

struct SChallengeSelectionScreenData : IScreenData
{
    explicit SChallengeSelectionScreenData(bool release) : releaseAvatars(release) {}

    bool releaseAvatars; // the challengers' pictures, when it closes
};

// The challenges that friends have sent. Picking one leads to its achievement, or to the friends' scores.
class CChallengeSelectionScreen : public CHallOfFamePopup
{
public:
    explicit CChallengeSelectionScreen(CGameSystemPointers* systems)
        : CHallOfFamePopup(systems, "ChallengeSelectionScreen")
    {
    }

    void Init(const IScreenData* data) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;
    void OnChallengesChanged() override;

private:
    void ListChallenges();
    std::string GetHeading() const;
    std::string Describe(const SChallengeInfo& challenge) const;
    void GoToAchievement(const std::string& achievementId);
    void GoToFriendScores();
};
