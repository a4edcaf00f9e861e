/*
 * Brings the game up, runs its frames and takes it down. Start works in steps that build on each
 * other: assets, framework, the claim on the saves, game systems, profile, language, services and
 * the first screen. When one of the early steps fails it returns false and leaves the reason in
 * m_startError. Once m_initialised is set, Update runs the framework first, then the game's
 * services, events and network messages, and last the retries of failed saves. The game clock is
 * kept in m_clock and published to both the profile and g_GameTime.
 */
#include "Game/PlimbWarsGame.h"
#include "Game/Events/NetworkEvents.h"

#include "Framework/Audio/WinMusicManager.h"
#include "Framework/BaseApplication/AssetBag.h"
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Framework/Graphics/Widgets/TimerTrackerGraph.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/Input.h"
#include "Framework/IO/ZipArchive.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Networking/HTTP/HttpRequestManager.h"
#include "Framework/Networking/InviteCodeInterface.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Scripting/ScriptingSystem.h"
#include "Framework/Steam/SteamCloud.h"
#include "Framework/Steam/SteamInterface.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Towers/WeaponCaching.h"
#include "Game/Managers/DailyRewardsManager.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/HintsManager.h"
#include "Game/Managers/LiveContent.h"
#include "Game/Managers/NewsFeed.h"
#include "Game/Managers/Purchases.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/SaveFiles.h"
#include "Game/Objects/Profile/SavedGames.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/GameLuaModules.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Screens.h"
#include "Platform/dialogs.h"
#include "Platform/file_lock.h"
#include "Platform/steam_client.h"
#include "Platform/system_info.h"

// At hand for whoever hunts a fault; nothing draws it.
struct CPlimbWarsGame::SDebugOutput
{
    static constexpr const char* c_font = "oetztype_20_black_stroke";

    SDebugOutput(CFontManager& fonts, CTimerTracker& tracker)
        : font(fonts.GetFont(c_font)), text1(font, ""), text2(font, ""), graph(font), tracker(tracker)
    {
        fonts.AddFontReference(c_font);
        tracker.AddListener(&graph);
    }
    // The graph was registered by its address, so it must leave the tracker before it is
    // destroyed.
    ~SDebugOutput() { tracker.RemoveListener(&graph); }

    std::shared_ptr<CFont> font;
    CTextObject text1;
    CTextObject text2;
    CTimerTrackerGraph graph;
    CTimerTracker& tracker;
};

CPlimbWarsGame::CPlimbWarsGame()
{
    // Set ahead of InitCore and Start, so that the framework code which those run already finds
    // these values.
    LegacyFeatures::Set(LegacyFeatures::LegacyNetworking, true);
    LegacyFeatures::Set(LegacyFeatures::MatchmakingMode, 1);
    LegacyFeatures::Set(LegacyFeatures::AnimationTimelineCheck, false);
    LegacyFeatures::Set(LegacyFeatures::RecursiveScreenFlags, false);
    LegacyFeatures::Set(LegacyFeatures::LegacySpriteProcessing, true);
    LegacyFeatures::Set(LegacyFeatures::LegacyTextLayout, true);
    LegacyFeatures::Set(LegacyFeatures::LegacyAnalytics, true);
    // The framework's buttons do not know the game's sounds, so the click is handed to them as a
    // function.
    CBaseButton::s_clickSound = [] { C_GameSFXManager::GetInstance().Play(SOUND_TAP); };
}

CPlimbWarsGame::~CPlimbWarsGame()
{
    // The caching thread stops first, so that it does not run beside the teardown below. The null
    // checks here matter, as the destructor also runs after a Start that failed before the game
    // systems were made.
    if (CTowerFactory* towers = GetTowerFactory())
        towers->StopWeaponCaching();
    // The running game is saved while its screen still exists; DeleteScreens would take it away.
    if (CGameScreen* const game = m_gameSystems ? CGameScreen::GetRunning(*m_gameSystems) : nullptr)
        game->SaveBeforeLeaving();
    DeleteScreens();
    if (m_gameSystems)
    {
        m_gameSystems->screenManager = nullptr;
        m_gameSystems->profile->SaveNow(fileIO); // the clock has moved on, if nothing else
    }
    // Singletons do not go with this object, so they are shut down by hand while the framework
    // underneath is still there.
    C_GameMusicManager::GetInstance().Shutdown();
    C_GameSFXManager::GetInstance().Shutdown();
    CHintsManager::GetInstance().Shutdown();
}

void CPlimbWarsGame::InitCore()
{
    // Set before the base call, so that the base finds it during its own InitCore.
    videoCapture = &m_videoCapture;
    CApp::InitCore();
}

bool CPlimbWarsGame::Start()
{
    if (!MountAssets())
        return false;
    Init(true);
    // The saves are claimed before LoadProfile reads them, so a second copy of the game ends here
    // without having loaded a profile.
    if (!loc->GetCurrentLanguage() || !ClaimSaves())
        return false;
    musicManager->LoadBank("Assets/Audio/WaveBank.xwb");
    m_gameSystems = std::make_unique<CGameSystemPointers>(*this);
    // Made before CreateGameSystems, so that the systems find the cloud save in place when they
    // are created.
    m_cloudSave = std::make_unique<CSteamCloud>(fileIO, Steam());
    m_gameSystems->cloudSave = m_cloudSave.get();
    m_gameSystems->CreateGameSystems();
    m_scriptingSystem = std::make_unique<ScriptingSystem>(*m_gameSystems);
    m_gameSystems->scriptingSystem = scriptingSystem = m_scriptingSystem.get();
    screenManager->scriptingSystem = scriptingSystem; // screens take their services from their parent
    if (m_scriptingSystem->GetState())
        RegisterGameLuaModules(m_scriptingSystem->GetState());
    SetupSprites();
    m_appAssetBag = std::make_unique<CAssetBag>(*m_gameSystems, "PlimbWars");
    m_appAssetBag->StartUsing(CAssetBag::ASSET_TEXTURE, "error"); // its cells stand in for missing ones
    LoadProfile();
    // Asked here but told only after SetupInitialLanguage, so that the message appears in the
    // player's language.
    const bool profileRefused = m_gameSystems->profile->HasRefusedFiles();
    // Comes before SetupInitialLanguage, which logs an event when the profile has no language yet.
    SetupAnalytics();
    SetupInitialLanguage();
    if (profileRefused)
        TellOfRefusedProfile();
    if (!GetUnusableSteamFolder().empty())
        TellOfMissingPlayer();
    ApplyLanguageFonts();
    m_debugOutput = std::make_unique<SDebugOutput>(*fontManager, *GetTimerTracker());
    m_purchases = std::make_unique<CPurchases>(*m_gameSystems);
    storeInterface->SetPlatformKey("");
    SetupInviteCodes();
    LoadNews();
    steamInterface->NotifyDelegates();
    m_cloudSave->Init("CloudSave");
    m_gameSystems->dailyQuestManager->LoadQuestData();
    m_gameSystems->dailyRewardsManager->LoadData();
    OpenFirstScreen();
    SetupOnlineServices();
    RenderSystem::SetSwapInterval(1);
    // Until this is set, Update and UpdateServerClock return at once. Update uses m_liveContent
    // and m_cloudSave without a null check, so both must have been made by now.
    m_initialised = true;
    return true;
}

bool CPlimbWarsGame::MountAssets()
{
    const std::string path = fileIO->GetFullPath(FolderAssets, "Assets/PWAR.jet");
    m_startError = "The game's data is missing or damaged: " + path; // also when there are no texts in it
    const C_ZipArchive* const archive = OpenArchive(path);
    if (!archive)
        return false;
    fileIO->m_asset.AddArchiveLocation(archive->GetName());
    fileIO->m_asset.AddFolderLocation(FolderCache); // downloaded pictures
    return true;
}

// Two copies of the game must not write the same files. The player service sees to that: nobody else's saves are used
// when its player is taken. Without it all copies would be one player.
bool CPlimbWarsGame::ClaimSaves()
{
    constexpr double c_patience = 2.0; // seconds: the game before may still be closing
    if (Steam())
        return true;
    // A taken player settles the matter: the lock is not tried and the two seconds are not waited.
    if (!IsSteamPlayerTaken())
    {
        // Held in a member, because a local lock would be gone when this function returns, while
        // the saves are written until the destructor.
        m_savesLock = std::make_unique<FileLock>(fileIO->GetWritePath("lock", fileIO->m_document));
        if (m_savesLock->Try(c_patience))
            return true;
    }
    // The profile with the player's own choice has not been loaded at this point, so the system's
    // language has to do for the message.
    UseLanguage(GetSystemLanguageCode());
    m_startError = loc->GetText("LOC_GAME_RUNS_ALREADY");
    return false;
}

std::unique_ptr<CStoreInterface> CPlimbWarsGame::CreateStoreInterface()
{
    std::unique_ptr<CStoreInterface> store = CApp::CreateStoreInterface();
    store->standardRewards = false;
    return store;
}

void CPlimbWarsGame::LoadProfile()
{
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    profile.SetFileName("Profile.save");
    m_gameSystems->LoadPlayerProfile();
    // The clock goes on from the time in the profile, and publishing it at once gives g_GameTime a
    // valid time before the first frame.
    m_clock.ContinueFrom(profile);
    PublishClock();
}

void CPlimbWarsGame::SetupInitialLanguage()
{
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    // Empty means that no language has been chosen yet. The system's is then stored and saved at
    // once, so that the next start skips this branch.
    if (profile.LanguageCode.empty())
    {
        profile.SetLanguage(GetSystemLanguageCode());
        LogGameEvent(SAnalyticsEvent("Initial Language Setup").AddValue("Device Language", profile.LanguageCode));
        profile.Save(fileIO);
    }
    m_gameLanguage = profile.LanguageCode;
    UseLanguage(m_gameLanguage);
}

void CPlimbWarsGame::UseLanguage(const std::string& code)
{
    // If the language cannot be loaded, the current one stays in use.
    if (loc->LoadLanguage(code))
        loc->SetLanguage(code);
}

void CPlimbWarsGame::TellOfRefusedProfile()
{
    ShowMessageBox(StringHelper::Format(loc->GetText("LOC_PROFILE_DAMAGED"), fileIO->GetFolderPath(FolderDocuments)),
                   loc->GetText("LOC_GAME_PROBLEM_TITLE"));
}

void CPlimbWarsGame::TellOfMissingPlayer()
{
    ShowMessageBox(StringHelper::Format(loc->GetText("LOC_PLAYER_OUT_OF_REACH"), GetUnusableSteamFolder()),
                   loc->GetText("LOC_GAME_PROBLEM_TITLE"));
}

// Once. Behind the box the game tries again, and ends when it is asked to. A running round is paused for it; with a
// partner, who would play on, it waits until he has gone.
void CPlimbWarsGame::TellOfFailedSaves()
{
    // Returning here leaves the flag unset, so the check is made again in the next frame; that is
    // how the message waits for a partner to leave.
    if (m_toldOfFailedSaves || !DoSavesFail(*m_gameSystems) || (networkQueue && networkQueue->IsConnected()))
        return;
    // Set before the box opens, as Update comes here every frame and would otherwise open another
    // while the saves keep failing.
    m_toldOfFailedSaves = true;
    CGameScreen* const game = m_gameSystems->roundManager->running ? CGameScreen::GetRunning(*m_gameSystems) : nullptr;
    if (game && !game->IsDialogOpen())
        game->Pause(true);
    // The answer needs no action, since Update goes on retrying by itself.
    AskChoice(loc->GetText("LOC_SAVES_FAIL"), loc->GetText("LOC_GAME_PROBLEM_TITLE"), {"OK"}, [](int) {});
}

void CPlimbWarsGame::SetupAnalytics()
{
    // HasOnlineService depends on what is set here. Without a service m_analytics stays null,
    // which SetupOnlineServices checks for.
    SetOnlineService(ReadOnlineService(GetOnlineServicePath()));
    if (HasOnlineService())
        m_analytics = std::make_unique<CGameAnalytics>(*httpRequestManager, *eventManager, m_version);
}

void CPlimbWarsGame::SetupInviteCodes()
{
    // m_inviteCodes owns the object; the map gets a bare pointer, which is valid only as long as
    // this member is.
    m_inviteCodes = std::make_unique<InviteCodeInterface>(*eventManager);
    (*privateGameInterfaces)[CPrivateGameInterface::c_kindInviteCode] = m_inviteCodes.get();
}

void CPlimbWarsGame::LoadNews()
{
    m_newsFeed = std::make_unique<CNewsFeed>(*fileIO, *textureManager);
    m_gameSystems->newsFeed = m_newsFeed.get();
    m_newsFeed->LoadLocalFeed(m_version.GetPacked());
}

void CPlimbWarsGame::SetupOnlineServices()
{
    constexpr int32_t c_appID = 9;
    constexpr int32_t c_skuID = 904;
    QZManager& online = QZManager::GetInstance();
    // Uses the service that SetupAnalytics has read, so it must run after it. Init also has to
    // precede the request for the server's time.
    online.Init(c_appID, c_skuID, GetOnlineService().key);
    online.RefreshServerTime();
    storeInterface->SetProducts(GetStoreProducts());
    m_liveContent = std::make_unique<CLiveContent>(*m_gameSystems);
    if (m_analytics)
        m_analytics->LogGameRun(m_gameLanguage);
}

void CPlimbWarsGame::OpenFirstScreen()
{
    OpenInFront(*screenManager, m_gameSystems.get(), "VXSplashScreen", nullptr);
}

CTowerFactory* CPlimbWarsGame::GetTowerFactory() const
{
    // Null is a normal answer before the game systems exist, and the callers check for it.
    return m_gameSystems ? m_gameSystems->towerFactory : nullptr;
}

// The weapon-caching thread works between the frames.
void CPlimbWarsGame::BeginFrameWork()
{
    // The main thread has its turn from here until EndFrameWork, so the two calls belong in pairs
    // around a frame.
    if (CTowerFactory* towers = GetTowerFactory())
        towers->GetWeaponCaching().BeginMainTurn();
}

void CPlimbWarsGame::EndFrameWork()
{
    if (CTowerFactory* towers = GetTowerFactory())
        towers->GetWeaponCaching().EndMainTurn();
}

void CPlimbWarsGame::Update()
{
    if (!m_initialised)
        return;
    if (input->IsKeyState(KEY_ESCAPE, CInput::KEY_WENT_DOWN))
        BackButtonPressed();
    CApp::Update();
    m_liveContent->Update(g_GameTime.frameTime);
    // Steam() is null when the game runs without the client; the rest of the frame goes on
    // regardless.
    if (Steam())
        Steam()->RunCallbacks();
    m_cloudSave->CountDown(g_GameTime.frameTime);
    steamInterface->Update(g_GameTime);
    C_GameMusicManager::GetInstance().Update(g_GameTime.frameTime);
    // Runs after the updates above, so that events which they have queued are handled in the same
    // frame.
    eventManager->ProcessQueue();
    PumpNetworkMessages();
    // Both retries go before TellOfFailedSaves, so that a save which succeeds now raises no
    // message.
    m_gameSystems->profile->RetryPendingSave(fileIO);
    m_gameSystems->savedGames->RetryFailed(*fileIO);
    TellOfFailedSaves();
}

// Also behind the loading screen: that is where a co-op game waits to hear that the partner has loaded.
void CPlimbWarsGame::PumpNetworkMessages()
{
    if (!networkQueue || !networkQueue->IsConnected())
        return;
    // Empties the queue: if three messages have come since the last frame, all three are
    // translated in this one.
    for (CNetworkMessage message{CNetworkMessage::SUnnumbered()}; networkQueue->PopReceivedMessage(message);)
        NetworkMessageTranslator(eventManager, message);
    // In contrast to the messages, at most one ping sample is taken per frame.
    if (double seconds = 0.0; networkQueue->PopPingSample(seconds))
        AddLatencySample(seconds);
}

void CPlimbWarsGame::Suspend()
{
    C_GameMusicManager::GetInstance().SuspendMusic();
    CApp::Suspend();
    if (m_gameSystems && m_gameSystems->adManager)
        m_gameSystems->adManager->OnSuspend();
    // Resume asks for the time anew, so that none from before the break is used after it.
    QZManager::GetInstance().ForgetServerTime();
}

void CPlimbWarsGame::WillResume()
{
    // Resume calls this as well, so ResumeMusic has to bear a second call after one suspension.
    C_GameMusicManager::GetInstance().ResumeMusic();
    CApp::WillResume();
}

void CPlimbWarsGame::Resume()
{
    CApp::Resume();
    C_GameMusicManager::GetInstance().ResumeMusic();
    if (m_gameSystems && m_gameSystems->adManager)
        m_gameSystems->adManager->OnResume();
    QZManager::GetInstance().RefreshServerTime();
}

void CPlimbWarsGame::UpdateServerClock()
{
    // PublishClock uses m_gameSystems unchecked, and that does not exist before Start has made it.
    if (!m_initialised)
        return;
    // The clock is fed with frame times: at 0.02 seconds a frame, 50 frames hand it one second.
    m_clock.Advance(g_GameTime.frameTime);
    PublishClock();
}

void CPlimbWarsGame::PublishClock()
{
    // This changes only the profile in memory; the time reaches the disk with the next save, at
    // the latest with SaveNow in the destructor.
    m_clock.StoreIn(*m_gameSystems->profile);
    g_GameTime.serverClock = m_clock.GetTime();
    g_GameTime.debugTime = m_gameSystems->profile->DebugTime;
}

void CPlimbWarsGame::DidReceiveMemoryWarning()
{
    // Nothing is released here; the warning only goes to the log.
    QZLog("Memory Warning!");
}
