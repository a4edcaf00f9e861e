#include "Framework/Networking/Realtime/Connections/Transport/AsioTransport.h"

#include <array>
#include <boost/asio/connect.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>

namespace Transport::Method
{

using boost::asio::ip::tcp;

class TCP_BoostAsio final : public BoostAsio
{
public:
    using BoostAsio::BoostAsio;

    void Connect(uint64_t connectionID, const SNetworkHost& host, ConnectCallback onConnect) override;
    void DeleteConnection(const Connection& connection) override;
    uint64_t Listen(const SNetworkHost& host, ListenCallback onListen, AcceptCallback onAccept) override;
    void DeleteListener(const Listener& listener) override;
    void Read(const Connection& connection, ByteRing* ring, ReadCallback onRead) override;
    void StopTimeoutTimer() override {}

private:
    struct SConnectionData : SConnectionRecord
    {
        explicit SConnectionData(tcp::socket ownSocket) : socket(std::move(ownSocket)) {}

        tcp::socket socket;
        std::array<unsigned char, 1024> buffer;
    };

    struct SListenerData : SListenerRecord
    {
        explicit SListenerData(boost::asio::io_context& loop) : acceptor(loop) {}

        tcp::acceptor acceptor;
    };

    void Send(SConnectionRecord& record, const std::vector<unsigned char>& packet, SendHandler onSent) override;

    std::shared_ptr<SConnectionData> AddConnection(uint64_t connectionID, tcp::socket socket);
    void ConnectToAny(uint64_t connectionID, const tcp::resolver::results_type& endpoints, ConnectCallback onConnect);
    ErrorCode OpenListener(const std::shared_ptr<SListenerData>& listener, const tcp::endpoint& endpoint);
    void AcceptNext(const std::shared_ptr<SListenerData>& listener);
    static void ReadNext(const std::shared_ptr<SConnectionData>& connection);
    static void OnRead(const std::shared_ptr<SConnectionData>& connection, const ErrorCode& error, size_t size);
    static void SetOptions(tcp::socket& socket);
};

std::unique_ptr<Interface> CreateTCP(EventLoopSlot& slot)
{
    return std::make_unique<TCP_BoostAsio>(slot);
}

std::shared_ptr<TCP_BoostAsio::SConnectionData> TCP_BoostAsio::AddConnection(uint64_t connectionID, tcp::socket socket)
{
    const auto connection = std::make_shared<SConnectionData>(std::move(socket));
    connection->id = connectionID;
    Keep(connection);
    return connection;
}

void TCP_BoostAsio::SetOptions(tcp::socket& socket)
{
    ErrorCode ignored; // a socket that is broken already fails its first read
    socket.set_option(tcp::no_delay(true), ignored);
    socket.set_option(tcp::socket::keep_alive(true), ignored);
}

void TCP_BoostAsio::Connect(uint64_t connectionID, const SNetworkHost& host, ConnectCallback onConnect)
{
    Resolve<tcp>(host,
                 [=, this](const ErrorCode& error, const tcp::resolver::results_type& endpoints)
                 {
                     if (error)
                         onConnect(ToError(error), {connectionID, {}});
                     else
                         ConnectToAny(connectionID, endpoints, onConnect);
                 });
}

void TCP_BoostAsio::ConnectToAny(uint64_t connectionID, const tcp::resolver::results_type& endpoints,
                                 ConnectCallback onConnect)
{
    const auto connection = AddConnection(connectionID, tcp::socket(GetLoop()));
    boost::asio::async_connect(connection->socket, endpoints,
                               [connection, onConnect](const ErrorCode& error, const tcp::endpoint&)
                               {
                                   if (!error)
                                       SetOptions(connection->socket);
                                   onConnect(ToError(error), connection->GetHandle());
                               });
}

void TCP_BoostAsio::DeleteConnection(const Connection& connection)
{
    if (const auto record = Find<SConnectionData>(connection))
    {
        ErrorCode ignored;
        record->socket.close(ignored);
        Delete(record);
    }
}

uint64_t TCP_BoostAsio::Listen(const SNetworkHost& host, ListenCallback onListen, AcceptCallback onAccept)
{
    const auto listener = std::make_shared<SListenerData>(GetLoop());
    listener->id = GenerateListenerID();
    listener->onAccept = std::move(onAccept);
    Resolve<tcp>(host,
                 [=, this](ErrorCode error, const tcp::resolver::results_type& endpoints)
                 {
                     if (!error)
                         error = OpenListener(listener, *endpoints.begin());
                     if (error)
                         return onListen(ToError(error), {listener->id, {}});
                     onListen({}, listener->GetHandle());
                     AcceptNext(listener);
                 });
    return listener->id;
}

ErrorCode TCP_BoostAsio::OpenListener(const std::shared_ptr<SListenerData>& listener, const tcp::endpoint& endpoint)
{
    try
    {
        listener->acceptor = tcp::acceptor(GetLoop(), endpoint, /*reuse_address=*/true);
        listener->port = listener->acceptor.local_endpoint().port();
    }
    catch (const boost::system::system_error& failure)
    {
        return failure.code();
    }
    Keep(listener);
    return {};
}

void TCP_BoostAsio::DeleteListener(const Listener& listener)
{
    if (const auto record = Find<SListenerData>(listener))
    {
        ErrorCode ignored;
        record->acceptor.close(ignored);
        Delete(record);
    }
}

void TCP_BoostAsio::AcceptNext(const std::shared_ptr<SListenerData>& listener)
{
    listener->acceptor.async_accept(
        [this, listener](const ErrorCode& error, tcp::socket socket)
        {
            if (listener->deleted)
                return;
            if (error)
                listener->ReportAccept(ToError(error), {}, {});
            else
            {
                SetOptions(socket);
                ErrorCode ignored;
                const SNetworkHost peer = ToHost(socket.remote_endpoint(ignored));
                listener->ReportAccept({}, AddConnection(GenerateConnectionID(), std::move(socket))->GetHandle(), peer);
            }
            if (!error || IsTooManyOpenFiles(error))
                AcceptNext(listener);
        });
}

void TCP_BoostAsio::Read(const Connection& connection, ByteRing* ring, ReadCallback onRead)
{
    if (const auto record = Find<SConnectionData>(connection))
    {
        record->ring = ring;
        record->onRead = std::move(onRead);
        ReadNext(record);
    }
}

void TCP_BoostAsio::ReadNext(const std::shared_ptr<SConnectionData>& connection)
{
    connection->socket.async_read_some(boost::asio::buffer(connection->buffer),
                                       [connection](const ErrorCode& error, size_t size)
                                       { OnRead(connection, error, size); });
}

void TCP_BoostAsio::OnRead(const std::shared_ptr<SConnectionData>& connection, const ErrorCode& error, size_t size)
{
    if (error && error != boost::asio::error::eof)
        return connection->ReportRead(ToError(error));
    if (size == 0)
        return connection->ReportRead({true, "Disconnected"});
    if (!connection->ring)
        return;
    if (connection->ring->Write(connection->buffer.data(), size).status == eRingStatus::Full)
        return connection->ReportRead({true, "Receive buffer overflowed"});
    if (!connection->onRead)
        return;
    ReadNext(connection);
    connection->ReportRead();
}

void TCP_BoostAsio::Send(SConnectionRecord& record, const std::vector<unsigned char>& packet, SendHandler onSent)
{
    boost::asio::async_write(dynamic_cast<SConnectionData&>(record).socket, boost::asio::buffer(packet),
                             std::move(onSent));
}

} // namespace Transport::Method
