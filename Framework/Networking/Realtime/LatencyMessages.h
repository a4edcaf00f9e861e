#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"

namespace LegacyNet
{

// "ECHO": a stamp of the sender's clock. All times are milliseconds.
class CLatencyTestMessage : public CNetworkMessage
{
public:
    explicit CLatencyTestMessage(uint64_t sendTime = 0, uint32_t origin = 0, uint32_t lastPingTime = 0);
    bool Deserialize(const CNetworkMessage& received) override;

    uint64_t GetSendTime() const { return m_sendTime; }
    uint32_t GetOrigin() const { return m_origin; }             // tells one's own test from the other side's
    uint32_t GetLastPingTime() const { return m_lastPingTime; } // 0 from a peer who leaves it out

private:
    uint64_t m_sendTime;
    uint32_t m_origin;
    uint32_t m_lastPingTime;
};

// "ECHR": the receiver's clock minus the stamp of a test.
class CLatencyReportMessage : public CNetworkMessage
{
public:
    explicit CLatencyReportMessage(uint64_t pingTime = 0);
    bool Deserialize(const CNetworkMessage& received) override;

    uint64_t GetPingTime() const { return m_pingTime; }

private:
    uint64_t m_pingTime;
};

} // namespace LegacyNet
