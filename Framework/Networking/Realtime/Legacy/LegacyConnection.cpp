/*
 * Runs one connection from the connect attempt to its cleanup. The socket connects on its own
 * thread, and PollConnect must see that thread's result before data can flow. Received bytes pass
 * through m_received, which gives whole messages to the delegate; outgoing messages are encoded at
 * once and wait in m_sendList until FlushSend gets them out. Failures while reading or sending
 * only set a status and its text, without telling the delegate.
 */
#include "Framework/Networking/Realtime/Legacy/LegacyConnection.h"

#include "Framework/Networking/Realtime/Framing.h"

#include <array>

CNetMgrImpl::CConnection::CConnection(uint64_t id, eRealtimeProtocol protocol, const SNetworkHost& host,
                                      IConnectionDelegate* delegate)
    : m_id(id), m_protocol(protocol), m_host(host), m_delegate(delegate), m_received(id)
{
}

void CNetMgrImpl::CConnection::SetStatus(eConnectionStatus status, const char* text)
{
    m_status = status;
    m_statusText = text;
}

void CNetMgrImpl::CConnection::Report(eConnectionStatus status)
{
    if (m_delegate)
        m_delegate->ConnectionStateChanged_(m_id, status);
}

// Connecting

void CNetMgrImpl::CConnection::StartConnect(uint32_t attempt, std::optional<float> timeout)
{
    SetStatus(eConnectionStatus::Connecting);
    // On a first connect m_socket is still null during this report, so whatever a delegate can set
    // off from here must cope with that, as Cleanup does.
    Report(m_status);
    m_socket = std::make_unique<CLegacySocket>(m_host, attempt, timeout);
    Log("Attempting connection");
}

void CNetMgrImpl::CConnection::PollConnect()
{
    const CLegacySocket::SConnectResult* const result = m_socket->GetConnectResult();
    if (!result)
        return;
    // Passed as an argument, since a percent sign in the text would otherwise be read as a format.
    for (const std::string& line : result->log)
        Log("%s", line);
    m_socketIsUp = result->error.empty();
    if (!m_socketIsUp)
        Log("ERROR: Can't connect (%s)", result->error);
    SetStatus(m_socketIsUp ? eConnectionStatus::Connected : eConnectionStatus::ConnectionFailed);
    Report(m_status);
}

// A connect thread that still runs is interrupted but not waited for: the caller gets the socket
// and has to keep it until the thread has ended. In the other cases the socket is destroyed here
// and the result is null.
std::unique_ptr<CLegacySocket> CNetMgrImpl::CConnection::Cleanup()
{
    if (m_socket && !m_socket->GetConnectResult())
    {
        m_socket->Interrupt();
        Log("Connect() thread interrupted");
    }
    else if (m_status == eConnectionStatus::Connected)
    {
        const CLegacySocket::STransfer shutdown = m_socket->Shutdown();
        if (shutdown.error != CLegacySocket::eError::None)
            Log("ERROR: when shutting down socket: %s", shutdown.errorText);
    }
    Log("Cleaning up connection");
    // Asked again, because the thread may have ended since the first test.
    if (m_socket && m_socket->GetConnectResult())
        m_socket.reset();
    m_socketIsUp = false;
    SetStatus(eConnectionStatus::NotConnected);
    return std::move(m_socket);
}

// Receiving

uint32_t CNetMgrImpl::CConnection::Receive()
{
    constexpr size_t c_bytesPerRead = 4096;
    std::array<uint8_t, c_bytesPerRead> bytes;
    const CLegacySocket::STransfer read = m_socket->Read(bytes);
    if (read.bytes == 0)
    {
        HandleReadError(read);
        return 0;
    }

    // One read can complete no message or several, so a result of 0 does not mean that nothing has
    // arrived.
    uint32_t delivered = 0;
    for (const CNetworkMessage& message : m_received.Take(m_protocol, std::span(bytes).first(read.bytes)))
    {
        // Each message may change the delegate.
        if (!m_delegate)
        {
            Log("ERROR: No delegate set, received message has been dropped");
            continue;
        }
        m_delegate->MessageReceived(m_id, message);
        ++delivered;
    }
    return delivered;
}

void CNetMgrImpl::CConnection::HandleReadError(const CLegacySocket::STransfer& read)
{
    switch (read.error)
    {
    case CLegacySocket::eError::None:
    case CLegacySocket::eError::WouldBlock:
        return;
    case CLegacySocket::eError::EndOfStream:
        return SetStatus(eConnectionStatus::Disconnected, "client closed connection");
    case CLegacySocket::eError::Reset:
        return SetStatus(eConnectionStatus::Disconnected, "connection reset");
    case CLegacySocket::eError::NotConnected:
        return SetStatus(eConnectionStatus::Disconnected, "not connected");
    default:
        Log("Unhandled boost error when reading from socket %s:", read.errorText);
        return SetStatus(eConnectionStatus::Disconnected, "unhandled error");
    }
}

// Sending

bool CNetMgrImpl::CConnection::QueueMessage(const CNetworkMessage& message)
{
    if (m_protocol == eRealtimeProtocol::QZMultiV2)
        return false;
    m_sendList.push_back(m_protocol == eRealtimeProtocol::QZMultiV1 ? QZMulti::V1::EncodeMessage(message)
                                                                    : VEXA::EncodeMessage(message));
    return true;
}

// Time counts only while something waits. With a socket that takes nothing, the waits are 0.01,
// 0.02 and so on up to 2.56 seconds for nine attempts; after another 5.12 the tenth gives up,
// 10.23 seconds in all. Count and interval start afresh only when the list has become empty, so an
// attempt that sends just a part of it still counts.
uint32_t CNetMgrImpl::CConnection::FlushSend(float elapsedSeconds)
{
    if (m_sendList.empty())
        return 0;
    m_sinceSendAttempt += elapsedSeconds;
    if (m_sinceSendAttempt < m_retryInterval)
        return 0;
    m_sinceSendAttempt = 0.0;
    if (++m_sendAttempts > c_maxSendAttempts)
    {
        SetStatus(eConnectionStatus::Disconnected, "client will not ack");
        Log("Unreliable connection dropped");
        return 0;
    }

    m_retryInterval *= c_retryIntervalFactor;
    uint32_t sent = 0;
    for (; !m_sendList.empty() && SendPacket(m_sendList.front()); ++sent)
        m_sendList.pop_front();
    if (m_sendList.empty())
    {
        m_sendAttempts = 0;
        m_retryInterval = c_firstRetryInterval;
    }
    return sent;
}

bool CNetMgrImpl::CConnection::SendPacket(std::vector<uint8_t>& packet)
{
    // FlushSend counts an attempt made before the socket is up like any other.
    if (!m_socketIsUp)
    {
        Log("ERROR: Couldn't send data - %s", "not connected yet");
        return false;
    }
    const CLegacySocket::STransfer write = m_socket->Write(packet);
    switch (write.error)
    {
    case CLegacySocket::eError::None:
        // If 1000 of 1500 bytes went out, the other 500 stay at the front of the list, and the
        // next attempt goes on exactly there.
        packet.erase(packet.begin(), packet.begin() + static_cast<ptrdiff_t>(write.bytes));
        return packet.empty();
    case CLegacySocket::eError::WouldBlock:
        return false;
    case CLegacySocket::eError::BrokenPipe:
        Log("Broken pipe");
        SetStatus(eConnectionStatus::Disconnected, "broken pipe");
        // The packet is given up, so FlushSend takes it off the list and counts it.
        return true;
    default:
        Log("ERROR: Couldn't send data - %s", write.errorText);
        return false;
    }
}
