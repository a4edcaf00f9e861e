#pragma once

#include "Framework/Networking/Realtime/ConnectionStatus.h"
#include "Framework/Networking/Realtime/NetworkHost.h"
#include "Framework/Networking/Realtime/NetworkMessage.h"
#include "Framework/Networking/Realtime/PingMeter.h"

#include <deque>

struct SNetworkQueueSettings
{
    float receiveTimeout; // seconds
    float pingInterval;
    uint16_t maxMessageSize; // kept, not enforced
    bool disconnectOnReachabilityChange;
};

// What CLegacyNetworkQueue does alike over both connection managers: the lists, the ping samples, the dead-man switch
// and the rule of reachability. Nothing in here has a lock: it belongs to the main thread.
class CNetworkQueueImpl
{
public:
    explicit CNetworkQueueImpl(const SNetworkQueueSettings& settings);
    virtual ~CNetworkQueueImpl() = default;

    void Send(const CNetworkMessage& message) { m_sendList.push_back(message); }
    const std::deque<CNetworkMessage>& GetSendList() const { return m_sendList; }
    bool PopReceivedMessage(CNetworkMessage& message);
    bool PopPingSample(double& seconds) { return m_ping.PopSample(seconds); }
    void ClearLists();

    void Update(uint32_t frameNumber);
    void OnReachabilityChanged(eNetworkReachability reachability);

    virtual bool IsConnected() const = 0;
    virtual SNetworkHost GetConnectedHost() const = 0;
    virtual void Disconnect() = 0; // keeps the lists

protected:
    // The steps of an update in which the queue is connected. A message that is refused waits for the next one.
    virtual bool SendToConnection(const CNetworkMessage& message) = 0;
    virtual void AdvancePingTimer(float frameTime) = 0;

    // Both come just before the queue disconnects for that reason.
    virtual void LogReceiveTimeout() = 0;
    virtual void LogReachabilityChange(eNetworkReachability /*from*/, eNetworkReachability /*to*/) {}

    const SNetworkQueueSettings m_settings;
    std::deque<CNetworkMessage> m_receivedList; // the oldest first
    CPingMeter m_ping;
    float m_receiveTimer = 0.0f; // seconds since the last message

private:
    void AdvanceReceiveTimer(float frameTime);

    std::deque<CNetworkMessage> m_sendList;
    eNetworkReachability m_reachability = eNetworkReachability::Unknown; // the last one seen while connected
    uint32_t m_lastUpdateFrame = 0;
};
