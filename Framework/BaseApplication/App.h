#pragma once

#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Version.h"

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <string>

class CMemoryTracker;
class C_ZipArchive;
class CRenderLayer;
class CRenderThread;
class CTimerTracker;
struct SNetworkQueueSettings;
struct SWindowInfo;

// The application: creates the engine's services, publishes them through its record of pointers, and runs a frame for
// each turn of the main loop. The game derives its own from it. There is one for the life of the program, sm_pApp.
//
// The entry calls, in this order: the constructor, InitCore, StartRenderThread, Start; then PreFrame, Update and
// PostFrame once a turn; at the end StopRenderThread, and deletes the object. Everything here runs on the main thread.
//
// PreFrame and PostFrame each meet the render thread. Between them this thread fills the next frame's queue while the
// render thread draws the last; after PostFrame the two sides are swapped, so no game or engine code runs from there to
// the next PreFrame.
class CApp : public IBasePointers
{
public:
    static CApp* sm_pApp;

    CApp();
    CApp(const CApp&) = delete;
    CApp& operator=(const CApp&) = delete;
    virtual ~CApp();

    virtual std::string GetAppName() const = 0;

    // False: the program cannot run; GetStartError says why.
    virtual bool Start();
    virtual void Init(bool networking);
    virtual void InitCore();
    virtual void Update();

    // The application goes to the background and comes back. Frames go on meanwhile, but nothing is drawn or heard.
    virtual void Suspend();
    virtual void WillResume();
    virtual void Resume();

    virtual void ReachabilityChanged(int reachability);
    virtual int GetReachability(); // 0: not connected
    virtual int IsOnline();        // 0 unknown, 1 local network, 2 cellular
    virtual void DidReceiveMemoryWarning() {}
    virtual void BackButtonPressed();
    virtual void ScreenSizeChanged();
    virtual std::unique_ptr<CStoreInterface> CreateStoreInterface();
    // Mounts the bundles of "AssetBundles/packages.json", unless told not to, and reads which sprites there are.
    virtual void SetupSprites();
    virtual void ApplyLanguageFonts();
    virtual void UpdateServerClock() {}
    // Around all that a frame does on this thread but waiting for the render thread.
    virtual void BeginFrameWork() {}
    virtual void EndFrameWork() {}

    static void PreFrame();
    static void PostFrame();

    // Returns once the render thread has its context; false when it could not get one. Each frame is drawn for the
    // window as it is then, so the record must outlive the thread. Without a factory for its layer the window is drawn
    // on.
    bool StartRenderThread(const SWindowInfo& window, std::function<std::unique_ptr<CRenderLayer>()> createLayer = {});
    void StopRenderThread();

    // Null when there is no such archive.
    static C_ZipArchive* OpenArchive(const std::string& path);

    bool IsActive() const { return m_active; }
    uint32_t GetFrameCounter() const { return m_frameCounter; }
    void SetMaximumFrameTime(double seconds) { m_maximumFrameTime = seconds; }
    // Every frame counts as this long, however long it took: scenes and tests then play the same each time.
    void SetFixedFrameTime(double seconds) { m_fixedFrameTime = seconds; }
    void SetAssetBundles(bool mounted) { m_assetBundles = mounted; }
    // On: images are kept with fewer colours.
    void SetLowMemory(bool low) { m_lowMemory = low; }
    const std::string& GetStartError() const { return m_startError; }

    // The main loop ends after the running frame.
    void RequestQuit() { m_quitRequested = true; }
    bool IsQuitRequested() const { return m_quitRequested; }

    void SetWindowed(bool windowed) { m_windowed = windowed; }
    bool IsWindowed() const { return m_windowed; }
    void SetSoftwareCursor(bool software);
    bool IsSoftwareCursor() const { return m_softwareCursor; }

    CMemoryTracker* GetMemoryTracker() const;
    CTimerTracker* GetTimerTracker() const;
    CRenderThread* GetRenderThread() const { return m_renderThread.get(); }

    SVersion m_version;

protected:
    // Deletes all screens. A game whose screens reach into its own systems calls it before it takes those down.
    void DeleteScreens();

    std::string m_startError;

private:
    void MountAssetBundles();
    void MeasureFrame();
    void InitNetworking(const SNetworkQueueSettings& settings);
    std::unique_ptr<CLegacyNetworkQueue> CreateNetworkQueue(const SNetworkQueueSettings& settings) const; // or null
    void UpdateNetworking();

    struct SServices;
    std::unique_ptr<SServices> m_services; // owns what the record points to
    std::unique_ptr<CRenderThread> m_renderThread;
    const SWindowInfo* m_window = nullptr;
    int m_reachability = 0;
    uint32_t m_frameCounter = 0;
    uint32_t m_nextReachabilityCheck = 0; // a frame number
    double m_maximumFrameTime = std::numeric_limits<double>::max();
    double m_fixedFrameTime = 0.0;
    double m_frameStart = -1.0;
    bool m_assetBundles = true;
    bool m_lowMemory = false;
    bool m_active = true;
    bool m_quitRequested = false;
    bool m_windowed = true;
    bool m_softwareCursor = false;
};
