#pragma once

#include "Game/Screens/Generic/Menu/Missions/MissionScreenBase.h"

#include <bitset>

class CMainButton;

// Offers one of the numbered missions that the player can play and has not won. The strip holds three; at rest only
// the second is seen.
class CMissionSelectionScreen : public CMissionScreenBase
{
public:
    static constexpr int32_t c_missionCount = 250;

    explicit CMissionSelectionScreen(CGameSystemPointers* systems);

    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ItemSelected(CDynamicScroller* list, int index) override;
    void MissionPanelAnimationEnded(CMissionInfoPanel* panel) override;

    // Why there is no mission; empty while there is one.
    const std::string& GetEmptyListText() const;

private:
    void AnnounceUnlocks() override;
    void CreateFurniture();
    void FillList(int32_t middleMission, bool justCompleted);
    void AddRandomMission();
    bool TryAddMission(int32_t mission);
    void RefillPool();
    void SlideToNextMission();
    void ResetMissions();
    void RefreshTexts();
    int32_t CountCompleted() const;

    std::vector<int32_t> m_pool;            // not drawn since it was filled
    std::bitset<c_missionCount> m_rejected; // no need to read these again
    CTextObject* m_header = nullptr;        // these three are furniture
    CTextObject* m_emptyListText = nullptr;
    CMainButton* m_randomButton = nullptr;
    TransitionSlot m_cogTurn;
    bool m_slideIsDue = false;
};
