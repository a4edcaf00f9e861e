#pragma once

// A co-op partner without a second program: what he says takes the way of a received message, and what he is told is
// read from the queue's send list.

#include "Framework/Events/Observer.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Game/Events/GameEventNetworkMessage.h"
#include "Game/Events/NetworkEvents.h"

#include <sstream>

inline void HearFromPartner(CEventManager* events, const SNetworkEventData& record)
{
    std::ostringstream stream;
    record.WriteToStream(stream);
    NetworkMessageTranslator(events, LegacyNet::CGameEventNetworkMessage(stream.str()));
}

// A record with these values in its first fields, in the order of the wire, and zeros in the others. Each must have its
// field's type.
template <class... Values> void HearFromPartner(CEventManager* events, eNetworkEventType type, Values... values)
{
    std::string bytes(reinterpret_cast<const char*>(&type), sizeof(type));
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
    constexpr size_t c_largestFixedPart = 64; // of any record; what lies behind one is ignored
    bytes.append(c_largestFixedPart, '\0');
    NetworkMessageTranslator(events, LegacyNet::CGameEventNetworkMessage(bytes));
}

// The queue counts as connected. As long as it is not updated, it keeps all that is sent.
inline void PretendConnection(CLegacyNetworkQueue& queue)
{
    constexpr uint64_t c_noConnection = ~uint64_t{0};
    queue.GetLegacyConnectionDelegate()->ConnectionStateChanged(c_noConnection, eConnectionStatus::Connected);
}

// Those of the record's kind that wait to be sent, the oldest first.
template <class Record> std::vector<Record> FindSent(const CLegacyNetworkQueue& queue, const Record& kind = Record())
{
    std::vector<Record> records;
    for (const CNetworkMessage& message : queue.GetSendList())
    {
        LegacyNet::CGameEventNetworkMessage event;
        if (!event.Deserialize(message))
            continue;
        std::istringstream stream(event.GetEventBytes());
        Record record;
        record.ReadFromStream(stream);
        if (record.Type == kind.Type)
            records.push_back(record);
    }
    return records;
}
