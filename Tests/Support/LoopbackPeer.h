#pragma once

#include "Framework/Networking/Realtime/NetworkHost.h"

#include <gtest/gtest.h>

#include <functional>
#include <thread>
#include <utility>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>

// The other end of a TCP connection on this machine, which does only what the test tells it to.
class CLoopbackPeer
{
    using tcp = boost::asio::ip::tcp;

public:
    CLoopbackPeer()
    {
        m_acceptor.open(tcp::v4());
        m_acceptor.set_option(tcp::socket::receive_buffer_size(64 * 1024)); // so that the system does not grow it
        m_acceptor.bind({boost::asio::ip::address_v4::loopback(), 0});
        m_acceptor.listen(0);
        m_port = m_acceptor.local_endpoint().port();
    }

    SNetworkHost GetHost() const { return {"127.0.0.1", "", m_port}; }

    // For a connection that is up.
    void Accept() { m_acceptor.accept(m_socket); }
    // Takes the one place in the backlog: whoever comes next gets no answer at all.
    void NeverAnswer() { m_socket.connect(m_acceptor.local_endpoint()); }
    // Keeps the port, so that no other test gets it.
    void Refuse() { ::shutdown(m_acceptor.native_handle(), SHUT_RDWR); }
    void ListenAgain()
    {
        m_acceptor.close();
        m_acceptor = tcp::acceptor(m_context, {boost::asio::ip::address_v4::loopback(), m_port});
    }
    void HangUp() { m_socket.close(); }

    template <class Bytes> void Write(const Bytes& bytes) { boost::asio::write(m_socket, boost::asio::buffer(bytes)); }
    // All that has arrived since the connection was made.
    const std::string& Read()
    {
        while (const size_t available = m_socket.available())
        {
            std::string bytes(available, '\0');
            m_received.append(bytes, 0, m_socket.read_some(boost::asio::buffer(bytes)));
        }
        return m_received;
    }

private:
    boost::asio::io_context m_context;
    tcp::acceptor m_acceptor{m_context};
    tcp::socket m_socket{m_context};
    uint16_t m_port = 0;
    std::string m_received;
};

// Asks again and again, and gives the system time in between. False when it never came true.
inline bool PollUntil(const std::function<bool()>& isDone)
{
    for (int turn = 0; turn < 30000; ++turn)
    {
        if (isDone())
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
}
