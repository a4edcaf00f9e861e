#pragma once

#include "Framework/BaseApplication/BaseScreen.h"

#include <cstdint>
#include <string>
#include <vector>

// What the selection screens are told by whoever opens them: mostly a game that has ended.

struct CTrackSelectData : IScreenData
{
    std::string trackName;       // is shown first
    std::vector<int32_t> medals; // just earned there; eMedal
    int32_t collectedCount = 0;
    bool goldenPlimbPopped = false;
    // The event that is shown first.
    bool plimbvasion = false;
    bool preferredMonkey = false;
    bool monkeyTeam = false;
    bool theCrucible = false;
    bool mixNMatch = false;
};

struct SCoopTrackSelectData : IScreenData
{
    bool viewOnly = false; // no card can be pressed
};

struct CMissionSelectData : IScreenData
{
    CMissionSelectData(int32_t mission, bool justCompleted) : mission(mission), justCompleted(justCompleted) {}
    int32_t mission; // -1: none
    bool justCompleted;
};

struct CSpecialMissionSelectData : IScreenData
{
    CSpecialMissionSelectData(std::string mission, bool justCompleted)
        : mission(std::move(mission)), justCompleted(justCompleted)
    {
    }
    std::string mission;
    bool justCompleted;
};

struct COdysseyContinueData : IScreenData
{
    explicit COdysseyContinueData(bool continuing) : continuing(continuing) {}
    bool continuing;
};
