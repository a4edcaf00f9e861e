#pragma once

#include <cstdint>
#include <ctime>
#include <map>
#include <memory>
#include <string>
#include <vector>

class IFile;
class IHttpCallback;
class IHttpRequestManager;

enum eHttpMethod : int32_t
{
    HTTP_GET = 0,
    HTTP_POST = 1,
    HTTP_HEAD = 2,
};

// Selects the Content-type header; any other value sends none.
enum eHttpContentType : int32_t
{
    HTTP_CONTENT_FORM = 0,
    HTTP_CONTENT_ATOM = 1,
    HTTP_CONTENT_JSON = 2,
    HTTP_CONTENT_TEXT = 3,
};

enum eHttpDestination : int32_t
{
    HTTP_MEMORY = 0, // the answer's body goes to responseBody
    HTTP_FILE = 1,   // ... to outputFile
};

enum eHttpRequestState : int32_t
{
    HTTP_QUEUED = 0,
    HTTP_RUNNING = 3,
    HTTP_SUCCEEDED = 4,
    HTTP_FAILED = 5,
};

enum eHttpErrorClass : int32_t
{
    HTTP_NO_ERROR = 0,
    HTTP_PROXY_NOT_RESOLVED = 1,
    HTTP_HOST_NOT_RESOLVED = 2,
    HTTP_NOT_CONNECTED = 3,
    HTTP_OTHER_ERROR = 4,
};

struct SHttpTimeoutOptions
{
    int32_t connectTimeout = 0; // seconds
    int32_t timeout = 0;        // seconds, the whole transfer
    int32_t lowSpeedLimit = 0;  // bytes a second ...
    int32_t lowSpeedTime = 0;   // ... kept up for so many seconds ends the transfer
};

// What the transport keeps with a request while it runs.
class IHttpRequestData
{
public:
    virtual ~IHttpRequestData() = default;
    virtual std::shared_ptr<IHttpRequestData> Clone() const = 0;
};

template <class T> class IHttpRequestData_CRTP : public IHttpRequestData
{
public:
    std::shared_ptr<IHttpRequestData> Clone() const override
    {
        return std::make_shared<T>(static_cast<const T&>(*this));
    }
};

// One exchange: what to send, and once it is over what came back. The manager works on a copy of its own and hands that
// to the callback.
struct SHttpRequest
{
    std::string userAgent; // set by the manager
    std::string callbackKey;
    std::string url;
    eHttpMethod method = HTTP_GET;
    eHttpContentType contentType = HTTP_CONTENT_FORM;
    eHttpDestination destination = HTTP_MEMORY;
    int32_t connectTimeout = 0;
    int32_t timeout = 0;
    int32_t lowSpeedLimit = 0;
    int32_t lowSpeedTime = 0;
    bool failOnError = false;
    std::shared_ptr<IFile> outputFile;
    std::map<std::string, std::string> requestHeaders;
    int32_t requestId = 0;
    std::clock_t queuedClock = 0;
    eHttpRequestState state = HTTP_QUEUED;
    int32_t responseCode = 0;
    eHttpErrorClass errorClass = HTTP_NO_ERROR;
    std::vector<uint8_t> responseBody;
    std::map<std::string, std::string> responseHeaders; // names in lower case, values without white space
    std::string body;
    std::shared_ptr<IHttpRequestData> transportData;

    std::string GetResponseBody() const { return std::string(responseBody.begin(), responseBody.end()); }
    std::string GetErrorString() const;
    std::string GetResponseHeadersBase64() const;
};

// "GET", "POST", "HEAD" or "UNKNOWN".
const char* GetHttpMethodName(eHttpMethod method);

// The manager that SendHttpRequest uses. The application registers its own and takes it back before it goes.
void SetHttpRequestManager(IHttpRequestManager* manager);

// Sends a request with the online client's defaults and returns its id, 0 when there is no request manager. A number of
// 0 among the last four means the default.
int32_t SendHttpRequest(const std::string& url, const std::map<std::string, std::string>& headers,
                        const std::string& body, const std::string& callbackKey, eHttpMethod method,
                        IHttpCallback* callback, int32_t connectTimeout, int32_t timeout, int32_t lowSpeedLimit,
                        int32_t lowSpeedTime);
