#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// The parts of the rewards that are left for what was won before.
constexpr float c_repeatedMoney = 0.4f;
constexpr float c_repeatedXP = 0.2f;

// Two special missions are so short that they pay a fixed sum when they are played again.
constexpr std::optional<uint32_t> GetShortMissionMoney(std::string_view mission)
{
    if (mission == "vuva_madness")
        return 5;
    if (mission == "fast_upgrades")
        return 30;
    return std::nullopt;
}
