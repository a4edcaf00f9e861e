#include "Game/Factories/ProjectileSkinDataList.h"

#include "Game/Factories/DefinitionReading.h"

namespace
{

void ReadSkinMap(const JSON_PropertyReader& skin, SkinTextureMap& map, const char* key)
{
    const JsonObject* entries = FindObject(skin, key);
    if (!entries)
        return;
    for (const auto& [graphic, value] : *entries)
    {
        if (!value.is_object())
            continue;
        const JSON_PropertyReader reader = ReaderOf(value.get_ref<const JsonObject&>());
        SSkinTextureEntry& entry = map[graphic];
        reader.TryGetValue(entry.prefix, "Prefix");
        reader.TryGetValue(entry.name, "Name");
        reader.TryGetValue(entry.location, "Location");
    }
}

// Of a graphic that is replaced already, only the name changes: prefix and location stay the first skin's.
void MergeSkinMap(SkinTextureMap& combined, const SkinTextureMap& added)
{
    for (const auto& [graphic, entry] : added)
        combined.try_emplace(graphic, entry).first->second.name = entry.name;
}

} // namespace

CProjectileSkinDataList::CProjectileSkinDataList()
{
    m_keyLabel = "ID";
}

std::unique_ptr<SProjectileSkinInfo> CProjectileSkinDataList::Create(const JsonObject& object, int)
{
    if (object.empty()) // the file could not be read, which is in the log
        return nullptr;
    auto skin = std::make_unique<SProjectileSkinInfo>();
    const JSON_PropertyReader reader = ReaderOf(object);
    reader.TryGetValue(skin->id, "ID");
    reader.TryGetValue(skin->displayIcon, "DisplayIcon");
    reader.TryGetValue(skin->smallIcon, "SmallIcon");
    reader.TryGetValue(skin->type, "Type");
    reader.TryGetValue(skin->group, "Group");
    reader.TryGetValue(skin->requiresSkin, "RequiresSkin");
    reader.TryGetValue(skin->requiresTower, "RequiresTower");
    reader.TryGetValue(skin->medallionCost, "MedallionCost");
    reader.TryGetValue(skin->cost, "Cost");
    reader.TryGetValue(skin->tags, "Tags");
    ReadSkinMap(reader, skin->projectileMap, "ProjectileMap");
    ReadSkinMap(reader, skin->towerMap, "TowerMap");
    return skin;
}

std::unique_ptr<SProjectileSkinInfo>
CProjectileSkinDataList::BuildCombinedSkinData(const SProjectileSkinInfo* base,
                                               const std::vector<std::string>& ids) const
{
    auto combined = base ? std::make_unique<SProjectileSkinInfo>(*base) : std::make_unique<SProjectileSkinInfo>();
    for (const std::string& id : ids)
    {
        if (id.empty())
            continue;
        const SProjectileSkinInfo* skin = GetInfo(id, false);
        if (!QZAssert(skin, StringHelper::Format("Missing skin info for %s", id)))
            continue;
        MergeSkinMap(combined->projectileMap, skin->projectileMap);
        MergeSkinMap(combined->towerMap, skin->towerMap);
    }
    return combined;
}

SProjectileSkinInfo* CProjectileSkinDataList::GetSkinForTower(const std::string& towerName) const
{
    if (!QZAssert(!towerName.empty(), "CBaseDataList::GetSkinForTower() called with empty item name"))
        return nullptr;
    for (const auto& skin : m_records)
        if (skin->requiresTower == towerName)
            return skin.get();
    return nullptr;
}
