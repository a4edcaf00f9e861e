#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The kind of a game. Files and analytics use the names, which are spelled like the values.

enum class eGameType : int32_t
{
    Standard,
    Random,
    Special,
    Challenge,
    Odyssey,
    Boss,
    Plimbvasion,
    TheCrucible,
    MixNMatch
};

enum class eGameDifficulty : int32_t
{
    Easy,
    Medium,
    Hard,
    Dorovedidi,
    NotSet
};
constexpr size_t c_difficultyCount = static_cast<size_t>(eGameDifficulty::NotSet);

enum class eGameMode : int32_t
{
    Standard,
    Zerezividi,
    Deflation,
    Sandbox,
    NotSet
};

// Empty for a value without a name.
std::string GameTypeName(eGameType type);
std::string DifficultyName(eGameDifficulty difficulty);
std::string ModeName(eGameMode mode);

// False, and `out` as it was, for a text that is no name. Case matters.
bool ParseGameTypeName(std::string_view text, eGameType& out);
bool ParseDifficultyName(std::string_view text, eGameDifficulty& out);
bool ParseModeName(std::string_view text, eGameMode& out);
