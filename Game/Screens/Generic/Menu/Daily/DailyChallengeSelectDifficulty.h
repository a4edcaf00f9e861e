#pragma once

#include "Game/Objects/Profile/GameEnums.h"
#include "Game/Screens/Generic/Menu/Daily/DailyPopup.h"

// The four difficulties of the daily challenge, each with what it pays today and how often it was won this week.
class CDailyChallengeSelectDifficulty : public CDailyPopup
{
public:
    explicit CDailyChallengeSelectDifficulty(CGameSystemPointers* systems)
        : CDailyPopup(systems, "DailyChallengeSelectDifficultyScreen")
    {
    }

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    void AddDifficultyButton(size_t difficulty);
    void CreateCalendar();
    void CreateWeeklyTotal();
    void OpenChallenge(eGameDifficulty difficulty);
};
