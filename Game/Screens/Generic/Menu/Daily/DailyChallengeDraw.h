#pragma once

#include "Framework/Graphics/Colour.h"
#include "Game/Objects/Maps/TrackList.h"
#include "Game/Objects/Profile/GameScreenPacket.h"

#include <array>
#include <optional>

struct CGameSystemPointers;

// A daily challenge: one track, and the four towers that may be built on it.
struct SDrawnChallenge
{
    enum eSlot
    {
        SLOT_CHEAP, // can be bought at the start
        SLOT_CAMO,  // can learn to see hidden Plimbs
        SLOT_LEAD,  // can learn to pop armoured ones
        SLOT_OTHER,
        SLOT_COUNT
    };

    // The game of it. Agents and what is put on the road are always allowed.
    SGameScreenPacket BuildGamePacket() const;

    eGameDifficulty difficulty = eGameDifficulty::Medium;
    STrack track;
    CRGBA nameColour = c_Black; // of the track's class
    std::array<uint64_t, SLOT_COUNT> towers{};
};

// The same seed gives the same challenge, as long as the track list, the mode files and whether the player has opened
// the present stay as they are; so the profile keeps only the seed. None when tracks or towers are too few.
std::optional<SDrawnChallenge> DrawDailyChallenge(CGameSystemPointers& systems, eGameDifficulty difficulty,
                                                  uint32_t seed);
