#include "Framework/Networking/Realtime/Connections/Transport/AsioTransport.h"

#include "Framework/Utilities/Logger.h"

#include <array>
#include <boost/asio/ip/udp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <list>
#include <map>

namespace Transport::Method
{

using boost::asio::ip::udp;

// UDP has no connections. Here one is a remote endpoint: it opens with the first datagram, or as soon as its address
// is known, and is given up when nothing has come from it for two ticks.
class UDP_BoostAsio final : public BoostAsio
{
public:
    explicit UDP_BoostAsio(EventLoopSlot& slot);

    void Connect(uint64_t connectionID, const SNetworkHost& host, ConnectCallback onConnect) override;
    void DeleteConnection(const Connection& connection) override;
    uint64_t Listen(const SNetworkHost& host, ListenCallback onListen, AcceptCallback onAccept) override;
    void DeleteListener(const Listener& listener) override;
    void Read(const Connection& connection, ByteRing* ring, ReadCallback onRead) override;
    void StopTimeoutTimer() override;
    using BoostAsio::GetStats;
    std::string GetStats(const Listener& listener) const override;

private:
    static constexpr std::chrono::seconds c_tickPeriod{30};
    static constexpr int32_t c_silentTicks = 2;

    struct SSocket
    {
        explicit SSocket(boost::asio::io_context& loop) : socket(loop) {}

        template <class Handler> void Receive(Handler handler)
        {
            socket.async_receive_from(boost::asio::buffer(datagram), sender, std::move(handler));
        }

        udp::socket socket;
        udp::endpoint sender;
        std::array<unsigned char, 65536> datagram; // room for any: what does not fit would be cut off
    };

    struct SListenerData;

    struct SConnectionData : SConnectionRecord
    {
        ~SConnectionData() override;
        SSocket& GetSocket();

        udp::endpoint remote;
        int32_t ticksLeft = c_silentTicks;
        std::unique_ptr<SSocket> ownSocket;      // of an outgoing connection
        std::shared_ptr<SListenerData> listener; // of an accepted one
    };

    struct SListenerData : SListenerRecord, SSocket
    {
        using SSocket::SSocket;

        std::map<udp::endpoint, std::weak_ptr<SConnectionData>> connections;
    };

    void Send(SConnectionRecord& record, const std::vector<unsigned char>& packet, SendHandler onSent) override;

    std::shared_ptr<SConnectionData> AddConnection(uint64_t connectionID, const udp::endpoint& remote);
    void OpenConnection(uint64_t connectionID, const udp::endpoint& remote, const ConnectCallback& onConnect);
    ErrorCode OpenListener(const std::shared_ptr<SListenerData>& listener, const udp::endpoint& endpoint);
    void ReceiveNext(const std::shared_ptr<SListenerData>& listener);
    void ReceiveNext(const std::shared_ptr<SConnectionData>& connection);
    void _Listen_ReceiveFrom(const std::shared_ptr<SListenerData>& listener, const ErrorCode& error, size_t size);
    void _Connect_ReceiveFrom(const std::shared_ptr<SConnectionData>& connection, const ErrorCode& error, size_t size);
    static void BufferReceivedData(SConnectionData& connection, const unsigned char* bytes, size_t size);

    void WaitForTick();
    void TimeOutSilentConnections();

    std::list<std::shared_ptr<SConnectionData>> m_watched;
    boost::asio::steady_timer m_tick;
    bool m_ticking = true;
};

std::unique_ptr<Interface> CreateUDP(EventLoopSlot& slot)
{
    return std::make_unique<UDP_BoostAsio>(slot);
}

UDP_BoostAsio::UDP_BoostAsio(EventLoopSlot& slot) : BoostAsio(slot), m_tick(GetLoop(), std::chrono::seconds(0))
{
    WaitForTick();
}

UDP_BoostAsio::SConnectionData::~SConnectionData()
{
    if (ownSocket && ownSocket->socket.is_open())
        QZLog("## UDP Transport - ERROR! Socket still open when cleaning up outgoing connection %llu", id);
}

UDP_BoostAsio::SSocket& UDP_BoostAsio::SConnectionData::GetSocket()
{
    return listener ? *listener : *ownSocket;
}

std::shared_ptr<UDP_BoostAsio::SConnectionData> UDP_BoostAsio::AddConnection(uint64_t connectionID,
                                                                             const udp::endpoint& remote)
{
    const auto connection = std::make_shared<SConnectionData>();
    connection->id = connectionID;
    connection->remote = remote;
    Keep(connection);
    m_watched.push_back(connection);
    return connection;
}

void UDP_BoostAsio::Connect(uint64_t connectionID, const SNetworkHost& host, ConnectCallback onConnect)
{
    Resolve<udp>(host,
                 [=, this](const ErrorCode& error, const udp::resolver::results_type& endpoints)
                 {
                     if (error)
                         onConnect(ToError(error), {connectionID, {}});
                     else
                         OpenConnection(connectionID, *endpoints.begin(), onConnect);
                 });
}

void UDP_BoostAsio::OpenConnection(uint64_t connectionID, const udp::endpoint& remote, const ConnectCallback& onConnect)
{
    auto ownSocket = std::make_unique<SSocket>(GetLoop());
    ErrorCode error;
    if (ownSocket->socket.open(remote.protocol(), error))
        return onConnect(ToError(error), {connectionID, {}});

    const auto connection = AddConnection(connectionID, remote);
    connection->ownSocket = std::move(ownSocket);
    ReceiveNext(connection);
    onConnect({}, connection->GetHandle());
}

void UDP_BoostAsio::DeleteConnection(const Connection& connection)
{
    const auto record = Find<SConnectionData>(connection);
    if (!record)
        return QZLog("## UDP Transport - ERROR! Connection data invalid");

    ErrorCode ignored;
    if (record->listener)
        record->listener->connections.erase(record->remote);
    else
        record->ownSocket->socket.close(ignored);
    m_watched.remove(record);
    Delete(record);
}

uint64_t UDP_BoostAsio::Listen(const SNetworkHost& host, ListenCallback onListen, AcceptCallback onAccept)
{
    const auto listener = std::make_shared<SListenerData>(GetLoop());
    listener->id = GenerateListenerID();
    listener->onAccept = std::move(onAccept);
    Resolve<udp>(host,
                 [=, this](ErrorCode error, const udp::resolver::results_type& endpoints)
                 {
                     if (!error)
                         error = OpenListener(listener, *endpoints.begin());
                     if (error)
                         return onListen(ToError(error), {listener->id, {}});
                     onListen({}, listener->GetHandle());
                     ReceiveNext(listener);
                 });
    return listener->id;
}

ErrorCode UDP_BoostAsio::OpenListener(const std::shared_ptr<SListenerData>& listener, const udp::endpoint& endpoint)
{
    try
    {
        listener->socket = udp::socket(GetLoop(), endpoint);
        listener->port = listener->socket.local_endpoint().port();
    }
    catch (const boost::system::system_error& failure)
    {
        return failure.code();
    }
    Keep(listener);
    return {};
}

void UDP_BoostAsio::DeleteListener(const Listener& listener)
{
    if (const auto record = Find<SListenerData>(listener))
    {
        ErrorCode ignored;
        record->socket.close(ignored);
        Delete(record);
    }
}

void UDP_BoostAsio::Read(const Connection& connection, ByteRing* ring, ReadCallback onRead)
{
    if (const auto record = Find<SConnectionData>(connection))
    {
        record->ring = ring;
        record->onRead = std::move(onRead);
    }
}

void UDP_BoostAsio::Send(SConnectionRecord& record, const std::vector<unsigned char>& packet, SendHandler onSent)
{
    auto& connection = dynamic_cast<SConnectionData&>(record);
    connection.GetSocket().socket.async_send_to(boost::asio::buffer(packet), connection.remote, std::move(onSent));
}

void UDP_BoostAsio::ReceiveNext(const std::shared_ptr<SListenerData>& listener)
{
    listener->Receive([=, this](const ErrorCode& error, size_t size) { _Listen_ReceiveFrom(listener, error, size); });
}

void UDP_BoostAsio::ReceiveNext(const std::shared_ptr<SConnectionData>& connection)
{
    connection->ownSocket->Receive([=, this](const ErrorCode& error, size_t size)
                                   { _Connect_ReceiveFrom(connection, error, size); });
}

void UDP_BoostAsio::_Listen_ReceiveFrom(const std::shared_ptr<SListenerData>& listener, const ErrorCode& error,
                                        size_t size)
{
    if (listener->deleted)
    {
        if (error != boost::asio::error::operation_aborted)
            QZLog("## UDP Transport - Invalid listener data in _Listen_ReceiveFrom callback (%s)", error.message());
        return;
    }

    const auto known = listener->connections.find(listener->sender);
    auto connection = known != listener->connections.end() ? known->second.lock() : nullptr;
    if (error)
    {
        if (connection)
            connection->ReportRead(ToError(error));
        else
            listener->ReportAccept(ToError(error), {}, ToHost(listener->sender));
        if (!IsTooManyOpenFiles(error))
            return;
        QZLog("## UDP Transport - Cannot accept connection as too many files are open in system");
        return ReceiveNext(listener);
    }

    if (!connection)
    {
        connection = AddConnection(GenerateConnectionID(), listener->sender);
        connection->listener = listener;
        listener->connections[listener->sender] = connection;
        // A Read from inside this callback is in time for the first datagram.
        listener->ReportAccept({}, connection->GetHandle(), ToHost(listener->sender));
    }
    BufferReceivedData(*connection, listener->datagram.data(), size);
    ReceiveNext(listener);
}

void UDP_BoostAsio::_Connect_ReceiveFrom(const std::shared_ptr<SConnectionData>& connection, const ErrorCode& error,
                                         size_t size)
{
    if (connection->deleted)
        return;
    if (error)
    {
        QZLog("## UDP Transport - An error occurred receiving data on UDP socket for connection %llu (%s)",
              connection->id, error.message());
        return connection->ReportRead(ToError(error));
    }
    if (connection->ownSocket->sender == connection->remote)
        BufferReceivedData(*connection, connection->ownSocket->datagram.data(), size);
    ReceiveNext(connection);
}

void UDP_BoostAsio::BufferReceivedData(SConnectionData& connection, const unsigned char* bytes, size_t size)
{
    if (size == 0)
        return QZLog("## UDP Transport - ERROR! Unexpected code path");
    if (!connection.ring)
        return;
    connection.ring->Write(bytes, size);
    connection.ticksLeft = c_silentTicks;
    connection.ReportRead();
}

void UDP_BoostAsio::WaitForTick()
{
    m_tick.async_wait(
        [this](const ErrorCode& cancelled)
        {
            if (cancelled || !m_ticking)
                return;
            m_tick.expires_at(m_tick.expiry() + c_tickPeriod);
            WaitForTick();
            TimeOutSilentConnections();
        });
}

void UDP_BoostAsio::TimeOutSilentConnections()
{
    // Over a copy: a callback may delete connections.
    for (const auto& connection : std::list(m_watched))
    {
        if (--connection->ticksLeft > 0)
            continue;
        m_watched.remove(connection);
        connection->ReportRead({true, "UDP connection timed out"});
    }
}

void UDP_BoostAsio::StopTimeoutTimer()
{
    m_ticking = false; // a tick that is due already is not cancelled
    m_tick.cancel();
}

std::string UDP_BoostAsio::GetStats(const Listener& listener) const
{
    if (const auto record = Find<SListenerData>(listener))
        return StringHelper::Format("Listener %llu has %zu transport connections", record->id,
                                    record->connections.size());
    return StringHelper::Format("ERROR! Invalid listener data passed to GetStats() - handle was %llu", listener.id);
}

} // namespace Transport::Method
