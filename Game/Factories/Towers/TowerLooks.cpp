// Which stage file a tower shows: by its type, the levels of its two paths and its owner's skin.

#include "Game/Factories/Towers/TowerFactory.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Objects/Towers/BaseTower.h"

namespace
{

// Sprite numbers run from 0 to 29; a cell with a higher one gets no look.
constexpr uint32_t c_spritesOfLooks = 30;
constexpr int32_t c_blossomsId = 50; // the actor of a look that is "ear_blossoms.json"

// The result points into the skin's own map, so it is good only as long as the skin is. A null
// skin replaces nothing.
const SSkinTextureEntry* FindTowerReplacement(const SProjectileSkinInfo* skin, const std::string& name)
{
    if (!skin)
        return nullptr;
    const auto found = skin->towerMap.find(name);
    return found == skin->towerMap.end() ? nullptr : &found->second;
}

} // namespace

// Works in two steps: "UpgradeLevels" gives a number for each pair of levels, and "Sprites" gives
// the file for that number. For levels 2 and 1 the key is "21"; if that holds 7, the name is under
// "7". Pairs can share a number. An agent has only "00".
void CTowerFactory::ReadSpriteUpgradeDefinition(const JsonObject& object, STowerInfo& info) const
{
    const JSON_PropertyReader sprites = ReaderOf(RequireObject(ReaderOf(object), "Sprites"));
    const JSON_PropertyReader levels = ReaderOf(RequireObject(ReaderOf(object), "UpgradeLevels"));
    const uint32_t levelCount = info.prototype->IsAgent ? 1 : STowerInfo::c_Levels;
    for (uint32_t levelA = 0; levelA < levelCount; ++levelA)
    {
        // The condition ends the row instead of skipping a cell, which is enough: once a pair is
        // too high, so are those after it. "33", "34", "43" and "44" are never asked for.
        for (uint32_t levelB = 0; levelB < levelCount && STowerInfo::CanCombineLevels(levelA, levelB); ++levelB)
        {
            uint32_t number = 0;
            levels.GetValue(number, std::to_string(levelA) + std::to_string(levelB));
            std::string name;
            if (number >= c_spritesOfLooks || !sprites.TryGetValue(name, std::to_string(number)))
                continue;
            SCompoundSprite* look = LoadStage(GetTextureManager(), c_TowerSpriteFolder, name + ".json", true);
            // Both players start with the same stage; ApplyTowerSkin later exchanges the pointers
            // of one player only.
            for (STowerInfo::UpgradeLooks& looks : info.upgradeLooks)
                looks[levelA][levelB] = look;
        }
    }
}

void CTowerFactory::UpdateSpriteGraphic(CBaseTower* tower, const STowerInfo* info)
{
    if (!tower)
    {
        QZLog("pTower is NULL");
        return;
    }
    if (!info)
        info = GetTowerInfo(tower->Type);
    const uint32_t player = STowerInfo::ToPlayerSlot(tower->OwnerId);
    // A default sprite wins over the upgrade looks. It is kept as a name, so its skin is looked up
    // here on each call, while the looks below have had theirs exchanged by ApplyTowerSkin.
    if (const std::string& name = info->defaultSprite[player]; !name.empty())
    {
        const SSkinTextureEntry* skinned = FindTowerReplacement(m_activeSkins[player], name);
        tower->SetSprite(MakeStageSprite(
            LoadStageByPath(GetTextureManager(), c_TowerSpriteFolder, skinned ? skinned->GetFullName() : name, true)));
        return;
    }
    // Unsigned, so a negative level becomes a huge one and the single comparison below catches
    // both ends.
    const auto levelA = static_cast<uint32_t>(tower->UpgradePathA);
    const auto levelB = static_cast<uint32_t>(tower->UpgradePathB);
    if (levelA >= STowerInfo::c_Levels || levelB >= STowerInfo::c_Levels)
        return;
    SCompoundSprite* look = info->upgradeLooks[player][levelA][levelB];
    // Without a look the old sprite is taken away, and the return below keeps the loop from
    // reading a sprite that is not there.
    tower->SetSprite(look ? MakeStageSprite(look) : nullptr);
    if (!look)
        return;
    for (const CCompoundSprite* part : tower->Sprite->GetSubCompounds())
        if (part->GetId() == c_blossomsId)
            ShowBlossoms(*tower, *part);
}

void CTowerFactory::ShowBlossoms(const CBaseTower& tower, const CCompoundSprite& blossoms)
{
    for (CSprite* blossom : blossoms.GetObjects())
    {
        // Id 12 gives path 12 / 10 - 1 = 0 and level 12 % 10 = 2, so it shows from the second
        // upgrade of path A on. Id 21 is the first of path B.
        const int32_t path = blossom->GetId() / 10 - 1;
        const int32_t level = blossom->GetId() % 10;
        blossom->SetVisible(tower.GetUpgradeLevel(path) >= level);
    }
}

// The skin reaches the two kinds of look differently: it is remembered for the default sprites,
// and worked into the look tables at once.
void CTowerFactory::ApplyTowerSkin(const SProjectileSkinInfo* skin, int player)
{
    const uint32_t slot = STowerInfo::ToPlayerSlot(player);
    m_activeSkins[slot] = skin;
    for (const auto& [name, info] : m_data->infos)
    {
        for (auto& row : info->upgradeLooks[slot])
        {
            // A reference, because its address is stored for RestoreTowerSprites. The records must
            // therefore stay where they are until that has run.
            for (SCompoundSprite*& look : row)
            {
                const SSkinTextureEntry* entry = look ? FindTowerReplacement(skin, GetSkinKey(*look)) : nullptr;
                if (!entry)
                    continue;
                // A stage that fails to load leaves the present look and notes nothing to restore.
                // The exchange puts in the new look and hands back the old one.
                if (SCompoundSprite* skinned = LoadStage(GetTextureManager(), entry->location, entry->GetFullName()))
                    m_skinnedLooks.push_back({&look, std::exchange(look, skinned)});
            }
        }
    }
}

// Undoes the skins of both players. It changes only the records: a tower takes up the restored
// look at its next UpdateSpriteGraphic.
void CTowerFactory::RestoreTowerSprites()
{
    // From the back: a look that was skinned twice ends as it began.
    for (; !m_skinnedLooks.empty(); m_skinnedLooks.pop_back())
        *m_skinnedLooks.back().look = m_skinnedLooks.back().unskinned;
    m_activeSkins.fill(nullptr);
}
