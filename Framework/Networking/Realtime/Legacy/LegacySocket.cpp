/*
 * Connects a TCP socket on a thread of its own and then lets the owner transfer bytes without
 * blocking. The constructor starts the thread, which resolves the name, connects and fills in the
 * result; setting threadEnded is its last step and hands everything over. The owner polls
 * GetConnectResult, and only a result with an empty error makes Read, Write and Shutdown usable.
 * Interrupt stops the shared io_context, which is how the destructor cuts a connect short before
 * it joins.
 */
#include "Framework/Networking/Realtime/Legacy/LegacySocket.h"

#include "Framework/Utilities/Core.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/system_info.h"

#include <atomic>
#include <thread>
#include <utility> // Asio needs it and does not include it

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>

struct CLegacySocket::SImpl
{
    using tcp = boost::asio::ip::tcp;

    void RunConnectThread(const SNetworkHost& host, uint32_t attempt, std::optional<float> timeout);
    tcp::endpoint Resolve(const SNetworkHost& host, uint32_t attempt);
    void Connect(const tcp::endpoint& endpoint, std::optional<float> timeout);
    static STransfer MakeTransfer(size_t bytes, const boost::system::error_code& error);

    // Declared before the socket and so destroyed after it, as the socket needs its context to the
    // end.
    boost::asio::io_context context;
    std::optional<tcp::socket> socket; // making one takes descriptors, which can fail
    SConnectResult result;
    std::atomic<bool> threadEnded = false; // hands the socket and the result over
    std::thread thread;
};

void CLegacySocket::SImpl::RunConnectThread(const SNetworkHost& host, uint32_t attempt, std::optional<float> timeout)
{
    SetThreadName("Net Connection");
    CCore::SetThreadID(THREAD_LEGACY_NETWORK);
    // An exception that left the thread function would end the process, so each failure becomes
    // the error text that the owner reads.
    try
    {
        Connect(Resolve(host, attempt), timeout);
    }
    catch (const std::exception& exception)
    {
        result.error = exception.what();
    }
    catch (...)
    {
        result.error = "unknown error";
    }
    CCore::ClearThreadID();
    // This must stay last: once the owner sees the flag, it reads the result and uses the socket
    // without a lock.
    threadEnded = true;
}

boost::asio::ip::tcp::endpoint CLegacySocket::SImpl::Resolve(const SNetworkHost& host, uint32_t attempt)
{
    std::vector<boost::asio::ip::address> addresses;
    for (const auto& entry : tcp::resolver(context).resolve(host.host, ""))
    {
        const boost::asio::ip::address& address = addresses.emplace_back(entry.endpoint().address());
        result.log.push_back(StringHelper::Format("DNS result was an %s address: %s", address.is_v4() ? "IPv4" : "IPv6",
                                                  address.to_string()));
    }
    // Without this check the remainder below would divide by zero.
    if (addresses.empty())
        throw boost::system::system_error(boost::asio::error::host_not_found);

    // With three addresses, attempts 0, 1, 2, 3 and 4 take the indices 0, 1, 2, 0 and 1, so a
    // retry with the next number gets past a dead address.
    const boost::asio::ip::address& chosen = addresses[attempt % addresses.size()];
    result.log.push_back("Proceeding with " + chosen.to_string());
    return {chosen, host.port};
}

void CLegacySocket::SImpl::Connect(const tcp::endpoint& endpoint, std::optional<float> timeout)
{
    // Catches an Interrupt that came during the lookup, before a socket is made for nothing.
    if (context.stopped())
        throw boost::system::system_error(boost::asio::error::operation_aborted);
    socket.emplace(context, endpoint.protocol());
    socket->non_blocking(true);
    socket->set_option(tcp::no_delay(true));
    socket->set_option(tcp::socket::keep_alive(true));

    // The context runs only here, so a handler that is left over is never called.
    boost::system::error_code outcome = boost::asio::error::timed_out;
    socket->async_connect(endpoint, [&outcome](const boost::system::error_code& error) { outcome = error; });
    // The connect is the context's only work, so both calls return as soon as it has finished. The
    // time-out is cut to whole milliseconds: 2.5 s gives 2500.
    if (timeout)
        context.run_for(std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::duration<float>(*timeout)));
    else
        context.run();
    if (outcome)
        throw boost::system::system_error(outcome);
}

CLegacySocket::STransfer CLegacySocket::SImpl::MakeTransfer(size_t bytes, const boost::system::error_code& error)
{
    if (!error)
        return {bytes, eError::None, {}};
    // Would-block is the normal answer of a non-blocking socket with nothing to do, so it carries
    // no text.
    if (error == boost::asio::error::would_block)
        return {0, eError::WouldBlock, {}};
    const eError kind = error == boost::asio::error::eof                ? eError::EndOfStream
                        : error == boost::asio::error::connection_reset ? eError::Reset
                        : error == boost::asio::error::not_connected    ? eError::NotConnected
                        : error == boost::asio::error::broken_pipe      ? eError::BrokenPipe
                                                                        : eError::Other;
    return {0, kind, error.message()};
}

CLegacySocket::CLegacySocket(const SNetworkHost& host, uint32_t attempt, std::optional<float> timeout)
    : m_impl(std::make_unique<SImpl>())
{
    try
    {
        // std::thread copies its arguments, so the thread's reference to the host does not depend
        // on the caller's object.
        m_impl->thread = std::thread(&SImpl::RunConnectThread, m_impl.get(), host, attempt, timeout);
    }
    catch (const std::system_error& error)
    {
        // A thread that cannot start looks to the owner like a connect that failed, so there is no
        // second path to handle.
        m_impl->result.error = error.what();
        m_impl->threadEnded = true;
    }
}

CLegacySocket::~CLegacySocket()
{
    Interrupt();
    // Joining is required even when the thread has ended: destroying a joinable std::thread
    // terminates the process.
    if (m_impl->thread.joinable())
        m_impl->thread.join();
}

const CLegacySocket::SConnectResult* CLegacySocket::GetConnectResult() const
{
    return m_impl->threadEnded ? &m_impl->result : nullptr;
}

// Stopping an io_context is allowed from another thread while it runs. It does not close a socket
// that is already connected.
void CLegacySocket::Interrupt()
{
    m_impl->context.stop();
}

CLegacySocket::STransfer CLegacySocket::Read(std::span<uint8_t> room)
{
    boost::system::error_code error;
    const size_t bytes = m_impl->socket->read_some(boost::asio::buffer(room.data(), room.size()), error);
    return SImpl::MakeTransfer(bytes, error);
}

// The system may take fewer bytes than offered; the count tells the caller where to go on.
CLegacySocket::STransfer CLegacySocket::Write(std::span<const uint8_t> bytes)
{
    boost::system::error_code error;
    const size_t written = m_impl->socket->write_some(boost::asio::buffer(bytes.data(), bytes.size()), error);
    return SImpl::MakeTransfer(written, error);
}

CLegacySocket::STransfer CLegacySocket::Shutdown()
{
    boost::system::error_code error;
    m_impl->socket->shutdown(SImpl::tcp::socket::shutdown_both, error);
    return SImpl::MakeTransfer(0, error);
}
