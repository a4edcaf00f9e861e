#pragma once

#include "Framework/Math/Vec2.h"

#include <array>
#include <atomic>
#include <climits>
#include <cstdint>
#include <string>

// Two real games, each a process, meet through the menus and the matchmaking service and play together. Both buy hearts
// at the same moment. They build, upgrade, sell and send cash, between rounds and during them; they pick fruit, use
// abilities, have towers carried and change their aircraft's flight. After each round, once its messages have arrived,
// each notes what it sees. Placed towers, lives and the partner's cash must be the same; Plimbs, pops and the towers
// that towers make need not be, and the table says how far they differ.
//
//     build/release/CoopTrial                               20 rounds with a ping of 200 ms
//     build/release/CoopTrial --code --end win              to the victory, and one round beyond it
//     build/release/CoopTrial --end last-rounds             20 games of one round, each with its outcome and pay
//     build/release/CoopTrial --rounds 3 --end kill-host    the guest finishes alone
//
// The games run at 60 frames a second at most, and neither runs ahead of the other. Their time-outs count frames, so a
// busy machine only makes a trial take longer.

enum class eTrialEnd
{
    Quit,
    Win,
    Loss, // then a second game, which is lost too
    LastRounds,
    KillHost,
    KillGuest
};

struct STrial
{
    int rounds = 20; // before the end begins
    int lastShoppingRound = INT_MAX;
    eTrialEnd end = eTrialEnd::Quit;
    bool byCode = false; // else by quick match
    bool slow = false;   // nobody presses fast forward
    std::array<bool, 2> newerRoad = {};
    uint32_t seed = 1;
    std::string pictures; // a folder, or nothing
};

// What follows lies in memory that the processes share, so it holds no pointer.

template <class Item, size_t Room> struct SSharedList
{
    Item& Add(const Item& item = {}) { return items.at(size++) = item; }
    auto begin() const { return items.begin(); }
    auto end() const { return items.begin() + size; }

    std::array<Item, Room> items;
    size_t size = 0;
};

struct STowerNote
{
    uint32_t id = 0;
    uint64_t type = 0;
    int32_t owner = 0;
    CVec2 place;
    std::array<int32_t, 2> levels = {};
    float agreedTime = 0.0f; // at which it was to come into play
    double trueTime = 0.0;   // and when it came
};

struct SRoundNote
{
    int32_t round = 0;
    int32_t lives = 0;
    int32_t pops = 0;
    int32_t escapes = 0;
    double seconds = 0.0; // of game time
    double ping = 0.0;
    int strayFruit = 0;                  // the partner's, after he has picked all that he sees
    SSharedList<STowerNote, 128> placed; // by id
    SSharedList<CVec2, 256> made;        // by towers, during the round
};

struct SGameNote
{
    int victories = 0;
    int losses = 0;
    uint64_t pay = 0;
    bool operator==(const SGameNote&) const = default;
};

struct SGameClock
{
    int32_t round = 0; // none between rounds
    float seconds = 0.0f;
};

struct SPlayerNotes
{
    std::atomic<SGameClock> clock;
    float largestClockGap = 0.0f;
    SSharedList<SGameNote, 32> games;
    std::atomic<int64_t> frames = 0;
    std::atomic<int> meetings = 0;
    std::atomic<float> cash = 0.0f;
    std::atomic<bool> gone = false;
    int sales = 0;
    int gifts = 0;
    int carries = 0;
    int abilities = 0;
    SSharedList<SRoundNote, 128> rounds;
};

struct STrialNotes
{
    std::atomic<uint16_t> port = 0; // of the service, once it runs
    std::array<char, 16> inviteCode = {};
    std::array<SPlayerNotes, 2> players; // the host, the guest
};

// All that one process does, with its player's files in that folder. Throws what went wrong.
void PlayTrial(const STrial& trial, STrialNotes& notes, int side, const std::string& folder);

// Prints the table. False when the two did not see the same game.
bool CompareNotes(const SPlayerNotes& host, const SPlayerNotes& guest);
