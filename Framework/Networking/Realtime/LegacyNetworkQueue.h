#pragma once

#include "Framework/Networking/Realtime/Legacy/LegacyNetConnectionManager.h"

#include <deque>
#include <memory>

class CConnectionManager;
class CNetworkQueueImpl;
class IConnectionDelegate;

// What a co-op game talks to: messages for the partner wait here until the connection takes them, his messages until
// the game does. The queue measures the ping, and hangs up on a partner who has been silent for too long. It runs over
// CLegacyNetConnectionManager or, when transitional, over CConnectionManager. Main thread only.
//
//     manager.SetConnectionDelegate(partnerID, queue.GetLegacyConnectionDelegate());
//     queue.Send(message);
//     queue.Update(frameNumber);
//     while (queue.PopReceivedMessage(message)) ...
class CLegacyNetworkQueue
{
public:
    static constexpr float c_receiveTimeout = 60.0f; // seconds
    static constexpr float c_pingInterval = 2.0f;
    static constexpr uint16_t c_maxMessageSize = 1446;

    explicit CLegacyNetworkQueue(std::shared_ptr<CConnectionManager> connectionManager = nullptr,
                                 float receiveTimeout = c_receiveTimeout, float pingInterval = c_pingInterval,
                                 uint16_t maxMessageSize = c_maxMessageSize, bool disconnectOnReachabilityChange = true,
                                 bool transitional = false);
    ~CLegacyNetworkQueue();

    // What to bind the partner's connection to. A transitional queue has only the second, any other only the first.
    CLegacyNetConnectionManager::IConnectionDelegate* GetLegacyConnectionDelegate();
    IConnectionDelegate* GetConnectionDelegate();

    // The message waits for an Update that finds the queue connected.
    void Send(const CNetworkMessage& message);
    const std::deque<CNetworkMessage>& GetSendList() const; // the oldest first
    // Gives nothing while the queue is not connected.
    bool PopReceivedMessage(CNetworkMessage& message);
    // A round trip in seconds, the oldest of the last ten.
    bool PopPingSample(double& seconds);
    // Forgets what a former partner left and what was meant for him: call it before a new one is bound.
    void ClearLists();

    bool IsConnected() const;
    SNetworkHost GetConnectedHost() const;
    void Disconnect(); // both lists are kept

    // Runs once for a frame number, with the frame time of g_GameTime.
    void Update(uint32_t frameNumber);
    void OnReachabilityChanged(eNetworkReachability reachability);

private:
    std::unique_ptr<CNetworkQueueImpl> m_impl; // never null
    bool m_transitional = false;
};
