#pragma once

#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

class CCompoundSprite;
class CTextureManager;
struct SCompoundSprite;

// What the sources of the factories read definitions with. Readers are made where they are used and never kept: one
// definition is often read in the middle of another.

// Weapon files measure in larger units than the screen.
constexpr float c_DistanceScale = 0.625f;

constexpr const char* c_TowerSpriteFolder = "Assets/JSON/TowerSprites/";
constexpr const char* c_WeaponSpriteFolder = "Assets/JSON/WeaponSprites/";
constexpr const char* c_WeaponSheet = "InGame";

JSON_PropertyReader ReaderOf(const JsonObject& object);
// Sets what is read, or with `adjust` adds it to what was there.
JSON_PropertyReader ReaderOf(const JsonObject& object, bool adjust);
JSON_PropertyReader ReaderOf(JsonObject&&) = delete;
// For the "Replace" and "Adjust" objects of an upgrade; none when it has neither.
std::optional<JSON_PropertyReader> ReaderOfChanges(const JsonObject& upgrade);
JSON_PropertyReader Scaled(JSON_PropertyReader reader, float scale = c_DistanceScale);

// The member where it lies, or null when there is none of that kind. The base object is looked at first.
const JsonObject* FindObject(const JSON_PropertyReader& reader, std::string_view key);
const JsonArray* FindArray(const JSON_PropertyReader& reader, std::string_view key);
// These throw JSON_PropertyException instead.
const JsonObject& RequireObject(const JSON_PropertyReader& reader, std::string_view key);
const JsonArray& RequireArray(const JSON_PropertyReader& reader, std::string_view key);
template <class T> T ElementAt(const JsonArray& array, int index)
{
    JSON_PropertyReader reader;
    reader.SetArrays(&array);
    T element{};
    reader.GetValueAtIndex(element, index);
    return element;
}

// Whether a list that is read by position is long enough; logs when it is not.
bool HasLength(size_t length, size_t needed, std::string_view key);
// The optional list of that name, when it is long enough.
template <class T>
bool TryGetTuple(const JSON_PropertyReader& reader, std::vector<T>& out, size_t length, std::string_view key)
{
    return reader.TryGetValue(out, key) && HasLength(out.size(), length, key);
}
// [x, y], added when it is only an adjustment. False, and `out` as it was, without a whole pair.
bool TryGetPair(const JSON_PropertyReader& reader, CVec2& out, std::string_view key);
CVec2 ToPair(const JsonArray& pair);
// The lists in a list that are long enough; the others are logged and left out.
std::vector<JsonArray> GetRows(const JsonArray& rows, size_t length, std::string_view key);
std::vector<JsonArray> GetRows(const JSON_PropertyReader& reader, size_t length, std::string_view key);
// The lists of [x, y] in a list, likewise.
std::vector<std::vector<CVec2>> GetPointLists(const JSON_PropertyReader& reader, size_t length, std::string_view key);

// The base object's list takes the place of `out`, an adjustment's is added to it.
void ChangeIndexList(const JSON_PropertyReader& reader, std::vector<int32_t>& out, const char* key);
// Adds the optional list of that name to the end of `out`.
template <class Read, class T> void AppendList(const JSON_PropertyReader& reader, std::vector<T>& out, const char* key)
{
    std::vector<Read> list;
    reader.TryGetValue(list, key);
    for (const Read& element : list)
        out.push_back(static_cast<T>(element));
}

// The reader's flag functions, for members of any integer or enumeration type.
template <class T>
void GetFlagsAs(const JSON_PropertyReader& reader, T& out, const CFlagStringConvertor* names, unsigned int category,
                std::string_view key)
{
    auto flags = static_cast<uint64_t>(out);
    reader.GetFlags(flags, names, category, key);
    out = static_cast<T>(flags);
}
template <class T>
bool TryGetFlagsAs(const JSON_PropertyReader& reader, T& out, const CFlagStringConvertor* names, unsigned int category,
                   std::string_view key)
{
    auto flags = static_cast<uint64_t>(out);
    const bool found = reader.TryGetFlags(flags, names, category, key);
    out = static_cast<T>(flags);
    return found;
}

// Null without a texture manager. A file that cannot be read gives null too, or with `keep` an empty stage, and is then
// not tried again.
SCompoundSprite* LoadStage(CTextureManager* textures, const std::string& folder, const std::string& name,
                           bool keep = false);
// A name with a "/" brings its own folder.
SCompoundSprite* LoadStageByPath(CTextureManager* textures, const std::string& defaultFolder, const std::string& name,
                                 bool keep = false);
// Shows nothing without a stage.
std::unique_ptr<CCompoundSprite> MakeStageSprite(SCompoundSprite* stage);
// What a skin knows a stage file by.
std::string GetSkinKey(const SCompoundSprite& stage);
