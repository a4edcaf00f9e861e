#pragma once

#include "Framework/Networking/Realtime/Connections/ConnectionDelegate.h"
#include "Framework/Networking/Realtime/Connections/ConnectionMap.h"
#include "Framework/Networking/Realtime/Connections/Transport/Context.h"
#include "Framework/Utilities/StringHelper.h"

#include <atomic>
#include <list>
#include <thread>

class CEventManager;
class CNetworkConfig;

// The newer road to another machine: connections over TCP or UDP, made and served by a thread of the manager's own.
// Each belongs to one delegate, and is named by a number that is never 0 and never used again.
//
//     manager = std::make_shared<CConnectionManager>(events);
//     manager->StartNetworkThread();
//     manager->Connect(id, &delegate, host, "");      later, on the network thread: ConnectionOpened or ...Failed
//     delegate.SendMessage(id, hello);                once it is open
//     manager->UpdateDelegates();                     once a frame: MessageReceived
//     manager->Shutdown();
//
// A message goes from the delegate's send queue through the connection's delivery queue into its ring of packets, from
// which each sending pass, 80 a second, writes one. What arrives is decoded at once and waits in the delegate's receive
// queue. A connection ends in one of two ways. Closed, it loses its socket but keeps its queues, and can be
// reconnected. Condemned, it is dead, and destroyed within a second.
//
// One recursive lock guards everything here, and is held while delegates are called. Any thread may call, but where a
// function says otherwise.
class CConnectionManager : public std::enable_shared_from_this<CConnectionManager>
{
public:
    explicit CConnectionManager(CEventManager* eventManager);
    ~CConnectionManager();

    // The thread keeps the manager alive until Shutdown.
    void StartNetworkThread();
    // Hangs up, gives what is unsent or unanswered a second at most, condemns the rest and joins the thread. Does
    // nothing on the network thread. Not from a delegate's report either: the thread needs the lock to end.
    void Shutdown();

    // Main thread: the host is rewritten by the product's settings. The id is stored before any report can come.
    void Connect(uint64_t& connectionID, IConnectionDelegate* delegate, SNetworkHost host, const std::string& sessionID,
                 Transport::eMethod method = Transport::eMethod::TCP,
                 eRealtimeProtocol protocol = eRealtimeProtocol::VEXA);
    // Gives a closed client connection a new socket. With QZMultiV2 over UDP no message is lost or repeated; the
    // other protocols know no session, and report ConnectionOpened again.
    bool Reconnect(uint64_t connectionID);
    // The listener lives as long as its delegate.
    void Listen(IConnectionDelegate* delegate, const SNetworkHost& localHost, Transport::eMethod method,
                eRealtimeProtocol protocol);
    uint16_t GetListeningPort(const IConnectionDelegate* delegate) const; // 0 until it listens

    // The connection moves with its waiting messages. The new delegate hears ConnectionAccepted, and ConnectionClosed
    // at once when it is closed already; the former one hears nothing. False when there is no such connection.
    bool SetConnectionDelegate(uint64_t connectionID, IConnectionDelegate* delegate);

    // Also calls off a connect that is under way.
    void CloseConnection(uint64_t connectionID);
    // For good. The peer of a QZMultiV2 connection over UDP is told first.
    void CloseConnectionBySession(const std::string& sessionID);

    // Hands the received messages to their delegates. The network thread does that too, unless it is told not to.
    void UpdateDelegates();
    void SetUpdateDelegatesOnNetworkThread(bool update) { m_updateDelegatesOnNetworkThread = update; }

    // The operation is called on the network thread when the period has passed.
    void AddScheduledOperation(float periodSeconds, bool repeat, std::function<void()> operation);

    eDisconnectReason GetDisconnectReason(uint64_t connectionID) const;
    void SetDisconnectReason(uint64_t connectionID, eDisconnectReason reason);
    bool GetConnectionHost(SNetworkHost& host, uint64_t connectionID) const;
    bool IsClosingUdpConnection(uint64_t connectionID) const;
    Transport::Context& GetTransport(bool udp) { return udp ? m_udp : m_tcp; }

    // Writes "time > (id : host) message".
    template <class... Arguments>
    void LogConnection(uint64_t connectionID, const char* format, const Arguments&... arguments) const
    {
        if (format)
            WriteConnectionLog(connectionID, StringHelper::Format(format, arguments...));
    }

    // For IConnectionDelegate. Tracking asks the next pass to look at the delegate's queue for a connection of its own.
    void TrackSendingDelegate(uint64_t connectionID, const IConnectionDelegate* delegate);
    void TrackReceivingDelegate(uint64_t connectionID, const IConnectionDelegate* delegate);
    void UnregisterDelegate(const IConnectionDelegate* delegate);

private:
    struct SListener
    {
        IConnectionDelegate* delegate;
        SNetworkHost localHost;
        bool udp;
        eRealtimeProtocol protocol;
        Transport::Listener handle = {}; // its id is 0 until the network thread has begun with it
    };

    struct SSending
    {
        bool writeInFlight = false;
        int32_t attempts = 0; // passes that found that write still under way
    };

    struct SScheduledOperation
    {
        bool repeat;
        float period;
        float remaining;
        std::function<void()> callback;
    };

    // What other threads have closed, for the network thread to delete.
    struct SCloseList
    {
        std::vector<Transport::Connection> connections;
        std::vector<Transport::Listener> listeners;
    };

    // All below expect the lock to be held, except for the thread, its timers' tasks and the callbacks (...CB).
    CConnection* FindLiveConnection(uint64_t connectionID) const;
    IConnectionDelegate* FindDelegate(uint64_t connectionID) const;
    SListener* FindListener(uint64_t listenerID);
    SCloseList& GetCloseList(bool udp) { return udp ? m_udpCloseList : m_tcpCloseList; }
    void Condemn(CConnection& connection, IConnectionDelegate* delegateToTell = nullptr);
    void CondemnFor(eDisconnectReason reason, CConnection& connection, IConnectionDelegate* delegateToTell = nullptr);
    void EndSession(CConnection& connection);
    bool FlushDelegateReceive(uint64_t connectionID, IConnectionDelegate& delegate);
    void RequestSocket(CConnection& connection);
    void WriteConnectionLog(uint64_t connectionID, const std::string& message) const;
    bool IsNetworkThread() const;

    // ConnectionManagerThread.cpp: the loop and its periodic tasks.
    [[nodiscard]] std::unique_lock<std::recursive_mutex> LockOnNetworkThread();
    void _NetworkThread();
    void _NetworkThread_RunAsyncOps();
    void _NetworkThread_ProcessPendingConnections();
    void _NetworkThread_ProcessPendingListeners();
    void _NetworkThread_RunScheduledOperations();
    void _NetworkThread_UpdateDelegates();
    void _NetworkThread_UpdateTrackedSendingDelegates();
    bool _NetworkThread_Send(CConnection& connection, IConnectionDelegate& delegate, SSending& sending);
    void _NetworkThread_CleanGarbage();
    void _NetworkThread_DeleteClosed();
    void _NetworkThread_StopWhenDone();

    // ConnectionManagerCallbacks.cpp: what the transports report.
    void _NetworkThread_ConnectCB(bool udp, const Transport::Error& error, const Transport::Connection& handle);
    void _NetworkThread_ListenCB(bool udp, const Transport::Error& error, const Transport::Listener& handle);
    void _NetworkThread_AcceptCB(bool udp, const Transport::Error& error, const Transport::Listener& listener,
                                 const Transport::Connection& handle, const SNetworkHost& peer);
    void _NetworkThread_ReadCB(const Transport::Error& error, const Transport::Connection& handle);
    void _NetworkThread_WriteCB(const Transport::Error& error, const Transport::Connection& handle, uint32_t written);
    void StartReading(CConnection& connection, const Transport::Connection& handle);
    void ReportFailure(CConnection& connection, IConnectionDelegate& delegate);
    void ReportReady(CConnection& connection, IConnectionDelegate& delegate);
    void AdoptSession(CConnection& connection);
    void CloseBrokenConnection(CConnection& connection);
    bool CondemnIfHungUp(CConnection& connection);

    Transport::EventLoopSlot m_eventLoop;
    Transport::Context m_tcp{m_eventLoop, Transport::eMethod::TCP};
    Transport::Context m_udp{m_eventLoop, Transport::eMethod::UDP};
    std::unique_ptr<CNetworkConfig> m_config; // null without an event manager
    std::atomic<bool> m_running = false;
    std::atomic<bool> m_stopRequested = false;
    std::atomic<bool> m_updateDelegatesOnNetworkThread = true;
    std::atomic<std::thread::id> m_threadID;
    std::thread m_thread;

    mutable std::recursive_mutex m_connectionsLock;
    CConnectionMap m_connections;
    std::map<uint64_t, IConnectionDelegate*> m_delegates; // every connection that is not condemned has one
    std::vector<uint64_t> m_pendingConnections;
    std::vector<SListener> m_listeners;
    std::map<uint64_t, SSending> m_sending;
    std::set<uint64_t> m_receiving;
    SCloseList m_tcpCloseList;
    SCloseList m_udpCloseList;
    std::list<SScheduledOperation> m_scheduledOperations;

    // The network thread's own.
    std::vector<Transport::Timer> m_timers;
    Transport::Timer m_graceTimer;
    bool m_graceIsOver = false;
};
