/*
 * Sends requests through one registered manager and puts their outcome into text.
 * SetHttpRequestManager has to come before SendHttpRequest, which fills in defaults and passes the
 * request on; without a manager it returns 0 and the callback is not called.
 */
#include "Framework/Networking/HTTP/HttpRequest.h"

#include "Framework/Networking/HTTP/CurlRequestData.h"
#include "Framework/Networking/HTTP/HttpRequestManager.h"
#include "Framework/Utilities/Encoding/Digest.h"

namespace
{

IHttpRequestManager* s_httpRequestManager = nullptr;

} // namespace

std::string SHttpRequest::GetErrorString() const
{
    // A request without transport data, such as one that is not over yet, gives the text for
    // CURLE_OK.
    const auto* const data = dynamic_cast<const CurlRequestData*>(transportData.get());
    return curl_easy_strerror(data ? data->result : CURLE_OK);
}

std::string SHttpRequest::GetResponseHeadersBase64() const
{
    // Headers a: 1 and b: 2 give "a,1,b,2," before encoding, in the order of their names.
    std::string text;
    for (const auto& [name, value] : responseHeaders)
        text += name + "," + value + ",";
    std::string encoded;
    return TryBase64Encode(text, encoded) ? encoded : "FAILED TO TRANSLATE HEADERS";
}

const char* GetHttpMethodName(eHttpMethod method)
{
    switch (method)
    {
    case HTTP_GET:
        return "GET";
    case HTTP_POST:
        return "POST";
    case HTTP_HEAD:
        return "HEAD";
    }
    return "UNKNOWN";
}

void SetHttpRequestManager(IHttpRequestManager* manager)
{
    s_httpRequestManager = manager;
}

int32_t SendHttpRequest(const std::string& url, const std::map<std::string, std::string>& headers,
                        const std::string& body, const std::string& callbackKey, eHttpMethod method,
                        IHttpCallback* callback, int32_t connectTimeout, int32_t timeout, int32_t lowSpeedLimit,
                        int32_t lowSpeedTime)
{
    if (!s_httpRequestManager)
        return 0;
    SHttpRequest request;
    request.callbackKey = callbackKey;
    request.url = url;
    request.body = body;
    request.method = method;
    request.contentType = HTTP_CONTENT_JSON;
    // Only 0 is replaced, so a negative value passes through. The timeout below keeps its 0, which
    // libcurl takes as no limit on the whole transfer.
    request.connectTimeout = connectTimeout ? connectTimeout : 15;
    request.timeout = timeout;
    request.lowSpeedLimit = lowSpeedLimit ? lowSpeedLimit : 1024;
    request.lowSpeedTime = lowSpeedTime ? lowSpeedTime : 10;
    request.requestHeaders = headers;
    return s_httpRequestManager->AddRequest(request, callback);
}
