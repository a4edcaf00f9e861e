#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"

#include <deque>

// Where the messages for the co-op partner wait until a connection takes them.
class CLegacyNetworkQueue
{
public:
    void Send(const CNetworkMessage& message) { m_sendList.push_back(message); }
    const std::deque<CNetworkMessage>& GetSendList() const { return m_sendList; } // the oldest first

private:
    std::deque<CNetworkMessage> m_sendList;
};
