#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CBaseFileIO;

// The timed events that the online service announces, ordered by their start. Times are milliseconds since 1970 on the
// service's clock. Records stay valid until the next list is loaded.
class CSpecialEvents
{
public:
    struct SpecialEvent
    {
        explicit SpecialEvent(const JsonObject& event); // throws when a required member is missing or of the wrong kind
        virtual ~SpecialEvent();

        bool IsActive(uint64_t time) const { return start <= time && time <= end; }

        std::string type;
        std::string id;
        std::unique_ptr<JsonObject> metadata;
        std::unique_ptr<JsonArray> rewards;
        uint64_t start = 0;
        uint64_t end = 0; // inclusive
        std::string frequency;
        std::string rewardType;
        std::string description;
        std::string icon;
        std::string targetURL;
        int32_t priority = 0;
    };

    CSpecialEvents();
    virtual ~CSpecialEvents();

    // Makes the record of one event; null skips it.
    virtual std::unique_ptr<SpecialEvent> CreateEvent(const std::string& type, const JsonObject& event);

    static CSpecialEvents* GetInstance(); // null until one exists

    void LoadSpecialEventList(const JsonValue& list);
    uint32_t GetListCount() const { return m_listCount; } // how many different ones it has taken

    const SpecialEvent* GetActiveEvent(std::string_view type, uint64_t time) const;
    bool IsEventActive(std::string_view type, uint64_t time) const { return GetActiveEvent(type, time) != nullptr; }
    std::string GetActiveEventID(std::string_view type, uint64_t time) const;
    std::vector<const SpecialEvent*> GetActiveEvents(std::string_view type, uint64_t time) const;
    std::vector<const SpecialEvent*> GetEventsOfType(std::string_view type) const;
    const SpecialEvent* FindEventByName(std::string_view id) const;

    // The copy of the last list that serves a start without the service.
    static bool HasEventsFile(CBaseFileIO& fileIO);
    void LoadEventsFile(CBaseFileIO& fileIO);
    static bool SaveEventsFile(CBaseFileIO& fileIO, const JsonValue& list);

private:
    std::vector<std::unique_ptr<SpecialEvent>> m_events;
    std::string m_listDigest;
    uint32_t m_listCount = 0;
};
