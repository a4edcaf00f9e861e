#pragma once

#include "Framework/BaseApplication/App.h"
#include "Framework/BaseApplication/VideoCaptureInterface.h"
#include "Game/Managers/GameClock.h"

#include <memory>

class CAssetBag;
class CGameAnalytics;
class CLiveContent;
class CNewsFeed;
class CPurchases;
class CSteamCloud;
class CTowerFactory;
class FileLock;
class InviteCodeInterface;
struct CGameSystemPointers;

// The game's application object: chooses the engine's older behaviours that this game is built on, mounts its assets,
// builds its systems and opens the first screen.
class CPlimbWarsGame : public CApp
{
public:
    CPlimbWarsGame();
    ~CPlimbWarsGame() override;

    std::string GetAppName() const override { return "pwar"; }
    void InitCore() override;
    bool Start() override;
    void Update() override;
    void Suspend() override;
    void WillResume() override;
    void Resume() override;
    void DidReceiveMemoryWarning() override;
    std::unique_ptr<CStoreInterface> CreateStoreInterface() override;
    void UpdateServerClock() override;
    void BeginFrameWork() override;
    void EndFrameWork() override;

    CGameSystemPointers* GetGameSystems() const { return m_gameSystems.get(); }

protected:
    // Scenes and tests open something else here.
    virtual void OpenFirstScreen();

private:
    struct SDebugOutput;

    CTowerFactory* GetTowerFactory() const; // null until the systems are built
    bool MountAssets();
    bool ClaimSaves();
    void LoadProfile();
    void TellOfRefusedProfile();
    void TellOfMissingPlayer();
    void TellOfFailedSaves();
    void PublishClock();
    void PumpNetworkMessages();
    void SetupInitialLanguage();
    void UseLanguage(const std::string& code);
    void SetupAnalytics();
    void SetupInviteCodes();
    void LoadNews();
    void SetupOnlineServices();

    std::unique_ptr<FileLock> m_savesLock; // null with the player service, which has one
    std::unique_ptr<CSteamCloud> m_cloudSave;
    std::unique_ptr<CGameSystemPointers> m_gameSystems;
    std::unique_ptr<ScriptingSystem> m_scriptingSystem;
    std::unique_ptr<CAssetBag> m_appAssetBag; // what every screen may need
    std::string m_gameLanguage;               // the code of the one in use
    std::unique_ptr<SDebugOutput> m_debugOutput;
    CVideoCaptureInterface m_videoCapture;
    GameClock m_clock;
    std::unique_ptr<CGameAnalytics> m_analytics; // null without an online service
    std::unique_ptr<CPurchases> m_purchases;
    std::unique_ptr<InviteCodeInterface> m_inviteCodes;
    std::unique_ptr<CNewsFeed> m_newsFeed; // outlives the downloads, which end with the next
    std::unique_ptr<CLiveContent> m_liveContent;
    bool m_initialised = false;
    bool m_toldOfFailedSaves = false;
};
