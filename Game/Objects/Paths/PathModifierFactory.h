#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <map>
#include <memory>
#include <string>

class IPathModifier;

// Makes the modifiers that a track's ".map" file lists:
//
//     {"type": "pattern", "pattern": [[0, 1], 1], "reversePattern": [0]}
//     {"type": "random", "pattern": [0, 1]}
class CPathModifierFactory
{
public:
    CPathModifierFactory();

    // Each gives null for an object that can't be used.
    std::unique_ptr<IPathModifier> Create(const JsonObject& object, bool reverse) const;
    static std::unique_ptr<IPathModifier> CreatePatternedPathModifier(const JsonObject& object, bool reverse);
    static std::unique_ptr<IPathModifier> CreateRandomisedPathModifier(const JsonObject& object, bool reverse);

private:
    using Creator = std::unique_ptr<IPathModifier> (*)(const JsonObject&, bool);
    std::map<std::string, Creator> m_creators;
};
