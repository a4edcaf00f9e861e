/*
 * Turns the service's JSON list of events into records sorted by start, and answers which of them
 * are active at a given time. LoadSpecialEventList is the one way in, for a downloaded list as for
 * the saved file, and it replaces all records unless the list equals the last one taken. The
 * questions search the sorted records in order, so the event that started earliest wins, and they
 * hand out pointers into the object's own storage.
 */
#include "Framework/Networking/QZAPI/SpecialEvents.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>

namespace
{

constexpr const char* c_eventsFile = "events.data";

CSpecialEvents* s_specialEvents = nullptr;

// A missing time throws out of the SpecialEvent constructor, so LoadSpecialEventList drops that
// event alone.
uint64_t ReadEventTime(const JSON_PropertyReader& reader, std::string_view name)
{
    int64_t time = 0;
    reader.GetValue(time, name);
    return static_cast<uint64_t>(time); // one below 0 never comes
}

} // namespace

// Both containers are allocated before the body runs, because the reader fills them through
// references.
CSpecialEvents::SpecialEvent::SpecialEvent(const JsonObject& event)
    : metadata(std::make_unique<JsonObject>()), rewards(std::make_unique<JsonArray>())
{
    JSON_PropertyReader reader;
    reader.SetObjects(&event);
    reader.GetValue(type, "type");
    start = ReadEventTime(reader, "start");
    end = ReadEventTime(reader, "end");
    reader.GetValue(id, "id");
    reader.GetValue(*rewards, "rewards");
    reader.GetValue(*metadata, "metadata");
    reader.TryGetValue(frequency, "frequency");
    reader.TryGetValue(rewardType, "rewardType");
    reader.TryGetValue(description, "description");
    reader.TryGetValue(icon, "icon");
    reader.TryGetValue(priority, "priority");
    // From here on the reader looks inside the metadata, so properties of the event itself must be
    // read above.
    reader.SetObjects(metadata.get());
    reader.TryGetValue(targetURL, "targeturl");
}

// Defined here, where Json.h is included, because unique_ptr needs the complete JSON types to
// delete them.
CSpecialEvents::SpecialEvent::~SpecialEvent() = default;

CSpecialEvents::CSpecialEvents()
{
    // The newest object becomes the instance, even while an older one lives.
    s_specialEvents = this;
}

CSpecialEvents::~CSpecialEvents()
{
    // An older object that dies after a newer one was made must not clear the newer one's entry.
    if (s_specialEvents == this)
        s_specialEvents = nullptr;
}

CSpecialEvents* CSpecialEvents::GetInstance()
{
    return s_specialEvents;
}

// The type is ignored here; an override can use it to choose a derived record or return null.
std::unique_ptr<CSpecialEvents::SpecialEvent> CSpecialEvents::CreateEvent(const std::string&, const JsonObject& event)
{
    return std::make_unique<SpecialEvent>(event);
}

void CSpecialEvents::LoadSpecialEventList(const JsonValue& list)
{
    // An unchanged list returns before anything is cleared, so pointers handed out earlier stay
    // valid and the count stands still.
    std::string digest = MD5Hex(WriteJson(list));
    if (digest == m_listDigest)
        return;
    m_events.clear();
    // Set again only at the end. A value that is no array leaves no events, no digest and the old
    // count.
    m_listDigest.clear();
    const JsonArray* const events = list.get_ptr<const JsonArray*>();
    if (!events)
        return;

    JSON_PropertyReader reader;
    reader.SetArrays(events);
    for (int index = 0; index < static_cast<int>(events->size()); ++index)
    {
        // The try block covers a single event: a broken one is logged and skipped, and the others
        // still load. The list then counts as taken, so the same list is not parsed again.
        try
        {
            JsonObject object;
            reader.GetValueAtIndex(object, index);
            std::string type;
            JSON_PropertyReader properties;
            properties.SetObjects(&object);
            properties.GetValue(type, "type");
            if (auto event = CreateEvent(type, object))
                m_events.push_back(std::move(event));
        }
        catch (const JSON_PropertyException& failure)
        {
            QZLog("%s", failure.what());
        }
    }
    // Events with equal starts keep the order of the list, which decides the one GetActiveEvent
    // finds first.
    std::stable_sort(m_events.begin(), m_events.end(),
                     [](const auto& left, const auto& right) { return left->start < right->start; });
    m_listDigest = std::move(digest);
    ++m_listCount;
}

// Questions

const CSpecialEvents::SpecialEvent* CSpecialEvents::GetActiveEvent(std::string_view type, uint64_t time) const
{
    // With events of one type running 100 to 300 and 200 to 400, time 250 gives the first and time
    // 350 the second.
    const auto event =
        std::find_if(m_events.begin(), m_events.end(),
                     [&](const auto& candidate) { return candidate->type == type && candidate->IsActive(time); });
    return event == m_events.end() ? nullptr : event->get();
}

std::string CSpecialEvents::GetActiveEventID(std::string_view type, uint64_t time) const
{
    const SpecialEvent* const event = GetActiveEvent(type, time);
    return event ? event->id : std::string();
}

std::vector<const CSpecialEvents::SpecialEvent*> CSpecialEvents::GetActiveEvents(std::string_view type,
                                                                                 uint64_t time) const
{
    std::vector<const SpecialEvent*> events = GetEventsOfType(type);
    std::erase_if(events, [&](const SpecialEvent* event) { return !event->IsActive(time); });
    return events;
}

std::vector<const CSpecialEvents::SpecialEvent*> CSpecialEvents::GetEventsOfType(std::string_view type) const
{
    std::vector<const SpecialEvent*> events;
    for (const auto& event : m_events)
        if (event->type == type)
            events.push_back(event.get());
    return events;
}

// Compares ids, whatever the type or time. Among duplicates the one with the earliest start is
// returned.
const CSpecialEvents::SpecialEvent* CSpecialEvents::FindEventByName(std::string_view id) const
{
    const auto event =
        std::find_if(m_events.begin(), m_events.end(), [&](const auto& candidate) { return candidate->id == id; });
    return event == m_events.end() ? nullptr : event->get();
}

// The file

bool CSpecialEvents::HasEventsFile(CBaseFileIO& fileIO)
{
    return fileIO.FileExists(c_eventsFile, fileIO.m_document);
}

void CSpecialEvents::LoadEventsFile(CBaseFileIO& fileIO)
{
    LoadSpecialEventList(CJSONWrapper(&fileIO).ReadValue(c_eventsFile, fileIO.m_document));
}

// Writes the list as given, not the parsed records, so events that loading skipped are in the file
// too.
bool CSpecialEvents::SaveEventsFile(CBaseFileIO& fileIO, const JsonValue& list)
{
    return CJSONWrapper(&fileIO).Write(list, c_eventsFile, eEncryptionType::Enciphered,
                                       IFile::eWriteSyncBehaviour::NoFlush);
}
