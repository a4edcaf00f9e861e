#pragma once

#include <cstdint>
#include <list>
#include <memory>
#include <string>

class IHttpCallback;
struct SHttpRequest;

// All HTTP traffic of the program. Requests are added and answered on the main thread; nothing of a transfer blocks it.
//
// AddRequest copies the request and returns at once. A worker runs the transfer, and an Update of some later frame
// hands the copy, now with the answer, to the callback's OnHttpRequestComplete or OnHttpRequestFailed.
class IHttpRequestManager
{
public:
    virtual ~IHttpRequestManager() = default;
    virtual void SetUserAgent(const std::string& userAgent) = 0;
    virtual void SetProxy(const std::string& host, int32_t port) = 0;
    virtual void Update() = 0;
    virtual int32_t AddRequest(const SHttpRequest& request, IHttpCallback* callback) = 0;
};

// The request manager over libcurl: one worker thread, started by the first request, runs every transfer. Certificates
// are checked. An address that is neither http nor https fails without a transfer, and no redirect leads out of https.
class CCurlHttpRequestManager : public IHttpRequestManager
{
public:
    CCurlHttpRequestManager();
    ~CCurlHttpRequestManager() override;

    void SetUserAgent(const std::string& userAgent) override;
    void SetProxy(const std::string& host, int32_t port) override;
    void Update() override;
    int32_t AddRequest(const SHttpRequest& request, IHttpCallback* callback) override;

private:
    class CConsumer; // the worker thread
    struct SEntry;   // a request, its callback and what the worker needs to run it

    std::list<SEntry> m_requests; // in the order they were added; the worker holds pointers into it
    std::string m_userAgent;
    std::string m_proxyHost;
    int32_t m_proxyPort = -1;
    int32_t m_nextRequestId = 1;
    std::unique_ptr<CConsumer> m_consumer;
};
