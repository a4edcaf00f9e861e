/*
 * Downloads one file as a step of a behaviour tree, keeps a local copy and reports the outcome.
 * BA_DownloadFile::Start sends the request and leaves the action Running; the HTTP callbacks go
 * through HandleAnswer, which has the answer read, the copy stored and the job handed back to the
 * client. Both actions work on the same type of blackboard, whose result and error carry the
 * outcome to BA_FileClientCallback.
 */
#include "Framework/Networking/FileClient/FileClientActions.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZMessages.h"
#include "Framework/Networking/QZAPI/SignedRequest.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/files.h"

#include <cerrno>
#include <stdexcept>

using namespace BehaviourTree;

namespace
{

constexpr const char* c_downloadKey = "QZ-load-public";

// Start and the report take an error code of 0 to mean no error, so no code here may be 0.
enum eFileClientError : int32_t
{
    c_fileNotSent = 1,
    c_fileTransportError = 2,
    c_fileServerError = 3,
    c_fileBadAnswer = 4,
    c_fileForged = 5,
    c_fileNotWritten = 10,
};

std::string GetEtag(const SHttpRequest& request)
{
    const auto header = request.responseHeaders.find("etag");
    return header == request.responseHeaders.end() ? std::string() : StripWeakETagPrefix(header->second);
}

// What the service says of itself replaces what we know, as far as it says anything.
void TakeServiceError(QZError& error, const QZMessageError& told)
{
    const auto take = [](std::string& text, const std::string& from)
    {
        if (!from.empty())
            text = from;
    };
    take(error.type, told.type);
    take(error.reason, told.details.reason);
    take(error.fix, told.details.fix);
}

} // namespace

// Asking

std::string BA_DownloadFile::GetUrl() const
{
    return m_job->url.empty() ? MakeQZPublicFileUrl(m_job->environment, m_job->appIDText, m_job->owner, m_job->filename)
                              : m_job->url;
}

void BA_DownloadFile::Start(IBlackboard& blackboard)
{
    // A blackboard of another type throws std::bad_cast here. The state is set before the request
    // goes out, because HandleAnswer turns down an answer to an action that is not Running.
    m_job = &dynamic_cast<SQZFileClientBlackboard&>(blackboard);
    m_state = Running;
    std::map<std::string, std::string> headers;
    // With the tag of the stored copy, the server can answer 304 and send no body.
    if (const std::string etag = m_job->client->GetCachedEtag(m_job->GetLocalPath()); !etag.empty())
        headers["If-None-Match"] = etag;
    const SHttpTimeoutOptions& times = m_job->timeouts;
    // An error that is already in the job skips the request and fails the action.
    if (m_job->error.code == 0 &&
        !SendHttpRequest(GetUrl(), headers, "", c_downloadKey, HTTP_GET, this, times.connectTimeout, times.timeout,
                         times.lowSpeedLimit, times.lowSpeedTime))
        m_job->error = {c_fileNotSent, "Sending a message gave an invalid request ID", "", "", -1};
    if (m_job->error.code != 0)
        m_state = Failure;
}

// A running request keeps the job, and so this action.
std::shared_ptr<IHttpCallback> BA_DownloadFile::TakeSelf()
{
    // This shares the job's reference count but points at the action, so the action is not deleted
    // on its own. The job itself has to be held by a shared_ptr.
    return {m_job->shared_from_this(), this};
}

// Replaces the whole error, so details such as those from TakeServiceError have to be added
// afterwards. It does not end the caller, which has to return or go by m_state.
void BA_DownloadFile::Fail(QZError error)
{
    m_job->error = std::move(error);
    m_job->result.success = false;
    m_state = Failure;
}

// The answer

template <class Read> void BA_DownloadFile::HandleAnswer(const SHttpRequest& request, const Read& read)
{
    if (!m_job->client)
        return;
    if (m_state != Running)
        Fail({c_fileNotSent, "Invalid task state", "", "", -1});
    else if (request.callbackKey != c_downloadKey)
        Fail({c_fileNotSent, "Request callback key didn't match", "", "", -1});
    else
    {
        // Exceptions end here as a failed download, so that RunTask below is reached in that case
        // too.
        try
        {
            read();
            // Reading can fail without throwing. After a 403 the state is still Running, so the
            // storing goes ahead.
            if (m_state != Failure)
                StoreResult();
        }
        catch (const std::exception& failure)
        {
            ReportQZNetworkingError("HTTP:Parse", failure.what(), request.url);
            Fail({c_fileBadAnswer, failure.what(), "", "", -1});
        }
    }
    m_job->client->RunTask(*m_job);
}

void BA_DownloadFile::OnHttpRequestComplete(const SHttpRequest& request)
{
    HandleAnswer(request, [&] { DecodeResponse(request); });
}

void BA_DownloadFile::OnHttpRequestFailed(const SHttpRequest& request)
{
    HandleAnswer(request, [&] { DescribeFailure(request); });
}

void BA_DownloadFile::DecodeResponse(const SHttpRequest& request)
{
    constexpr int32_t c_notModified = 304;
    QZMessageResponseFileStorage& result = m_job->result;
    result.etag = GetEtag(request);
    result.notModified = request.responseCode == c_notModified;
    if (!result.notModified)
    {
        if (m_envelopeAnswer)
            OpenEnvelope(request);
        else
            result.data = request.GetResponseBody();
        // Without a tag, the next Start has nothing to send as If-None-Match, and the file cannot
        // be asked for conditionally.
        if (m_state != Failure && result.etag.empty())
        {
            SAnalyticsEvent event("MissingEtag");
            event.AddValue("method", GetHttpMethodName(request.method))
                .AddValue("headers", request.GetResponseHeadersBase64())
                .AddValue("url", GetUrl());
            CAnalyticsManager::GetInstance().LogEvent(event, true, ANALYTICS_FRAMEWORK);
        }
    }
    result.success = m_state != Failure;
}

// The data moves into the result only after the signature check has passed, so a rejected payload
// is not written to the local copy.
void BA_DownloadFile::OpenEnvelope(const SHttpRequest& request)
{
    QZMessageResponse envelope;
    const bool readable = QZJSON::TryParseFromString(envelope, request.GetResponseBody());
    const std::string& type = envelope.error.type;
    if (!readable || !type.empty())
    {
        ReportQZNetworkingError(type.empty() ? "HTTP:Parse" : "HTTP:Zarp", type.empty() ? request.url : type,
                                request.url);
        Fail({c_fileBadAnswer, "", "", "", -1});
        TakeServiceError(m_job->error, envelope.error);
    }
    else if (!VerifyResponseSignature(m_job->appKey, envelope.data, envelope.sig))
    {
        ReportQZNetworkingError("HTTP:Security", "Invalid Payload", request.url);
        Fail({c_fileForged, "Signatures don't match", "", "", -1});
    }
    else
        m_job->result.data = std::move(envelope.data);
}

void BA_DownloadFile::DescribeFailure(const SHttpRequest& request)
{
    constexpr int32_t c_noSuchFile = 403;
    constexpr int32_t c_firstServerError = 500;
    const int32_t status = request.responseCode;
    if (status == c_noSuchFile)
        return; // an empty copy is stored
    const bool transported = request.errorClass == HTTP_NO_ERROR;
    // A 404 answer gives code 2 and keeps 404 as the status. A 503 starts the same way, and
    // DescribeServerError then changes the code to 3.
    Fail({c_fileTransportError,
          transported ? "Request Error: Http Code " + std::to_string(status) : request.GetErrorString(), "", "",
          status});
    if (status >= c_firstServerError)
        DescribeServerError(request);
    else if (transported)
        ReportQZNetworkingError("HTTP:Request", std::to_string(status), request.url);
    else if (request.errorClass == HTTP_OTHER_ERROR) // that there is no network, or no such host, is nobody's fault
        ReportQZNetworkingError("HTTP:Error", request.GetErrorString(), request.url);
}

void BA_DownloadFile::DescribeServerError(const SHttpRequest& request)
{
    QZMessageResponse envelope;
    // The body of a server error need not be an envelope, so the outcome of parsing is ignored;
    // with no type, the status alone is reported.
    QZJSON::TryParseFromString(envelope, request.GetResponseBody());
    const std::string status = std::to_string(request.responseCode);
    const std::string& type = envelope.error.type;
    ReportQZNetworkingError("HTTP:Zarp", type.empty() ? status : ":" + status + " : " + type, request.url);
    m_job->error.code = c_fileServerError;
    if (!type.empty())
        TakeServiceError(m_job->error, envelope.error);
}

// The local copy

void BA_DownloadFile::StoreResult()
{
    const QZMessageResponseFileStorage& result = m_job->result;
    const std::string path = m_job->GetLocalPath();
    if (result.notModified)
    {
        // A 304 speaks for the tag, not for the file on disk, which may be damaged or gone.
        if (m_job->client->IsCopyWhole(path))
        {
            m_state = Success;
            return;
        }
        const std::string message = StringHelper::Format(
            "Got cache file up to date for file %s, but file does not exist locally", m_job->filename);
        QZLog("%s", message);
        m_job->client->RemoveCachedFile(path); // so that the next download brings it
        Fail({c_fileBadAnswer, message, "", "", -1});
        return;
    }

    const std::string& bytes = m_job->encryptCache ? CJSONWrapper::Encipher(result.data) : result.data;
    if (!m_job->client->WriteCachedFile(path, bytes))
    {
        // errno is read at once, before later calls can change it.
        Fail({c_fileNotWritten, GetErrorString(errno), "Failed to write downloaded file data", "", -1});
        ReportQZNetworkingError("HTTP:FileWrite", m_job->error.ToString(), path);
        return;
    }
    // The entry follows the write, so a failed write leaves the new tag unrecorded. The digest
    // covers the bytes as written, enciphered or not, while result.data stays plain.
    m_job->client->UpdateCacheEntry(path, result.etag, SaltedMD5Hex(bytes));
    m_state = Success;
}

// The report

void BA_FileClientCallback::Start(IBlackboard& blackboard)
{
    const auto& job = dynamic_cast<SQZFileClientBlackboard&>(blackboard);
    // The error pointer leads into the job and is null when there is no error; a callback that
    // needs the error later has to copy it.
    if (m_completion)
        m_completion(job.result.success, job.folder, job.filename, job.error.code != 0 ? &job.error : nullptr);
    // The report counts as done even when the download it tells of failed.
    m_state = Success;
}
