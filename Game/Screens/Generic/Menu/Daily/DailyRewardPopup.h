#pragma once

#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Daily/DailyPopup.h"
#include "Game/Screens/Generic/Menu/MenuData.h"

// What the chest held today and will hold on the next four days. It celebrates a chest that was just opened, and
// otherwise says when the next one is due.
class CDailyRewardPopup : public CDailyPopup
{
public:
    explicit CDailyRewardPopup(CGameSystemPointers* systems) : CDailyPopup(systems, "DailyRewardPopup") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Activate() override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    void AddStage(const std::string& file, float x);
    void CreateBoxes();
    void CreateTiles();
    void UpdateInfoText();
    void SetDayLabels();
    void StartStamp();

    SDailyRewardPopupData m_chest;
    CBasePositionableObject* m_todaysTile = nullptr; // these hang in the main root
    CSprite* m_checkMark = nullptr;
    CTextObject* m_infoText = nullptr;
    std::vector<CBuildingName*> m_dayLabels;
    TransitionSlot m_intro;
    TransitionSlot m_stamp;
};
