#pragma once

// How far the player has come on the tracks, and which of them that opens.
//
// A track's medals are kept under its card name: "dock_side" alone, "dock_side_coop" with a partner, and
// "dock_side_mastery" in mastery. Beginner tracks are always open, the next two groups open by medals in the group
// before, the last two by rank. In mastery only its level counts: level n opens the first n groups.

#include "Game/Objects/UI/Selection/MapSelectInfo.h"

#include <array>

class CLoc;
class CPlayerProfileV1;
class CTrackList;
struct CGameSystemPointers;
struct STrack;

// How many cards a group has, and how many of them hold each medal.
struct SGroupCounts
{
    void Add(int32_t medalMask);
    int32_t GetPercentage() const; // of five medals a track: the classic one is an extra

    int32_t cards = 0;
    int32_t won = 0; // at any difficulty
    int32_t reverse = 0;
    int32_t classic = 0;
    int32_t dorovedidi = 0;
    int32_t gold = 0;
    int32_t silver = 0;
    int32_t bronze = 0;
};
using CardCounts = std::array<SGroupCounts, c_trackGroupCount>;

std::string AddCoopSuffix(const std::string& name);
std::string AddMasterySuffix(const std::string& name);
std::string GetCardName(const std::string& track, bool coop, bool mastery);
// Stands in the profile's ViewedScreenHelp once a gift track was unwrapped.
std::string GetGiftMark(const std::string& track, bool coop);

// White for a group that the list gives no colour.
CRGBA GetTrackGroupColour(const CTrackList& list, int32_t difficulty);
// All but the card's place in its group.
SMapSelectInfo DescribeTrack(const STrack& track, const CTrackList& list, CLoc& loc);

bool IsCardUnlocked(const CGameSystemPointers& systems, const SMapSelectInfo& track, const CardCounts& counts,
                    bool mastery);
// Unlocked, or open for the while because an event takes place there.
bool IsTrackPlayable(const CGameSystemPointers& systems, const SMapSelectInfo& track, const CardCounts& counts,
                     bool mastery);
// What is left to do to open it. A gift keeps its secret.
std::string GetTrackUnlockText(CLoc& loc, const SMapSelectInfo& track, const CardCounts& counts, bool mastery);
