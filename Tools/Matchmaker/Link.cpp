/*
 * Turns one socket into paced reads, delayed writes and a deadline, all asynchronous. Each handler
 * holds a shared pointer to the link, so the link outlives Close until the last of them has run;
 * it must be owned by a shared_ptr. Send queues a piece, SendNextPiece waits until the first is
 * due, and WritePiece writes it and starts the next, so one write at most is under way. Nothing is
 * locked: calls and handlers must share one thread.
 */
#include "Tools/Matchmaker/Link.h"

#include <boost/asio/write.hpp>

using boost::asio::ip::tcp;
using boost::system::error_code;

CLink::CLink(uint64_t id, tcp::socket socket, IDelegate& delegate)
    : m_id(id), m_socket(std::move(socket)), m_delegate(delegate), m_sendTimer(m_socket.get_executor()),
      m_deadline(m_socket.get_executor())
{
    error_code ignored;
    m_socket.set_option(tcp::no_delay(true), ignored);
    m_socket.set_option(tcp::socket::keep_alive(true), ignored); // finds a silent player whose machine is gone
}

void CLink::Read(size_t most)
{
    if (std::exchange(m_reading, true))
        return;
    m_socket.async_read_some(boost::asio::buffer(m_readBuffer, most),
                             [this, self = shared_from_this()](error_code error, size_t count)
                             {
                                 // Cleared first, so that the delegate can ask for the next read
                                 // from inside BytesReceived. That read reuses m_readBuffer, so
                                 // the span must be used up before.
                                 m_reading = false;
                                 if (error)
                                     End();
                                 else if (m_socket.is_open())
                                     m_delegate.BytesReceived(m_id, std::span(m_readBuffer, count));
                             });
}

void CLink::Send(std::vector<uint8_t> bytes, Duration delay)
{
    if (m_writeFailed)
        return;
    m_backlog += bytes.size();
    m_pieces.push_back({Clock::now() + delay, std::move(bytes)});
    // A longer queue is already moving. Order beats time: a piece without delay, sent after one
    // due in 100 ms, waits for it.
    if (m_pieces.size() == 1)
        SendNextPiece();
}

void CLink::FinishSending()
{
    m_finishing = true;
    if (m_pieces.empty())
        SendNextPiece();
}

void CLink::SendNextPiece()
{
    if (!m_pieces.empty())
    {
        m_sendTimer.expires_at(m_pieces.front().due);
        // The error does not matter: if Close cancelled the wait, the write fails on the closed
        // socket and its handler returns at once.
        m_sendTimer.async_wait([this, self = shared_from_this()](error_code) { WritePiece(); });
    }
    else if (error_code ignored; m_finishing)
        m_socket.shutdown(tcp::socket::shutdown_send, ignored);
}

// A failed write ends no link: what the other end said before it went is still to be read, and that read ends it. But
// it is the last write, for the system may never answer another.
void CLink::WritePiece()
{
    boost::asio::async_write(m_socket, boost::asio::buffer(m_pieces.front().bytes),
                             [this, self = shared_from_this()](error_code error, size_t)
                             {
                                 if (!m_socket.is_open())
                                     return;
                                 m_backlog -= m_pieces.front().bytes.size();
                                 m_pieces.pop_front();
                                 if (error)
                                 {
                                     m_writeFailed = true;
                                     m_backlog = 0;
                                     m_pieces.clear();
                                 }
                                 SendNextPiece();
                                 m_delegate.BacklogShrank(m_id);
                             });
}

void CLink::SetDeadline(Duration fromNow)
{
    // Moving the deadline from 5 to 30 seconds wakes the old wait, which finds the new expiry
    // still ahead and does nothing.
    m_deadline.expires_after(fromNow);
    m_deadline.async_wait(
        [this, self = shared_from_this()](error_code)
        {
            // A wait that has run out cannot be called off any more, so ask the timer itself.
            if (m_deadline.expiry() <= Clock::now())
                End();
        });
}

void CLink::ClearDeadline()
{
    m_deadline.expires_at(Clock::time_point::max());
}

void CLink::Close()
{
    error_code ignored;
    m_socket.close(ignored);
    m_sendTimer.cancel();
    ClearDeadline();
}

void CLink::End()
{
    // So LinkEnded is called at most once, and never after Close.
    if (!m_socket.is_open())
        return;
    Close();
    m_delegate.LinkEnded(m_id);
}
