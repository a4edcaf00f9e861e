/*
 * Fetches files and keeps their copies on disk, with an index in memory of each copy's server tag
 * and digest. Both Download forms describe a job in a blackboard; StartTask enters it in m_tasks
 * under its local path and builds its behaviour tree, and RunTask drives that tree until it stops
 * running and then drops the job. The index uses the same local path as its key, so a task, its
 * entry and its copy belong together. Init has to come before the cache can be used, and Shutdown
 * cuts running jobs off from the client.
 */
#include "Framework/Networking/FileClient/QZFileClient.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/FileNames.h"
#include "Framework/Networking/FileClient/FileClientActions.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/files.h"

#include <algorithm>
#include <stdexcept>

namespace
{

std::string GetCacheIndexName()
{
    return GetQZAppDataPrefix() + c_cacheIndexName;
}

// The text is compared as it stands. If the session's application is 12, then "12" gives the
// prefix plus the owner, while "34" gives the prefix plus "34/" and the owner.
std::string GetCacheFolder(const std::string& owner, const std::string& appIDText)
{
    const bool own = appIDText == std::to_string(QZManager::GetInstance().GetSession().GetAppID());
    return GetQZAppDataPrefix() + (own ? "" : appIDText + "/") + owner;
}

std::string GetUrlCacheFolder(const std::string& url)
{
    const size_t slash = url.rfind('/');
    return GetQZAppDataPrefix() + (slash == url.npos ? "" : MD5Hex("url:" + url.substr(0, slash)));
}

// Without a slash, rfind gives npos, and adding 1 wraps to 0, so the whole text is the name. An
// address that ends in a slash gives an empty name.
std::string GetUrlFileName(const std::string& url)
{
    return url.substr(url.rfind('/') + 1);
}

// Addresses come from downloaded files: none may name a file outside the folder of its copies.
bool IsSafeFileName(const std::string& name)
{
    constexpr size_t c_longestName = 200;
    return !name.empty() && name.size() <= c_longestName && name != "." && name != ".." &&
           std::none_of(name.begin(), name.end(),
                        [](char letter)
                        {
                            // Where char is signed, the bytes of UTF-8 letters are negative and
                            // would pass for control characters without this cast.
                            const auto byte = static_cast<unsigned char>(letter);
                            return byte < ' ' || byte == 0x7f || letter == '/' || letter == '\\' || letter == ':';
                        });
}

// Throws when the member is missing and also when it is no string; LoadMetaData catches both. The
// reference points into the entry and lasts no longer than the JSON document.
const std::string& GetIndexText(const JsonValue& entry, const char* name)
{
    const auto member = entry.find(name);
    if (member == entry.end())
        throw std::runtime_error(std::string("Couldn't find element '") + name + "'");
    return member->get_ref<const std::string&>();
}

} // namespace

// It is never destroyed: whoever starts it shuts it down.
QZFileClient& QZFileClient::GetInstance()
{
    static QZFileClient& s_client = *new QZFileClient;
    return s_client;
}

bool QZFileClient::Init(CBaseFileIO* fileIO)
{
    if (!m_fileIO)
    {
        m_fileIO = fileIO;
        LoadMetaData();
    }
    return m_fileIO != nullptr;
}

void QZFileClient::Shutdown()
{
    // RunTask may be holding a job that the map is about to drop, so each job is told first, while
    // the map still leads to it.
    for (const auto& [path, job] : m_tasks)
        job->client = nullptr;
    m_tasks.clear();
    m_cacheIndex.clear();
    m_fileIO = nullptr;
}

// The index

void QZFileClient::LoadMetaData()
{
    m_cacheIndex.clear();
    if (!m_fileIO || !m_fileIO->FileExists(GetCacheIndexName(), m_fileIO->m_cache))
        return;
    const JsonValue index = CJSONWrapper(m_fileIO).ReadValue(GetCacheIndexName(), m_fileIO->m_cache);
    if (index.is_null())
        return;
    try
    {
        for (const auto& [path, entry] : index.get_ref<const JsonValue::object_t&>())
        {
            const std::string& etag = GetIndexText(entry, "Etag");
            const std::string& digest = GetIndexText(entry, "Data");
            // This reads the whole copy. One that is missing or altered gets no entry, and
            // GetCachedEtag then has no tag for it.
            if (HasDigest(path, digest))
                m_cacheIndex[path] = {StripWeakETagPrefix(etag), digest};
        }
    }
    catch (const std::exception& failure)
    {
        QZLog("Failed to read meta data file: '%s'", failure.what());
        // One malformed entry discards the entries read before it too; the copies stay on disk but
        // count as unknown.
        m_cacheIndex.clear();
    }
}

void QZFileClient::SaveCachedFileData() const
{
    JsonValue index = JsonValue::object();
    for (const auto& [path, entry] : m_cacheIndex)
        index[path] = {{"Data", entry.dataDigest}, {"Etag", entry.etag}};
    if (!m_fileIO)
        return;
    const std::string path = m_fileIO->GetWritePath(GetCacheIndexName(), m_fileIO->m_cache);
    if (path.empty() || !ReplaceFile(path, WriteJson(index), {}, {}, false))
        QZLog("Failed to open meta.data file for writing");
}

void QZFileClient::UpdateCacheEntry(const std::string& localPath, const std::string& etag,
                                    const std::string& dataDigest)
{
    m_cacheIndex[localPath] = {etag, dataDigest};
    SaveCachedFileData();
}

std::string QZFileClient::GetCachedEtag(const std::string& localPath) const
{
    const auto entry = m_cacheIndex.find(localPath);
    return entry == m_cacheIndex.end() ? std::string() : entry->second.etag;
}

std::string QZFileClient::GetCachedDataDigest(const std::string& localPath) const
{
    const auto entry = m_cacheIndex.find(localPath);
    return entry == m_cacheIndex.end() ? std::string() : entry->second.dataDigest;
}

// The copies

std::string QZFileClient::GetLocalPath(const std::string& url)
{
    return GetUrlCacheFolder(url) + "/" + GetUrlFileName(url);
}

bool QZFileClient::HasCachedFile(const std::string& url) const
{
    // An empty copy stands for a file that the service does not have.
    static const std::string s_emptyDigest = SaltedMD5Hex("");
    const std::string digest = GetCachedDataDigest(GetLocalPath(url));
    return !digest.empty() && digest != s_emptyDigest;
}

bool QZFileClient::HasDigest(const std::string& localPath, const std::string& digest) const
{
    const std::unique_ptr<IFile> copy = m_fileIO->OpenFile(localPath, m_fileIO->m_cache, eFileOpenMode::Read);
    std::string bytes;
    return copy && copy->ReadBytesWithResult(bytes).code == SFileIOResult::Success && SaltedMD5Hex(bytes) == digest;
}

bool QZFileClient::IsCopyWhole(const std::string& localPath) const
{
    return m_fileIO && m_fileIO->FileExists(localPath, m_fileIO->m_cache) &&
           HasDigest(localPath, GetCachedDataDigest(localPath));
}

// Fails in two ways: no writable path throws, while a failed replacement returns false, so a
// caller has to handle both.
bool QZFileClient::WriteCachedFile(const std::string& localPath, std::string_view bytes) const
{
    const std::string path = m_fileIO ? m_fileIO->GetWritePath(localPath, m_fileIO->m_cache) : std::string();
    if (path.empty())
        throw std::runtime_error("Failed to open file for storing downloaded data");
    return ReplaceFile(path, bytes, {}, {}, false); // it can be fetched again, so nobody waits for the disk
}

// Downloads

bool QZFileClient::Download(const std::string& appIDText, const std::string& owner, const std::string& fileName,
                            Completion completion, bool encryptCache)
{
    // RunTask calls shared_from_this, so the blackboard must be owned by a shared_ptr from the
    // start.
    const auto job = std::make_shared<SQZFileClientBlackboard>();
    job->appIDText = appIDText;
    job->owner = owner;
    job->filename = fileName;
    job->folder = GetCacheFolder(owner, appIDText);
    job->encryptCache = encryptCache;
    return StartTask(job, true, std::move(completion));
}

bool QZFileClient::Download(const std::string& url, Completion completion, const SHttpTimeoutOptions& timeouts,
                            bool encryptCache)
{
    QZAssert(!url.empty(), "URL empty, failed to download");
    const auto job = std::make_shared<SQZFileClientBlackboard>();
    job->url = url;
    job->filename = GetUrlFileName(url);
    job->folder = GetUrlCacheFolder(url);
    job->timeouts = timeouts;
    job->encryptCache = encryptCache;
    return StartTask(job, false, std::move(completion));
}

bool QZFileClient::IsDownloading(const std::string& fileName) const
{
    const QZSession& session = QZManager::GetInstance().GetSession();
    return m_tasks.contains(GetCacheFolder(session.GetUser().qzapiID, std::to_string(session.GetAppID())) + "/" +
                            fileName);
}

bool QZFileClient::StartTask(std::shared_ptr<SQZFileClientBlackboard> job, bool envelopeAnswer, Completion completion)
{
    QZAssert(!job->filename.empty(), "Filename empty, failed to download");
    // A refused name does not end the job here: the error goes into the blackboard and the tree
    // still runs, so the caller hears of it through the completion.
    if (!IsSafeFileName(job->filename))
        job->error = {1, "Not the name of a file", "", "", -1};
    // emplace leaves a job that is already there untouched. The new one is dropped, so no two jobs
    // work on one copy at the same time.
    if (!m_tasks.emplace(job->GetLocalPath(), job).second)
        return false;

    const QZSession& session = QZManager::GetInstance().GetSession();
    job->client = this;
    job->appKey = session.GetAppKey();
    job->environment = session.GetEnvironment();

    // However the download ends, it is reported.
    auto download = std::make_unique<BehaviourTree::Sequence>();
    download->AddChild(std::make_unique<BA_DownloadFile>(envelopeAnswer));
    // A sequence stops at its first failing child, so ForceState turns a failed download into
    // success to let the outer sequence reach the callback. The error itself stays in the
    // blackboard.
    job->treeRoot = std::make_unique<BehaviourTree::Sequence>();
    job->treeRoot->AddChild(std::make_unique<BehaviourTree::ForceState>(std::move(download), BehaviourTree::Success));
    job->treeRoot->AddChild(std::make_unique<BA_FileClientCallback>(std::move(completion)));
    RunTask(*job);
    return true;
}

void QZFileClient::RunTask(SQZFileClientBlackboard& job)
{
    constexpr float c_timeStep = 0.1f;
    // A Shutdown from within the tree, or the erase below, may drop the last other reference;
    // without this one the job and its tree would be destroyed while in use.
    const auto keep = job.shared_from_this();
    BehaviourTree::Composite& root = *job.treeRoot;
    if (root.GetState() == BehaviourTree::Idle)
        root.Start(job);
    else
        root.Update(job, c_timeStep);
    if (root.GetState() == BehaviourTree::Running)
        return;
    root.Stop(job);
    // Until here the path counts as on its way, so a Download of the same file from within the
    // tree returns false.
    m_tasks.erase(job.GetLocalPath());
}
