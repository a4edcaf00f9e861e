#include "Game/Objects/Profile/GameEnums.h"

#include <algorithm>
#include <span>

namespace
{
constexpr std::string_view c_gameTypeNames[] = {"Standard", "Random",      "Special",     "Challenge", "Odyssey",
                                                "Boss",     "Plimbvasion", "TheCrucible", "MixNMatch"};
constexpr std::string_view c_difficultyNames[] = {"Easy", "Medium", "Hard", "Dorovedidi"};
constexpr std::string_view c_modeNames[] = {"Standard", "Zerezividi", "Deflation", "Sandbox"};

template <class Enum> std::string NameOfValue(std::span<const std::string_view> names, Enum value)
{
    const auto index = static_cast<size_t>(value);
    return index < names.size() ? std::string(names[index]) : std::string();
}

template <class Enum> bool ValueOfName(std::span<const std::string_view> names, std::string_view text, Enum& out)
{
    const auto found = std::ranges::find(names, text);
    if (found == names.end())
        return false;
    out = static_cast<Enum>(found - names.begin());
    return true;
}
} // namespace

std::string GameTypeName(eGameType type)
{
    return NameOfValue(c_gameTypeNames, type);
}

std::string DifficultyName(eGameDifficulty difficulty)
{
    return NameOfValue(c_difficultyNames, difficulty);
}

std::string ModeName(eGameMode mode)
{
    return NameOfValue(c_modeNames, mode);
}

bool ParseGameTypeName(std::string_view text, eGameType& out)
{
    return ValueOfName(c_gameTypeNames, text, out);
}

bool ParseDifficultyName(std::string_view text, eGameDifficulty& out)
{
    return ValueOfName(c_difficultyNames, text, out);
}

bool ParseModeName(std::string_view text, eGameMode& out)
{
    return ValueOfName(c_modeNames, text, out);
}
