#pragma once

#include <functional>
#include <memory>

struct SHttpRequest;

// Receives the end of a request, on the main thread. The manager keeps a plain pointer: the callback must live until one
// of the two was called.
class IHttpCallback
{
public:
    virtual ~IHttpCallback() = default;
    virtual void OnHttpRequestComplete(const SHttpRequest& request) = 0;
    virtual void OnHttpRequestFailed(const SHttpRequest& request) = 0;
};

// Hands both ends to one function. With `self` set it keeps itself alive until it was called; an emptied function turns
// the end of a request into nothing.
class HttpCallbackFunctor : public IHttpCallback
{
public:
    std::function<void(const SHttpRequest&)> function;
    std::shared_ptr<HttpCallbackFunctor> self;

    void OnHttpRequestComplete(const SHttpRequest& request) override { Call(request); }
    void OnHttpRequestFailed(const SHttpRequest& request) override { Call(request); }

private:
    void Call(const SHttpRequest& request)
    {
        // The called function may destroy whoever made this functor.
        const std::shared_ptr<HttpCallbackFunctor> keep = std::move(self);
        const auto call = std::move(function);
        function = nullptr;
        if (call)
            call(request);
    }
};
