#pragma once

#include <functional>
#include <memory>
#include <string>

class CBaseFileIO;
class QZFileClientImpl;
struct QZError;
struct SHttpTimeoutOptions;

// Fetches files of the online service and from plain addresses, and keeps a local copy of each, which serves while the
// server says that nothing changed. Main thread only.
class QZFileClient
{
public:
    // Success, folder and name of the local copy below the cache folder, and the error or null.
    using Completion = std::function<void(bool, const std::string&, const std::string&, const QZError*)>;

    static QZFileClient& GetInstance();

    bool Init(CBaseFileIO* fileIO);

    // False when the job was refused. The completion has then run only if the refusal had an error to tell.
    bool Download(const std::string& appIDText, const std::string& owner, const std::string& fileName,
                  Completion completion, bool encryptCache);
    bool Download(const std::string& url, Completion completion, const SHttpTimeoutOptions& timeouts, bool encryptCache);

    bool IsDownloading(const std::string& fileName) const;
    bool HasCachedFile(const std::string& url) const;
    std::string GetCachedEtag(const std::string& localPath) const;
    std::string GetCachedDataDigest(const std::string& localPath) const;

private:
    QZFileClient();

    std::shared_ptr<QZFileClientImpl> m_impl;
};
