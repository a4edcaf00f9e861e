#pragma once

#include <chrono>
#include <deque>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>

// One accepted connection of the service. It reads only when it is asked to, so that a sender can be made to wait, and
// sends in order, each piece when it is due. It never calls its delegate from inside one of its own functions.
class CLink : public std::enable_shared_from_this<CLink>
{
public:
    using Duration = std::chrono::milliseconds;

    class IDelegate
    {
    public:
        virtual void BytesReceived(uint64_t link, std::span<const uint8_t> bytes) = 0;
        virtual void BacklogShrank(uint64_t link) = 0;
        // The other end is gone, or the deadline has passed. The link is closed, and says no more.
        virtual void LinkEnded(uint64_t link) = 0;

    protected:
        ~IDelegate() = default;
    };

    static constexpr size_t c_bytesPerRead = 4096;

    CLink(uint64_t id, boost::asio::ip::tcp::socket socket, IDelegate& delegate);

    // Asks for one BytesReceived, unless that has been done already.
    void Read(size_t most = c_bytesPerRead);
    void Send(std::vector<uint8_t> bytes, Duration delay = {});
    size_t GetBacklog() const { return m_backlog; } // bytes that Send was given and the system has not taken yet
    // Tells the other end, behind the backlog, that nothing more will come.
    void FinishSending();

    void SetDeadline(Duration fromNow);
    void ClearDeadline();
    void Close(); // without a word to the delegate

private:
    using Clock = std::chrono::steady_clock;

    struct SPiece
    {
        Clock::time_point due;
        std::vector<uint8_t> bytes;
    };

    void SendNextPiece();
    void WritePiece();
    void End();

    uint64_t m_id;
    boost::asio::ip::tcp::socket m_socket;
    IDelegate& m_delegate;
    boost::asio::steady_timer m_sendTimer;
    boost::asio::steady_timer m_deadline;
    uint8_t m_readBuffer[c_bytesPerRead];
    std::deque<SPiece> m_pieces; // the first is on its way
    size_t m_backlog = 0;
    bool m_reading = false;
    bool m_finishing = false;
    bool m_writeFailed = false;
};
