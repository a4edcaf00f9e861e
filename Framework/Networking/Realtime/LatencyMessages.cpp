/*
 * Writes and reads the two messages that measure latency, a stamped test and the report that
 * answers it. Reading must follow the order of writing, and the frame decoder's table of tags
 * describes the same fields.
 */
#include "Framework/Networking/Realtime/LatencyMessages.h"

namespace LegacyNet
{

constexpr std::string_view c_latencyTestTag = "ECHO";
constexpr std::string_view c_latencyReportTag = "ECHR";

CLatencyTestMessage::CLatencyTestMessage(uint64_t sendTime, uint32_t origin, uint32_t lastPingTime)
    : m_sendTime(sendTime), m_origin(origin), m_lastPingTime(lastPingTime)
{
    constexpr uint32_t c_reserved = 0;
    WriteString(c_latencyTestTag);
    WriteUInt64(sendTime);
    WriteUInt32(origin);
    WriteUInt32(c_reserved);
    WriteUInt32(lastPingTime);
}

bool CLatencyTestMessage::Deserialize(const CNetworkMessage& received)
{
    uint32_t reserved = 0;
    if (!ReadTagOf(received, c_latencyTestTag) || !ReadUInt64(m_sendTime) || !ReadUInt32(m_origin) ||
        !ReadUInt32(reserved))
        return false;
    // The last number is optional, so a payload that ends before it is still valid. The reset also
    // clears what a reused object held.
    if (!ReadUInt32(m_lastPingTime))
        m_lastPingTime = 0;
    return true;
}

CLatencyReportMessage::CLatencyReportMessage(uint64_t pingTime) : m_pingTime(pingTime)
{
    WriteString(c_latencyReportTag);
    WriteUInt64(pingTime);
}

bool CLatencyReportMessage::Deserialize(const CNetworkMessage& received)
{
    return ReadTagOf(received, c_latencyReportTag) && ReadUInt64(m_pingTime);
}

} // namespace LegacyNet
