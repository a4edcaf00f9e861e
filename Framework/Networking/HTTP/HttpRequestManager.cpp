/*
 * Carries out HTTP requests with libcurl on one worker thread and reports their ends on the thread
 * that calls Update. AddRequest copies the request into the list m_requests and gives the worker a
 * pointer to it; the worker runs transfers side by side and marks the end in the request's state.
 * Until that mark the entry belongs to the worker, and the main thread looks at nothing but the
 * state. After it the worker leaves the entry alone, and Update moves it out of the list and calls
 * its callback.
 */
#include "Framework/Networking/HTTP/HttpRequestManager.h"

#include "Framework/IO/File.h"
#include "Framework/Networking/HTTP/CurlRequestData.h"
#include "Framework/Networking/HTTP/HttpCallback.h"
#include "Framework/Networking/HTTP/HttpUrl.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Core.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/clock.h"
#include "Platform/system_info.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <thread>
#include <unordered_map>

struct CCurlHttpRequestManager::SEntry
{
    SHttpRequest request;
    SHttpUrl url;
    IHttpCallback* callback;
    std::shared_ptr<IHttpCallback> callbackOwner; // when the callback has no other
    // Taken over when the request is added, so a later SetProxy changes later requests only. A
    // negative port is not passed to libcurl.
    std::string proxyHost;
    int32_t proxyPort;
};

namespace
{

// 64 << 20 is 67,108,864 bytes. ReceiveHttpBody holds bodies kept in memory to it, and
// CheckHttpProgress holds transfers into files to it as well.
constexpr size_t c_longestBody =
    64 << 20;                       // nothing the game asks for comes near; a hostile server would fill the memory
constexpr int c_longestWait = 1000; // milliseconds
constexpr double c_pauseAfterError = 0.1; // seconds

// The worker hands a request over by its state: what it wrote before is then seen by the main thread.
void PublishHttpState(SHttpRequest& request, eHttpRequestState state)
{
    std::atomic_ref(request.state).store(state, std::memory_order_release);
}

bool IsHttpRequestOver(SHttpRequest& request)
{
    // Relies on the order of the enum: HTTP_SUCCEEDED is 4 and HTTP_FAILED 5, while queued and
    // running lie below.
    return std::atomic_ref(request.state).load(std::memory_order_acquire) >= HTTP_SUCCEEDED;
}

void EndHttpRequest(SHttpRequest& request, eHttpErrorClass errorClass, CURLcode result)
{
    const auto data = std::make_shared<CurlRequestData>();
    data->result = result;
    request.transportData = data;
    request.errorClass = errorClass;
    constexpr int32_t c_lastGoodStatus = 399;
    // A clean transfer can still fail by its status: 404 is above 399 and fails, 304 is not and
    // succeeds.
    const bool failed = errorClass != HTTP_NO_ERROR || request.responseCode > c_lastGoodStatus;
    // This has to be the last access: once the state is out, Update may take the entry and destroy
    // it.
    PublishHttpState(request, failed ? HTTP_FAILED : HTTP_SUCCEEDED);
}

eHttpErrorClass ClassifyHttpError(CURLcode result)
{
    switch (result)
    {
    case CURLE_OK:
        return HTTP_NO_ERROR;
    case CURLE_COULDNT_RESOLVE_PROXY:
        return HTTP_PROXY_NOT_RESOLVED;
    case CURLE_COULDNT_RESOLVE_HOST:
        return HTTP_HOST_NOT_RESOLVED;
    case CURLE_COULDNT_CONNECT:
        return HTTP_NOT_CONNECTED;
    default:
        return HTTP_OTHER_ERROR;
    }
}

// What libcurl calls while a transfer runs

size_t ReceiveHttpHeader(char* bytes, size_t size, size_t count, void* request)
{
    const std::string_view line(bytes, size * count);
    const size_t colon = line.find(':');
    if (colon == line.npos)
        return line.size();
    // Only the first colon parts name and value. The filter then drops white space inside the
    // value too, along with the line end: "Cache-Control: no-cache, no-store" is kept as
    // "no-cache,no-store".
    std::string value(line.substr(colon + 1));
    std::erase_if(value, [](char letter) { return letter == ' ' || (letter >= '\t' && letter <= '\r'); });
    // A repeated name overwrites the earlier value. The headers of redirects arrive here as well,
    // so what an earlier answer sent stays unless a later one replaces it.
    static_cast<SHttpRequest*>(request)->responseHeaders[StringHelper::ToLower(std::string(line.substr(0, colon)))] =
        std::move(value);
    return line.size();
}

// Taking less than was offered ends the transfer with an error.
size_t ReceiveHttpBody(char* bytes, size_t size, size_t count, void* target)
{
    SHttpRequest& request = *static_cast<SHttpRequest*>(target);
    const size_t length = size * count;
    const auto* const data = reinterpret_cast<const uint8_t*>(bytes);
    // For a file the amount written is the answer to libcurl, so a short write ends the transfer.
    // Without a file the bytes are counted as taken and dropped.
    if (request.destination != HTTP_MEMORY)
        return request.outputFile ? request.outputFile->WriteBytes(data, length, IFile::eWriteSyncBehaviour::NoFlush)
                                  : length;
    if (request.responseBody.size() + length > c_longestBody)
        return 0;
    request.responseBody.insert(request.responseBody.end(), data, data + length);
    return length;
}

// The body of a redirect reaches nobody, but is read to its end. Anything but 0 ends the transfer.
int CheckHttpProgress(void*, curl_off_t, curl_off_t received, curl_off_t, curl_off_t)
{
    return received > static_cast<curl_off_t>(c_longestBody);
}

// Setting up a transfer

template <class Value> bool SetHttpOption(CURL* handle, CURLoption option, Value value)
{
    // curl_easy_setopt takes its value as a variable argument and reads it by the option's type.
    // That is why callers pass numbers as long or curl_off_t and not as a plain int.
    const CURLcode code = curl_easy_setopt(handle, option, value);
    if (code != CURLE_OK)
        QZLog("Error code returned from curl_easy_setopt when setting CURLOPT_%s:\n%s",
              curl_easy_option_by_id(option)->name, curl_easy_strerror(code));
    return code == CURLE_OK;
}

void SetHttpTimeouts(CURL* handle, const SHttpRequest& request)
{
    // With all four at 0 a request gets 15 seconds to connect and ends after 30 seconds below 1
    // byte a second. A single set value, such as a timeout of 60, turns these defaults off and
    // leaves the other zeros to libcurl.
    SHttpTimeoutOptions times{request.connectTimeout, request.timeout, request.lowSpeedLimit, request.lowSpeedTime};
    // Without any limit a server that accepts and stays silent would hold the request for ever.
    if (!times.connectTimeout && !times.timeout && !times.lowSpeedLimit && !times.lowSpeedTime)
        times = {15, 0, 1, 30};
    SetHttpOption(handle, CURLOPT_CONNECTTIMEOUT, static_cast<long>(times.connectTimeout));
    SetHttpOption(handle, CURLOPT_TIMEOUT, static_cast<long>(times.timeout));
    SetHttpOption(handle, CURLOPT_LOW_SPEED_LIMIT, static_cast<long>(times.lowSpeedLimit));
    SetHttpOption(handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(times.lowSpeedTime));
}

void SetHttpMethod(CURL* handle, const SHttpRequest& request)
{
    if (request.method == HTTP_POST && !request.body.empty())
    {
        SetHttpOption(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        // libcurl keeps only the pointer, so the body must outlive the handle; it lies in the
        // entry. The size set above lets it contain zero bytes.
        SetHttpOption(handle, CURLOPT_POSTFIELDS, request.body.data());
    }
    if (request.method == HTTP_HEAD)
        SetHttpOption(handle, CURLOPT_NOBODY, 1L);
}

// The list belongs to the caller and must live until the handle is gone; Remove frees it.
curl_slist* MakeHttpHeaders(const SHttpRequest& request)
{
    curl_slist* headers = curl_slist_append(nullptr, "Pragma:no-cache");
    constexpr const char* c_types[] = {"application/x-www-form-urlencoded", "application/atom+xml", "application/json",
                                       "text/plain"};
    const auto type = static_cast<size_t>(request.contentType);
    if (type < std::size(c_types))
        headers = curl_slist_append(headers, (std::string("Content-type:") + c_types[type]).c_str());
    for (const auto& [name, value] : request.requestHeaders)
        headers = curl_slist_append(headers, (name + ":" + value).c_str());
    return headers;
}

} // namespace

// The worker thread. Requests reach it through Add, and go back by their state.
class CCurlHttpRequestManager::CConsumer
{
public:
    CConsumer() : m_multi(curl_multi_init())
    {
        if (!QZAssert(m_multi, "curl_multi_init() returned NULL"))
            return;
        const CURLMcode code = curl_multi_setopt(m_multi, CURLMOPT_MAXCONNECTS, 20L);
        LogError("curl_multi_setopt when setting CURLMOPT_MAXCONNECTS", code);
        // Further requests wait their turn: sockets count among the open files, and a save needs one too.
        LogError("curl_multi_setopt when setting CURLMOPT_MAX_TOTAL_CONNECTIONS",
                 curl_multi_setopt(m_multi, CURLMOPT_MAX_TOTAL_CONNECTIONS, 32L));
        // Started last, with the handle set up: until it is joined, only the thread uses m_multi,
        // apart from curl_multi_wakeup, which libcurl allows from other threads.
        m_thread = std::thread([this] { ConsumerThread(); });
    }
    ~CConsumer()
    {
        if (!m_multi)
            return;
        {
            const std::lock_guard lock(m_mutex);
            m_stop = true;
        }
        // Cuts short a poll that could last up to a second. The join comes before the cleanup, as
        // the thread still removes its handles from m_multi on its way out.
        curl_multi_wakeup(m_multi);
        m_thread.join();
        curl_multi_cleanup(m_multi);
    }

    void Add(SEntry& entry)
    {
        if (!m_multi)
        {
            EndHttpRequest(entry.request, HTTP_OTHER_ERROR, CURLE_FAILED_INIT);
            return;
        }
        {
            const std::lock_guard lock(m_mutex);
            m_added.push_back(&entry);
        }
        // A wakeup sent while the thread is not polling makes its next poll return at once, so a
        // request added in between does not wait.
        curl_multi_wakeup(m_multi);
    }

private:
    struct STransfer
    {
        SEntry* entry;
        curl_slist* headers;
    };

    static void LogError(const char* operation, CURLMcode code)
    {
        if (code != CURLM_OK)
            QZLog("Error code returned from %s:\n%s", operation, curl_multi_strerror(code));
    }

    void ConsumerThread()
    {
        SetThreadName("HTTP Request Consumer");
        CCore::SetThreadID(THREAD_HTTP);
        while (StartAdded())
        {
            int running = 0;
            LogError("curl_multi_perform", curl_multi_perform(m_multi, &running));
            FinishDone();
            const CURLMcode code = curl_multi_poll(m_multi, nullptr, 0, c_longestWait, nullptr);
            LogError("curl_multi_poll", code);
            // A failing poll may return at once, and the loop would then spin without this pause.
            if (code != CURLM_OK)
                SleepSeconds(c_pauseAfterError);
        }
        // Transfers still running at the stop are dropped without a final state or a callback. The
        // handles go before the shares, since libcurl refuses to free a share in use.
        while (!m_running.empty())
            Remove(m_running.begin());
        for (const auto& [host, share] : m_shares)
            curl_share_cleanup(share);
        CCore::ClearThreadID();
    }

    // False when it is time to end.
    bool StartAdded()
    {
        std::vector<SEntry*> added;
        {
            const std::lock_guard lock(m_mutex);
            if (m_stop)
                return false;
            // Swapping keeps the lock short: the main thread does not wait in Add while transfers
            // are set up.
            added.swap(m_added);
        }
        for (SEntry* const entry : added)
            Start(*entry);
        return true;
    }

    void Start(SEntry& entry)
    {
        SHttpRequest& request = entry.request;
        CURL* const handle = curl_easy_init();
        if (!QZAssert(handle, "curl_easy_init() returned NULL, fatal error"))
        {
            EndHttpRequest(request, HTTP_OTHER_ERROR, CURLE_FAILED_INIT);
            return;
        }
        // Entered before it is configured, so that Remove can free the handle and its headers on
        // each failure below.
        const auto transfer = m_running.emplace(handle, STransfer{&entry, MakeHttpHeaders(request)}).first;
        if (!Configure(handle, transfer->second))
        {
            // This comes before EndHttpRequest because the handle points into the entry, which may
            // be gone once the state is published. FinishDone keeps the same order.
            Remove(transfer);
            EndHttpRequest(request, HTTP_OTHER_ERROR, CURLE_FAILED_INIT);
            return;
        }
        PublishHttpState(request, HTTP_RUNNING);
        if (const CURLMcode code = curl_multi_add_handle(m_multi, handle); code != CURLM_OK)
        {
            LogError("curl_multi_add_handle", code);
            Remove(transfer);
            EndHttpRequest(request, HTTP_OTHER_ERROR, CURLE_FAILED_INIT);
        }
    }

    // A setting that libcurl refuses is logged and done without, unless it keeps the transfer on its path.
    bool Configure(CURL* handle, const STransfer& transfer)
    {
        const SEntry& entry = *transfer.entry;
        const SHttpRequest& request = entry.request;
        // With this set, libcurl ends at a status of 400 or more and the body is not delivered.
        // Without it the body arrives, and EndHttpRequest still marks the request as failed.
        SetHttpOption(handle, CURLOPT_FAILONERROR, static_cast<long>(request.failOnError));
        SetHttpOption(handle, CURLOPT_NOSIGNAL, 1L);
        SetHttpOption(handle, CURLOPT_QUICK_EXIT, 1L); // nobody waits for a name server that does not answer
        SetHttpOption(handle, CURLOPT_USERAGENT, request.userAgent.c_str());
        SetHttpOption(handle, CURLOPT_ACCEPT_ENCODING, "deflate");
        if (!entry.proxyHost.empty())
            SetHttpOption(handle, CURLOPT_PROXY, entry.proxyHost.c_str());
        if (entry.proxyPort >= 0)
            SetHttpOption(handle, CURLOPT_PROXYPORT, static_cast<long>(entry.proxyPort));
        if (entry.url.IsThisMachine())
            SetHttpOption(handle, CURLOPT_NOPROXY, "*"); // the proxy would look for the service on its own machine
        SetHttpTimeouts(handle, request);
        SetHttpMethod(handle, request);
        SetHttpOption(handle, CURLOPT_HTTPHEADER, transfer.headers);
        SetHttpOption(handle, CURLOPT_HEADERFUNCTION, ReceiveHttpHeader);
        // Both callbacks cast the untyped pointer back to SHttpRequest, so it has to be exactly
        // that type.
        SetHttpOption(handle, CURLOPT_HEADERDATA, &transfer.entry->request);
        SetHttpOption(handle, CURLOPT_WRITEFUNCTION, ReceiveHttpBody);
        SetHttpOption(handle, CURLOPT_WRITEDATA, &transfer.entry->request);
        SetHttpOption(handle, CURLOPT_SHARE, GetShare(entry.url.host));
        SetHttpOption(handle, CURLOPT_XFERINFOFUNCTION, CheckHttpProgress);
        SetHttpOption(handle, CURLOPT_NOPROGRESS, 0L);
        SetHttpOption(handle, CURLOPT_FOLLOWLOCATION, 1L);
        SetHttpOption(handle, CURLOPT_MAXREDIRS, 10L);
        // These three decide the outcome. An https request may be redirected only to https, an
        // http request to either.
        return SetHttpOption(handle, CURLOPT_PROTOCOLS_STR, "http,https") &&
               SetHttpOption(handle, CURLOPT_REDIR_PROTOCOLS_STR, entry.url.secure ? "https" : "http,https") &&
               SetHttpOption(handle, CURLOPT_URL, request.url.c_str());
    }

    // Cookies and TLS sessions are kept for each host. Only this thread uses them, so they need no locks.
    CURLSH* GetShare(const std::string& host)
    {
        CURLSH*& share = m_shares[host];
        if (share)
            return share;
        share = curl_share_init();
        for (const curl_lock_data data : {CURL_LOCK_DATA_COOKIE, CURL_LOCK_DATA_SSL_SESSION})
            if (const CURLSHcode code = curl_share_setopt(share, CURLSHOPT_SHARE, data); code != CURLSHE_OK)
                QZLog("Error code returned from curl_share_setopt:\n%s", curl_share_strerror(code));
        return share;
    }

    void FinishDone()
    {
        int left = 0;
        while (const CURLMsg* const message = curl_multi_info_read(m_multi, &left))
        {
            const auto transfer = m_running.find(message->easy_handle);
            if (message->msg != CURLMSG_DONE || transfer == m_running.end())
                continue;
            CURLcode result = message->data.result; // the message goes with the handle
            SHttpRequest& request = transfer->second.entry->request;
            long status = 0;
            // A failed query spoils a good result but does not hide an earlier error. Without any
            // answer the status stays 0.
            if (const CURLcode code = curl_easy_getinfo(transfer->first, CURLINFO_RESPONSE_CODE, &status);
                code != CURLE_OK && result == CURLE_OK)
                result = code;
            request.responseCode = static_cast<int32_t>(status);
            Remove(transfer);
            EndHttpRequest(request, ClassifyHttpError(result), result);
        }
    }

    void Remove(std::unordered_map<CURL*, STransfer>::iterator transfer)
    {
        curl_multi_remove_handle(m_multi, transfer->first);
        curl_easy_cleanup(transfer->first);
        curl_slist_free_all(transfer->second.headers);
        m_running.erase(transfer);
    }

    CURLM* m_multi;
    std::mutex m_mutex; // guards the next two
    std::vector<SEntry*> m_added;
    bool m_stop = false;

    std::unordered_map<CURL*, STransfer> m_running;
    std::map<std::string, CURLSH*> m_shares;
    std::thread m_thread;
};

CCurlHttpRequestManager::CCurlHttpRequestManager()
{
    if (curl_global_init(CURL_GLOBAL_ALL) != CURLE_OK)
        QZAssert(curl_global_init(CURL_GLOBAL_ALL) == CURLE_OK, "Unable to initialize libcurl");
}

CCurlHttpRequestManager::~CCurlHttpRequestManager()
{
    m_consumer.reset(); // its pointers lead into the list
    // Comes last, as the worker uses libcurl until it is joined. Requests still in the list go
    // without a callback.
    curl_global_cleanup();
}

void CCurlHttpRequestManager::SetUserAgent(const std::string& userAgent)
{
    m_userAgent = userAgent;
}

void CCurlHttpRequestManager::SetProxy(const std::string& host, int32_t port)
{
    m_proxyHost = host;
    m_proxyPort = port;
}

int32_t CCurlHttpRequestManager::AddRequest(const SHttpRequest& request, IHttpCallback* callback)
{
    const std::optional<SHttpUrl> url = ParseHttpUrl(request.url);
    // The entries live in a list because the worker keeps pointers to them, and list nodes stay
    // where they are when others come or go.
    SEntry& entry =
        m_requests.emplace_back(SEntry{request, url.value_or(SHttpUrl()), callback,
                                       callback ? callback->TakeSelf() : nullptr, m_proxyHost, m_proxyPort});
    entry.request.state = HTTP_QUEUED;
    entry.request.requestId = m_nextRequestId;
    entry.request.queuedClock = std::clock();
    entry.request.userAgent = m_userAgent;
    if (entry.request.destination == HTTP_MEMORY)
        entry.request.outputFile.reset();
    // Steps over 0, which SendHttpRequest returns for no manager: -1 is followed by 1. Adding as
    // unsigned lets 2147483647 go on to -2147483648 without signed overflow.
    m_nextRequestId = m_nextRequestId == -1 ? 1 : static_cast<int32_t>(static_cast<uint32_t>(m_nextRequestId) + 1);

    const int32_t id = entry.request.requestId;
    if (!url)
    {
        // A bad address is reported by Update like other failures, so the end of a request is not
        // announced from within AddRequest.
        EndHttpRequest(entry.request, HTTP_NOT_CONNECTED, CURLE_UNSUPPORTED_PROTOCOL);
        return id;
    }
    if (!m_consumer)
        m_consumer = std::make_unique<CConsumer>();
    m_consumer->Add(entry);
    return id;
}

void CCurlHttpRequestManager::Update()
{
    // Callbacks add requests; those that fail at once have their turn in the next frame.
    std::list<SEntry> over;
    for (auto it = m_requests.begin(); it != m_requests.end();)
    {
        // Advanced before the splice, which moves the node to the other list and would take the
        // iterator with it.
        const auto entry = it++;
        if (IsHttpRequestOver(entry->request))
            over.splice(over.end(), m_requests, entry);
    }
    // Loops over the local list only, so callbacks can add requests freely. What callbackOwner
    // holds is released when this list goes, after the last callback.
    for (SEntry& entry : over)
    {
        // The manager lets go of the file before the callback runs, so only other owners can still
        // hold it by then.
        entry.request.outputFile.reset();
        if (!entry.callback)
            continue;
        if (entry.request.state == HTTP_SUCCEEDED)
            entry.callback->OnHttpRequestComplete(entry.request);
        else
            entry.callback->OnHttpRequestFailed(entry.request);
    }
}
