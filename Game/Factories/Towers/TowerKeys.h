#pragma once

#include "Framework/Utilities/FlagStringConvertor.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Objects/Towers/BaseTower.h"

#include <algorithm>

// What a tower's definition and its upgrades read alike.

// No mode is listed twice: the panel steps through a list by looking for the present mode from the front.
inline void AppendMode(std::vector<int32_t>& modes, int32_t mode)
{
    if (std::ranges::find(modes, mode) == modes.end())
        modes.push_back(mode);
}

// One of the four standard modes brings the others along.
inline void AppendTargetModeFamily(std::vector<int32_t>& modes, int32_t mode)
{
    if (IsStandardTargetMode(mode))
        for (int32_t standard : {TARGET_FIRST, TARGET_LAST, TARGET_CLOSE, TARGET_STRONG})
            AppendMode(modes, standard);
    AppendMode(modes, mode);
}

inline void AppendModes(const JSON_PropertyReader& reader, std::vector<int32_t>& modes,
                        const CFlagStringConvertor& names, unsigned int category, const char* key)
{
    std::vector<std::string> listed;
    reader.TryGetValue(listed, key);
    for (const std::string& name : listed)
        AppendMode(modes, static_cast<int32_t>(names.StringToFlags(category, name)));
}

inline void ReadFiringSequence(const JSON_PropertyReader& reader, STowerSettings& tower)
{
    const JsonArray* steps = FindArray(reader, "FiringSequence");
    if (!steps)
        return;
    std::vector<std::vector<int32_t>> sequence;
    for (int i = 0; i < static_cast<int>(steps->size()); ++i)
        sequence.push_back(ElementAt<std::vector<int>>(*steps, i));
    tower.FiringSequenceCursor.assign(sequence.size(), 0);
    tower.FiringSequence = std::move(sequence);
}
