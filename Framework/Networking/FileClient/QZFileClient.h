#pragma once

#include "Framework/BehaviourTree/BehaviourTree.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

class CBaseFileIO;
struct QZError;
struct SHttpTimeoutOptions;
struct SQZFileClientBlackboard;

// Fetches files of the online service and from plain addresses, and keeps a local copy of each among the cached files.
// The next download asks only whether the file has changed. An index remembers the server's tag of each copy and a
// digest of its bytes: a copy that was damaged or edited is fetched again.
//
//     http://host/images/news.png   com.tovanik.zarp/<MD5 of "url:http://host/images">/news.png
//     owner "skusettings"           com.tovanik.zarp/<application, unless it is this one>/skusettings/<file>
//
// Main thread only.
class QZFileClient
{
public:
    // Success, folder and name of the local copy among the cached files, and the error or null. A file that the service
    // says does not exist comes without success and without an error.
    using Completion = std::function<void(bool, const std::string&, const std::string&, const QZError*)>;

    static QZFileClient& GetInstance();

    QZFileClient() = default;
    QZFileClient(const QZFileClient&) = delete;
    QZFileClient& operator=(const QZFileClient&) = delete;
    ~QZFileClient() { Shutdown(); }

    // Reads the index. Until then, and after Shutdown, nothing is cached. False without a file layer.
    bool Init(CBaseFileIO* fileIO);
    // Running jobs end unheard.
    void Shutdown();

    // False when the same file is on its way already; the completion is not called then. Otherwise it is called once,
    // perhaps before this returns. `encryptCache`: nobody is to read the local copy as plain text.
    bool Download(const std::string& appIDText, const std::string& owner, const std::string& fileName,
                  Completion completion, bool encryptCache);
    bool Download(const std::string& url, Completion completion, const SHttpTimeoutOptions& timeouts,
                  bool encryptCache);
    // Whether a file of the session's user is on its way.
    bool IsDownloading(const std::string& fileName) const;

    // Local paths are relative to the folder of cached files.
    static std::string GetLocalPath(const std::string& url);
    bool HasCachedFile(const std::string& url) const;
    std::string GetCachedEtag(const std::string& localPath) const;
    std::string GetCachedDataDigest(const std::string& localPath) const;

    // For the actions of a job.

    // Drives the job's tree as far as it goes.
    void RunTask(SQZFileClientBlackboard& job);
    // Replaces a local copy, whole or not at all. Throws std::runtime_error when there is no place for it.
    bool WriteCachedFile(const std::string& localPath, std::string_view bytes) const;
    bool IsCopyWhole(const std::string& localPath) const; // there, and as it was downloaded
    void UpdateCacheEntry(const std::string& localPath, const std::string& etag, const std::string& dataDigest);
    // False when there was no entry. The index file keeps it until the next change.
    bool RemoveCachedFile(const std::string& localPath) { return m_cacheIndex.erase(localPath) > 0; }

private:
    struct SFileCacheEntry
    {
        std::string etag;
        std::string dataDigest;
    };

    void LoadMetaData();
    void SaveCachedFileData() const;
    bool HasDigest(const std::string& localPath, const std::string& digest) const;
    bool StartTask(std::shared_ptr<SQZFileClientBlackboard> job, bool envelopeAnswer, Completion completion);

    CBaseFileIO* m_fileIO = nullptr;
    std::unordered_map<std::string, SFileCacheEntry> m_cacheIndex;           // by local path
    std::map<std::string, std::shared_ptr<SQZFileClientBlackboard>> m_tasks; // by local path
};
