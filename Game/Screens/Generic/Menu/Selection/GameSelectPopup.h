#pragma once

#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

#include <initializer_list>

class CCompoundSprite;
class CQuickPlayPlimbs;

// The play hub: a button for every road to a game, and three Plimbs that start one at once when they are popped. The
// town stands still behind it.
class CGameSelectPopup : public CPopupScreenBase
{
public:
    static constexpr uint64_t c_missionsRank = 20;
    static constexpr uint64_t c_dailyChallengeRank = 23;

    explicit CGameSelectPopup(CGameSystemPointers* systems);
    ~CGameSelectPopup() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void ScreenClosed(SScreenClosed closed) override;
    void SetPopupState(ePopupState state) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    void UpdateOdyssey();
    void CreateBackdrop();
    void CreateRoutes();
    CMainButton* AddRoute(const char* name, const char* icon, unsigned int textId, uint64_t rank = 0);
    void FitCaptions(std::initializer_list<CMainButton*> routes);
    void AddCameraButton();
    CCompoundSprite* AddBurst(CMainButton& button);
    void AddSashes(CMainButton& newGame, CMainButton& coop);
    void DisableResume();
    void CreateQuickPlayDecoration();

    void FollowRoute(const std::string& name);
    void LeaveFor(const std::string& screen, std::shared_ptr<const IScreenData> data = nullptr);
    void OpenWhenHidden(const std::string& screen, std::shared_ptr<const IScreenData> data = nullptr);
    void AskBeforeReplacingSave(unsigned int textId, void (CGameSelectPopup::*replace)());
    void ShowMessage(const std::string& title, const std::string& body, CVec2 buttonOrigin = {}, CVec2 bodyOffset = {});
    void ShowDamagedSaveMessage();
    void StartQuickPlay();
    void ResumeGame();
    void EnterDailyChallenge();
    void ReplaceSaveByChallenge();
    void OpenDailyChallengeDifficulty();
    void EnterOdyssey();
    void ShowOdysseyEndedMessage();

    CMainButton* m_resumeGameButton = nullptr; // these hang in the main root
    CMainButton* m_odysseyButton = nullptr;
    CCompoundSprite* m_dailyChallengeBurst = nullptr;
    std::unique_ptr<CQuickPlayPlimbs> m_quickPlayDecoration;
    TransitionSlot m_quickPlaySlide;
    void (CGameSelectPopup::*m_replaceSave)() = nullptr; // what a "yes" to the question does
    bool m_savedGameExists = false;
};
