#pragma once

// For the sources of this folder only: the socket library costs every file that sees it many seconds.

#include "Framework/Networking/Realtime/Connections/Transport/Interface.h"

#include <utility> // Asio 1.74 forgets it

#include <atomic>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/basic_resolver.hpp>
#include <unordered_set>

namespace Transport
{

struct SEventLoop
{
    boost::asio::io_context context;
    std::atomic<uint64_t> lastConnectionID = 0;
    std::atomic<uint64_t> lastListenerID = 0;
    std::atomic<uint64_t> lastTimerID = 0;
};

// A record is held by its transport until it is deleted, and by every operation that is under way on it.
struct SConnectionRecord : std::enable_shared_from_this<SConnectionRecord>
{
    virtual ~SConnectionRecord() = default;

    Connection GetHandle() { return {id, weak_from_this()}; }
    void ReportRead(const Error& error = {});

    uint64_t id = 0;
    bool deleted = false;
    ByteRing* ring = nullptr;
    ReadCallback onRead;
};

struct SListenerRecord : std::enable_shared_from_this<SListenerRecord>
{
    virtual ~SListenerRecord() = default;

    Listener GetHandle() { return {id, weak_from_this(), port}; }
    void ReportAccept(const Error& error, const Connection& connection, const SNetworkHost& peer);

    uint64_t id = 0;
    bool deleted = false;
    uint16_t port = 0;
    AcceptCallback onAccept;
};

namespace Method
{

using ErrorCode = boost::system::error_code;

std::unique_ptr<Interface> CreateTCP(EventLoopSlot& slot);
std::unique_ptr<Interface> CreateUDP(EventLoopSlot& slot);

// What TCP and UDP do alike. Operations under way point to their transport: once one is destroyed, its loop must not
// run again.
class BoostAsio : public Interface
{
public:
    explicit BoostAsio(EventLoopSlot& slot);

    uint64_t GenerateConnectionID() override { return ++m_loop->lastConnectionID; }
    void Write(const Connection& connection, PacketRing* ring, WriteCallback onWrite) override;

    Timer StartTimer(double seconds, const TimerCallback& onTime) override;
    void StopTimer(Timer& timer) override;
    bool IsTimerRunning(const Timer& timer) const override;

    void Run() override { GetLoop().run(); }
    void Stop() override { GetLoop().stop(); }

    std::string GetStats(const Listener&) const override { return {}; }
    std::string GetStats(const Connection&) const override { return {}; }

protected:
    using SendHandler = std::function<void(const ErrorCode&, size_t bytesWritten)>;

    // The handler keeps the record and the packet alive.
    virtual void Send(SConnectionRecord& record, const std::vector<unsigned char>& packet, SendHandler onSent) = 0;

    boost::asio::io_context& GetLoop() { return m_loop->context; }
    uint64_t GenerateListenerID() { return ++m_loop->lastListenerID; }

    void Keep(std::shared_ptr<void> record) { m_records.insert(std::move(record)); }
    void Delete(const std::shared_ptr<SConnectionRecord>& record);
    void Delete(const std::shared_ptr<SListenerRecord>& record);

    // Null for a handle that is empty, deleted or of the other transport.
    template <class Record, class Handle> static std::shared_ptr<Record> Find(const Handle& handle)
    {
        const auto record = std::dynamic_pointer_cast<Record>(handle.record.lock());
        return record && !record->deleted ? record : nullptr;
    }

    // The handler gets an error or at least one endpoint.
    template <class Protocol, class Handler> void Resolve(const SNetworkHost& host, Handler handler)
    {
        using Resolver = boost::asio::ip::basic_resolver<Protocol>;
        const auto resolver = std::make_shared<Resolver>(GetLoop());
        // Without the default flag address_configured, which finds nothing on a machine that has only its loopback.
        resolver->async_resolve(
            host.address.empty() ? host.host : host.address, std::to_string(host.port), Resolver::numeric_service,
            [resolver, handler](const ErrorCode& error, const auto& found) { handler(error, found); });
    }

    template <class Endpoint> static SNetworkHost ToHost(const Endpoint& endpoint)
    {
        return {endpoint.address().to_string(), "", endpoint.port()};
    }
    static Error ToError(const ErrorCode& error) { return error ? Error{true, error.message()} : Error{}; }
    static bool IsTooManyOpenFiles(const ErrorCode& error);

private:
    std::shared_ptr<SEventLoop> m_loop; // outlives the sockets
    std::unordered_set<std::shared_ptr<void>> m_records;
};

} // namespace Method
} // namespace Transport
