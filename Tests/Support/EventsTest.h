/*
 * Tests of events run here on a whole headless game, with settings that come through the service
 * and a server time that the test sets itself. The constructor writes the settings files, starts
 * the live content, waits for it and processes the queued events, so that a test begins with the
 * settings applied. A test then announces events, built by Event or taken from the calendar, and
 * moves the clock. The clock and the list of events belong to singletons, not to the fixture.
 */
#pragma once

#include "Framework/BaseApplication/App.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Managers/LiveContent.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/OnlineFixture.h"
#include "Tools/OnlineService/EventCalendar.h"

#include <fstream>
#include <map>
#include <optional>

// A player of rank 30 in the menus, an hour into a week of events, with the settings from the service.
class CEventManagersTest : public COnlineTest
{
protected:
    static constexpr uint64_t c_eventStart = 1'700'000'000'000;
    static constexpr uint64_t c_hourMs = 3'600'000;
    static constexpr uint64_t c_weekMs = 168 * c_hourMs;

    class CEventsApp : public CApp
    {
        std::string GetAppName() const override { return "test"; }
        int GetReachability() override { return 0; }
    };

    // The amounts differ between the selectors of a group, so a result tells which one was picked:
    // 100 Tokens come from "default", 2 from "tokens".
    static constexpr const char* c_settings = R"({"settings":{"settings":{
            "globalRewardSelectors":{"default":{"Tokens":100},"mm":{"ZoderiVerur":50},"tokens":{"Tokens":2},
                                     "agent":{"Agents":["MeerkatSpy"]}},
            "bossData":{"mapSelectors":{"demo":["monkey_lane","park","creek","hill"]},
                        "attackSelectors":{"default":{"bossHealth":0,"bossLevel":1},
                                           "hard":{"bossHealth":777,"bossLevel":4,"difficultyStr":"Hard"}},
                        "rewardSelectors":{"default":{"Tokens":1},"more":{"Tokens":10}}}}}})";

    explicit CEventManagersTest(const std::string& settings = c_settings)
    {
        // Both files must exist before the live content starts. Members are built before this body
        // runs, so `content` is an optional that is filled below.
        std::ofstream("branches.json") << R"({"Default":{"branch":"demo"}})";
        std::ofstream("settings.json") << settings;
        systems.app = &app;
        systems.gameScreen = nullptr;
        profile.Rank = 30;
        content.emplace(systems);
        // The settings arrive in their own time. The queue is processed after the wait, since
        // events queued by their arrival would otherwise stay undelivered.
        WaitUntil([] { return !QZSKUSettings::GetInstance().IsBusy(); });
        systems.eventManager->ProcessQueue();
        SetHour(1);
    }
    // The singleton would carry this time over into the next test.
    ~CEventManagersTest() override { QZManager::GetInstance().ForgetServerTime(); }

    static void SetHour(uint64_t hour) { QZManager::GetInstance().SetServerTime(c_eventStart + hour * c_hourMs); }
    static JsonValue Event(const char* type, const char* id, const char* metadata, uint64_t start = c_eventStart,
                           uint64_t length = c_weekMs)
    {
        // With the default start and length the end is 1'700'604'800'000, which is 168 hours
        // later.
        return {{"type", type},
                {"id", id},
                {"start", start},
                {"end", start + length},
                {"rewards", JsonValue::array()},
                {"metadata", JsonValue::parse(metadata)}};
    }
    static void Announce(const std::vector<JsonValue>& events)
    {
        CSpecialEvents::GetInstance()->LoadSpecialEventList(events);
    }

    CEventsApp app;
    CHeadlessGame game;
    CGameSystemPointers& systems = game.systems;
    CPlayerProfileV1& profile = *systems.profile;
    std::optional<CLiveContent> content;
};

// With the settings that the local service announces.
class CEventCalendarTest : public CEventManagersTest
{
protected:
    static constexpr uint64_t c_dayMs = 24 * c_hourMs;
    // A whole number of calendar lengths plus half a day, so it is noon on a day that starts a new
    // cycle.
    static constexpr uint64_t c_firstNoon = 703 * CEventCalendar::c_days * c_dayMs + 12 * c_hourMs;

    CEventCalendarTest() : CEventManagersTest(ReadCalendar().dump()) {}

    static JsonValue ReadCalendar()
    {
        return JsonValue::parse(std::ifstream(GetSourceFolder() + "/Tools/OnlineService/Content/settings.json"));
    }
    // The ids by type.
    static std::map<std::string, std::string> AnnounceCalendar(const CEventCalendar& calendar, uint64_t now)
    {
        JsonValue events = ReadCalendar()["settings"]["events"];
        calendar.SetEventTimes(events, now);
        QZManager::GetInstance().SetServerTime(now);
        Announce(events);
        // An event runs at its very start and its very end too. Of two running events with one
        // type, the later in the list stays.
        std::map<std::string, std::string> running;
        for (const JsonValue& event : events)
            if (event["start"] <= now && event["end"] >= now)
                running[event["type"]] = event["id"];
        return running;
    }
};
