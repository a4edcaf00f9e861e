#pragma once

// The two screens from which missions start: one draws the numbered ones by chance, the other lines up the ten special
// ones. Both show a strip of CMissionInfoPanel under the title of the one in the middle. After a win they open on that
// mission and stamp it, and take no input until the stamp is down.

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Objects/UI/Selection/MissionInfoPanel.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <functional>
#include <optional>

class CBuildingName;
class CSelectionBackdrop;
struct SMapUnlockBundleData;

class CMissionScreenBase : public CPlimbsBaseScreen,
                           public CDynamicScrollerDelegate,
                           public IButtonDelegate,
                           public IMissionInfoPanelListener,
                           public CObserver<CZoderiVerurUpdated>
{
public:
    CMissionScreenBase(const std::string& name, CGameSystemPointers* systems);
    ~CMissionScreenBase() override;

    void Init(const IScreenData* data) override;
    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void BackButtonPressed() override;
    void ScreenSizeChanged() override;

    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void CurrentItemChanged(CDynamicScroller* list, int index) override;
    void MissionPanelAnimationEnded(CMissionInfoPanel* panel) override;
    void HandleEvent(const CZoderiVerurUpdated& event) override;

    const CDynamicScroller& GetList() const { return *m_list; }
    CMissionInfoPanel* GetPanel(int index) const; // null past the ends

protected:
    // Its name among the unlocks that the player has seen.
    static constexpr const char* c_randomMissionsUnlock = "RandomMission";

    // Opens the popup for what is new to the player. In every frame in which nothing else goes on.
    virtual void AnnounceUnlocks() = 0;
    virtual void ProcessListInput(const SGameTime& time) { m_list->ProcessInput(time); }

    void CreateList(float width);
    std::unique_ptr<CMissionInfoPanel> CreatePanel() const;
    void StampOnArrival(CMissionInfoPanel& panel);
    bool IsLocked(const CMissionInfoPanel& panel) const;
    // After a question, when that would replace a saved game.
    void StartMission(const CMissionInfoPanel& panel);
    void Ask(unsigned int titleTextId, unsigned int bodyTextId, std::function<void()> onYes);
    void ShowUnlocks(const SMapUnlockBundleData& unlocks);
    void SaveProfile();

    OwnedTree<CDynamicScroller> m_list;
    OwnedTree<> m_furniture; // texts and buttons, in front of all else
    std::optional<int> m_autoScrollTarget;

private:
    void UpdateAutoScroll(const SGameTime& time);

    std::unique_ptr<CSelectionBackdrop> m_backdrop;
    CBuildingName* m_title = nullptr;
    CSpriteButton* m_homeButton = nullptr;
    CPlayerCurrencyButton* m_zoderiVerurButton = nullptr;
    CTrackedPointer<CMissionInfoPanel> m_titledPanel;
    CTrackedPointer<CMissionInfoPanel> m_wonPanel; // until its stamp is down
    std::function<void()> m_onYes;                 // of the question that was asked last
    bool m_arrived = false;
};
