#pragma once

#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZMessages.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

class HttpCallbackFunctor;
struct QZError;

// The base of the online API's modules: sends signed calls, keeps those in flight, and tells how each ended. A call
// that the service declares unavailable is sent again, ten times at most. When a module goes, its calls end unheard.
// Main thread only.
class QZModule
{
public:
    // Codes of the errors.
    static constexpr int32_t c_transportError = 2;
    static constexpr int32_t c_httpError = 3;
    static constexpr int32_t c_untrustedAnswer = 8;

    QZModule() = default;
    QZModule(const QZModule&) = delete;
    QZModule& operator=(const QZModule&) = delete;
    virtual ~QZModule();

    void DropPendingCalls(); // they end unheard

protected:
    // The error or null, and the answer, which may be empty or incomplete.
    template <class Answer> using Handler = std::function<void(const QZError*, const Answer&)>;

    static constexpr int32_t c_usualTimeout = -1;

    // Sends the data to the target and returns the request's id, or 0 when nothing was sent: nothing is called then.
    // The time-out is in seconds.
    template <class Answer>
    int32_t SendRequest(const QZRequestTarget& target, const std::string& data, Handler<Answer> handler,
                        eHttpMethod method = HTTP_POST, int32_t timeout = c_usualTimeout)
    {
        return SendRequest({target,
                            data,
                            [handler = std::move(handler)](const QZError* error, const QZMessageResponse& response)
                            {
                                Answer answer;
                                QZJSON::TryParseFromString(answer, response.data);
                                if (handler)
                                    handler(error, answer);
                            },
                            {},
                            method,
                            timeout});
    }

private:
    struct QZPendingRequest
    {
        QZRequestTarget target;
        std::string data;
        Handler<QZMessageResponse> handler;
        std::weak_ptr<HttpCallbackFunctor> functor;
        eHttpMethod method = HTTP_POST;
        int32_t timeout = c_usualTimeout;
        int32_t retryCount = 0;
    };

    int32_t SendRequest(QZPendingRequest request);
    void ProcessResponse(const SHttpRequest& completed);

    std::map<int32_t, QZPendingRequest> m_pending; // by request id
};
