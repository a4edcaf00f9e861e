#pragma once

#include <functional>
#include <memory>
#include <utility>

struct SHttpRequest;

// Receives the end of a request, on the main thread. The callback must live until one of the two was called.
class IHttpCallback
{
public:
    virtual ~IHttpCallback() = default;
    virtual void OnHttpRequestComplete(const SHttpRequest& request) = 0;
    virtual void OnHttpRequestFailed(const SHttpRequest& request) = 0;

    // Asked when a request is added: the manager keeps what it gets until the request is over, or until it goes itself.
    virtual std::shared_ptr<IHttpCallback> TakeSelf() { return nullptr; }
};

// Hands both ends to one function. With `self` set it lives as long as its request; an emptied function turns the end
// of a request into nothing.
class HttpCallbackFunctor : public IHttpCallback
{
public:
    std::function<void(const SHttpRequest&)> function;
    std::shared_ptr<HttpCallbackFunctor> self;

    void OnHttpRequestComplete(const SHttpRequest& request) override { Call(request); }
    void OnHttpRequestFailed(const SHttpRequest& request) override { Call(request); }
    std::shared_ptr<IHttpCallback> TakeSelf() override { return std::move(self); }

private:
    void Call(const SHttpRequest& request)
    {
        // The called function may destroy whoever made this functor, and that empties it.
        if (const auto call = std::exchange(function, nullptr))
            call(request);
    }
};
