#pragma once

#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Missions/MissionScreenBase.h"

// The special missions side by side, for mouse, arrows and keys. Those above the player's rank are shown locked.
class CSpecialMissionSelectionScreen : public CMissionScreenBase
{
public:
    static constexpr const char* c_missions[] = {
        "full_house",  "vuva_madness", "protect_monkey_town", "there_can_be_only_one", "special_agents_only",
        "covert_pops", "wizard_lord",  "fast_upgrades",       "short_lived",           "no_escape"};

    explicit CSpecialMissionSelectionScreen(CGameSystemPointers* systems)
        : CMissionScreenBase("SpecialMissionSelectionScreen", systems)
    {
    }

    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ScreenSizeChanged() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ItemSelected(CDynamicScroller* list, int index) override;

private:
    void AnnounceUnlocks() override;
    void ProcessListInput(const SGameTime& time) override;
    void CreateMapThumbnails();
    void JumpTo(const std::string& mission, bool justCompleted);
    CSpriteButton* AddArrow(const char* name);
    void PlaceArrows();
    void UpdateArrow(CSpriteButton& arrow, int end);
    void Step(int direction);
    void FollowSwipe();

    CSpriteButton* m_previousArrow = nullptr; // these two are furniture
    CSpriteButton* m_nextArrow = nullptr;
    int m_settledIndex = 0; // the current panel, but for a drag that has not ended
    CArrowRepeat m_arrowRepeat;
    bool m_announced = false; // the rank does not rise while the screen is open
};
