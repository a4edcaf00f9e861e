#pragma once

// What lies around and over the track while a game runs. The HUD itself draws the wood, the read-outs and the buttons
// that start and pause, and hears the taps on the track; the bars are its children:
//
//     +--------------------------------+------+
//     | lives, cash                    | round|
//     |                                |      |
//     |             track              |towers|  TowerSelectionScreen
//     |                                |      |
//     | abilities                      |      |
//     +--------------------------------+ start|
//     | agents, spawner, upgrade panel | rank |  AbilitiesSelectionScreen, PlimbSpawningScreen, TowerUpgradeScreen
//     +--------------------------------+------+
//
// Events may come in the middle of a step, or of a restart: their handlers change looks and set flags, nothing more.

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Events/GameEvents.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"

#include <optional>
#include <utility>
#include <vector>

class CBaseTower;
class CBossAbilitiesContainer;
class CBossHealthBar;
class CBouncyArrow;
class CCompoundSprite;
class CCoopAllyInfoSlider;
class CGameScreen;
class CSideDisplay;
class CSpinner;
class CTooltip;
class CWeaponTask;

class CGameHudScreen_Tablet : public CGameHudScreen_Base,
                              public IButtonDelegate,
                              private CObservers<CRoundEndedEvent, CRoundStartedEvent, CFastForwardUpdated,
                                                 CGameNetworkEvent<NET_HOST_STARTING_ROUND>, CDisconnectGameEvent>
{
public:
    using CGameHudScreen_Base::CGameHudScreen_Base;

    // GameHudScreen_Tablet.cpp: the frame, the buttons and the track
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Activate() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void BackButtonPressed() override { DeliverBackPress(); }
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ShowWaitingForPartner(bool waiting) override;
    void TowerCountChanged() override;
    void ShowBossDisplays() override;
    bool IsPanelAt(CVec2 point) const override;
    bool TakesClickAt(CVec2 point) override;

    // Selects the tower, too.
    void OpenUpgradePanel(CBaseTower& tower);
    // How much of the layout's left and right edge is not the HUD's.
    float GetInset() const;

    // The one tooltip of the bars and the upgrade panel. Who wants it fills it and asks for it to be shown.
    CTooltip* GetTooltip() const { return m_tooltip; }
    void RequestTooltip(bool show) { m_tooltipRequested = show; }
    // The answer to a click on a tower that only a drag takes off its bar. It stands in the tooltip's place for a
    // while.
    void AskForDrag(const CBasePositionableObject& button);

    // GameHudReadouts.cpp
    void UpdateHudTexts();

private:
    // A text that is written again only when its number has changed.
    struct SReadout
    {
        bool Changes(double value) { return text && std::exchange(shown, value) != value; }

        CTextObject* text = nullptr;
        std::optional<double> shown;
    };

    // GameHudScreen_Tablet.cpp
    bool IsSandbox() const { return m_packet.mode == eGameMode::Sandbox; }
    bool IsBossFight() const { return m_packet.gameType == eGameType::Boss; }
    bool IsBetweenRounds() const;
    CSpriteButton* CreateButton(CBasePositionableObject& parent, const std::string& name, const char* cell);
    void CreateSideDisplay();
    void CreateAllyPanel();
    void CreateBackgrounds();
    void OpenBars();
    void CreateRoundButtons();
    void CreateRecordButton();
    void CreateEntranceArrows();
    void CreateTooltip();
    void ProcessTooltip(const SGameTime& time);
    void CreateBossDisplays();
    void ProcessBossDisplays(const SGameTime& time);
    void ProcessEntranceArrows(const SGameTime& time);
    void ProcessRecording(const SGameTime& time);
    void AttractCollectables();
    bool CollectAt(CVec2 point);
    bool SelectTowerAt(CVec2 point);
    void OpenShop();
    void ToggleRecording();
    void ShowSpeed(bool fast);
    void HandleEvent(const CRoundStartedEvent& event) override;
    void HandleEvent(const CRoundEndedEvent& event) override;
    void HandleEvent(const CFastForwardUpdated& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_HOST_STARTING_ROUND>& event) override;
    void HandleEvent(const CDisconnectGameEvent& event) override;

    // GameHudReadouts.cpp
    void CreateSandboxPurse();
    void CreatePurse();
    CTextObject* CreatePurseGroup(CVec2 place, const char* icon, bool canBuy);
    void CreateInfoPanel();
    CTextObject* CreateInfoRow(unsigned int label, float y);
    void CreateExperienceBar();
    float GetExperienceFillScale() const;
    void UpdateExperience();
    void ProcessExperienceTooltip(const SGameTime& time);

    CGameScreen* m_gameScreen = nullptr;
    SGameScreenPacket m_packet;

    // The area owns all nodes. Its four layers are drawn in this order.
    OwnedTree<> m_area;
    CBasePositionableObject* m_trackLayer = nullptr; // what the side bar covers
    CBasePositionableObject* m_sideLayer = nullptr;
    CBasePositionableObject* m_purseLayer = nullptr; // cash and lives
    CBasePositionableObject* m_frontLayer = nullptr;

    SReadout m_cash;
    SReadout m_lives;
    SReadout m_round;
    SReadout m_roundTotal;
    SReadout m_rank;
    CSprite* m_experienceBar = nullptr;
    CSprite* m_experienceFill = nullptr;
    CTooltip* m_experienceTooltip = nullptr;
    std::optional<uint32_t> m_shownExperience;

    CBasePositionableObject* m_startHolder = nullptr; // it pulses; the button's own scale answers the pointer
    CSpriteButton* m_startButton = nullptr;
    CSpinner* m_waitingSpinner = nullptr;
    TransitionSlot m_pulse;
    CSpriteButton* m_recordButton = nullptr;
    CCompoundSprite* m_recordingAnimation = nullptr;
    std::vector<CBouncyArrow*> m_entranceArrows;
    CTooltip* m_tooltip = nullptr;
    CCoopAllyInfoSlider* m_allyPanel = nullptr;
    CBossHealthBar* m_bossHealthBar = nullptr;
    CBossAbilitiesContainer* m_bossAbilities = nullptr;
    // Passes the panel's presses on. As their delegate the HUD itself would give the buttons input while they are
    // hidden.
    struct SBossButtons : IButtonDelegate
    {
        explicit SBossButtons(IButtonDelegate& hud) : hud(hud) {}
        void ButtonPressed(CBaseButton* button, SButtonCB& event) override { hud.ButtonPressed(button, event); }
        IButtonDelegate& hud;
    } m_bossButtons{*this};
    float m_bossFullHealth = 0.0f;

    CTextObject* m_dragCaption = nullptr;
    float m_dragCaptionTime = 0.0f; // until it goes

    bool m_tooltipRequested = false;
    bool m_inputConsumed = false;             // by a button, in this frame
    std::vector<CWeaponTask*> m_collectables; // kept from frame to frame for its memory
};
