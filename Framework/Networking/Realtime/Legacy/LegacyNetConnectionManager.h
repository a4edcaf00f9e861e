#pragma once

#include "Framework/Networking/Realtime/ConnectionStatus.h"
#include "Framework/Networking/Realtime/NetworkHost.h"
#include "Framework/Networking/Realtime/NetworkMessage.h"
#include "Framework/Utilities/StringHelper.h"

#include <memory>
#include <string>

class CNetMgrImpl;

// The older road to another machine: outgoing TCP connections, each named by a number that is never 0 and never used
// again. A connection reports to its delegate:
//
//     id = manager.Connect(eRealtimeProtocol::VEXA, host, &delegate);    Connecting, before Connect returns
//     manager.Send(id, hello);                                           waits until the connection is up
//     manager.Update(frameTime);    once a frame                         Connected or ConnectionFailed, then messages
//     manager.Disconnect(id);                                            Disconnected, in the next Update
//
// All of it, the reports too, happens on the main thread. Only the wait for name and connection has a thread of its
// own, which shares nothing with the delegates. A delegate may call the manager from inside a report, but not Update.
class CLegacyNetConnectionManager
{
public:
    using eConnectionStatus = ::eConnectionStatus;

    enum class eConnectionType : int32_t
    {
        Outgoing,
        Incoming,
        Invalid
    };

    class IConnectionDelegate
    {
    public:
        // Ends the connections that are still bound to it, without a report.
        virtual ~IConnectionDelegate();

        // For connections that a listener accepts; this manager opens no listener.
        virtual void ConnectionAccepted(uint64_t /*connectionID*/, uint32_t, uint32_t) {}
        virtual void ConnectionStateChanged(uint64_t connectionID, eConnectionStatus status) = 0;
        virtual void MessageReceived(uint64_t connectionID, const CNetworkMessage& message) = 0;

        // The door through which the manager reports a status.
        void ConnectionStateChanged_(uint64_t connectionID, eConnectionStatus status)
        {
            ConnectionStateChanged(connectionID, status);
        }
    };

    CLegacyNetConnectionManager();
    ~CLegacyNetConnectionManager();
    CLegacyNetConnectionManager(const CLegacyNetConnectionManager&) = delete;
    CLegacyNetConnectionManager& operator=(const CLegacyNetConnectionManager&) = delete;

    // The manager of the process; null when there is none.
    static CLegacyNetConnectionManager* GetInstance();

    // Every connection speaks VEXA, whatever is asked for. The delegate may be null.
    uint64_t Connect(eRealtimeProtocol protocol, const SNetworkHost& host, IConnectionDelegate* delegate);
    // What still waits to be sent is dropped.
    void Disconnect(uint64_t connectionID);
    // False when the message should be offered again. One that has nowhere to go is logged and counts as sent.
    bool Send(uint64_t connectionID, const CNetworkMessage& message);
    // The former delegate hears NotConnected, the new one the connection's status.
    void SetConnectionDelegate(uint64_t connectionID, IConnectionDelegate* delegate);

    // Both are empty for a connection that is gone.
    SNetworkHost GetHost(uint64_t connectionID) const;
    std::string GetStatusText(uint64_t connectionID) const; // why it ended; ask while Disconnected is reported

    void Update(float elapsedSeconds);

    // Writes "time > (id : host) message".
    template <class... Arguments>
    static void LogConnection(uint64_t connectionID, const char* format, const Arguments&... arguments)
    {
        if (format)
            WriteConnectionLog(connectionID, StringHelper::Format(format, arguments...));
    }

private:
    static void WriteConnectionLog(uint64_t connectionID, const std::string& message);

    std::unique_ptr<CNetMgrImpl> m_impl;
};
