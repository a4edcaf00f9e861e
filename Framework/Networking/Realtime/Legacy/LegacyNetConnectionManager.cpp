/*
 * Passes the public calls of the manager on to its implementation and keeps the pointer to the
 * manager of the process. Delegates and the connection log find the manager through that pointer,
 * so both must cope with its being null.
 */
#include "Framework/Networking/Realtime/Legacy/LegacyNetConnectionManager.h"

#include "Framework/Networking/Realtime/Legacy/NetMgrImpl.h"
#include "Framework/Utilities/Logger.h"

namespace
{
CLegacyNetConnectionManager* s_legacyManager = nullptr;
} // namespace

CLegacyNetConnectionManager::IConnectionDelegate::~IConnectionDelegate()
{
    // A delegate may outlive the manager. The derived part is already destroyed here, so the
    // implementation must only unbind and not report: the report functions are pure virtual in
    // this class.
    if (s_legacyManager)
        s_legacyManager->m_impl->DelegateDestroyed(this);
}

CLegacyNetConnectionManager::CLegacyNetConnectionManager() : m_impl(std::make_unique<CNetMgrImpl>())
{
    s_legacyManager = this;
}

CLegacyNetConnectionManager::~CLegacyNetConnectionManager()
{
    m_impl->CloseAll(); // while the log can still name their hosts
    // If another manager has been built since, the pointer is that one's and has to stay.
    if (s_legacyManager == this)
        s_legacyManager = nullptr;
}

CLegacyNetConnectionManager* CLegacyNetConnectionManager::GetInstance()
{
    return s_legacyManager;
}

uint64_t CLegacyNetConnectionManager::Connect(eRealtimeProtocol, const SNetworkHost& host,
                                              IConnectionDelegate* delegate)
{
    return m_impl->Connect(host, delegate);
}

void CLegacyNetConnectionManager::Disconnect(uint64_t connectionID)
{
    m_impl->Disconnect(connectionID);
}

bool CLegacyNetConnectionManager::Send(uint64_t connectionID, const CNetworkMessage& message)
{
    return m_impl->Send(connectionID, message);
}

void CLegacyNetConnectionManager::SetConnectionDelegate(uint64_t connectionID, IConnectionDelegate* delegate)
{
    m_impl->SetConnectionDelegate(connectionID, delegate);
}

SNetworkHost CLegacyNetConnectionManager::GetHost(uint64_t connectionID) const
{
    return m_impl->GetHost(connectionID);
}

std::string CLegacyNetConnectionManager::GetStatusText(uint64_t connectionID) const
{
    return m_impl->GetStatusText(connectionID);
}

void CLegacyNetConnectionManager::Update(float elapsedSeconds)
{
    m_impl->Update(elapsedSeconds);
}

void CLegacyNetConnectionManager::WriteConnectionLog(uint64_t connectionID, const std::string& message)
{
    // Being static, this also works without a manager; the host is then left empty, as it is for a
    // connection that is gone.
    const std::string host = s_legacyManager ? s_legacyManager->GetHost(connectionID).host : std::string();
    CLogger::GetInstance().PrintTimestamped("(%llu : %s) %s", connectionID, host, message);
}
