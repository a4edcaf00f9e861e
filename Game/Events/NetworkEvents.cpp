/*
 * Carries co-op records between their structs and the bytes of a network message. To send, a
 * record is written field by field into a stream, wrapped in a message and queued. On receipt the
 * type number is read first, the table of record kinds supplies the function for that type, and
 * this function reads the record again from the start, checks it and hands it to the event
 * manager. Writing, reading and checking all run through the record's own VisitFields, so a change
 * of field order there changes the wire format on both sides at once.
 */
#include "Game/Events/NetworkEvents.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Events/GameEventNetworkMessage.h"
#include "Game/Objects/Towers/TowerTypes.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <iterator>
#include <sstream>

// Only SendNetworkEvent asks this. Received messages are translated whatever its value.
bool NetworkEventsEnabled = true;

namespace
{

// Copies the memory of each field to the stream. VisitCount writes the length ahead of the
// elements and returns it unchanged, so the resize in the visitor leaves the list as it is.
class CFieldWriter : public IFieldVisitor
{
public:
    explicit CFieldWriter(std::ostream& stream) : m_stream(stream) {}

private:
    void VisitBytes(void* bytes, size_t size) override
    {
        m_stream.write(static_cast<const char*>(bytes), static_cast<std::streamsize>(size));
    }

    uint32_t VisitCount(uint32_t count, size_t) override
    {
        VisitBytes(&count, sizeof(count));
        return count;
    }

    std::ostream& m_stream;
};

class CFieldReader : public IFieldVisitor
{
public:
    // Takes everything that is left in the stream, so whoever wants to read the stream again must
    // rewind it. m_rest views m_bytes and therefore has to be declared after it.
    explicit CFieldReader(std::istream& stream) : m_bytes(std::istreambuf_iterator<char>(stream), {}), m_rest(m_bytes)
    {
    }

    // Once false it stays false, even if later fields are empty and fit.
    bool coversAll = true;

private:
    void VisitBytes(void* bytes, size_t size) override
    {
        // Must be judged before the prefix is removed below. With 3 bytes left, a 4-byte field
        // becomes zero and the 3 bytes are dropped, so the fields after it also read as zero or
        // empty instead of picking up misaligned bytes.
        coversAll = coversAll && size <= m_rest.size();
        if (size <= m_rest.size())
            std::memcpy(bytes, m_rest.data(), size);
        else
            std::memset(bytes, 0, size);
        m_rest.remove_prefix(std::min(size, m_rest.size()));
    }

    // A few bytes must not ask for gigabytes.
    uint32_t VisitCount(uint32_t count, size_t leastElementSize) override
    {
        VisitBytes(&count, sizeof(count));
        // The element size is a lower bound. With 12 bytes left and a least size of 4, a count of
        // 1000 is cut to 3 and the record marked as short. Three tick entries of 12 bytes each
        // would pass here, but then run short in VisitBytes.
        const size_t room = m_rest.size() / leastElementSize;
        coversAll = coversAll && count <= room;
        return static_cast<uint32_t>(std::min<size_t>(count, room));
    }

    std::string m_bytes;
    std::string_view m_rest;
};

// Looks at floating-point fields and passes over other bytes. Since VisitCount keeps the length,
// the elements of lists are visited too, and so are the coordinates inside points and tick
// entries.
class CFiniteCheck : public IFieldVisitor
{
public:
    bool allFinite = true;

private:
    void VisitBytes(void*, size_t) override {}
    uint32_t VisitCount(uint32_t count, size_t) override { return count; }
    void Visit(float& value) override { allFinite = allFinite && std::isfinite(value); }
    void Visit(double& value) override { allFinite = allFinite && std::isfinite(value); }
};

// The fallback for records without a rule of their own. IsPlausible calls with the concrete record
// type, so an overload for that type wins at compile time; a new rule needs only another overload,
// declared above IsPlausible.
bool HasPlausibleValues(const SNetworkEventData&)
{
    return true;
}

bool HasPlausibleValues(const SOpponentBuiltATower& built)
{
    // A tower type is one bit of a mask: 4 passes, 0 and 6 do not. The second test refuses bits
    // from c_towerTypeCount upwards.
    return std::has_single_bit(built.TowerType) && built.TowerType < (uint64_t{1} << c_towerTypeCount);
}

bool HasPlausibleValues(const SOpponentUpgradedATower& upgraded)
{
    // The levels arrive as signed 16-bit numbers, so negative ones are possible and are refused
    // here.
    return std::ranges::all_of(upgraded.Levels, [](int level) { return level >= 0 && level <= c_maxUpgradeLevel; });
}

// As far as the record shows by itself. What needs the running game is for the observers to test.
template <class Record> bool IsPlausible(Record& record)
{
    CFiniteCheck check;
    record.VisitFields(check);
    return check.allFinite && HasPlausibleValues(record);
}

// A partner who sends nothing else must not fill the disk.
bool IsRefusalWorthALine()
{
    // One counter for the whole run, shared by the implausible and the unsupported records.
    static int s_linesLeft = 20;
    // The test before the decrement stops the counter at zero: the twentieth call still answers
    // true, and later ones leave it alone.
    return s_linesLeft > 0 && s_linesLeft--;
}

template <int32_t N, class Record> void DeliverRecord(CEventManager& manager, std::istream& stream)
{
    // The event keeps a pointer to this local record, so an observer has to copy what it needs
    // beyond the delivery.
    Record record;
    if (record.ReadFromStream(stream) && IsPlausible(record))
        manager.SendEvent(std::make_unique<CGameNetworkEvent<N>>(record));
    else if (IsRefusalWorthALine())
        QZLog("Implausible network event of type %d", N);
}

// Pairs a number with a function that knows the record's class, so that records of different
// classes fit in one array.
struct SRecordKind
{
    int32_t type;
    void (*deliver)(CEventManager&, std::istream&);
};

template <int32_t N, class Record = SNetworkEventData> constexpr SRecordKind c_kind = {N, DeliverRecord<N, Record>};

// A type missing from this table is not delivered. The class named here must be the one that
// observers ask for with Get, because the cast there is unchecked. Entries without a class have no
// fields after the type.
constexpr SRecordKind c_recordKinds[] = {c_kind<NET_PLAYER_INFO, SSendingPlayerInfo>,
                                         c_kind<NET_SELECTED_TOWER, SOpponentSelectedTower>,
                                         c_kind<NET_DESELECTED_TOWER, SOpponentDeselectedTower>,
                                         c_kind<NET_CHANGE_GAME_MODE, SChangeGameMode>,
                                         c_kind<NET_CHANGE_MAP, SChangeMap>,
                                         c_kind<NET_LIVES, SOpponentSyncRetrieved>,
                                         c_kind<NET_REQUEST_START_ROUND, SRequestStartRound>,
                                         c_kind<NET_HOST_STARTING_ROUND, SHostStartingARound>,
                                         c_kind<NET_REQUEST_FAST_FORWARD, SRequestFastForward>,
                                         c_kind<NET_FAST_FORWARD, SFastForward>,
                                         c_kind<NET_ROUND_COMPLETE, SOpponentRoundComplete>,
                                         c_kind<NET_BUILT_TOWER, SOpponentBuiltATower>,
                                         c_kind<NET_CONFIRM_BUILT_TOWER, SOpponentConfirmBuiltATower>,
                                         c_kind<NET_SOLD_TOWER, SOpponentSoldATower>,
                                         c_kind<NET_UPGRADED_TOWER, SOpponentUpgradedATower>,
                                         c_kind<NET_SENT_PLIMB_WAVE, SOpponentSentPlimbWave>,
                                         c_kind<NET_REMOVED_PLIMB_WAVE, SOpponentRemovedPlimbWave>,
                                         c_kind<NET_TARGET_MODE, SOpponentTowerTargetModeChanged>,
                                         c_kind<NET_FLIGHT_PATH, SOpponentFlightPathChanged>,
                                         c_kind<NET_USED_ABILITY, SOpponentUsedAbility>,
                                         c_kind<NET_TARGET_POSITION, SOpponentTargetPositionChanged>,
                                         c_kind<NET_MOVEMENT_POSITION, SOpponentMovementPositionChanged>,
                                         c_kind<NET_PATROL_POSITION, SOpponentPatrolPositionChanged>,
                                         c_kind<NET_REDEPLOY, SOpponentRedeploy>,
                                         c_kind<NET_OVERCLOCK, SOpponentOverclock>,
                                         c_kind<NET_COLLECTED, SOpponentCollectedCollectable>,
                                         c_kind<NET_TOWER_BOOST, SOpponentActivatedTowerBoost>,
                                         c_kind<NET_PLIMB_BOOST, SOpponentActivatedPlimbBoost>,
                                         c_kind<NET_GAVE_MONEY, SAllyGaveMoney>,
                                         c_kind<NET_MONEY_UPDATE, SAllySentMoneyUpdate>,
                                         c_kind<NET_FREEPLAY_DECISION, SAllyFreeplayDecision>,
                                         c_kind<NET_TICK, SGameNetTick>,
                                         c_kind<NET_LOADED>,
                                         c_kind<NET_REQUEST_CASH>,
                                         c_kind<2>,
                                         c_kind<5>,
                                         c_kind<10>,
                                         c_kind<11>,
                                         c_kind<12>,
                                         c_kind<24>,
                                         c_kind<25>,
                                         c_kind<26>};

} // namespace

void IFieldVisitor::Visit(bool& value)
{
    // Goes through a byte because a bool must not hold anything but 0 or 1. A received 2 thus
    // becomes true.
    uint8_t byte = value;
    VisitBytes(&byte, sizeof(byte));
    value = byte != 0;
}

void IFieldVisitor::Visit(std::string& text)
{
    // The text gets its final size before its bytes are visited, so a reader has room to copy
    // into. A character takes at least one byte, hence the 1.
    text.resize(VisitCount(static_cast<uint32_t>(text.size()), 1));
    VisitBytes(text.data(), text.size());
}

bool SNetworkEventData::ReadFromStream(std::istream& stream)
{
    CFieldReader reader(stream);
    // VisitFields leaves out the type, so it is handled separately, and first, just as in
    // WriteToStream. A plain SNetworkEventData therefore reads the type alone.
    reader(Type);
    VisitFields(reader);
    return reader.coversAll;
}

void SNetworkEventData::WriteToStream(std::ostream& stream) const
{
    auto& self = const_cast<SNetworkEventData&>(*this); // the writer leaves every field as it is
    CFieldWriter writer(stream);
    // A sold tower with the ID 7 becomes eight bytes: 20 in the first four, 7 in the next four,
    // lowest byte first.
    writer(self.Type);
    self.VisitFields(writer);
}

void SNetworkEventData::ReadFromJSON(const JSON_PropertyReader& reader)
{
    reader.GetValue(Type, "Type");
}

void SOpponentBuiltATower::ReadFromJSON(const JSON_PropertyReader& reader)
{
    SNetworkEventData::ReadFromJSON(reader);
    reader.GetValue(TowerID, "TowerID");
    reader.GetValue(TowerType, "TowerType");
    reader.GetValue(Position.x, "Position.x");
    reader.GetValue(Position.y, "Position.y");
    reader.GetValue(RandSeed, "RandSeed");
    reader.GetValue(BuildTime, "BuildTime");
}

void SOpponentUpgradedATower::ReadFromJSON(const JSON_PropertyReader& reader)
{
    SNetworkEventData::ReadFromJSON(reader);
    reader.GetValue(TowerID, "TowerID");
    for (size_t path = 0; path < Levels.size(); ++path)
    {
        // Read as an int and narrowed afterwards to the 16 bits of the record.
        int level = 0;
        // Format goes by the argument's real type, so %d also suits a size_t. The keys are
        // Levels[0] and Levels[1].
        reader.GetValue(level, StringHelper::Format("Levels[%d]", path));
        Levels[path] = static_cast<int16_t>(level);
    }
    reader.GetValue(RandSeed, "RandSeed");
}

void SOpponentSentPlimbWave::ReadFromJSON(const JSON_PropertyReader& reader)
{
    SNetworkEventData::ReadFromJSON(reader);
    reader.GetValue(PlimbSetType, "PlimbSetType");
    reader.GetValue(WaveID, "WaveID");
    // Both flags are numbers in the JSON, and anything but 0 counts as true. A missing key throws,
    // so the first value cannot pass for the second.
    unsigned int flag = 0;
    reader.GetValue(flag, "IsCamo");
    IsCamo = flag != 0;
    reader.GetValue(flag, "IsRegen");
    IsRegen = flag != 0;
}

void SendNetworkEvent(const SNetworkEventData& record, CLegacyNetworkQueue* queue)
{
    // Tested before the queue, so a null queue is not logged while sending is off.
    if (!NetworkEventsEnabled)
        return;
    if (!queue)
    {
        QZLog("No Network Queue given");
        return;
    }
    std::ostringstream stream;
    // The bytes are copied out here, so the caller's record may go as soon as this function
    // returns.
    record.WriteToStream(stream);
    queue->Send(LegacyNet::CGameEventNetworkMessage(stream.str()));
}

void NetworkMessageTranslator(CEventManager* manager, const CNetworkMessage& message)
{
    if (!manager)
    {
        QZLog("No event manager to post network event");
        return;
    }
    LegacyNet::CGameEventNetworkMessage gameEvent;
    // Returns without logging, since a message with another tag is no error.
    if (!gameEvent.Deserialize(message))
        return;
    std::istringstream stream(gameEvent.GetEventBytes());
    // Reads only the number. With fewer than four bytes it becomes 0, which the table does not
    // contain, so the message ends up as unsupported.
    SNetworkEventData head;
    head.ReadFromStream(stream);
    // The head has drained the stream, and the deliver function expects to read the number again.
    stream.seekg(0);
    const auto kind = std::ranges::find(c_recordKinds, head.Type, &SRecordKind::type);
    if (kind != std::end(c_recordKinds))
        kind->deliver(*manager, stream);
    else if (IsRefusalWorthALine())
        QZLog("Unsupported network event type");
}
