#pragma once

#include "Framework/Utilities/FlagStringConvertor.h"
#include "Game/Factories/BaseFactory.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Weapons/WeaponInfo.h"
#include "Game/Objects/Weapons/WeaponTypes.h"

#include <optional>

class CEnabledSubtaskFilter;
class CModifierStack;
class CSprite;
class CWeaponTaskMovement;
struct JSON_PropertyReader;
struct SSpriteInfo;

// Reads ".weapon" files and hands out what a weapon fires. A definition is a tree of tasks:
//
//     root
//       [0] Projectile
//         [0, 0] Damage        fired by the projectile when it hits
//
// An upgrade changes the weapon's own numbers at once. What it does to the tasks is only noted: the definition keeps
// the upgrade, the weapon counts it. For each pair of counts the tree is upgraded once, at the first shot; after that
// a shot copies tasks and stamps them, and touches neither files nor JSON.
//
// Each player has a factory, since a skin changes the graphics in its trees.
class CWeaponFactory : public CBaseFactory<SWeaponInfo, CWeapon>, public CFlagStringConvertor
{
public:
    enum eCategory : unsigned int
    {
        CATEGORY_WEAPON_TYPE,
        CATEGORY_DAMAGE_TYPE,
        CATEGORY_TASK_TYPE,
        CATEGORY_COLLISION_TYPE,
        CATEGORY_OPERATION,
        CATEGORY_MOVEMENT_TYPE,
        CATEGORY_DRAW_LAYER,
        CATEGORY_TERRAIN_MASK,
        CATEGORY_FIRE_MODE
    };
    using TaskList = std::vector<std::unique_ptr<CWeaponTask>>;

    CWeaponFactory();
    ~CWeaponFactory() override;
    // For the co-op partner: a factory with its own copy of every definition read so far, without a skin.
    static std::unique_ptr<CWeaponFactory> Copy(const CWeaponFactory& source, CGameSystemPointers* systems);

    // Null when a required key is missing.
    std::unique_ptr<SWeaponInfo> Create(const JsonObject& object) override;
    std::unique_ptr<CWeapon> Instantiate(SWeaponInfo* info, int context) override;
    // "<tower type>/<weapon type>.weapon", or null. Quick enough for every shot.
    SWeaponInfo* GetWeaponInfoForTower(uint64_t towerType, int32_t weaponType);

    void ReadTaskList(const JsonArray& tasks, SWeaponTaskNode& parent);
    // Gives the node its task (TASK_OPERATION_NONE), or changes the one that it has. Throws
    // JSON_PropertyException at a key that it cannot read.
    void ReadTask(const JsonObject& object, SWeaponTaskNode& node, TASK_OPERATION operation);
    // Keeps a movement of the type that the reader names, and replaces one of another.
    void ReadMovement(const JSON_PropertyReader& reader, std::unique_ptr<CWeaponTaskMovement>& movement) const;
    // One "Include" or "Exclude" object.
    void ReadFilterRules(const JsonObject& rules, CTargetingFilter& filter, bool exclude) const;
    // Both of them, from the "TargetingFilter" that the reader has, if any.
    void ReadTargetingFilter(const JSON_PropertyReader& reader, CTargetingFilter& filter) const;
    void ReadSpriteList(const std::vector<std::string>& names, std::vector<SSpriteInfo*>& out) const;

    // The weapon is in its tower's slot already.
    void ApplyUpgrade(CWeapon* weapon, const JsonObject& upgrade, int path);
    void ApplyTaskUpgrade(const JsonArray& operations, SWeaponTaskNode& tree, const SWeaponFiringContext& context);

    // Each appends copies of the tasks that are enabled. A filter given to CloneSubTasks replaces the task's own.
    void CloneWeaponTasks(const CWeapon& weapon, TaskList& out);
    void CloneSubTasks(const CWeaponTask& task, TaskList& out, const CEnabledSubtaskFilter* filter = nullptr);
    void CloneEnabledTasks(const SWeaponFiringContext& context, const SWeaponTaskAddress& address, TaskList& out,
                           const CEnabledSubtaskFilter* filter);
    // Lets a tower's modifiers switch the sub-tasks of the task at this path on and off.
    static void ApplyModifierTaskSwitches(int32_t slotIndex, const std::vector<int32_t>& path,
                                          const CModifierStack& modifiers, CEnabledSubtaskFilter& filter);

    // The skin must live until it is removed or another is applied.
    void ApplyProjectileSkin(const SProjectileSkinInfo* skin);
    void RemoveProjectileSkin();

protected:
    void OnCacheEmptied() override { m_infoByTypes.clear(); }

private:
    void AddNameTables();
    std::unique_ptr<CWeapon> ReadPrototype(const JSON_PropertyReader& reader);
    SWeaponTaskNode& GetUpgradedTree(SWeaponInfo& info, const SWeaponFiringContext& context);
    void CloneSwitchedTasks(const SWeaponFiringContext& context, const SWeaponTaskAddress& address,
                            const CModifierStack& modifiers, const CEnabledSubtaskFilter& filter, TaskList& out);
    void ApplyTaskOperation(const JsonObject& element, SWeaponTaskNode& tree, const SWeaponFiringContext& context,
                            SWeaponTaskNode*& selection);
    void ReplaceWeaponSprite(CWeapon& weapon, const std::string& name);
    void ApplySkinToDefinition(SWeaponInfo& info, const SkinTextureMap& map);
    void ApplySkinToTaskTree(SWeaponTaskNode& tree, const SkinTextureMap& map);
    void ApplySkinToSprite(CSprite* sprite, const SkinTextureMap& map);
    const SSkinTextureEntry* FindReplacement(const SkinTextureMap& map, const std::string& name,
                                             const std::string& location);

    std::vector<std::optional<SWeaponInfo*>> m_infoByTypes; // by tower bit, then weapon type
    SkinTextureMap m_replacedNames;                         // the skin that undoes the active one
    const SProjectileSkinInfo* m_activeSkin = nullptr;
};
