/*
 * Builds a modifier from a JSON object by looking up its type in a table of creators. An object
 * without a usable type or pattern gives null, while a bad entry inside a pattern is logged and
 * the rest is still used.
 */
#include "Game/Objects/Paths/PathModifierFactory.h"

#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Objects/Paths/PathModifier.h"

namespace
{
const JsonValue* FindPattern(const JsonObject& object, const char* key, const char* kind)
{
    // The result points into the caller's object, so it holds only as long as that object does.
    const auto member = object.find(key);
    if (member == object.end())
        QZLog("%s path modifier JSON object has no element named \"pattern\"", kind);
    else if (!member->second.is_array())
        QZLog("%s path modifier pattern element is not of type array", kind);
    else
        return &member->second;
    return nullptr;
}

std::vector<int> ReadSpawnsOfRound(const JsonValue& element, int round)
{
    if (element.is_number_integer())
        return {element.get<int>()};
    if (!element.is_array())
    {
        QZLog("Patterned path modifier pattern array element %d contains invalid data type", round);
        // The empty list still takes its place in the pattern, so later rounds keep theirs. In
        // such a round the modifier leaves the start unchanged.
        return {};
    }

    std::vector<int> spawns;
    for (int i = 0; i < int(element.size()); ++i)
    {
        // Bad entries are dropped and the rest close up: [0, "x", 1] becomes {0, 1}.
        if (element[i].is_number_integer())
            spawns.push_back(element[i].get<int>());
        else
            QZLog("Patterned path modifier pattern array element [%d, %d] contains invalid data type", round, i);
    }
    return spawns;
}
} // namespace

CPathModifierFactory::CPathModifierFactory()
    : m_creators{{"pattern", &CreatePatternedPathModifier}, {"random", &CreateRandomisedPathModifier}}
{
}

std::unique_ptr<IPathModifier> CPathModifierFactory::Create(const JsonObject& object, bool reverse) const
{
    const auto type = object.find("type");
    if (type == object.end())
    {
        QZLog("Given object has no type for factory to use");
        return nullptr;
    }
    if (!type->second.is_string())
    {
        QZLog("Object type element is not a string");
        return nullptr;
    }
    const auto creator = m_creators.find(type->second.get<std::string>());
    // An unknown type gives null without a log entry.
    return creator == m_creators.end() ? nullptr : creator->second(object, reverse);
}

std::unique_ptr<IPathModifier> CPathModifierFactory::CreatePatternedPathModifier(const JsonObject& object, bool reverse)
{
    // A reversed track without a pattern of its own falls back on the usual one. Spawn indices
    // follow the order of the file's starts in both directions, so they still fit.
    const char* key = reverse && object.contains("reversePattern") ? "reversePattern" : "pattern";
    const JsonValue* elements = FindPattern(object, key, "Patterned");
    if (!elements)
        return nullptr;

    std::vector<std::vector<int>> pattern;
    // The size before each push is the element's own index, which the log messages use. The
    // pattern [[0, 1], 1] becomes {{0, 1}, {1}}.
    for (const JsonValue& element : *elements)
        pattern.push_back(ReadSpawnsOfRound(element, int(pattern.size())));
    return std::make_unique<CPatternedPathModifier>(std::move(pattern));
}

std::unique_ptr<IPathModifier> CPathModifierFactory::CreateRandomisedPathModifier(const JsonObject& object, bool)
{
    const JsonValue* elements = FindPattern(object, "pattern", "Randomised");
    if (!elements)
        return nullptr;

    std::vector<int> pattern;
    for (int i = 0; i < int(elements->size()); ++i)
    {
        // Repeats are kept and act as weights: with [0, 0, 1], index 0 comes up about twice as
        // often as 1.
        if ((*elements)[i].is_number_integer())
            pattern.push_back((*elements)[i].get<int>());
        else
            QZLog("Randomised path modifier pattern array element %d contains invalid data type", i);
    }
    return std::make_unique<CRandomisedPathModifier>(std::move(pattern));
}
