/*
 * Gives the managers of timed events one clock, texts for the time left, and access by name to
 * what the settings define. Times come in as server milliseconds and go out as whole seconds,
 * which GetTimeLeftText turns into words. GetSettings walks down to one object of the settings;
 * SSelectors looks up rewards, attacks or lists in such an object and falls back to "default".
 * CMapPools keeps the lists of the settings beside the built-in ones, and BuildPool joins them.
 * The built-in lists have to be set up first, as they are what BuildPool falls back on.
 */
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/QZSKUSettings.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/CycleEvents.h"

#include <algorithm>

namespace SpecialTimedEventHelper
{

static constexpr const char* c_allMaps = "*all_maps";

static int64_t GetSecondsUntil(uint64_t time)
{
    // The times are unsigned, so a past one has to be caught before subtracting or it would wrap
    // to a huge value. Fractions are dropped: 1999 ms left give 1 second, and the last 999 ms give
    // 0.
    const uint64_t now = GetNow();
    return time >= now ? static_cast<int64_t>((time - now) / 1000) : 0;
}

uint64_t GetNow()
{
    return QZManager::GetInstance().GetServerTime();
}

int64_t GetTimeLeftInEventSeconds(const CSpecialEvents::SpecialEvent* event)
{
    return event ? GetSecondsUntil(event->end) : 0;
}

int64_t GetTimeLeftInCycleSeconds(const CycleEvent* event)
{
    const int32_t cycle = GetCurrentCycle(event);
    // A null event has cycle -1, so the event is used only when there is one. The end of a cycle
    // is the start of the next.
    return cycle < 0 ? 0 : GetSecondsUntil(event->GetCycleStart(cycle + 1));
}

int32_t GetCurrentCycle(const CycleEvent* event)
{
    return event ? event->GetCycleAt(GetNow()) : -1;
}

std::string GetTimeLeftText(int64_t seconds, const CGameSystemPointers& systems)
{
    constexpr unsigned int c_textSeconds = 12;
    constexpr unsigned int c_textMinutes = 14;
    constexpr unsigned int c_textDaysHours = 22;
    constexpr unsigned int c_textHoursMinutes = 23;
    // At most the two largest units are shown: 93,784 seconds are 1563 minutes or 26 hours, and
    // give 1 day and 2 hours. Translations have to keep the count of numbers in each text.
    const int64_t minutes = seconds / 60;
    const int64_t hours = minutes / 60;
    const int64_t days = hours / 24;
    CLoc& loc = *systems.loc;
    if (days > 0)
        return StringHelper::Format(loc.GetText(c_textDaysHours), days, hours % 24);
    if (hours > 0)
        return StringHelper::Format(loc.GetText(c_textHoursMinutes), hours, minutes % 60);
    if (minutes > 0)
        return StringHelper::Format(loc.GetText(c_textMinutes), minutes);
    return StringHelper::Format(loc.GetText(c_textSeconds), seconds);
}

std::string GetActiveEventID(const char* type)
{
    const CSpecialEvents* const events = CSpecialEvents::GetInstance();
    return events ? events->GetActiveEventID(type, GetNow()) : std::string();
}

bool IsProgressOutdated(const std::string& profileEventId)
{
    const CSpecialEvents* const events = CSpecialEvents::GetInstance();
    // Before the list has come every event would look unknown, and progress would be thrown away.
    if (!events || events->GetListCount() == 0)
        return false;
    // With the server's time known this is true for any id, even the running one, so the caller
    // must first have seen that another id is active. By the machine's own clock, an event still
    // in the list may be running and its progress is kept.
    return QZManager::GetInstance().IsServerTimeKnown() || !events->FindEventByName(profileEventId);
}

std::vector<std::string> ReadTrueMembers(const JsonObject& object, const char* key)
{
    std::vector<std::string> names;
    // A missing key gives no names, and a value such as 1 or "true" does not count as true.
    if (const auto flags = object.find(key); flags != object.end() && flags->second.is_object())
        for (const auto& [name, flag] : flags->second.get_ref<const JsonObject&>())
            if (flag.is_boolean() && flag.get<bool>())
                names.push_back(name);
    return names;
}

SharedJsonObject GetSettings(std::initializer_list<const char*> path)
{
    // Held during the whole walk, because value points into it.
    const std::shared_ptr<const JsonValue> settings = QZSKUSettings::GetInstance().GetValue("settings", true);
    const JsonValue* value = settings.get();
    SharedJsonObject found;
    for (const char* const name : path)
    {
        // On a value that is not an object find gives end, so a path that runs into a number or a
        // list also ends with the empty result.
        const auto member = value->find(name);
        if (member == value->end())
            return found;
        value = &*member;
    }
    if (const JsonObject* const object = value->get_ptr<const JsonObject*>())
        found.Set(*object);
    return found;
}

const JsonValue& SSelectors::Find(const std::string& name) const
{
    const bool wantsList = kind == std::string_view("Map");
    const auto find = [&](const std::string& key) -> const JsonValue*
    {
        const auto member = values.Get().find(key);
        // Maps are lists of tracks, the other kinds are objects. The default has to pass the same
        // test.
        const bool fits =
            member != values.Get().end() && (wantsList ? member->second.is_array() : member->second.is_object());
        return fits ? &member->second : nullptr;
    };
    if (const JsonValue* const named = find(name))
        return *named;
    QZLog("Get%sDataJSONForEvent object not found %s...using default", kind, name);
    if (const JsonValue* const usual = find("default"))
        return *usual;
    QZAssert(false,
             StringHelper::Format("Default %s data not found for %s", StringHelper::ToLower(kind), eventName).c_str());
    // Static, because a reference to it is returned. The other results refer into values and last
    // no longer than its contents.
    static const JsonValue s_nothing;
    return s_nothing;
}

CGameRewardData SSelectors::GetReward(const std::string& name, const CGameSystemPointers& systems) const
{
    // An empty name means no reward, and does not fall back to the default.
    const JsonObject* const reward = name.empty() ? nullptr : Find(name).get_ptr<const JsonObject*>();
    return reward ? CGameRewardData::ReadFromJSON(*reward, systems) : CGameRewardData();
}

void CMapPools::SetupBuiltInTrackLists(const CTrackList& trackList)
{
    // Indexed by the track's DIFFICULTY, 0 for beginner up to 4 for extreme, so the order matters.
    // A track outside that range is listed under all maps alone.
    static constexpr const char* c_classPools[] = {"*all_beginner", "*all_intermediate", "*all_advanced", "*all_expert",
                                                   "*all_extreme"};
    m_builtIn.clear();
    for (const STrack& track : trackList.GetAllTracks())
    {
        m_builtIn[c_allMaps].push_back(track.ID);
        if (static_cast<size_t>(track.DIFFICULTY) < std::size(c_classPools))
            m_builtIn[c_classPools[track.DIFFICULTY]].push_back(track.ID);
    }
}

void CMapPools::SetSelectors(const JsonObject& selectors)
{
    m_selected.clear();
    // Items that are not strings are skipped. A pool without a single string gets no entry, so
    // IsEmpty does not count it.
    for (const auto& [poolName, tracks] : selectors)
        if (tracks.is_array())
            for (const JsonValue& track : tracks)
                if (track.is_string())
                    m_selected[poolName].push_back(track.get<std::string>());
}

std::vector<std::string> CMapPools::GetTracks(const std::string& poolName) const
{
    std::vector<std::string> tracks;
    // A name found in both maps gives the built-in tracks followed by those of the settings,
    // possibly with repeats, which BuildPool removes.
    for (const Pools* const pools : {&m_builtIn, &m_selected})
        if (const auto pool = pools->find(poolName); pool != pools->end())
            tracks.insert(tracks.end(), pool->second.begin(), pool->second.end());
    return tracks;
}

std::vector<std::string> CMapPools::BuildPool(const std::vector<std::string>& poolNames,
                                              const std::vector<std::string>& blacklist) const
{
    std::vector<std::string> pool;
    for (const std::string& poolName : poolNames)
        for (const std::string& track : GetTracks(poolName))
            if (std::ranges::count(pool, track) == 0)
                pool.push_back(track);
    // Comes before the blacklist, so that the blacklist also applies when no pool was named or
    // known. Pools a, b and b, c give a, b, c, and with b on the blacklist a, c.
    if (pool.empty())
        pool = GetTracks(c_allMaps);
    for (const std::string& track : blacklist)
        std::erase(pool, track);
    // A blacklist that removes everything is ignored here: all tracks come back, those on it
    // included.
    return QZAssert(!pool.empty(), "No maps in map pool!") ? pool : GetTracks(c_allMaps);
}

} // namespace SpecialTimedEventHelper
