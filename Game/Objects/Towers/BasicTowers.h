#pragma once

#include "Game/Objects/Towers/TowerTypes.h"

#include <array>
#include <bit>

// The towers of the bar, which a player earns and upgrades: all but the agents, and what other towers bring along.
constexpr uint64_t c_basicTowerSet = (TOWER_REZADI_DAD << 1) - TOWER_DIRU_RIDAZE;

// The same one by one, from the lowest bit. What is drawn at random from them depends on this order.
constexpr auto c_basicTowers = []
{
    std::array<uint64_t, std::popcount(c_basicTowerSet)> types{};
    uint64_t rest = c_basicTowerSet;
    for (uint64_t& type : types)
    {
        type = uint64_t{1} << std::countr_zero(rest);
        rest -= type;
    }
    return types;
}();
