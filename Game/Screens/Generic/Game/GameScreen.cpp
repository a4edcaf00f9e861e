#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/BaseApplication/VideoCaptureInterface.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Particles/ParticleEmitter.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Networking/PrivateGameInterface.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Rules/GameSetupFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/PropManager.h"
#include "Game/Objects/Plimbs/Abilities/BossParticles.h"
#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/WeaponTask.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/Objects/Weapons/WeaponTypes.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/Popups/HintsScreen.h"
#include "Game/Screens/Screens.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <ranges>
#include <utility>

namespace
{

constexpr int c_maxStepsPerFrame = 6;
constexpr float c_stepTolerance = 1e-6f; // six steps taken from six steps' time must not leave one behind
constexpr float c_negligibleTime = 0.001f;

// The button gives the first; a round that starts with fast forward remembered runs at the second. In co-op the button
// gives that too: the partner hears only that fast forward is on.
constexpr float c_toggledSpeed = 3.0f;
constexpr float c_restoredSpeed = 4.0f;

constexpr float c_pausedMusicVolume = 0.25f;
constexpr float c_overlayDepth = -1.0f;

// With these the player places or aims something. They lie before the HUD and its popups, and take all input.
constexpr const char* c_overlays[] = {"TowerPlacementScreen", "AircraftPathScreen", "TowerTargetScreen",
                                      "ManualTargetScreen", "InGameTowerSelectionScreen"};

// While one of these is open, Escape is for it.
constexpr const char* c_upgradePanel = "TowerUpgradeScreen";
constexpr const char* c_narrowBackPressTakers[] = {"TowerSelectionScreen", "AbilitiesSelectionScreen"};

// While it lives, nothing is drawn beside the track.
class CTrackScissor
{
public:
    explicit CTrackScissor(const SPlayArea& area)
    {
        RenderSystem::PushScissor(area.minX, 0.0f, area.GetWidth(),
                                  static_cast<float>(CScreenSettings::GetInstance().height));
    }
    ~CTrackScissor() { RenderSystem::PopScissor(); }
};

template <class Node> void DrawIfAny(const std::unique_ptr<Node>& node)
{
    if (node)
        node->Draw(true);
}

} // namespace

CGameScreen::CGameScreen(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("GameScreen", systems), m_playerProfile(systems->profile)
{
}

CGameScreen::~CGameScreen() = default;

CGameScreen* CGameScreen::GetRunning(const CGameSystemPointers& systems)
{
    return dynamic_cast<CGameScreen*>(systems.gameScreen);
}

void CGameScreen::Activate()
{
    CPlimbsBaseScreen::Activate();
    C_GameMusicManager::GetInstance().SetMaxVolume(1.0f);
}

int32_t CGameScreen::GetRound() const
{
    return m_gameSystems->roundManager->GetRoundNumber();
}

// The frame

void CGameScreen::Process(const SGameTime& time)
{
    m_playerProfile->RetryPendingSave(fileIO);
    RunSteps(time.frameTime);
    WatchConnection();
    MoveAgent();
    ProcessPopUps();
}

// After a long frame the game falls behind instead of making the next one longer still.
void CGameScreen::RunSteps(float frameTime)
{
    // A picture on the screen lasts about a step, and shows one: else one shows none, and the next two.
    m_uncountedTime += frameTime;
    frameTime = std::abs(m_uncountedTime - c_timeStep) < 0.5f * c_timeStep ? c_timeStep : m_uncountedTime;
    m_uncountedTime -= frameTime;

    m_timeAccumulator = std::min(c_maxStepsPerFrame * c_timeStep, m_timeAccumulator + m_gameSpeed * frameTime);
    while (m_timeAccumulator + c_stepTolerance >= c_timeStep && (m_packet.coop || !m_paused))
    {
        ProcessGame();
        m_timeAccumulator -= c_timeStep;
    }
    if (m_timeAccumulator < c_negligibleTime)
        m_timeAccumulator = 0.0f;
}

void CGameScreen::Draw()
{
    textureManager->BeginBatch();
    DrawIfAny(m_trackBackground);
    m_map->GetProps()->DrawLayers(PROP_LAYER_GROUND);
    m_map->GetProps()->DrawLayers(PROP_LAYER_SCISSORED);
    if (!m_bossEmitterOnTop)
        DrawIfAny(m_bossEmitter);
    DrawPlayField();
    DrawIfAny(m_bossSpriteC);
    DrawIfAny(m_bossSpriteA);
    DrawIfAny(m_bossSpriteD);
    if (m_bossEmitterOnTop)
        DrawIfAny(m_bossEmitter);
    for (const auto& projectile : m_stunProjectiles)
        projectile->Draw(true);
    DrawIfAny(m_goldenPlimbMarker);
    DrawIfAny(m_agentSprite);
    textureManager->EndBatch();
}

void CGameScreen::DrawPlayField()
{
    CPlimbManager& plimbs = *m_gameSystems->plimbManager;
    CPropManager& props = *m_map->GetProps();
    const SPlayArea& area = m_map->GetPlayArea();
    SortTasksIntoLayers();
    {
        const CTrackScissor scissor(area);
        plimbs.DrawLayer(PLIMB_LAYER_UNDER_COVER);
        props.DrawLayers(PROP_LAYER_UNDERLAY);
        plimbs.DrawLayer(PLIMB_LAYER_GROUND);
    }
    props.DrawLayers(PROP_LAYER_MIDLAY);
    {
        const CTrackScissor scissor(area);
        plimbs.DrawLayer(PLIMB_LAYER_OVER_MIDLAY);
        DrawTasks(TASK_LAYER_UNDER_TOWERS);
        m_gameSystems->towerManager->Draw();
        DrawTasks(TASK_LAYER_GROUND);
    }
    props.DrawLayers(PROP_LAYER_OVERLAY);
    m_gameSystems->bossAbilities->DrawAll();
    DrawIfAny(m_bossSpriteB);
    m_gameSystems->bossAbilities->DrawAllAbove();

    const CTrackScissor scissor(area);
    plimbs.DrawLayer(PLIMB_LAYER_AIR);
    plimbs.GetPopEffectPool().Draw();
    m_gameSystems->aircraftManager->Draw();
    DrawTasks(TASK_LAYER_FULL_SCREEN);
    DrawTasks(TASK_LAYER_TEXT);
    for (const auto& effect : m_oneShotEffects)
        effect->Draw(true);
    for (const auto& emitter : m_particleEmitters)
        emitter->Draw();
    if (m_packet.coop)
        m_coopHalfShade->Draw(true);
}

// The newest first, so that it lies under the older ones.
void CGameScreen::SortTasksIntoLayers()
{
    for (auto& layer : m_tasksByLayer)
        layer.clear();
    for (CWeaponTask* const task : m_gameSystems->weaponTaskManager->GetObjects() | std::views::reverse)
    {
        for (size_t layer = 0; layer < m_tasksByLayer.size(); ++layer)
        {
            if (task->DrawLayer & (1 << layer))
                m_tasksByLayer[layer].push_back(task);
        }
    }
}

void CGameScreen::DrawTasks(uint32_t layer) const
{
    for (CWeaponTask* const task : m_tasksByLayer[std::countr_zero(layer)])
        task->Draw();
}

// Pause and speed

bool CGameScreen::IsBackPressForAChild()
{
    const auto isOpen = [this](const char* name) { return FindChildByName(name) != nullptr; };
    const CHintsScreen* const hint = FindHint();
    return IsDialogOpen() || (hint && hint->TakesBackPress()) || isOpen(c_upgradePanel) ||
           std::ranges::any_of(c_overlays, isOpen) ||
           (IsNarrowScreen() && std::ranges::any_of(c_narrowBackPressTakers, isOpen));
}

void CGameScreen::BackButtonPressed()
{
    if (IsBackPressForAChild())
        DeliverBackPress();
    else
        Pause(true);
}

void CGameScreen::Pause(bool showPauseScreen)
{
    // Who went home before the end comes up would keep his save, or give a victory away.
    if (m_paused || (showPauseScreen && (m_gameLost || m_bossDefeated)))
        return;
    if (showPauseScreen && !OpenPopup("PauseScreen", nullptr)) // without it nothing would end the pause
        return;
    m_paused = true;
    C_GameMusicManager::GetInstance().SetMaxVolume(c_pausedMusicVolume);
}

void CGameScreen::Unpause()
{
    m_paused = false;
    C_GameMusicManager::GetInstance().SetMaxVolume(1.0f);
}

void CGameScreen::SetGameSpeed(float speed)
{
    m_gameSpeed = speed;
    eventManager->SendEvent(CFastForwardUpdated(speed > c_fastAbove));
}

void CGameScreen::ToggleFastForward()
{
    if (IsGuest())
    {
        SRequestFastForward request;
        request.On = m_gameSpeed < c_fastAbove;
        SendNetworkEvent(request, networkQueue);
        return;
    }
    m_fastForwardRemembered = m_gameSpeed <= 1.0f;
    const float fastSpeed = m_packet.coop ? c_restoredSpeed : c_toggledSpeed;
    SetGameSpeed(m_fastForwardRemembered ? fastSpeed : 1.0f);
    SendFastForward(m_fastForwardRemembered, true);
}

void CGameScreen::SetFastForward(bool on, bool send)
{
    SetGameSpeed(on ? c_restoredSpeed : 1.0f);
    if (send)
        SendFastForward(on, false);
}

void CGameScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (!button)
        return;
    const std::string name = button->GetName();
    if (name == "GenericConfirmNo")
        eventManager->SendEvent(CLostGameEvent(m_savingDisabled ? LOSS_LEFT_COOP : LOSS_GAVE_UP));
    else if (name == "GenericConfirmYes")
        ContinueWithoutPartner();
    else if (name == "PlimbHuntPoppedQuit")
        QuitToTrackSelection();
    else if (name == "PlimbHuntPoppedContinue")
        Unpause();
}

// The children, and what the rules ask of them

CGameHudScreen_Base* CGameScreen::GetHud() const
{
    const bool exists = std::ranges::any_of(m_children, [this](const auto& child) { return child.get() == m_hud; });
    return exists ? m_hud : nullptr;
}

CBaseScreen* CGameScreen::OpenOverlay(const std::string& name, const IScreenData* data)
{
    std::unique_ptr<CPlimbsBaseScreen> overlay = GetScreen(name, m_gameSystems);
    return overlay ? AddChild(std::move(overlay), data, 0, c_overlayDepth) : nullptr;
}

void CGameScreen::CancelOverlays()
{
    for (const auto& child : m_children)
        if (std::ranges::find(c_overlays, child->GetName()) != std::end(c_overlays))
            child->BackButtonPressed();
}

void CGameScreen::OpenTowerTargetScreen(CBaseTower* ownerTower, COverclockTowerTask* task)
{
    STowerTargetScreenData data;
    data.ownerTower = ownerTower;
    data.task = task;
    OpenOverlay("TowerTargetScreen", &data);
}

void CGameScreen::OpenRedeployScreen(CBaseTower* ownerTower, CWeapon* abilityWeapon)
{
    SInGameTowerSelectionData data;
    data.ownerTower = ownerTower;
    data.abilityWeapon = abilityWeapon;
    OpenOverlay("InGameTowerSelectionScreen", &data);
}

void CGameScreen::AddTouchGuidedTask()
{
    if (CGameHudScreen_Base* const hud = GetHud())
        hud->AddTouchGuidedTask();
}

void CGameScreen::RemoveTouchGuidedTask()
{
    if (CGameHudScreen_Base* const hud = GetHud())
        hud->RemoveTouchGuidedTask();
}

SPlayArea CGameScreen::GetPlayerArea(int player) const
{
    SPlayArea area = m_map->GetPlayArea();
    if (m_packet.coop)
        (player == 0 ? area.maxX : area.minX) = area.GetCentre().x;
    return area;
}

// The end

// All that moves on the track. What hangs on a Plimb goes before it, the dummy tower after the shots that name it.
void CGameScreen::ClearField()
{
    ClearBossEffects();
    m_goldenPlimbMarker.reset();
    m_gameSystems->ResetGameSystems();
    m_packet.dummyTower = nullptr;
    m_dummyTower.reset();
    m_oneShotEffects.clear();
    m_particleEmitters.clear();
}

void CGameScreen::ReleaseGame()
{
    ClearField();
    RemoveSkins();
    m_map.reset();
    m_gameSystems->currentGame = nullptr;
    m_gameProfile.reset();
    m_gameSystems->gameRules = nullptr;
    m_gameRules.reset();
    m_gameSystems->weaponFactories[1] = nullptr;
    m_partnerWeaponFactory.reset();
    m_gameSystems->gameScreen = nullptr;
    for (int32_t* const transition : {&m_ambientTransition, &m_agentFlightTransition, &m_agentScaleTransition})
        transitions->DeleteTransition(std::exchange(*transition, -1));
}

void CGameScreen::Uninit()
{
    GameEventObservers::UnsubscribeAll();
    PartnerObservers::UnsubscribeAll();
    m_gameSystems->dailyQuestManager->UnsubscribeInGame();
    C_GameMusicManager::GetInstance().ResumeMusic();
    if (videoCapture)
        videoCapture->EndOfGame();
    ReportExit();
    ReleaseGame();
    CPlimbsBaseScreen::Uninit();
    m_playerProfile->TakeBackRound(); // nothing when the game is over
    m_playerProfile->SaveNow(fileIO);
    m_playerProfile->Load(fileIO);
    RestoreMenuAudio();
    PostPopCountStat();
    if (networkQueue)
        networkQueue->Disconnect();
    if (CPrivateGameInterface* const privateGame = GetPrivateGameInterface(*this, m_packet.privateGameInterfaceIndex))
        privateGame->Cancel();
}

void RestoreMenuAudio()
{
    C_GameMusicManager::GetInstance().SetMaxVolume(1.0f);
    C_GameMusicManager::GetInstance().PlayTrack("main.mp3");
    C_GameSFXManager::GetInstance().LoadSounds(C_GameSFXManager::TABLE_MENU);
}
