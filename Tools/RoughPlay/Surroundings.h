#pragma once

#include "Tools/RoughPlay/Setting.h"

#include <memory>

// What is around the game while this lives: the calendar, the Steam client, the online service and the matchmaker, all
// on this machine. A service that is down is a port that refuses. The player's files go to the current folder.
class CSurroundings
{
public:
    // Each sitting after the first finds the clock some minutes or hours on.
    CSurroundings(const SSetting& setting, int sitting);
    ~CSurroundings();

private:
    struct SServices;

    std::unique_ptr<SServices> m_services;
};
