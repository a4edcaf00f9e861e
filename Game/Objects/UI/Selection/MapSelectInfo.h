#pragma once

#include "Framework/Graphics/Colour.h"

#include <cstdint>
#include <string>
#include <vector>

struct SSpriteInfo;

// The groups of the track lists, in their order.
enum eTrackGroup : int32_t
{
    TRACK_GROUP_EVENT = -2, // the card of an event, which is in no list
    TRACK_GROUP_BEGINNER = 0,
    TRACK_GROUP_INTERMEDIATE = 1,
    TRACK_GROUP_ADVANCED = 2,
    TRACK_GROUP_EXPERT = 3,
    TRACK_GROUP_EXTREME = 4
};
constexpr size_t c_trackGroupCount = 5;

constexpr bool IsTrackGroup(int32_t difficulty)
{
    return difficulty >= TRACK_GROUP_BEGINNER && difficulty <= TRACK_GROUP_EXTREME;
}

// What a card knows of its track.
struct SMapSelectInfo
{
    std::string thumbName;
    std::string previewName;
    std::string mapName;    // the track's id
    std::string buttonName; // of an event's card, which is pressed like a button of that name
    std::string displayName;
    std::string description;          // of an event's card: the title above it
    SSpriteInfo* eventIcon = nullptr; // beside that title
    CRGBA colour = c_White;
    int32_t difficulty = TRACK_GROUP_EVENT; // eTrackGroup
    int32_t indexInDifficulty = -1;         // among the cards that are shown
    int32_t unlockRequirement = -1;         // tracks with a medal in the group before
    bool hideWhileLocked = false;           // a gift: it turns up wrapped once it is unlocked
    std::vector<std::string> requiredTowers;
    int32_t rankRequirement = -1;
};
