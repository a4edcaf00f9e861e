// How the weapon factory puts a skin on its definitions. Each replacement is noted in a map of the skin's own form, the
// other way round, so that taking the skin off is putting that map on.

#include "Game/Factories/Weapons/WeaponFactory.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Objects/Towers/SpriteCopy.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Tasks/ApplyTowerModifierTask.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Tasks/EffectTask.h"
#include "Game/Objects/Weapons/Tasks/SacrificeTask.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{

// Copies of a modifier share their display, also with the partner's factory.
CSprite* TakeOwnDisplay(CTowerStatModifier& modifier)
{
    if (modifier.Display)
        modifier.Display = CopySprite(*modifier.Display);
    return modifier.Display.get();
}

// The graphic that a skin may change, or null.
CSprite* GetSkinnableGraphic(CWeaponTask& task)
{
    // The casts below are unchecked, so a task's TaskType must agree with its class.
    switch (task.TaskType)
    {
    case TASK_PROJECTILE:
    case TASK_RBE_PROJECTILE:
        return static_cast<CProjectile&>(task).Graphic.get();
    case TASK_EFFECT:
        return static_cast<CEffectTask&>(task).Visual.Get();
    case TASK_COLLECTABLE:
        return static_cast<CCollectableTask&>(task).Visual.Get();
    case TASK_SACRIFICE:
        return static_cast<CSacrificeTask&>(task).Sprite.Get();
    case TASK_ADD_CHILD_SPRITE:
        return static_cast<CAddChildSprite&>(task).ChildSprite.Get();
    case TASK_TOWER_MODIFIER:
        return TakeOwnDisplay(static_cast<CApplyTowerModifierTask&>(task).Modifier);
    default:
        return nullptr;
    }
}

} // namespace

void CWeaponFactory::ApplyProjectileSkin(const SProjectileSkinInfo* skin)
{
    // A skin's map is keyed by the plain names, so the old skin has to come off before the new one
    // can find them. A null skin thus only removes.
    RemoveProjectileSkin();
    if (!skin)
        return;
    for (const auto& [name, info] : m_data->infos)
        ApplySkinToDefinition(*info, skin->projectileMap);
    m_activeSkin = skin;
}

void CWeaponFactory::RemoveProjectileSkin()
{
    for (const auto& [name, info] : m_data->infos)
        ApplySkinToDefinition(*info, m_replacedNames);
    // Cleared only after the loop, which still reads it.
    m_replacedNames.clear();
    m_activeSkin = nullptr;
}

void CWeaponFactory::ApplySkinToDefinition(SWeaponInfo& info, const SkinTextureMap& map)
{
    // With no skin on, nothing has been noted, and a removal ends here.
    if (map.empty())
        return;
    ApplySkinToSprite(info.prototype->Sprite.get(), map);
    ApplySkinToTaskTree(*info.taskTree, map);
    // Trees that were built already are handed out again as they are, so they need the skin too.
    // Those not built yet get it in GetUpgradedTree.
    for (const auto& row : info.upgradedTrees)
        for (const auto& tree : row)
            if (tree)
                ApplySkinToTaskTree(*tree, map);
}

void CWeaponFactory::ApplySkinToTaskTree(SWeaponTaskNode& tree, const SkinTextureMap& map)
{
    for (const auto& child : tree.children)
        ApplySkinToTaskTree(*child, map);
    if (tree.task)
        ApplySkinToSprite(GetSkinnableGraphic(*tree.task), map);
}

void CWeaponFactory::ApplySkinToSprite(CSprite* sprite, const SkinTextureMap& map)
{
    if (!sprite)
        return;
    // A compound sprite is rebuilt as a whole from another stage, within the same object; its
    // parts are not looked at one by one.
    if (sprite->IsCompound())
    {
        auto& compound = static_cast<CCompoundSprite&>(*sprite);
        const SCompoundSprite* stage = compound.GetDefinition();
        if (const SSkinTextureEntry* entry = stage ? FindReplacement(map, GetSkinKey(*stage), stage->folder) : nullptr)
            compound.CreateFromCompound(LoadStage(GetTextureManager(), entry->location, entry->GetFullName()));
        return;
    }
    // Without a texture there is no location to note for the way back.
    const SSpriteInfo* cell = sprite->GetSpriteInfo();
    if (!cell || !cell->texture)
        return;
    if (const SSkinTextureEntry* entry = FindReplacement(map, cell->name, cell->texture->name))
        sprite->SetSpriteInfo(GetTextureManager()->GetSpriteInfoPtr(entry->location, entry->GetFullName()), true);
}

// Notes the way back, unless this is the way back.
const SSkinTextureEntry* CWeaponFactory::FindReplacement(const SkinTextureMap& map, const std::string& name,
                                                         const std::string& location)
{
    // The match goes by name alone; the location only serves the note.
    const auto found = map.find(name);
    if (found == map.end())
        return nullptr;
    // If the skin turns A into B, this notes that B turns into A, with A's location. Removal looks
    // up the name that the graphic then reports, so a replacement must report its full name. While
    // the noted map itself is being applied, nothing may be added to it.
    if (&map != &m_replacedNames)
        m_replacedNames[found->second.GetFullName()] = {"", name, location};
    return &found->second;
}
