#pragma once

#include <cstdint>
#include <map>
#include <memory>

class CApp;
class CBaseFileIO;
class CConnectionManager;
class CCurlHttpRequestManager;
class CDebugXml;
class CEventManager;
class CFontManager;
class CInput;
class CLegacyNetConnectionManager;
class CLegacyNetworkQueue;
class CLoc;
class CPrivateGameInterface;
class CScreenManager;
class CSteamInterface;
class CStoreInterface;
class CTextureLoader;
class CTextureManager;
class CTransitions;
class CVideoCaptureInterface;
class ScriptingSystem;
class WinMusicManager;
class WinSoundManager;

// The private co-op games a platform offers, by platform number.
using PrivateGameInterfaces = std::map<uint32_t, CPrivateGameInterface*>;

// The engine's services, one pointer each. The application fills its own record at start-up; screens and game systems
// hold copies, so that each reaches every service by member access. A service that this program does not have stays
// null, and its callers skip it. No copy owns anything but its share of the connection manager.
struct IBasePointers
{
    CTextureManager* textureManager = nullptr;
    CTextureLoader* textureLoader = nullptr;
    CInput* input = nullptr;
    CApp* app = nullptr;
    CFontManager* fontManager = nullptr;
    CBaseFileIO* fileIO = nullptr;
    CScreenManager* screenManager = nullptr;
    WinSoundManager* soundManager = nullptr;
    WinMusicManager* musicManager = nullptr;
    CTransitions* transitions = nullptr;
    CStoreInterface* storeInterface = nullptr;
    CSteamInterface* steamInterface = nullptr;
    CDebugXml* debugXml = nullptr;
    CLegacyNetworkQueue* networkQueue = nullptr;
    CLegacyNetConnectionManager* legacyConnectionManager = nullptr;
    std::shared_ptr<CConnectionManager> connectionManager;
    CVideoCaptureInterface* videoCapture = nullptr;
    CCurlHttpRequestManager* httpRequestManager = nullptr;
    PrivateGameInterfaces* privateGameInterfaces = nullptr;
    CLoc* loc = nullptr;
    CEventManager* eventManager = nullptr;
    ScriptingSystem* scriptingSystem = nullptr;

    void CopyFrom(const IBasePointers& other) { *this = other; }
};
