/*
 * Keeps the application's identity for signed requests; Init also selects the live hosts, where
 * before it the environment has none.
 */
#include "Framework/Networking/QZAPI/QZSession.h"

#include "Framework/Console/ConsoleVariable.h"

namespace
{

ConsoleVariable s_sessionLogging("zarp.session.logging", "Flag if we should allow ZaRP session logging", "0");

} // namespace

void QZSession::Init(int32_t appID, int32_t skuID, const std::string& appKey)
{
    m_appID = appID;
    m_skuID = skuID;
    m_appKey = appKey;
    m_environment = QZEnvironmentLive;
}
