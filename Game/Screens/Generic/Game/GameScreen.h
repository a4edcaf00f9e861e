#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Particles/ParticleEmitter.h"
#include "Framework/Graphics/Particles/ParticleModifiers.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Events/WeaponEvents.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Objects/Paths/CubicBezierCurve.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Screens/Generic/Game/PopupQueue.h"
#include "Game/Screens/Generic/TransitionScreen.h"

#include <array>
#include <deque>
#include <optional>

// The screen that owns one running game. It is opened with a packet, which names a track and a list of mode files, and
// builds from them the map, the rules and the game in progress.
//
// The game advances only in steps of 1/60 s, up to six a frame. Towers and Plimbs know nothing of cash, lives or
// winning: they send events, and this screen keeps the books. One round:
//
//     RequestStartRound       the HUD's button; the game is saved as it stands
//     ProcessGame ...         waves spawn; CPlimbPoppedEvent pays cash and XP, CPlimbEscapedEvent costs lives
//     ProcessGame             the field is empty: CRoundEndedEvent pays the round, and the last one wins the track
//     ProcessPopUps           opens what was asked for meanwhile, one popup at a time
//
// The HUD, the borders and the overlays are its children, the popups those of the HUD. A restart builds all anew on the
// same screen. There is one source file a duty; each group below names its own.

class CBossStunProjectile;
class CBossTrailEmitter;
class CCompoundSprite;
class CGameHudScreen_Base;
class CGameProfile;
class CGameRules;
class CHintsScreen;
class CMap;
class COdysseyManager;
class CPlayerProfileV1;
class CWeaponFactory;
class CWeaponTask;
struct SGameSetup;
struct SProjectileSkinInfo;
struct SSpriteInfo;

using GameEventObservers =
    CObservers<CPlimbPoppedEvent, CPlimbEscapedEvent, CRoundStartedEvent, CRoundEndedEvent, CGiveMoneyEvent,
               CGiveLivesEvent, CGiveZoderiVerurEvent, CGiveAgentEvent, CTowerUnlockedEvent, CTowerLeveledUpEvent,
               CTipPopupEvent, CLostGameEvent, CWonGameEvent, CTowerPurchaseAgentEvent, CMoneyUpdatedEvent,
               CPlimbDamagedEvent, CPlimbStunProjectileEvent, CTowerSpawnedEvent, CDisconnectGameEvent>;

template <int32_t... Types> using NetworkObservers = CObservers<CGameNetworkEvent<Types>...>;
using PartnerObservers =
    NetworkObservers<NET_LIVES, NET_REQUEST_START_ROUND, NET_HOST_STARTING_ROUND, NET_REQUEST_FAST_FORWARD,
                     NET_FAST_FORWARD, NET_ROUND_COMPLETE, NET_BUILT_TOWER, NET_CONFIRM_BUILT_TOWER, NET_SOLD_TOWER,
                     NET_UPGRADED_TOWER, NET_TARGET_MODE, NET_FLIGHT_PATH, NET_USED_ABILITY, NET_TARGET_POSITION,
                     NET_MOVEMENT_POSITION, NET_PATROL_POSITION, NET_REDEPLOY, NET_OVERCLOCK, NET_COLLECTED,
                     NET_GAVE_MONEY, NET_MONEY_UPDATE, NET_FREEPLAY_DECISION, NET_TICK>;

class CGameScreen : public CPlimbsBaseScreen,
                    public IGameScreen,
                    public IButtonDelegate,
                    public ITransitionLoader,
                    private GameEventObservers,
                    private PartnerObservers,
                    private CObserver<CGameNetworkEvent<NET_LOADED>>
{
public:
    static constexpr float c_timeStep = 1.0f / 60.0f;
    static constexpr float c_collectRange = 50.0f; // around a tap
    static constexpr float c_parkedAircraftAngle = 90.0f;

    // GameScreen.cpp: the frame, and the end
    explicit CGameScreen(CGameSystemPointers* systems);
    ~CGameScreen() override;

    // Null outside a game.
    static CGameScreen* GetRunning(const CGameSystemPointers& systems);

    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void Draw() override;
    void BackButtonPressed() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    // In co-op the game runs on all the same.
    void Pause(bool showPauseScreen);
    void Unpause();
    bool IsPaused() const { return m_paused; }
    void ToggleFastForward();
    void SetFastForward(bool on, bool send);

    // That of the present game, never one that a restart has left behind. Null while there is none.
    CGameHudScreen_Base* GetHud() const;
    // Over the HUD. Null when there is no screen of that name.
    CBaseScreen* OpenOverlay(const std::string& name, const IScreenData* data);

    bool IsCoop() const override { return m_packet.coop; }
    int GetLocalPlayer() const override { return m_packet.coopSide; }
    SPlayArea GetPlayerArea(int player) const override;
    const CPlimb* GetBoss() const { return m_bossPlimb.Get(); } // null while none is on the track
    CBaseTower* GetDummyTower() const override { return m_dummyTower.get(); }
    void OpenTowerTargetScreen(CBaseTower* ownerTower, COverclockTowerTask* task) override;
    void OpenRedeployScreen(CBaseTower* ownerTower, CWeapon* abilityWeapon) override;
    void AddTouchGuidedTask() override;
    void RemoveTouchGuidedTask() override;

    // GameScreenStart.cpp: from a packet to a game
    void Init(const IScreenData* data) override;
    // Every game of this screen then draws the same random numbers. Before Init.
    void SetSeed(uint32_t seed) { m_seed = seed; }
    // Deletes the saved game. Nothing in the kinds of game that cannot be restarted.
    void RestartGame();
    // Whether one player may choose it. Two agree on it, and who is left of them would begin with half the pair's cash.
    bool OffersRestart() const { return m_restartAllowed && !m_savingDisabled; }
    // Starts afresh when there is no saved game, or it cannot be read.
    void ResumeGame();
    // From the start of the lost round, with more lives and cash. Only when CanResumeGame.
    void ContinueAfterGameOver();
    int32_t GetContinueLives() const;
    static constexpr uint32_t c_continueCash = 5000;

    // A transition with this screen as its loader restarts the game. The first two may come before Init.
    void StartLoading() override;
    bool IsLoadingDone() override;
    bool IsReadyToFinish() override;
    void Update(float frameTime) override;

    // GameScreenRules.cpp: rules, set-up and saved game
    bool CanSaveGame() const;
    bool CanResumeGame() const;
    bool IsPlayedOn() const; // from its save, unless it is lost first
    // With the profile, which must fit it.
    void SaveGame();
    // A running round keeps the save of its start.
    void SaveBetweenRounds();
    bool HasBegun() const;
    // For a player who goes home or closes the window.
    void SaveBeforeLeaving();
    // It will not be played on. Another game's save stays.
    void DeleteSavedGame();
    void SavePlayerProfile();

    // GameScreenStep.cpp: one step, and the flow of rounds
    void ProcessGame();
    // The host holds the round for a guest who has not finished it.
    void RequestStartRound(bool holdRound = false);

    // GameScreenPopups.cpp
    void ProcessPopUps();
    bool IsPopupOpen();
    // A popup that takes the player's clicks, as all do but a hint.
    bool IsDialogOpen();
    // On the HUD, once it runs; else null, and so for a name that is no screen's.
    CBaseScreen* OpenPopup(const std::string& name, const IScreenData* data);

    // GameScreenOutcome.cpp: winning, losing and leaving
    // The caller saves.
    void CompleteTrack();
    bool CanPlayOn() const { return m_packet.gameType == eGameType::Standard; } // after a win
    STrackRewards AwardTrackRewards(bool reversed, bool classic, float multiplier);
    void RecordTrackBest(int32_t round);
    void QuitToTrackSelection();

    // GameScreenAchievements.cpp
    void CheckAchievements();

    // GameScreenEffects.cpp: skins, smoke, sparks and snow
    void ReapplySkins() override;
    std::unique_ptr<SProjectileSkinInfo> GetSkinData(int slot) const;
    void AddSmokePuff(const CBaseTower* tower);
    void AddPlacementBurst(const CBaseTower* tower);
    void AddFirework();
    void StartSnowfall();

    // GameScreenCoop.cpp: rounds, lives and cash of two players, and the partner's leaving
    void SendNetTick();
    void HandlePartnerConnectionLost();
    void ContinueWithoutPartner();

    // GameScreenCoopTowers.cpp: the towers of two players
    // Takes over a tower that the player has paid for. It comes into play at a moment that the host names.
    void QueueTowerForBothPlayers(CBaseTower* tower);
    // After the player has upgraded it: the tower draws new random numbers, on both machines the same.
    void SendTowerUpgrade(CBaseTower* tower);
    void ApplyPartnerOverclock(CBaseTower& tower, CWeapon& weapon, CVec2 offset);

    // What the HUD, the overlays and the popups read. A restart replaces the map, the rules and the game in progress.
    SGameScreenPacket m_packet;
    CPlayerProfileV1* const m_playerProfile;
    std::unique_ptr<CMap> m_map;
    CVec2 m_mapOffset; // where the track's top left corner lies
    std::unique_ptr<CGameRules> m_gameRules;
    std::unique_ptr<SGameSetup> m_gameSetup;
    std::unique_ptr<CGameProfile> m_gameProfile;
    std::unique_ptr<CBaseTower> m_dummyTower;
    std::unique_ptr<CColouredQuad> m_coopHalfShade; // over the partner's half; the overlays fade it in
    std::unique_ptr<CTextObject> m_coopHalfText;
    CPopupQueue m_popUpQueue;
    float m_gameSpeed = 1.0f;
    bool m_paused = false;
    bool m_gameLost = false;
    int32_t m_partnerRoundComplete = 0; // the partner's last finished round; -1 until the partner has loaded

private:
    static constexpr float c_bossIntroSeconds = 20.0f;
    static constexpr float c_bossDefeatSeconds = 3.0f;
    static constexpr float c_goldenPlimbSeconds = 20.0f;
    static constexpr float c_netTickSeconds = 0.1f;
    static constexpr float c_fastAbove = 2.0f;

    // GameScreen.cpp
    bool IsSandbox() const { return m_packet.mode == eGameMode::Sandbox; }
    bool IsGuest() const { return m_packet.coop && m_packet.coopSide != 0; }
    int32_t GetRound() const;
    void SetGameSpeed(float speed);
    void RunSteps(float frameTime);
    bool IsBackPressForAChild();
    void CancelOverlays(); // what they have used up comes back
    void ClearField();
    void ReleaseGame();
    void DrawPlayField();
    void SortTasksIntoLayers();
    void DrawTasks(uint32_t layer) const;

    // GameScreenStart.cpp
    void RequestAssets();
    bool StartFreshGame();
    bool RestoreGame();
    void BeginStart();
    void FinishStart();
    bool LoadMap(bool resuming);
    void AbandonGame();
    void CreateTrackBackground();
    void SetUpGame(bool resuming);
    void CreateDummyTower();
    static CWeapon* FindWeapon(const CBaseTower* tower, uint32_t type);
    CWeapon* FindDummyWeapon(uint32_t type) const { return FindWeapon(m_dummyTower.get(), type); }
    CWeapon* EnableDummyWeapon(uint32_t type);
    void CreateHud(bool beforeFirstRound);
    void StartTrackAudio();
    void SendFirstTips();

    // GameScreenRules.cpp
    void BuildGameRules();
    bool CreateGameProfile(bool resuming); // false when the saved game could not be read
    void BuildGameSetup(bool resuming);
    void PlaceSetupTowers();

    // GameScreenStep.cpp
    void RestartLifeDrain();
    void DrainLives();
    bool IsResultUnknown() const;
    bool IsRoundOver() const;
    void EndRound();
    bool AwardBonusTokens();
    bool StopAfterRound(); // true when that has won the game
    bool StartsRoundsItself() const;
    void WatchTowers();

    // GameScreenRounds.cpp
    void HandleEvent(const CRoundStartedEvent& event) override;
    void HandleEvent(const CRoundEndedEvent& event) override;
    bool WaitsForPlayer() const; // between rounds
    bool IsStandardGame() const;
    void SendRoundTips(int32_t round);
    void ApplyTowerRules(int32_t round);
    void AgeTowers();
    void ConsumeMostExpensiveTower();
    void AddFarmLives();

    // GameScreenEvents.cpp
    void HandleEvent(const CPlimbPoppedEvent& event) override;
    void HandleEvent(const CPlimbDamagedEvent& event) override;
    void HandleEvent(const CPlimbEscapedEvent& event) override;
    void HandleEvent(const CGiveMoneyEvent& event) override;
    void HandleEvent(const CGiveLivesEvent& event) override;
    void HandleEvent(const CGiveZoderiVerurEvent& event) override;
    void PayForPop(const CPlimb& plimb, uint32_t count);
    void AddPopCash(double cash);
    void LoseLives(int32_t lives);

    // GameScreenPopups.cpp
    void HandleEvent(const CTowerUnlockedEvent& event) override;
    void HandleEvent(const CTowerLeveledUpEvent& event) override;
    void HandleEvent(const CTipPopupEvent& event) override;
    void HandleEvent(const CTowerPurchaseAgentEvent& event) override;
    bool HasAgents() const;
    CGameHudScreen_Base* GetRunningHud() const;
    CHintsScreen* FindHint();
    void ShowStartHint();
    void ServePopup(const CPopupEvent& request);
    void OpenPausingPopup(const std::string& name, const IScreenData* data);
    void ShowTowerUnlock(const CTowerUnlockedEvent& unlocked);
    void ShowLevelUps(const CTowerLeveledUpEvent& first);
    void ShowAchievement(const CAchievementUnlockedEvent& achievement);
    void ShowCoopWelcome();
    void ShowHuntInfo();
    void ShowDisconnect(const CDisconnectGameEvent& disconnect);
    void ShowWin(const STrackRewards& rewards);
    void ShowLoss(int32_t reason);
    bool IsHintLate(int32_t hint) const;
    void ShowHint(int32_t hint);
    void ShowTip(int32_t tip);
    void AskToLeaveHunt();

    // GameScreenOutcome.cpp
    void HandleEvent(const CWonGameEvent& event) override;
    void HandleEvent(const CLostGameEvent& event) override;
    std::string GetTrackKey() const;
    void RecordCompletion(bool reversed, bool classic, STrackRewards& rewards);
    bool AwardMedal(int32_t medal); // false when the player has it

    // GameScreenSpecialEvents.cpp
    void HandleEvent(const CTowerSpawnedEvent& event) override;
    void ApplyTeamEvent(bool resuming);
    void JoinCycleEvent();
    COdysseyManager* GetOdyssey() const;
    void LeavePaidEvents();
    void NotePlimbvasionAttempt();
    float GetRewardMultiplier() const;
    bool GrantEventPrize();
    int32_t GrantCollectibles();
    void CompleteOdysseyTrack();
    void NoteCompletedCycles();
    void EndEvents(bool won);

    // GameScreenAchievements.cpp
    void PostPopCountStat();
    void PostModeRoundStat();

    // GameScreenBoss.cpp
    void HandleEvent(const CPlimbStunProjectileEvent& event) override;
    void RequestBossAssets();
    void CreateBossSprites();
    void ResetBoss();
    void CountDownToBoss(const SGameTime& step);
    void PlayBossCues();
    void PlayVortexCues();
    void UpdateStunProjectiles(const SGameTime& step);
    void SpawnBoss();
    void UpdateBossObjects(const SGameTime& step);
    void AdvanceBossDefeat();
    double GetBossGamePopCash() const;
    void PlayBossDeathSounds() const;
    void ForgetBoss();
    void BeginBossDefeat(const CPlimb& boss);
    void EndBossGameWon();
    void EndBossGameLost();
    void ClearBossEffects();

    // GameScreenPlimbHunt.cpp
    void HandleEvent(const CGiveAgentEvent& event) override;
    void PreparePlimbHunt();
    void ResetPlimbHunt();
    void CountDownToGoldenPlimb();
    void SpawnGoldenPlimb();
    void DamageGoldenPlimb(float damage);
    void RewardGoldenPlimb();
    void EndPlimbHunt(bool popped);
    bool IsHuntOver() const;
    void MoveAgent();

    // GameScreenEffects.cpp
    struct SBurst
    {
        int32_t particles;
        SSpread lifetime;
        SSpread speed;
        CRGBA colour = c_White;
    };
    void PrepareEffects();
    void RemoveSkins();
    void AddBurst(CVec2 position, SSpriteInfo* sprite, const SBurst& burst);
    void UpdateEffects(const SGameTime& step);
    void StartFireworks();
    void ParkFireworks();
    void PaceFireworks();

    // GameScreenCoop.cpp
    void HandleEvent(const CGameNetworkEvent<NET_LOADED>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_REQUEST_START_ROUND>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_HOST_STARTING_ROUND>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_ROUND_COMPLETE>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_REQUEST_FAST_FORWARD>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_FAST_FORWARD>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_LIVES>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_GAVE_MONEY>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_MONEY_UPDATE>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_FREEPLAY_DECISION>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_TICK>& event) override;
    void HandleEvent(const CMoneyUpdatedEvent& event) override;
    void HandleEvent(const CDisconnectGameEvent& event) override;
    void CreateCoopHalfShade();
    bool IsBeforeFirstRound() const;
    bool IsPartnerBehind() const; // has not loaded, or not finished the round that was started last
    void AnnounceRoundStart();
    void AskHostForRound();
    void SendFastForward(bool on, bool remember);
    void SendLives();
    void NoteGuestsLives(int32_t lives);
    void ForgetOldCounts();
    int32_t FindGuestsGain(int32_t lives) const;
    void AddGuestsGain(int32_t lives);
    void TakeHostsLives(int32_t lives);
    void PayBackUnansweredPurchases();
    void CountDownToNetTick();
    void WatchConnection();

    // GameScreenCoopTowers.cpp
    void HandleEvent(const CGameNetworkEvent<NET_BUILT_TOWER>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_CONFIRM_BUILT_TOWER>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_SOLD_TOWER>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_UPGRADED_TOWER>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_TARGET_MODE>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_TARGET_POSITION>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_USED_ABILITY>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_OVERCLOCK>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_COLLECTED>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_FLIGHT_PATH>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_MOVEMENT_POSITION>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_PATROL_POSITION>& event) override;
    void HandleEvent(const CGameNetworkEvent<NET_REDEPLOY>& event) override;
    bool IsOrderTooMany(); // counts it
    static uint32_t DrawTowerSeed();
    void SeedAllTowers(uint32_t seed);
    float GetBuildTime() const;
    std::unique_ptr<CBaseTower> CreatePartnersTower(const SOpponentBuiltATower& built);
    void QueueTower(CBaseTower* tower, float startTime, uint32_t seed);
    void RefundTower(const CBaseTower& tower);
    void AimTower(const SNetTickEntry& target);
    void SteerAircraft(const SNetTickEntry& target);
    void TakeOverAllTowers();

    // GameScreenAnalytics.cpp
    void ReportStart();
    void ReportExit();
    void ReportWin(const STrackRewards& rewards);
    void ReportEventEnds(bool won);
    void ReportBossEnd(bool victory);
    void ReportHuntEnd(bool victory);
    void ReportCrucibleTower(uint64_t type, bool left);

    std::optional<uint32_t> m_seed;
    bool m_reverseTrack = false;
    bool m_classicMode = false;
    bool m_restartAllowed = false;
    bool m_savingDisabled = false; // a co-op game, also once the partner has gone
    bool m_gameCompleted = false;  // won, and there is no playing on
    bool m_transitionOver = false; // the one that opened this screen
    bool m_popUpsStarted = false;
    bool m_toldOfPresent = false;
    CGameHudScreen_Base* m_hud = nullptr; // compared with the children before it is used

    float m_uncountedTime = 0.0f;   // seconds that the frames lasted longer than was counted; below 0: shorter
    float m_timeAccumulator = 0.0f; // seconds that are not simulated yet
    bool m_fastForwardRemembered = false;
    bool m_loseLivesActive = false;
    float m_loseLivesCountdown = 0.0f;
    int32_t m_towerWatchCount = -1;
    float m_roundCashFactor = 1.0f; // of pops
    int32_t m_roundOfCashFactor = -1;

    bool m_isBossGame = false;
    int32_t m_bossKind = PLIMB_TEST;
    CTrackedPointer<CPlimb> m_bossPlimb;
    float m_bossIntroTimer = c_bossIntroSeconds;
    float m_bossDefeatTimer = c_bossDefeatSeconds; // negative once it has run out
    bool m_bossIntroCuePlayed = false;
    bool m_bossSpawned = false;
    bool m_bossDefeated = false;
    std::unique_ptr<CCompoundSprite> m_bossSpriteA; // covers the vortex; later the explosion of any boss
    std::unique_ptr<CCompoundSprite> m_bossSpriteB; // the vortex
    std::unique_ptr<CCompoundSprite> m_bossSpriteC; // the beaten boss
    std::unique_ptr<CCompoundSprite> m_bossSpriteD; // the flash with which the vortex comes and goes
    std::unique_ptr<CBossTrailEmitter> m_bossEmitter;
    bool m_bossEmitterOnTop = false;
    std::vector<std::unique_ptr<CBossStunProjectile>> m_stunProjectiles;

    bool m_goldenPlimbEnabled = false;
    bool m_goldenPlimbDone = false; // it has come, and comes only once
    bool m_goldenPlimbPopped = false;
    bool m_askedToLeaveHunt = false;
    int32_t m_goldenPlimbPopRound = 0;
    CTrackedPointer<CPlimb> m_goldenPlimb;
    std::unique_ptr<CBossTrailEmitter> m_goldenPlimbMarker;
    float m_goldenPlimbTimer = c_goldenPlimbSeconds;
    float m_goldenPlimbDamage = 0.0f;
    float m_goldenPlimbDamageStep = 10.0f;  // each drops a reward
    std::unique_ptr<CSprite> m_agentSprite; // the prize on its way to the HUD
    int32_t m_agentFlightTransition = -1;
    int32_t m_agentScaleTransition = -1;
    CCubicBezierCurve m_agentFlightCurve;
    uint64_t m_agentTowerType = 0;

    std::unique_ptr<CSprite> m_trackBackground;
    std::array<std::unique_ptr<SProjectileSkinInfo>, 2> m_skinData;
    PARTICLES::CFadeWithGrav m_fadeModifier;
    PARTICLES::CSnowModifier m_snowModifier;
    SSpriteInfo* m_sparkleSprite = nullptr;
    std::vector<std::unique_ptr<CCompoundSprite>> m_oneShotEffects;
    std::vector<std::unique_ptr<CParticleEmitter>> m_particleEmitters;
    int32_t m_ambientTransition = -1; // the wait for the next firework
    bool m_fireworks = false;
    std::array<std::vector<CWeaponTask*>, 4> m_tasksByLayer; // while a frame is drawn; kept for its memory

    std::unique_ptr<CWeaponFactory> m_partnerWeaponFactory;
    bool m_coopPartnerReady = false;
    float m_partnerLoadingSeconds = 0.0f;
    bool m_coopMoneyDirty = true;
    int32_t m_partnerOrders = 0; // one is forgiven with each tick
    struct SLivesTold
    {
        struct SCount
        {
            double gameTime;
            int32_t lives;
        };
        std::deque<SCount> guests;        // those at which he may stand, the latest last
        int32_t hosts = 0;                // as the guest last heard
        uint32_t unansweredPurchases = 0; // the guest's; the host answers each with a higher count
    };
    SLivesTold m_livesTold;
    float m_netTickTimer = c_netTickSeconds;
};

// The music and the sounds of the menus.
void RestoreMenuAudio();

// A tower that the player aims gets a first target point beside itself.
void AimNewTower(CBaseTower& tower);
