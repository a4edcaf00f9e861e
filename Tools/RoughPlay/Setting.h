#pragma once

#include <cstdint>
#include <string>

struct CGameSystemPointers;

enum class eProfile
{
    Empty,
    Middle,
    Rich // and has unlocked everything
};

enum class eService
{
    Up,
    Down,
    Halting // answers late, with nonsense, or never
};

// Who plays, when, and what is around the game. All of it follows from the seed; any nine seeds in a row give each
// profile with each state of the online service.
struct SSetting
{
    explicit SSetting(uint32_t seed);

    std::string Describe() const;
    // Gives a new player what this one has, and saves it.
    void GrowProfile(CGameSystemPointers& systems) const;

    uint32_t seed;
    eProfile profile;
    eService service;
    bool matchmaker;
    bool steam;
    bool portuguese;
    int64_t startTime;         // seconds since 1970
    uint16_t partnersPort = 0; // not from the seed: a matchmaker on this machine where a second player is looking
};
