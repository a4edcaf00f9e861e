#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class CBaseFileIO;
class CEventManager;
class IFile;
class QZFileClient;
struct IBasePointers;
struct QZError;

// The first settings of this run were read.
class QZSKUSettingsAvailableEvent : public IEvent
{
};

// Later ones were.
class QZSKUSettingsUpdatedEvent : public IEvent
{
};

// The service cannot be reached; the settings of an earlier run were read.
class QZSKUSettingsCacheAvailableEvent : public IEvent
{
};

// The live settings that the online service publishes for this product: events, prices, switches. Two files lead to
// them. The build map says which branch of settings this version of the game gets, and the branch names the settings'
// own file:
//
//     {"1.0": {"status": "deprecated", "branch": "old"}, "Default": {"status": "live", "branch": "demo"}}
//     {"settings": {"events": [...], "settings": {"use_fast_time": false}}}
//
// Main thread only.
class QZSKUSettings
{
public:
    static QZSKUSettings& GetInstance();

    explicit QZSKUSettings(QZFileClient& files) : m_files(files) {}

    // Asks for the settings a first time. `skuNames`: the names to look for in the build map, the most specific first.
    // `firstReady` hears of the first settings before everybody else. False, and nothing done, while a request runs or
    // after the first success.
    bool Init(const IBasePointers& services, int32_t appID, int32_t productID, const std::vector<std::string>& skuNames,
              std::function<void()> firstReady);
    // Forgets everything. The file client must have been shut down.
    void Shutdown();

    // Asks the service again, unless a request runs. From the third attempt on a failure falls back to the cached
    // files.
    void Update(uint32_t attempt);

    // The live value of a key, with `useCache` else the cached one; null when there is neither. The value is shared and
    // never changes: a download brings a new one.
    std::shared_ptr<const JsonValue> GetValue(const std::string& key, bool useCache) const;
    // All live values by key, shared in the same way; empty until the first were read.
    std::shared_ptr<const JsonObject> GetLiveSettings() const;

    bool IsBusy() const { return m_state.busy; }
    bool IsDownloaded() const { return m_state.downloaded; } // by the last request
    bool IsCacheProcessed() const { return m_state.cached != nullptr; }
    uint32_t GetRetryAttempt() const { return m_state.retryAttempt; } // of the last failure that is worth another try

private:
    using Settings = std::shared_ptr<const JsonValue>; // an object; null until one was read

    void RequestBuildMap(uint32_t attempt);
    void BuildMapDownloadCallback(bool success, const std::string& folder, const std::string& fileName,
                                  const QZError* error, uint32_t attempt);
    void ProcessCachedBuildMap(const std::string& folder, const std::string& fileName, uint32_t attempt);
    bool ReadSKUBuildMapFile(IFile* file);

    void RequestSKUSettings(uint32_t attempt);
    void FileDownloadCallback(bool success, const std::string& folder, const std::string& fileName,
                              const QZError* error, uint32_t attempt);
    void RetryOrProcessCachedData(const std::string& folder, const std::string& fileName, uint32_t attempt);
    Settings ReadSKUSettingsFile(const std::string& folder, const std::string& fileName) const;

    std::unique_ptr<IFile> OpenCachedFile(const std::string& folder, const std::string& fileName) const;

    struct SState
    {
        CBaseFileIO* fileIO = nullptr;
        CEventManager* eventManager = nullptr;
        int32_t appID = 0;
        int32_t productID = 0;
        std::vector<std::string> skuNames;
        std::function<void()> firstReady;
        std::string settingsFileName;
        Settings live;
        Settings cached;
        bool busy = false;
        bool downloaded = false;
        uint32_t retryAttempt = 0;
        int32_t downloadCount = 0;
    };

    QZFileClient& m_files;
    SState m_state;
};
