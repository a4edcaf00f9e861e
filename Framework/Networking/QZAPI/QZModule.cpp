/*
 * Sends signed calls and brings each answer back to the handler of the request it belongs to.
 * SendRequest hands the HTTP layer a functor and files the request under its id; on completion
 * ProcessResponse takes it out again, parses the envelope, and lets FindQZError judge it. The
 * request is then either sent anew or its handler is called. DropPendingCalls cuts the link
 * between the functors and the module, which must happen before the module goes.
 */
#include "Framework/Networking/QZAPI/QZModule.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Networking/HTTP/HttpCallback.h"
#include "Framework/Networking/QZAPI/QZError.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/SignedRequest.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/StringHelper.h"

#include <optional>

namespace
{

QZError DescribeTransportError(const SHttpRequest& request, const QZMessageError& answer)
{
    // That there is no network, or no such host, is nobody's fault.
    if (request.errorClass == HTTP_OTHER_ERROR)
        ReportQZNetworkingError("HTTP:Error", request.GetErrorString(), request.url);
    const std::string& reason = answer.details.reason;
    return {QZModule::c_transportError, reason.empty() ? "HTTP Error: " + request.GetErrorString() : reason,
            answer.type, "", request.responseCode};
}

// With status 503 and no reason, "503" is reported and the error reads "Request Error: Http Code
// 503". With a reason and the type "X", "503 : X" is reported and the service's reason is kept
// word for word, as ProcessResponse compares it.
QZError DescribeHttpError(const SHttpRequest& request, const QZMessageError& answer)
{
    const std::string status = std::to_string(request.responseCode);
    const std::string& reason = answer.details.reason;
    if (reason.empty())
        ReportQZNetworkingError("HTTP:Request", status, request.url);
    else
        ReportQZNetworkingError("HTTP:Zarp", answer.type.empty() ? status : status + " : " + answer.type, request.url);
    return {QZModule::c_httpError, reason.empty() ? "Request Error: Http Code " + status : reason, answer.type, "", -1};
}

QZError DescribeUntrustedAnswer(const SHttpRequest& request, const QZMessageError& answer)
{
    const std::string reason = answer.details.reason.empty() ? "Invalid Payload" : answer.details.reason;
    ReportQZNetworkingError("HTTP:Security", reason, request.url);
    return {QZModule::c_untrustedAnswer, reason, answer.type, "", -1};
}

// The order matters: an exchange that broke off has no status to judge, and the signature is
// looked at only for a status of 200. The first check that fails names the error.
std::optional<QZError> FindQZError(const SHttpRequest& request, const QZMessageResponse& response)
{
    constexpr int32_t c_statusOk = 200;
    if (request.errorClass != HTTP_NO_ERROR)
        return DescribeTransportError(request, response.error);
    if (request.responseCode != c_statusOk)
        return DescribeHttpError(request, response.error);
    // An error that the service reports comes without a signature and ends here too.
    if (!VerifyResponseSignature(QZManager::GetInstance().GetAppKey(), response.data, response.sig))
        return DescribeUntrustedAnswer(request, response.error);
    return {};
}

} // namespace

QZModule::~QZModule()
{
    DropPendingCalls();
}

void QZModule::DropPendingCalls()
{
    // A functor can outlive the module, and its function holds the module's address, so the
    // function is cleared. The pointer is weak, as a functor may already be gone.
    for (const auto& [id, request] : m_pending)
        if (const auto functor = request.functor.lock())
            functor->function = nullptr;
    m_pending.clear();
}

int32_t QZModule::SendRequest(QZPendingRequest request)
{
    const auto functor = std::make_shared<HttpCallbackFunctor>();
    functor->function = [this](const SHttpRequest& completed) { ProcessResponse(completed); };
    // The HTTP layer gets only a bare pointer, so the functor owns itself to stay alive after this
    // method returns.
    functor->self = functor;
    request.functor = functor;
    const int32_t id = request.target.isFullUrl ? SendSignedRequest(request.target.text, request.method, request.data,
                                                                    functor.get(), request.timeout, request.timeout)
                                                : SendSignedRequestToPath(request.target.text, request.method,
                                                                          request.data, functor.get(), request.timeout);
    // ProcessResponse finds the request by this id, so it must be filed before the completion
    // arrives.
    if (id)
        m_pending[id] = std::move(request);
    else
        functor->self.reset();
    // On the path of id 0 no completion will come, so the functor's hold on itself was released
    // above; otherwise it would never be freed.
    return id;
}

void QZModule::ProcessResponse(const SHttpRequest& completed)
{
    constexpr int32_t c_mostRetries = 10;
    // Taken out of the map first, so that a handler may send or drop calls without touching the
    // request it is running from.
    auto pending = m_pending.extract(completed.requestId);
    if (!QZAssert(!pending.empty(), "Expected valid HTTP functor when processing response"))
        return;
    QZPendingRequest& request = pending.mapped();

    QZMessageResponse response;
    QZJSON::TryParseFromString(response, completed.GetResponseBody());
    const std::optional<QZError> error = FindQZError(completed, response);
    // The count travels with the request: after the first sending come up to 10 more, 11 in all.
    // Each gets a new id and goes out at once.
    if (error && error->reason == "ERR_API_IS_NOT_AVAILABLE" && request.retryCount < c_mostRetries)
    {
        ++request.retryCount;
        SendRequest(std::move(request));
        return;
    }
    // The error and the answer are locals here, so a handler must copy what it wants to keep.
    request.handler(error ? &*error : nullptr, response);
}
