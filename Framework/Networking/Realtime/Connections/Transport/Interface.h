#pragma once

#include "Framework/Networking/Realtime/NetworkHost.h"
#include "Framework/Networking/Realtime/RingBuffer.h"

#include <functional>
#include <memory>
#include <string>

// The sockets under CConnectionManager. An operation only starts its work; the outcome comes later, as a callback on
// the thread that is inside Run:
//
//     transport.Connect(transport.GenerateConnectionID(), host, [&](const Error& error, const Connection& connection) {
//         transport.Read(connection, &received, onBytes);
//         transport.Write(connection, &packets, onWritten);
//     });
//     transport.Run();
//
// A handle that a connect, listen or accept callback is given is the caller's to delete, also beside an error. After
// that no callback comes for it, and its copies do nothing. Only GenerateConnectionID may be called on another thread
// while the loop runs.
namespace Transport
{

struct SConnectionRecord;
struct SEventLoop;
struct SListenerRecord;
struct STimerRecord;

// Transports that are made on one slot share a loop and its counters. The last of them empties the slot.
using EventLoopSlot = std::weak_ptr<SEventLoop>;

struct Error
{
    bool failed = false;
    std::string message;
};

struct Connection
{
    uint64_t id = 0;
    std::weak_ptr<SConnectionRecord> record;

    // The id does not tell: a reconnect opens another socket under the same one.
    bool IsSameSocket(const Connection& other) const { return record.lock() == other.record.lock(); }
};

struct Listener
{
    uint64_t id = 0;
    std::weak_ptr<SListenerRecord> record;
    uint16_t port = 0; // the system's choice, where 0 was asked for
};

struct Timer
{
    uint64_t id = 0;
    std::weak_ptr<STimerRecord> record;
};

using ConnectCallback = std::function<void(const Error&, const Connection&)>;
using ReadCallback = std::function<void(const Error&, const Connection&)>;
using WriteCallback = std::function<void(const Error&, const Connection&, uint32_t bytesWritten)>;
using ListenCallback = std::function<void(const Error&, const Listener&)>;
using AcceptCallback = std::function<void(const Error&, const Listener&, const Connection&, const SNetworkHost& peer)>;
using TimerCallback = std::function<void()>;

class Interface
{
public:
    virtual ~Interface() = default;

    virtual uint64_t GenerateConnectionID() = 0; // from 1 on
    virtual void Connect(uint64_t connectionID, const SNetworkHost& host, ConnectCallback onConnect) = 0;
    virtual void DeleteConnection(const Connection& connection) = 0;

    // Returns the listener's id.
    virtual uint64_t Listen(const SNetworkHost& host, ListenCallback onListen, AcceptCallback onAccept) = 0;
    virtual void DeleteListener(const Listener& listener) = 0;

    // From now on what arrives goes into the ring, which is borrowed until DeleteConnection.
    virtual void Read(const Connection& connection, ByteRing* ring, ReadCallback onRead) = 0;
    // Sends the packet at the ring's cursor. Removing it afterwards is the caller's business.
    virtual void Write(const Connection& connection, PacketRing* ring, WriteCallback onWrite) = 0;

    // Calls until it is stopped, each time that long after the former call has returned.
    virtual Timer StartTimer(double seconds, const TimerCallback& onTime) = 0;
    virtual void StopTimer(Timer& timer) = 0;
    virtual bool IsTimerRunning(const Timer& timer) const = 0;

    // Returns when the shared loop has no work left, or after Stop.
    virtual void Run() = 0;
    virtual void Stop() = 0;
    // Ends the watch for silent connections, which is work that the loop never runs out of.
    virtual void StopTimeoutTimer() = 0;

    virtual std::string GetStats(const Listener& listener) const = 0;
    virtual std::string GetStats(const Connection& connection) const = 0;
};

} // namespace Transport
