#pragma once

// The screen of the Long Trek, which the odyssey manager has loaded before it opens. What it offers follows the
// manager's state:
//
//     not started   the three paths to choose from; playing asks first
//     playing       the next track, or starting over
//     completed     the rewards are paid at once, and then handed out before the player's eyes
//     rewarded      the medal, and the time until the next trek

#include "Framework/Events/Observer.h"
#include "Game/Objects/UI/Odyssey/OdysseyPathDisplay.h"
#include "Game/Screens/Generic/ConfirmationScreen.h"

#include <optional>

class COdysseyInfoPanel;
class COdysseyManager;
class COdysseyResultsPanel;

struct SOdysseyConfirmationScreenData : IScreenData
{
    IButtonDelegate* delegate = nullptr; // hears "ConfirmYes" or "ConfirmNo"
    std::string body;
    std::string title;
    std::shared_ptr<CFont> font; // of the extra line; without one, the popup's
};

class COdysseyConfirmationScreen : public CQuestionScreen
{
public:
    explicit COdysseyConfirmationScreen(CGameSystemPointers* systems)
        : CQuestionScreen(systems, "OdysseyConfirmationScreen")
    {
    }
    void Init(const IScreenData* data) override;
};

class COdysseyPathSelectionScreen : public CPlimbsBaseScreen, public IButtonDelegate, public CObserver<CPressedMapEvent>
{
public:
    explicit COdysseyPathSelectionScreen(CGameSystemPointers* systems);
    ~COdysseyPathSelectionScreen() override;

    void Init(const IScreenData* data) override;
    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void BackButtonPressed() override;
    void ScreenSizeChanged() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void HandleEvent(const CPressedMapEvent& event) override;

    // Null where the trek's state has no use for them.
    const COdysseyInfoPanel* GetInfoPanel() const { return m_infoPanel.get(); }
    const COdysseyResultsPanel* GetResultsPanel() const { return m_resultsPanel.get(); }

private:
    struct SMessage;

    void UseAssets();
    void MakeUpForLostReward();
    void ShowExpiry();
    void CreatePanels();
    void CreateButtons();
    using IButtonDelegate::AddButton;
    CMainButton* AddButton(const char* name, SSpriteInfo* cell, CVec2 place);
    void ShowMessage(const SMessage& message, const std::string& body = "");

    bool HasStarted() const;
    int32_t FindPath(int32_t from, int32_t step) const;
    void ChangePath(int32_t step);
    void SelectPath(int32_t path);
    void Arrive();
    void AdvanceResults();

    void PlayNextTrack();
    void AskToStartOdyssey();
    void StartOdyssey();
    void ContinueOdyssey();
    void StartGame();
    void RestartOdyssey();
    void GoHome();
    void LogSelection(bool started) const;

    COdysseyManager& m_odyssey;
    OwnedTree<COdysseyInfoPanel> m_infoPanel;
    OwnedTree<COdysseyResultsPanel> m_resultsPanel;
    OwnedTree<> m_furniture; // the buttons and the title
    CBuildingName* m_title = nullptr;
    CSpriteButton* m_homeButton = nullptr;
    std::optional<int32_t> m_targetPath; // is shown when the present one has popped out
    int32_t m_pathChangeCount = 0;
    bool m_continuing = false; // the player comes from a won track
    bool m_arrived = false;
    bool m_medalRaised = false;
};
