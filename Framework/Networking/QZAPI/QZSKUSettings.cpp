/*
 * Fetches an application's live settings in two steps and hands out their values. Init or Update
 * requests the build map, which names a branch for the SKU; the branch goes into the name of the
 * settings file, which is downloaded next, checked against its digest and published as the live
 * settings. A failed step leaves its attempt number in the state for a later Update, or from the
 * third attempt on turns to the cached copy. All of this lives in m_state, where busy keeps a
 * second round from starting; Init must come before the first request.
 */
#include "Framework/Networking/QZAPI/QZSKUSettings.h"

#include "Framework/Events/EventManager.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Networking/FileClient/QZFileClient.h"
#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZError.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/QZMessages.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Framework/Networking/QZAPI/SignedRequest.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"

namespace
{

// Failed attempts 1 and 2 are only noted for a retry; attempt 3 and later ones fall back on the
// cache.
constexpr uint32_t c_attemptsBeforeCache = 3;

// For application 9, product 904 and branch "beta" the digest is taken of "9_904beta"; without a
// branch, of "9_904". A change to this format changes the name of the file that is asked for.
std::string MakeSettingsFileName(int32_t appID, int32_t productID, const std::string& branch)
{
    return MD5Hex(std::to_string(appID) + "_" + std::to_string(productID) + branch);
}

// Empty when the build map has nothing for the name.
std::string GetBranchForSKU(const JsonObject& buildMap, const std::string& name)
{
    const auto entry = buildMap.find(name);
    if (entry == buildMap.end() || !entry->second.is_object())
        return {};
    std::string status;
    std::string branch;
    JSON_PropertyReader reader;
    reader.SetObjects(entry->second.get_ptr<const JsonObject*>());
    reader.TryGetValue(status, "status");
    reader.TryGetValue(branch, "branch");
    // A deprecated entry counts as having no branch, so the caller goes on to its next SKU name.
    return status == "deprecated" ? std::string() : branch;
}

void LogFailedDownload(const char* what, const std::string& fileName, const QZError& error)
{
    QZLog("Failed to download sku %s file '%s': %s\n%s\n%s", what, fileName, error.type, error.reason, error.fix);
}

} // namespace

// It is never destroyed: whoever starts it shuts it down.
QZSKUSettings& QZSKUSettings::GetInstance()
{
    static QZSKUSettings& s_settings = *new QZSKUSettings(QZFileClient::GetInstance());
    return s_settings;
}

// Refuses while a request is running and once a settings file has been downloaded; Shutdown makes
// it possible again.
bool QZSKUSettings::Init(const IBasePointers& services, int32_t appID, int32_t productID,
                         const std::vector<std::string>& skuNames, std::function<void()> firstReady)
{
    if (m_state.busy || m_state.downloadCount > 0)
        return false;
    m_state.fileIO = services.fileIO;
    m_state.eventManager = services.eventManager;
    m_state.appID = appID;
    m_state.productID = productID;
    m_state.skuNames = skuNames;
    m_state.firstReady = std::move(firstReady);
    // The name without a branch stands until a build map has been read.
    m_state.settingsFileName = MakeSettingsFileName(appID, productID, "");
    RequestBuildMap(1);
    return true;
}

void QZSKUSettings::Shutdown()
{
    // Also clears fileIO, which turns Update into a no-op until the next Init. Values handed out
    // earlier stay valid, as their holders share the ownership.
    m_state = {};
}

void QZSKUSettings::Update(uint32_t attempt)
{
    if (m_state.busy || !m_state.fileIO) // without a service nobody calls Init
        return;
    // The caller passes the number of the attempt; nothing in here raises it.
    m_state.retryAttempt = 0;
    RequestBuildMap(attempt);
}

// The pointer returned is never null: a key found nowhere gives a shared JSON null. The live
// settings win over the cached ones, even where the live value is itself null.
std::shared_ptr<const JsonValue> QZSKUSettings::GetValue(const std::string& key, bool useCache) const
{
    static const Settings s_null = std::make_shared<JsonValue>();
    for (const Settings& settings : {m_state.live, useCache ? m_state.cached : nullptr})
        if (settings)
            if (const auto value = settings->find(key); value != settings->end())
                return {settings, &*value};
    return s_null;
}

std::shared_ptr<const JsonObject> QZSKUSettings::GetLiveSettings() const
{
    // Before the first download the caller gets an empty object and not a null pointer.
    if (!m_state.live)
        return std::make_shared<JsonObject>();
    return {m_state.live, m_state.live->get_ptr<const JsonObject*>()};
}

// Null when the cache has no such file. It uses fileIO, so Init must have run.
std::unique_ptr<IFile> QZSKUSettings::OpenCachedFile(const std::string& folder, const std::string& fileName) const
{
    const std::string path = folder + "/" + fileName;
    if (!m_state.fileIO->FileExists(path, m_state.fileIO->m_cache))
        return nullptr;
    return m_state.fileIO->OpenFile(path, m_state.fileIO->m_cache, eFileOpenMode::Read);
}

// The build map

void QZSKUSettings::RequestBuildMap(uint32_t attempt)
{
    m_state.downloaded = false;
    // Set before the download starts, because the completion clears it, even when it is called
    // right here for a refused request.
    m_state.busy = true;
    const std::string url = GetQZStaticHost(QZManager::GetInstance().GetSession().GetEnvironment()) + "/appdocs/" +
                            std::to_string(m_state.appID) + "/appdocs/skuBranch";
    const auto completion =
        [this, attempt](bool success, const std::string& folder, const std::string& fileName, const QZError* error)
    { BuildMapDownloadCallback(success, folder, fileName, error, attempt); };
    const bool encryptCache = true;
    const QZError refused(1, "Failed to send http request for SKU map", "", "", -1);
    // A refused request takes the same path as a failed download, so that the attempt is counted
    // in either case.
    if (!m_files.Download(url, completion, SHttpTimeoutOptions(), encryptCache))
        completion(false, "", "", &refused);
}

void QZSKUSettings::BuildMapDownloadCallback(bool success, const std::string& folder, const std::string& fileName,
                                             const QZError* error, uint32_t attempt)
{
    // Cleared first, as RequestSKUSettings sets it again for the second step.
    m_state.busy = false;
    if (error)
        LogFailedDownload("build map", fileName, *error);
    else if (ReadSKUBuildMapFile(success ? OpenCachedFile(folder, fileName).get() : nullptr))
    {
        // A fresh map starts the count of the settings' own attempts at 1.
        RequestSKUSettings(1);
        return;
    }
    else
        QZLog("Failed to read freshly downloaded SKU build map");

    if (attempt >= c_attemptsBeforeCache)
        ProcessCachedBuildMap(folder, fileName, attempt);
    else
        m_state.retryAttempt = attempt;
}

void QZSKUSettings::ProcessCachedBuildMap(const std::string& folder, const std::string& fileName, uint32_t attempt)
{
    const std::unique_ptr<IFile> file = OpenCachedFile(folder, fileName);
    if (!file)
        return;
    // The attempt is at least 3 here and is handed on, so if the settings cannot be downloaded
    // either, their cached copy is tried without further retries.
    if (ReadSKUBuildMapFile(file.get()))
        RequestSKUSettings(attempt);
    else
        QZLog("Failed to read cached build map?");
}

// Unpacks the envelope, checks it, and only then parses the map inside. On success it sets the
// settings file's name; on failure the earlier name stays.
bool QZSKUSettings::ReadSKUBuildMapFile(IFile* file)
{
    const auto fail = [](const char* message)
    {
        QZLog("%s", message);
        return false;
    };
    if (!file)
        return fail("Failed to open sku build map file");
    std::string text;
    if (!file->ReadString(text))
        return fail("Failed to read string from SKU build map file");
    QZMessageResponse envelope;
    // An envelope that carries a named error parses successfully without data or signature, so its
    // type must be tested as well.
    if (!QZJSON::TryParseFromString(envelope, std::move(text)) || !envelope.error.type.empty())
        return fail("Failed to parse SKU build map file");
    // The signature belongs to the data as text, so it is checked on the text as it came and
    // before anything in it is used.
    if (!VerifyResponseSignature(QZManager::GetInstance().GetAppKey(), envelope.data, envelope.sig))
        return fail("Failed to verify SKU build map file");
    JsonValue buildMap;
    if (!ParseJson(envelope.data, buildMap) || !buildMap.is_object())
        return fail("Failed to parse SKU build map");

    // The first name with a usable branch wins: if the first is deprecated and the second has
    // "beta", the result is "beta". When none has one, the branch stays empty and the plain name
    // from Init is used, which is no failure.
    std::string branch;
    for (const std::string& name : m_state.skuNames)
        if (branch = GetBranchForSKU(*buildMap.get_ptr<const JsonObject*>(), name); !branch.empty())
            break;
    m_state.settingsFileName = MakeSettingsFileName(m_state.appID, m_state.productID, branch);
    return true;
}

// The settings of a branch

void QZSKUSettings::RequestSKUSettings(uint32_t attempt)
{
    // Set again because the build map's callback has just cleared it.
    m_state.busy = true;
    const auto completion =
        [this, attempt](bool success, const std::string& folder, const std::string& fileName, const QZError* error)
    { FileDownloadCallback(success, folder, fileName, error, attempt); };
    const bool encryptCache = true;
    const QZError refused(1, "Failed to send http request for SKU settings", "", "", -1);
    if (!m_files.Download("qzapi", "skusettings", m_state.settingsFileName + ".json", completion, encryptCache))
        completion(false, "", "", &refused);
}

void QZSKUSettings::FileDownloadCallback(bool success, const std::string& folder, const std::string& fileName,
                                         const QZError* error, uint32_t attempt)
{
    m_state.busy = false;
    if (error || !success)
    {
        if (error)
            LogFailedDownload("settings", fileName, *error);
        else
            QZLog("Failed to download sku settings file '%s': no error but success == false", fileName);
        RetryOrProcessCachedData(folder, fileName, attempt);
        return;
    }

    // From now on Init refuses, until Shutdown sets the count back to 0.
    const bool first = m_state.downloadCount++ == 0;
    m_state.downloaded = true;
    Settings settings = ReadSKUSettingsFile(folder, fileName);
    if (!settings)
    {
        RetryOrProcessCachedData(folder, fileName, attempt);
        QZLog("Failed to read freshly downloaded SKU settings, all hope is lost?");
        return;
    }
    // Published before firstReady and the events, so whoever they reach can already read the new
    // values.
    m_state.live = std::move(settings);
    if (!first)
    {
        m_state.eventManager->QueueEvent(std::make_unique<QZSKUSettingsUpdatedEvent>());
        return;
    }
    // Called directly, and so before the queued event is delivered.
    if (m_state.firstReady)
        m_state.firstReady();
    m_state.eventManager->QueueEvent(std::make_unique<QZSKUSettingsAvailableEvent>());
}

void QZSKUSettings::RetryOrProcessCachedData(const std::string& folder, const std::string& fileName, uint32_t attempt)
{
    if (attempt < c_attemptsBeforeCache)
    {
        m_state.retryAttempt = attempt;
        return;
    }
    // The cached settings are loaded once and then kept until Shutdown. The file is opened here
    // just to see whether it is there, so that a cache without it is not logged as a failure.
    if (m_state.cached || !OpenCachedFile(folder, fileName))
        return;
    // Kept apart from the live settings: GetValue looks here only when its caller allows the
    // cache, and GetLiveSettings does not look here at all.
    m_state.cached = ReadSKUSettingsFile(folder, fileName);
    if (m_state.cached)
        m_state.eventManager->QueueEvent(std::make_unique<QZSKUSettingsCacheAvailableEvent>());
    else
        QZLog("Failed to read cached SKU file into cached data?");
}

// Gives null on any failure, after logging which step it was. Fresh downloads and old copies are
// both read through here, since a download also ends up in the cache.
QZSKUSettings::Settings QZSKUSettings::ReadSKUSettingsFile(const std::string& folder, const std::string& fileName) const
{
    const auto fail = [](const char* message)
    {
        QZLog("%s", message);
        return nullptr;
    };
    const std::unique_ptr<IFile> file = OpenCachedFile(folder, fileName);
    if (!file)
        return fail("Failed to open SKU file");
    std::string text;
    if (!file->ReadString(text))
        return fail("Failed to read SKU file");
    // The digest is taken of the raw text, before the parser gets a pointer through which it may
    // change it. In the log, 0x02 means that the digests differ and 0x03 that the text is no JSON
    // object.
    if (SaltedMD5Hex(text) != m_files.GetCachedDataDigest(folder + "/" + fileName))
        return fail("Failed to parse SKU file: SKU file: JSON Parse Error 0x02");
    JsonValue root;
    const bool quiet = true;
    if (!CJSONWrapper().ParseJSONData(reinterpret_cast<unsigned char*>(text.data()),
                                      static_cast<unsigned int>(text.size()), root, quiet) ||
        !root.is_object())
        return fail("SKU file: JSON Parse Error 0x03");
    const auto settings = root.find("settings");
    if (settings == root.end() || !settings->is_object())
        return fail("Couldn't find 'settings' object in SKU file");
    // Only the inner object is kept and the rest of the file is dropped. It has been checked to be
    // an object, on which the get_ptr in GetLiveSettings relies.
    return std::make_shared<JsonValue>(std::move(*settings));
}
