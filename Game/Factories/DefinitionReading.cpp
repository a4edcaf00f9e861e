/*
 * Finds members in JSON objects and turns them into pairs, rows and point lists for the factories.
 * A reader joins a base object, whose values replace, with an adjustment object, whose values are
 * added; the lookups here try the base first. Rows are checked by HasLength, so short ones are
 * logged and dropped before their elements are fetched. The Find and Require functions lead
 * straight into the parsed JSON, which must outlive what they return.
 */
#include "Game/Factories/DefinitionReading.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/Json/ReadWatcher.h"
#include "Framework/Utilities/Logger.h"

namespace
{

template <class T> const T* FindInPlace(const JSON_PropertyReader& reader, std::string_view key)
{
    for (const JsonObject* object : {reader.baseObject, reader.adjustmentObject})
    {
        if (!object)
            continue;
        const auto found = object->find(key);
        if (found == object->end())
            continue;
        const T* const member = found->second.get_ptr<const T*>();
        if (member && IReadWatcher::s_installed)
            IReadWatcher::s_installed->KeyWasRead(*object, key);
        // The first object that has the key decides, even with the wrong type: if the base has
        // "Size": 5 and the adjustment "Size": [1, 2], a search for an array gives null.
        return member;
    }
    return nullptr;
}

template <class T> const T& RequireInPlace(const JSON_PropertyReader& reader, std::string_view key)
{
    if (const T* found = FindInPlace<T>(reader, key))
        return *found;
    throw JSON_PropertyException(std::string(key), "No property of the right type could be found by this name");
}

bool IsInBase(const JSON_PropertyReader& reader, std::string_view key)
{
    return reader.baseObject && reader.baseObject->contains(key);
}

} // namespace

JSON_PropertyReader ReaderOf(const JsonObject& object)
{
    return ReaderOf(object, false);
}

JSON_PropertyReader ReaderOf(const JsonObject& object, bool adjust)
{
    JSON_PropertyReader reader;
    (adjust ? reader.adjustmentObject : reader.baseObject) = &object;
    return reader;
}

std::optional<JSON_PropertyReader> ReaderOfChanges(const JsonObject& upgrade)
{
    // The temporary readers below may go: the pointers they find lead into `upgrade`, which has to
    // outlive the result.
    JSON_PropertyReader reader;
    reader.baseObject = FindObject(ReaderOf(upgrade), "Replace");
    reader.adjustmentObject = FindObject(ReaderOf(upgrade), "Adjust");
    if (!reader.baseObject && !reader.adjustmentObject)
        return std::nullopt;
    return reader;
}

// Works on its own copy, so the caller's reader keeps its scale and can go on reading other
// values.
JSON_PropertyReader Scaled(JSON_PropertyReader reader, float scale)
{
    reader.baseScale = reader.adjustmentScale = scale;
    return reader;
}

const JsonObject* FindObject(const JSON_PropertyReader& reader, std::string_view key)
{
    return FindInPlace<JsonObject>(reader, key);
}

const JsonArray* FindArray(const JSON_PropertyReader& reader, std::string_view key)
{
    return FindInPlace<JsonArray>(reader, key);
}

const JsonObject& RequireObject(const JSON_PropertyReader& reader, std::string_view key)
{
    return RequireInPlace<JsonObject>(reader, key);
}

const JsonArray& RequireArray(const JSON_PropertyReader& reader, std::string_view key)
{
    return RequireInPlace<JsonArray>(reader, key);
}

bool HasLength(size_t length, size_t needed, std::string_view key)
{
    if (length < needed)
        QZLog("An entry of \"%s\" has %u values instead of %u and is left out.", std::string(key), length, needed);
    return length >= needed;
}

bool TryGetPair(const JSON_PropertyReader& reader, CVec2& out, std::string_view key)
{
    std::vector<double> pair;
    if (!TryGetTuple(reader, pair, 2, key))
        return false;
    const CVec2 read = {static_cast<float>(pair[0]), static_cast<float>(pair[1])};
    // With `out` at (3, 4), a base of [1, -2] gives (1, -2), while an adjustment of [1, -2] gives
    // (4, 2).
    out = IsInBase(reader, key) ? read : out + read;
    return true;
}

CVec2 ToPair(const JsonArray& pair)
{
    return {ElementAt<float>(pair, 0), ElementAt<float>(pair, 1)};
}

// With a length of 2, [[1, 2], [3], [4, 5, 6]] keeps its first and third rows. An element that is
// no list at all throws and ends the whole read.
std::vector<JsonArray> GetRows(const JsonArray& rows, size_t length, std::string_view key)
{
    std::vector<JsonArray> kept;
    for (const JsonValue& value : rows)
    {
        const JsonArray* row = value.get_ptr<const JsonArray*>();
        if (!row)
            throw JSON_IncompatibleTypeException(std::string(key));
        if (HasLength(row->size(), length, key))
            kept.push_back(*row);
    }
    return kept;
}

std::vector<JsonArray> GetRows(const JSON_PropertyReader& reader, size_t length, std::string_view key)
{
    const JsonArray* rows = FindArray(reader, key);
    return rows ? GetRows(*rows, length, key) : std::vector<JsonArray>();
}

std::vector<std::vector<CVec2>> GetPointLists(const JSON_PropertyReader& reader, size_t length, std::string_view key)
{
    std::vector<std::vector<CVec2>> lists;
    for (const JsonArray& row : GetRows(reader, length, key))
    {
        std::vector<CVec2> points;
        for (const JsonArray& point : GetRows(row, 2, key))
            points.push_back(ToPair(point));
        // One short point drops its whole list: [[0, 0], [5], [9, 9]] yields two points for three
        // entries, so no list with a gap gets through.
        if (points.size() == row.size())
            lists.push_back(std::move(points));
    }
    return lists;
}

void ChangeIndexList(const JSON_PropertyReader& reader, std::vector<int32_t>& out, const char* key)
{
    // Clearing makes the base list a replacement: {1, 2} becomes {3} with a base of [3], but {1,
    // 2, 3} with an adjustment of [3].
    if (IsInBase(reader, key))
        out.clear();
    AppendList<int>(reader, out, key);
}

SCompoundSprite* LoadStage(CTextureManager* textures, const std::string& folder, const std::string& name, bool keep)
{
    return textures ? textures->LoadCompound(folder, name, keep) : nullptr;
}

SCompoundSprite* LoadStageByPath(CTextureManager* textures, const std::string& defaultFolder, const std::string& name,
                                 bool keep)
{
    const size_t slash = name.rfind('/');
    if (slash == std::string::npos)
        return LoadStage(textures, defaultFolder, name, keep);
    // "A/B/c.json" splits into "A/B/" and "c.json"; the default folder then plays no part.
    return LoadStage(textures, name.substr(0, slash + 1), name.substr(slash + 1), keep);
}

std::unique_ptr<CCompoundSprite> MakeStageSprite(SCompoundSprite* stage)
{
    return std::make_unique<CCompoundSprite>(CVec2(), stage, nullptr);
}

std::string GetSkinKey(const SCompoundSprite& stage)
{
    // Keeps what stands before "Assets/": "Red.jsonAssets/JSON/" gives "Red.json". Without that
    // text, find returns npos and the whole name is the key.
    return stage.name.substr(0, stage.name.find("Assets/"));
}
