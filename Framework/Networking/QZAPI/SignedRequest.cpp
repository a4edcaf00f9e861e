/*
 * Puts a payload, the session id, device id, application ids, a fresh nonce and a signature into
 * one JSON envelope and sends that as the request. SendSignedRequestToPath only finds the host for
 * the session's environment and passes on to SendSignedRequest, which takes identity and key from
 * the QZManager singleton.
 */
#include "Framework/Networking/QZAPI/SignedRequest.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/QZMessages.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/clock.h"

std::string MakeRequestNonce(uint64_t first, uint64_t second)
{
    static uint64_t s_counter = 0;
    // With 5 and 9 the first call gives "0:5:9" and the next "1:5:9". The counter starts at 0
    // again in each run, so across runs only the two numbers differ.
    return StringHelper::Format("%llu:%llu:%llu", s_counter++, first, second);
}

std::string MakeRequestSignature(const std::string& session, const std::string& key, const std::string& data,
                                 const std::string& nonce)
{
    // The parts are joined in this order without separators; any other order gives another digest.
    return MD5Hex(session + key + data + nonce);
}

bool VerifyResponseSignature(const std::string& key, const std::string& message, const std::string& signature)
{
    return !key.empty() && HMACSHA1Hex(key, message) == signature;
}

int32_t SendSignedRequest(const std::string& url, eHttpMethod method, const std::string& data, IHttpCallback* callback,
                          int32_t timeout, int32_t lowSpeedTime)
{
    QZManager& manager = QZManager::GetInstance();
    QZMessageRequest envelope;
    envelope.session = manager.GetSession().GetSessionID();
    envelope.device = GetFallbackUserID();
    envelope.appID = manager.GetAppID();
    envelope.skuID = manager.GetSkuID();
    envelope.data = data;
    envelope.nonce = MakeRequestNonce(static_cast<uint64_t>(manager.GetCreationTime()), GetBootTimeMilliseconds());
    // Must come after data and nonce are filled in, since it signs the envelope's own copies.
    envelope.sig = MakeRequestSignature(envelope.session, manager.GetAppKey(), envelope.data, envelope.nonce);
    constexpr int32_t c_lowSpeedLimit = 1024; // bytes a second
    return SendHttpRequest(url, {}, QZJSON::ToString(envelope), "", method, callback, 0, timeout == -1 ? 15 : timeout,
                           c_lowSpeedLimit, lowSpeedTime == -1 ? 10 : lowSpeedTime);
}

int32_t SendSignedRequestToPath(const std::string& path, eHttpMethod method, const std::string& data,
                                IHttpCallback* callback, int32_t timeout)
{
    const int32_t environment = QZManager::GetInstance().GetSession().GetEnvironment();
    // One value serves both limits: 30 gives 30 and 30, but -1 gives 15 and 10.
    return SendSignedRequest(GetQZApiHost(environment) + path, method, data, callback, timeout, timeout);
}
