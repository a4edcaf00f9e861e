#pragma once

#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFamePopup.h"

struct SFriendSelectionScreenData : IScreenData
{
    SFriendSelectionScreenData() = default;
    SFriendSelectionScreenData(std::vector<std::string> ids, SScoreEntry score)
        : friendIds(std::move(ids)), entry(std::move(score))
    {
    }
    SFriendSelectionScreenData(std::vector<std::string> ids, std::string achievement, int32_t value, int32_t index)
        : friendIds(std::move(ids)), achievementId(std::move(achievement)), challengeValue(value), challengeIndex(index)
    {
    }

    std::vector<std::string> friendIds;
    SScoreEntry entry;          // the score to beat, unless its board has no name
    std::string achievementId;  // to reach, unless empty
    int32_t challengeValue = 0; // both are the service's
    int32_t challengeIndex = -1;
};

// The player ticks friends, and sends them a challenge.
class CFriendSelectionScreen : public CHallOfFamePopup
{
public:
    explicit CFriendSelectionScreen(CGameSystemPointers* systems) : CHallOfFamePopup(systems, "FriendSelectionScreen")
    {
    }

    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ItemSelected(CDynamicScroller* scroller, int index) override;

private:
    void AddFriend(const std::string& id);
    void SendChallenge();

    SFriendSelectionScreenData m_challenge;
};
