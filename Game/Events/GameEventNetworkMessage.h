#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"

namespace LegacyNet
{

// One co-op record on its way: the tag "GE" and the record's bytes, each as a text.
class CGameEventNetworkMessage : public CNetworkMessage
{
public:
    explicit CGameEventNetworkMessage(const std::string& eventBytes = {}) : m_eventBytes(eventBytes)
    {
        WriteString(c_tag);
        WriteString(eventBytes);
    }

    bool Deserialize(const CNetworkMessage& received) override
    {
        return ReadTagOf(received, c_tag) && ReadString(m_eventBytes);
    }

    const std::string& GetEventBytes() const { return m_eventBytes; }

private:
    static constexpr std::string_view c_tag = "GE";
    std::string m_eventBytes;
};

} // namespace LegacyNet
