#pragma once

#include <cstdint>
#include <memory>
#include <string>

class IHttpCallback;
struct SHttpRequest;

// All HTTP traffic of the program. Requests are added and answered on the main thread; nothing of a transfer blocks it.
class IHttpRequestManager
{
public:
    virtual ~IHttpRequestManager() = default;
    virtual void SetUserAgent(const std::string& userAgent) = 0;
    virtual void SetProxy(const std::string& host, int32_t port) = 0;
    virtual void Update() = 0;
    virtual int32_t AddRequest(const SHttpRequest& request, IHttpCallback* callback) = 0;
};

// The request manager over libcurl: one worker thread, started by the first request, runs every transfer.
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
    void ConsumerThread();

    struct SState;
    std::unique_ptr<SState> m_state;
};
