#include "Game/Screens/Generic/Menu/Daily/DailyQuestsPopup.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Rewards/DailyQuestInfoPanel.h"
#include "Game/Screens/Generic/Menu/MainMenuScreen.h"

#include <algorithm>
#include <ranges>

namespace
{

constexpr unsigned int c_textDailyQuests = 2856;
constexpr float c_firstQuestPanelY = -70.0f;
constexpr float c_questPanelSpacing = 90.0f;
constexpr float c_timeTextSeconds = 60.0f;

// The panel's quest, or the one that takes its place as soon as the panel is at rest.
CDailyQuest* GetQuestToShow(const CDailyQuestInfoPanel& panel)
{
    return panel.pendingQuest ? panel.pendingQuest : panel.GetQuest();
}

} // namespace

CDailyQuestsPopup::CDailyQuestsPopup(CGameSystemPointers* systems) : CDailyPopup(systems, "DailyQuests")
{
    Subscribe(systems->eventManager);
}

void CDailyQuestsPopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    UseAssets(CAssetBag::ASSET_FONT, {"oetztype_24_black_stroke", "oetztype_30_black_stroke", "main_menu_font"});
    UseAssets(CAssetBag::ASSET_TEXTURE, {"daily_quests", "quest_icons"});
}

void CDailyQuestsPopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_gameSystems->dailyQuestManager->RefreshQuests(false);
    m_gameSystems->dailyQuestManager->newQuests = false;
    CreateTitle(GetText(c_textDailyQuests));
    AddNavButton();
    CreatePanels();
    HangVines();
    SetBackgroundCornerSprite("daily_quests", "daily_quests_envelopes", POPUP_BOTTOM_LEFT, 1.0f, 1.0f, 0);
    SetBackgroundCornerSprite("daily_quests", "daily_quests_envelopes", POPUP_BOTTOM_RIGHT, 1.0f, 1.0f,
                              FLIP_HORIZONTAL);
}

void CDailyQuestsPopup::CreatePanels()
{
    const std::vector<CDailyQuest*>& quests = m_gameSystems->dailyQuestManager->GetActiveQuests();
    for (size_t slot = 0; slot < CDailyQuestManager::c_slots; ++slot)
    {
        if (slot >= quests.size())
            QZLog("Quest not found!!");
        else if (quests[slot]->active)
        {
            auto* const panel =
                new CDailyQuestInfoPanel(transitions, quests[slot], fontManager->GetFont("oetztype_30_black_stroke"),
                                         m_font24, this, m_gameSystems);
            panel->SetY(c_firstQuestPanelY + c_questPanelSpacing * static_cast<float>(m_panels.size()));
            m_panels.push_back(panel);
        }
    }
    // The stamps of a panel reach over the one below it.
    for (CDailyQuestInfoPanel* const panel : m_panels | std::views::reverse)
        AddPopupObject(panel, m_main.get(), 0);
}

void CDailyQuestsPopup::Uninit()
{
    m_panels.clear();
    CPopupScreenBase::Uninit();
    m_gameSystems->profile->Save(fileIO);
    m_gameSystems->dailyQuestManager->progressUnsaved = false;
    if (auto* const town = dynamic_cast<CMainMenuScreen*>(screenManager->FindChildByName("MainMenuScreen")))
        town->UpdateDailyQuestsIndicator();
}

void CDailyQuestsPopup::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    m_secondsSinceTimeTexts += time.frameTime;
    if (m_secondsSinceTimeTexts <= c_timeTextSeconds)
        return;
    m_secondsSinceTimeTexts = 0.0f;
    for (CDailyQuestInfoPanel* const panel : m_panels)
        panel->UpdateTimeLeft();
}

void CDailyQuestsPopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    for (CDailyQuestInfoPanel* const panel : m_panels)
    {
        if (panel->GetCollectButtonName() == button->GetName())
            panel->Collect();
    }
    CPopupScreenBase::ButtonPressed(button, event);
}

void CDailyQuestsPopup::HandleEvent(const CDailyQuestsUpdated&)
{
    if (GetPopupState() != POPUP_OPENING && GetPopupState() != POPUP_OPEN)
        return;
    for (CDailyQuestInfoPanel* const panel : m_panels)
    {
        // While the next quest waits, the old one may be on offer again, in another slot, and the next may run out.
        if (!GetQuestToShow(*panel)->active)
            panel->pendingQuest = FindQuestWithoutPanel();
        else if (!panel->pendingQuest)
        {
            panel->ShowProgress(); // one quest's reward can be another's progress
            panel->UpdateCollectButton();
        }
    }
}

CDailyQuest* CDailyQuestsPopup::FindQuestWithoutPanel() const
{
    for (CDailyQuest* const quest : m_gameSystems->dailyQuestManager->GetActiveQuests())
    {
        const auto showsIt = [=](const CDailyQuestInfoPanel* panel) { return GetQuestToShow(*panel) == quest; };
        if (std::ranges::none_of(m_panels, showsIt))
            return quest;
    }
    QZLog("Quest not found!!");
    return nullptr;
}
