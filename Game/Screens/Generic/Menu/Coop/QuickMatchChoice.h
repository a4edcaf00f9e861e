#pragma once

#include <cstdint>
#include <string>

struct CGameSystemPointers;
struct SSendingPlayerInfo;

// A player of a quick match ticks what he would play: one bit for each difficulty of the game, and in the upper half
// one for each difficulty of the tracks. The player on the left then draws a game that suits both.
namespace QuickMatch
{

constexpr int c_difficulties = 4; // of either kind
constexpr int c_firstMapBit = 16;

constexpr uint32_t GameDifficultyBit(int difficulty)
{
    return 1u << difficulty;
}

constexpr uint32_t MapDifficultyBit(int difficulty)
{
    return 1u << (c_firstMapBit + difficulty);
}

// Easy when they have none in common.
int32_t ChooseDifficulty(uint32_t selectionMask, const SSendingPlayerInfo& partner);
// A track of the co-op list for which both have the towers; "z_factor" when there is none.
std::string ChooseTrack(const CGameSystemPointers& systems, uint32_t selectionMask, const SSendingPlayerInfo& partner);

} // namespace QuickMatch
