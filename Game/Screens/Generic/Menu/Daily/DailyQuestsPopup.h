#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Screens/Generic/Menu/Daily/DailyPopup.h"

class CDailyQuest;
class CDailyQuestInfoPanel;

// The quests on offer, a panel each.
class CDailyQuestsPopup : public CDailyPopup, CObserver<CDailyQuestsUpdated>
{
public:
    explicit CDailyQuestsPopup(CGameSystemPointers* systems);

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    const std::vector<CDailyQuestInfoPanel*>& GetPanels() const { return m_panels; }

private:
    void HandleEvent(const CDailyQuestsUpdated&) override;
    void CreatePanels();
    CDailyQuest* FindQuestWithoutPanel() const;

    std::vector<CDailyQuestInfoPanel*> m_panels; // from the top; they hang in the main root
    float m_secondsSinceTimeTexts = 0.0f;
};
