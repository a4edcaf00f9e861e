/*
 * Builds the engine's services, publishes them through the inherited pointers and drives the
 * frame. InitCore creates the service record and publishes file and texture access; Init publishes
 * the rest and makes the services that need the game's data. In each turn PreFrame sets the time,
 * Update runs the screens and delivers events, and PostFrame serves sound and network before it
 * hands the frame to the render thread. Many methods test a pointer before use, because they may
 * run before Init or after the screens are gone.
 */
#include "Framework/BaseApplication/App.h"

#include "Framework/Audio/WinMusicManager.h"
#include "Framework/Audio/WinSoundManager.h"
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/BaseApplication/VideoCaptureInterface.h"
#include "Framework/BaseApplication/WindowInfo.h"
#include "Framework/Console/Console.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Events/ReachabilityChangedEvent.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderLayer.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Graphics/Render/RenderThread.h"
#include "Framework/IAP/SteamStoreInterface.h"
#include "Framework/IO/GameController.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/IO/WinInput.h"
#include "Framework/IO/ZipArchive.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Framework/Networking/HTTP/HttpRequestManager.h"
#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Networking/Realtime/NetworkQueueImpl.h"
#include "Framework/OpenGL/GLTextureLoader.h"
#include "Framework/Steam/SteamInterface.h"
#include "Framework/Utilities/Diagnostics/DebugXml.h"
#include "Framework/Utilities/Diagnostics/LocalTimer.h"
#include "Framework/Utilities/Diagnostics/MemoryTracker.h"
#include "Framework/Utilities/Diagnostics/TimerTracker.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Platform/clock.h"
#include "Platform/heap.h"
#include "Platform/steam_client.h"
#include "Platform/system_info.h"

#include <algorithm>
#include <ctime>

CApp* CApp::sm_pApp = nullptr;

// What the record points to. Each service stands below those it uses, so that it goes before them.
struct CApp::SServices
{
    WinFileIO fileIO;
    CMemoryTrackerTTY memoryOutput;
    CMemoryTracker memoryTracker;
    GLTextureLoader textureUploader;
    CTextureLoader textureLoader{fileIO};
    CTextureManager textureManager{textureLoader, fileIO};
    CTimerTracker timerTracker;
    CEventManager eventManager;
    WinInput input;
    WinSoundManager soundManager{&fileIO};
    WinMusicManager musicManager{&fileIO};
    CTransitions transitions;
    CDebugXml debugXml;
    CSteamInterface steamInterface{Steam()};
    CCurlHttpRequestManager httpRequestManager;
    PrivateGameInterfaces privateGameInterfaces;
    std::unique_ptr<CStoreInterface> storeInterface;
    std::unique_ptr<CLegacyNetConnectionManager> legacyConnectionManager;
    std::unique_ptr<CLegacyNetworkQueue> networkQueue;
    // These read the game's data, which is there only after InitCore.
    std::unique_ptr<CFontManager> fontManager;
    std::unique_ptr<CLoc> loc;
    std::unique_ptr<CScreenManager> screenManager;
};

CApp::CApp()
{
    g_GameTime = SGameTime();
    g_GameTime.wallClock = static_cast<int64_t>(GetWallClockMilliseconds() / 1000); // the start asks before any frame
}

// Takes things down from user to used. Drawing stops first, then the screens go while the services
// they use still exist. The global HTTP pointer is cleared before its manager dies with the
// services, and the connection manager, which was given the event manager, goes before it.
CApp::~CApp()
{
    QZLog("Game Shutdown");
    StopRenderThread();
    DeleteScreens();
    SetHttpRequestManager(nullptr);
    if (connectionManager)
        connectionManager->Shutdown();
    connectionManager.reset();
    m_services.reset();
    // The next application starts with an empty queue: what is in it names the textures of this one.
    CRenderQueue::GetInstance().Clear();
    // Another application may have been registered meanwhile; its pointer is left alone.
    if (sm_pApp == this)
        sm_pApp = nullptr;
}

// Start-up

bool CApp::Start()
{
    Init(true);
    return true;
}

void CApp::InitCore()
{
    ReturnLargeBlocksAtOnce();
    // All services held by value are built here, but most of their pointers are published only in
    // Init. Those held by unique_ptr stay null until then.
    m_services = std::make_unique<SServices>();
    fileIO = &m_services->fileIO;
    textureLoader = &m_services->textureLoader;
    textureLoader->AddListener(&m_services->textureUploader);
    textureManager = &m_services->textureManager;

    // Whole seconds, so two starts within the same second get the same seeds.
    const auto now = static_cast<uint32_t>(static_cast<int64_t>(GetWallClockMilliseconds() / 1000));
    EngineSeed(now);
    SceneSeed(now);
    RenderSystem::Init();
}

void CApp::Init(bool networking)
{
    m_services->memoryTracker.AddListener(&m_services->memoryOutput);
    textureLoader->AddListener(&m_services->memoryTracker);
    app = this;
    input = &m_services->input;
    // SetSoftwareCursor may have been called before there was an input; it then only stored the
    // wish, which is applied here.
    input->SetSoftwareCursor(m_softwareCursor);
    m_services->fontManager = std::make_unique<CFontManager>(textureManager, fileIO);
    fontManager = m_services->fontManager.get();
    soundManager = &m_services->soundManager;
    musicManager = &m_services->musicManager;
    transitions = &m_services->transitions;
    debugXml = &m_services->debugXml;
    m_services->storeInterface = CreateStoreInterface();
    storeInterface = m_services->storeInterface.get();
    steamInterface = &m_services->steamInterface;
    steamInterface->SetApplication(this);
    httpRequestManager = &m_services->httpRequestManager;
    // The version goes into this text now, so m_version must be set before Init. Name "Game",
    // platform "X" and packed version 12 give "Game-X-12".
    httpRequestManager->SetUserAgent(
        StringHelper::Format("%s-%s-%d", GetAppName(), GetPlatformShortName(), m_version.GetPacked()));
    SetHttpRequestManager(httpRequestManager);
    privateGameInterfaces = &m_services->privateGameInterfaces;
    (*privateGameInterfaces)[CPrivateGameInterface::c_kindSteam] = steamInterface;
    m_services->loc = std::make_unique<CLoc>(fileIO);
    loc = m_services->loc.get();
    eventManager = &m_services->eventManager;
    input->GetGameController()->SetEventManager(eventManager);
    if (videoCapture)
        videoCapture->SetEventManager(eventManager);
    // The null pointer is the sign of missing sound that PostFrame, Suspend and Resume test for.
    if (!soundManager->Load()) // which the log says once; nobody loads or plays a sound then
        soundManager = nullptr;
    musicManager->Load();
    // The screen manager copies the pointers, so it is made after the ones above are final,
    // including a sound manager that may have become null. Whatever is published later must be
    // handed to it separately, as InitNetworking does.
    m_services->screenManager = std::make_unique<CScreenManager>(*this);
    screenManager = m_services->screenManager.get();
    if (networking)
        InitNetworking({CLegacyNetworkQueue::c_receiveTimeout, CLegacyNetworkQueue::c_pingInterval,
                        CLegacyNetworkQueue::c_maxMessageSize, true});
}

std::unique_ptr<CStoreInterface> CApp::CreateStoreInterface()
{
    return std::make_unique<SteamStoreInterface>(this, Steam());
}

// An exception while mounting ends only the mounting: bundles already added stay, and the main
// sprite list is still read. The cursor is made after that, when the sprite lists have been read.
void CApp::SetupSprites()
{
    const CLocalTimer timer;
    try
    {
        if (m_assetBundles)
            MountAssetBundles();
    }
    catch (const std::exception& exception)
    {
        QZLog("%s", exception.what());
    }
    textureManager->LoadTextureXMLFile("Assets/Textures/SpriteInfo.xml", m_lowMemory);
    input->CreateSoftwareCursor(textureManager);
    m_services->timerTracker.AddTime("SetupSprites", timer.GetElapsed());
}

void CApp::ApplyLanguageFonts()
{
    // Without definitions for the current language the fonts stay as they are.
    if (const std::vector<SLocalisedFontInfo>* const fonts = loc->GetCurrentFontDefinitions())
        fontManager->ApplyFontDefinitions(*fonts);
}

// A bundle is an archive that brings sheets of its own, listed in the file "<name of the bundle>_SpriteInfo.xml".
void CApp::MountAssetBundles()
{
    const JsonValue list = CJSONWrapper(fileIO).ReadValue("AssetBundles/packages.json", fileIO->m_asset);
    for (const JsonValue& package : list.at("packages"))
    {
        const std::string name = package.get<std::string>();
        const std::string path = fileIO->GetFullPath(FolderAssets, "AssetBundles/" + name);
        if (const C_ZipArchive* const archive = OpenArchive(path))
            fileIO->m_asset.AddArchiveLocation(archive->GetName());
        else
            QZLog("Failed to load AssetBundle archive at: %s, this is not a problem if bundle was [copy]'d and we are "
                  "still able to find a sprite info xml",
                  path);
        // The name is cut at its first dot: "extra.zip" gives
        // "Assets/Textures/extra_SpriteInfo.xml", and "a.b.zip" gives "a". Without a dot the whole
        // name is used. The file is looked for even when the archive did not open, and after the
        // archive was added, so that it may come from there.
        const std::string sprites = "Assets/Textures/" + name.substr(0, name.find('.')) + "_SpriteInfo.xml";
        if (fileIO->FileExists(sprites, fileIO->m_asset))
            textureManager->LoadTextureXMLFile(sprites, m_lowMemory);
        else
            QZLog("AssetBundle '%s' has no sprite info file", path);
    }
}

C_ZipArchive* CApp::OpenArchive(const std::string& path)
{
    return C_ZipArchive::GetRegistry().Open(path);
}

bool CApp::StartRenderThread(const SWindowInfo& window, std::function<std::unique_ptr<CRenderLayer>()> createLayer)
{
    // PostFrame reads the window whenever there is a render thread object, so it is set before
    // that object is made.
    m_window = &window;
    m_renderThread = std::make_unique<CRenderThread>();
    return m_renderThread->Start(*this, std::move(createLayer));
}

// The destructor calls this again after the entry has done so, and neither pointer is reset, so
// both Stop calls must bear being repeated.
void CApp::StopRenderThread()
{
    if (m_renderThread)
        m_renderThread->Stop();
    if (textureLoader)
        textureLoader->Stop(); // its thread waits for the render thread to take what it decoded
}

void CApp::DeleteScreens()
{
    if (!m_services)
        return;
    // The published pointer goes first, so that code run by a dying screen finds null here instead
    // of a manager half destroyed. A second call, as from the destructor after a game's own, does
    // nothing more.
    screenManager = nullptr;
    m_services->screenManager.reset();
}

// The frame

void CApp::PreFrame()
{
    CApp& self = *sm_pApp;
    if (self.m_renderThread)
        self.m_renderThread->BeginFrame();
    self.BeginFrameWork();
    if (self.input)
        self.input->BeginFrame();
    // The time is set before the server clock, so an override of UpdateServerClock already sees
    // this frame's values.
    self.MeasureFrame();
    self.UpdateServerClock();
}

void CApp::MeasureFrame()
{
    const double now = GetHighResolutionTime();
    // The first frame has no predecessor and lasts 0 seconds.
    const double measured = m_frameStart < 0.0 ? 0.0 : now - m_frameStart;
    m_frameStart = now;
    // A fixed time wins over both the measured one and the maximum, even in the first frame.
    // Otherwise long frames are cut: with a maximum of 0.1, a frame of 0.75 seconds counts as 0.1
    // and totalTime falls 0.65 behind the real clock. m_frameStart follows the real clock in
    // either case, so leaving the fixed time causes no jump.
    g_GameTime.frameTime =
        static_cast<float>(m_fixedFrameTime > 0.0 ? m_fixedFrameTime : std::min(measured, m_maximumFrameTime));
    g_GameTime.totalTime += g_GameTime.frameTime;
    g_GameTime.wallClock = static_cast<int64_t>(GetWallClockMilliseconds() / 1000);
}

void CApp::Update()
{
    // Counts even without screens, since the reachability check is timed by this number.
    ++m_frameCounter;
    ConsoleCommandPump();
    // Init sets the screen manager after all the services used below, so its presence vouches for
    // them. It is null again after DeleteScreens.
    if (!screenManager)
        return;
    httpRequestManager->Update();
    transitions->Process(g_GameTime.frameTime);
    screenManager->InputPass(g_GameTime);
    screenManager->UpdatePass(g_GameTime);
    // An advertisement stops only the drawing; input, update and cleanup go on.
    if (!screenManager->IsAdShowing())
        screenManager->DrawPass();
    screenManager->CleanupPass();
    input->Update();
    // Last, so that events queued by the screens are handled in the same frame.
    eventManager->ProcessQueue();
}

void CApp::PostFrame()
{
    CApp& self = *sm_pApp;
    if (self.input)
        self.input->EndFrame();
    if (self.soundManager)
    {
        self.soundManager->ClearFrameList();
        self.soundManager->Update();
        self.soundManager->ClearFrameList();
    }
    self.UpdateNetworking();
    if (self.m_services)
        self.m_services->timerTracker.Report();
    self.EndFrameWork();
    // The geometry is taken at the end of the frame, so a window resized during it is drawn at its
    // new size.
    if (self.m_renderThread)
        self.m_renderThread->EndFrame(GetFrameGeometry(*self.m_window, CScreenSettings::GetInstance()));
}

// Background and foreground

void CApp::Suspend()
{
    // Mute and Unmute, like the other pairs, stay balanced because a repeated Suspend, or a Resume
    // without one, returns here or at the same test in Resume.
    if (!m_active)
        return;
    m_active = false;
    if (musicManager)
        musicManager->Mute();
    if (soundManager)
        soundManager->PauseAll();
    if (screenManager)
        screenManager->Suspend();
    if (m_renderThread)
        m_renderThread->SetSuspended(true);
    if (steamInterface)
        steamInterface->OnSuspend();
    // One more turn with no time passed, after the screens and Steam have dealt with the
    // suspension.
    if (legacyConnectionManager)
        legacyConnectionManager->Update(0.0f);
}

void CApp::WillResume()
{
    // Only the screens are told; m_active stays false until Resume.
    if (screenManager)
        screenManager->WillResume();
}

void CApp::Resume()
{
    if (m_active)
        return;
    m_active = true;
    // Drawing is allowed again before the screens resume, and sound follows them, so a screen's
    // Resume runs with m_active already true but the music still muted.
    if (m_renderThread)
        m_renderThread->SetSuspended(false);
    if (screenManager)
        screenManager->Resume();
    if (musicManager)
        musicManager->Unmute();
    if (soundManager)
        soundManager->ResumeAll();
    if (steamInterface)
        steamInterface->OnResume();
}

void CApp::BackButtonPressed()
{
    if (screenManager)
        screenManager->DeliverBackPress();
}

void CApp::ScreenSizeChanged()
{
    if (screenManager)
        screenManager->ScreenSizeChanged();
}

void CApp::SetSoftwareCursor(bool software)
{
    m_softwareCursor = software;
    if (input)
        input->SetSoftwareCursor(software);
}

// The network

void CApp::InitNetworking(const SNetworkQueueSettings& settings)
{
    if (LegacyFeatures::LegacyNetworking)
    {
        m_services->legacyConnectionManager = std::make_unique<CLegacyNetConnectionManager>();
        legacyConnectionManager = m_services->legacyConnectionManager.get();
    }
    else
    {
        connectionManager = std::make_shared<CConnectionManager>(eventManager);
        // Set before the thread starts, so that delegates are not run there; UpdateNetworking runs
        // them on the main thread.
        connectionManager->SetUpdateDelegatesOnNetworkThread(false);
        connectionManager->StartNetworkThread();
    }
    m_services->networkQueue = CreateNetworkQueue(settings);
    networkQueue = m_services->networkQueue.get();

    // Its record was copied before these existed.
    screenManager->networkQueue = networkQueue;
    screenManager->legacyConnectionManager = legacyConnectionManager;
    screenManager->connectionManager = connectionManager;
}

std::unique_ptr<CLegacyNetworkQueue> CApp::CreateNetworkQueue(const SNetworkQueueSettings& settings) const
{
    // Three cases: the older networking gets a plain queue; the newer one gets a transitional
    // queue if that feature is on, and otherwise none.
    const bool transitional = !LegacyFeatures::LegacyNetworking;
    if (transitional && !LegacyFeatures::TransitionalNetworkQueue)
        return nullptr;
    return std::make_unique<CLegacyNetworkQueue>(connectionManager, settings.receiveTimeout, settings.pingInterval,
                                                 settings.maxMessageSize, settings.disconnectOnReachabilityChange,
                                                 transitional);
}

// The queue comes before the older manager, so that what the frame has sent leaves in the same frame.
void CApp::UpdateNetworking()
{
    if (connectionManager)
        connectionManager->UpdateDelegates();
    // This cannot pass over the older manager, because a queue is made whenever that manager is.
    if (!networkQueue)
        return;
    networkQueue->Update(m_frameCounter);
    if (legacyConnectionManager)
        legacyConnectionManager->Update(g_GameTime.frameTime);
    networkQueue->OnReachabilityChanged(static_cast<eNetworkReachability>(IsOnline()));
}

namespace
{
// These numbers are stored in m_reachability and passed to ReachabilityChanged. The first must
// stay 0, which callers of GetReachability read as not connected.
enum eReachability
{
    NOT_REACHABLE,
    REACHABLE_BY_WIRE,
    REACHABLE_BY_WIFI,
    REACHABLE_BY_CELLULAR,
    REACHABLE_SOMEHOW // all that a desktop tells
};
} // namespace

int CApp::GetReachability()
{
    constexpr uint32_t c_framesBetweenChecks = 60;
    // The system is asked at most once in 60 frames, and only when somebody calls. A call in frame
    // 5 asks and sets the next check to 65; calls in frames 6 to 64 get the stored answer. The
    // first call asks in any case, as the next check starts at 0.
    if (m_frameCounter >= m_nextReachabilityCheck)
    {
        m_nextReachabilityCheck = m_frameCounter + c_framesBetweenChecks;
        m_reachability = IsNetworkConnected() ? REACHABLE_SOMEHOW : NOT_REACHABLE;
    }
    return m_reachability;
}

int CApp::IsOnline()
{
    switch (GetReachability())
    {
    case REACHABLE_BY_WIRE:
    case REACHABLE_BY_WIFI:
        return static_cast<int>(eNetworkReachability::WiFiOrEthernet);
    case REACHABLE_BY_CELLULAR:
        return static_cast<int>(eNetworkReachability::Cellular);
    // Takes in both no connection and one of unknown kind, so a result of 0 does not mean offline;
    // GetReachability tells these apart.
    default:
        return static_cast<int>(eNetworkReachability::Unknown);
    }
}

// The value holds until the next check in GetReachability replaces it. The event is sent only once
// Init has published the event manager.
void CApp::ReachabilityChanged(int reachability)
{
    m_reachability = reachability;
    if (eventManager)
        eventManager->SendEvent(std::make_unique<CEvent_ReachabilityChanged_iOSOnly>(reachability));
}

CMemoryTracker* CApp::GetMemoryTracker() const
{
    // Null before InitCore, and also while the services are being destroyed, since reset clears
    // the pointer before it deletes them.
    return m_services ? &m_services->memoryTracker : nullptr;
}

CTimerTracker* CApp::GetTimerTracker() const
{
    return m_services ? &m_services->timerTracker : nullptr;
}
