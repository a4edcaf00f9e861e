#pragma once

#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Platform/clock.h"
#include "Tests/Support/BuildPaths.h"
#include "Tools/OnlineService/OnlineService.h"

#include <ctime>
#include <filesystem>
#include <fstream>

// The machine's clock decides each cycle's draws and end: these tests always run at the same hour, far from any end.
struct SFixedDate
{
    SFixedDate() { SetWallClock(1'803'906'000); } // 1 March 2027, 13:00 UTC
    ~SFixedDate() { SetWallClock(std::time(nullptr)); }
};

// What Tools/play_live sets up, before the program starts.
struct SLiveService : SFixedDate
{
    static std::string GetContentFolder() { return GetSourceFolder() + "/Tools/OnlineService/Content"; }

    explicit SLiveService(int day, const std::string& folder = GetContentFolder())
        : service({.folder = folder, .key = "0123456789abcdef", .day = day, .log = {}})
    {
        std::ofstream("service.json") << R"({"key":"0123456789abcdef","url":")" << service.GetUrl() << R"("})";
        setenv("PWAR_SERVICE", std::filesystem::absolute("service.json").c_str(), 1);
        setenv("PWAR_ONLINE", "1", 1);
    }
    ~SLiveService()
    {
        unsetenv("PWAR_SERVICE");
        unsetenv("PWAR_ONLINE");
        SetOnlineService({});
        QZManager::GetInstance().ForgetServerTime();
        CSpecialsManager::GetInstance().ClearSpecials();
    }

    COnlineService service;
};
