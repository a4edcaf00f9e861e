#pragma once

#include "Framework/Networking/Realtime/Connections/MessageQueue.h"

#include <memory>
#include <string>

class CConnectionManager;

// Whoever talks over CConnectionManager. The five reports come on the network thread, or on the thread that closes a
// connection; messages on the thread that calls UpdateDelegates. All come one at a time, under the manager's lock: they
// may send and call the manager, but must not destroy their delegate, nor wait for a lock that another thread holds
// while it calls the manager.
//
// The most derived class calls Unbind in its destructor, before anything that a report uses goes away.
class IConnectionDelegate
{
public:
    virtual ~IConnectionDelegate() { Unbind(); }

    // Any thread. False for an empty message, and unless the connection has been reported as ready.
    bool SendMessage(uint64_t connectionID, const CNetworkMessage& message);

    // For the manager: each calls its namesake under this delegate's lock.
    void ConnectionOpened_(uint64_t connectionID);
    void ConnectionAccepted_(uint64_t connectionID);
    void ConnectionReconnected_(uint64_t connectionID, const std::string& sessionID);
    void ConnectionFailed_(uint64_t connectionID);
    void ConnectionClosed_(uint64_t connectionID);
    bool MessageReceived_(uint64_t connectionID, const CNetworkMessage& message);

    // For the manager too.
    void AddQueues(uint64_t connectionID);
    void RemoveQueues(uint64_t connectionID);
    void AdoptQueues(uint64_t oldID, uint64_t newID);
    void TransferQueuesTo(IConnectionDelegate& other, uint64_t connectionID);
    void SetConnectionManager(std::shared_ptr<CConnectionManager> manager);
    CMessageQueue& GetMessageQueue() { return m_messageQueue; }

protected:
    // Ends this delegate's connections and listeners without a report. None is running once it returns.
    void Unbind();

    virtual void ConnectionOpened(uint64_t connectionID) = 0;
    virtual void ConnectionAccepted(uint64_t connectionID) = 0; // from a listener, or from another delegate
    virtual void ConnectionReconnected(uint64_t connectionID, const std::string& sessionID) = 0;
    virtual void ConnectionFailed(uint64_t connectionID) = 0;
    virtual void ConnectionClosed(uint64_t connectionID) = 0;
    // Whether it was consumed. It is gone either way.
    virtual bool MessageReceived(uint64_t connectionID, const CNetworkMessage& message) = 0;

private:
    std::shared_ptr<CConnectionManager> m_boundManager;
    CMessageQueue m_messageQueue;
    std::recursive_mutex m_delegateLock; // after the manager's, never before it
};
