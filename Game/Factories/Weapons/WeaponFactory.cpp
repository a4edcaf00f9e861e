/*
 * Turns JSON weapon definitions into prototypes with task trees and targeting filters, and clones
 * the prototypes for use. Create reads the weapon's own keys first, then the tasks, and only then
 * gives out addresses and applies the active skin, the disabled subtasks and the filter. Lookups
 * by tower and weapon type build a file name once and remember the result, even a failed one. A
 * factory must be bound to its systems before it reads anything, since the tower and plimb
 * factories there supply the names of flags. Copy makes an independent factory whose definitions
 * can change without touching the source.
 */
#include "Game/Factories/Weapons/WeaponFactory.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Weapons/PlimbStore.h"

#include <bit>

namespace
{

void ReadWeaponTiming(const JSON_PropertyReader& reader, SWeaponData& weapon)
{
    reader.GetValue(weapon.CooldownTime, "CooldownTime");
    reader.GetValue(weapon.FireDelayTime, "FireDelayTime");
    reader.TryGetValue(weapon.ManuallyFired, "ManuallyFired");
    reader.TryGetValue(weapon.AllowFiringOnlyOnRoundStart, "AllowFiringOnlyOnRoundStart");
    reader.TryGetValue(weapon.FiresOnRoundEnd, "FiresOnRoundEnd");
    reader.TryGetValue(weapon.NumberOfRoundsBetweenShots, "NumberOfRoundsBetweenShots");
    reader.TryGetValue(weapon.StartsOnCooldown, "StartsOnCooldown");
}

void ReadWeaponLimits(const JSON_PropertyReader& reader, SWeaponData& weapon)
{
    reader.TryGetValue(weapon.TaskLimit, "TaskLimit");
    reader.TryGetValue(weapon.TotalAmmo, "TotalAmmo");
    reader.TryGetValue(weapon.RemainingAmmo, "RemainingAmmo");
    reader.TryGetValue(weapon.DisableSlotWhenOutOfAmmo, "DisableSlotWhenOutOfAmmo");
    reader.TryGetValue(weapon.MaxShots, "MaxShots");
    reader.TryGetValue(weapon.MaxMoney, "MaxMoney");
    reader.TryGetValue(weapon.InterestMultiplier, "InterestMultiplier");
    reader.TryGetValue(weapon.CostToFire, "CostToFire");
}

void ReadWeaponTargeting(const JSON_PropertyReader& reader, const CTowerFactory* towers, SWeaponData& weapon)
{
    Scaled(reader).GetValue(weapon.TargetRange, "TargetRange");
    reader.TryGetValue(weapon.RequiresTargetToFire, "RequiresTargetToFire");
    reader.TryGetValue(weapon.CanTargetUnderground, "CanTargetUnderground");
    reader.TryGetValue(weapon.ForwardFiring, "ForwardFiring");
    reader.TryGetValue(weapon.CanSpotFromOtherTowers, "CanSpotFromOtherTowers");
    reader.TryGetValue(weapon.ForceTargetWeaponOrigin, "ForceTargetWeaponOrigin");
    reader.TryGetValue(weapon.TargetsIndependently, "TargetsIndependently");
    reader.TryGetValue(weapon.CanFireWithNoTargetsAndRoundInProgress, "CanFireWithNoTargetsAndRoundInProgress");
    reader.TryGetFlags(weapon.DisabledOnTargetModes, towers, CTowerFactory::CATEGORY_TARGET_MODE,
                       "DisabledOnTargetModes");
    // Records that the key was given, so that an explicit false can be told from a missing key.
    weapon.HasSelfTargetCamo = reader.TryGetValue(weapon.CanSelfTargetCamo, "CanSelfTargetCamo");
    weapon.HasSelfTargetMode =
        reader.TryGetFlags(weapon.SelfTargetMode, towers, CTowerFactory::CATEGORY_TARGET_MODE, "SelfTargetMode");
    // The arc is read only for a weapon with its own target mode. Half of it is stored, so an arc
    // of 90 becomes 45 to either side.
    if (float arc = 0.0f; weapon.HasSelfTargetMode && reader.TryGetValue(arc, "TargetingArc"))
        weapon.HalfTargetingArc = arc * 0.5f;
}

void ReadWeaponLook(const JSON_PropertyReader& reader, CTextureManager* textures, CWeapon& weapon)
{
    reader.TryGetValue(weapon.DontResetAnimation, "DontResetAnimation");
    reader.TryGetValue(weapon.DrawWhenOutOfAmmo, "DrawWhenOutOfAmmo");
    reader.TryGetValue(weapon.RotatesToTarget, "RotatesToTarget");
    reader.TryGetValue(weapon.ShowRange, "ShowRange");
    TryGetPair(reader, weapon.LaunchOffset, "LaunchOffset");
    if (std::string name; reader.TryGetValue(name, "DefaultSprite"))
        weapon.SetSprite(MakeStageSprite(LoadStage(textures, c_TowerSpriteFolder, name, true)));
}

} // namespace

CWeaponFactory::CWeaponFactory()
{
    // Copies are constructed here too, which is why Copy carries over neither the folder nor the
    // name tables.
    m_folder = "Assets/JSON/WeaponDefinitions/";
    AddNameTables();
}

CWeaponFactory::~CWeaponFactory() = default;

std::unique_ptr<CWeaponFactory> CWeaponFactory::Copy(const CWeaponFactory& source, CGameSystemPointers* systems)
{
    auto copy = std::make_unique<CWeaponFactory>();
    copy->Bind(systems);
    for (const auto& [name, info] : source.m_data->infos)
    {
        // Each definition is cloned, and the clone's prototype is pointed at the new factory, so
        // that it does not refer back to the source. The table behind GetWeaponInfoForTower is
        // left out on purpose of the loop: it holds plain pointers, and the copy fills its own.
        std::unique_ptr<SWeaponInfo>& own = copy->m_data->infos[name] = info->Clone();
        own->prototype->Factory = copy.get();
    }
    // The source may have applied its skin to the definitions just cloned, so the skin's state has
    // to be copied before RemoveProjectileSkin runs on the copy.
    copy->m_activeSkin = source.m_activeSkin;
    copy->m_replacedNames = source.m_replacedNames;
    copy->RemoveProjectileSkin();
    return copy;
}

std::unique_ptr<SWeaponInfo> CWeaponFactory::Create(const JsonObject& object)
{
    const JSON_PropertyReader reader = ReaderOf(object);
    auto info = std::make_unique<SWeaponInfo>();
    info->taskTree = std::make_unique<SWeaponTaskNode>();
    // A missing required weapon key or "Tasks" array makes the whole definition fail with null. A
    // broken single task does not, because ReadTaskList catches that itself.
    try
    {
        info->prototype = ReadPrototype(reader);
        ReadTaskList(RequireArray(reader, "Tasks"), *info->taskTree);
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
        return nullptr;
    }
    CWeapon& weapon = *info->prototype;
    // A plain pointer back to the owner. It stays valid when the unique_ptr is returned, since the
    // info itself does not move.
    weapon.Info = info.get();
    // Needs the finished tree and the weapon's type, with which the addresses begin, so it cannot
    // run before both are read.
    info->taskTree->AssignAddresses({static_cast<int32_t>(weapon.Type), {}});
    // A definition first loaded while a skin is active has to get it here.
    if (m_activeSkin)
        ApplySkinToDefinition(*info, m_activeSkin->projectileMap);
    std::vector<int> disabled;
    reader.TryGetValue(disabled, "DisabledTasks");
    for (int index : disabled)
        weapon.DisableSubtask(static_cast<uint32_t>(index));
    ReadTargetingFilter(reader, info->targetingFilter);
    // Comes after the filter from the file, so the weapon's own flag adds its exclusion whatever
    // that filter says.
    if (!weapon.CanTargetUnderground)
        info->targetingFilter.ExcludeUnderground();
    return info;
}

std::unique_ptr<CWeapon> CWeaponFactory::ReadPrototype(const JSON_PropertyReader& reader)
{
    std::string type;
    bool usesStore = false;
    reader.GetValue(type, "Type");
    reader.TryGetValue(usesStore, "UsePlimbStore");
    // The class has to be settled before the other keys are read, as they go straight into the
    // object.
    std::unique_ptr<CWeapon> weapon =
        usesStore ? std::make_unique<CPlimbStore>(m_systems, this) : std::make_unique<CWeapon>(m_systems, this);
    weapon->Type = static_cast<uint32_t>(StringToFlags(CATEGORY_WEAPON_TYPE, type));
    ReadWeaponTargeting(reader, m_systems->towerFactory, *weapon);
    ReadWeaponTiming(reader, *weapon);
    ReadWeaponLimits(reader, *weapon);
    ReadWeaponLook(reader, GetTextureManager(), *weapon);
    return weapon;
}

std::unique_ptr<CWeapon> CWeaponFactory::Instantiate(SWeaponInfo* info, int)
{
    // Null in, null out, so the result of a failed lookup can be passed straight on. The second
    // argument is ignored.
    return info ? info->prototype->Clone() : nullptr;
}

SWeaponInfo* CWeaponFactory::GetWeaponInfoForTower(uint64_t towerType, int32_t weaponType)
{
    // Turns a one-bit tower type into its index: 8 has a bit width of 4 and gives 3. For 0 the
    // subtraction wraps to the largest size_t, which the range test rejects, just as the cast
    // there rejects a negative weapon type.
    const auto towerBit = static_cast<size_t>(std::bit_width(towerType)) - 1;
    if (towerBit >= c_towerTypeCount || static_cast<uint32_t>(weaponType) >= WEAPON_TYPE_COUNT)
        return nullptr;
    // Allocates on the first call and changes nothing afterwards, as the size is constant.
    m_infoByTypes.resize(size_t(c_towerTypeCount) * WEAPON_TYPE_COUNT);
    // One row for each tower type. An empty optional means not looked up yet, while one that holds
    // null means looked up and not found.
    std::optional<SWeaponInfo*>& info = m_infoByTypes[towerBit * WEAPON_TYPE_COUNT + static_cast<size_t>(weaponType)];
    if (!info) // a missing file is not looked for again at every shot
        info = GetInfo(m_systems->towerFactory->GetTypeName(towerType) + "/" +
                       FlagsToString(CATEGORY_WEAPON_TYPE, static_cast<uint64_t>(weaponType)) + ".weapon");
    return *info;
}

void CWeaponFactory::ReadTargetingFilter(const JSON_PropertyReader& reader, CTargetingFilter& filter) const
{
    // Adds to the filter without clearing it, and does nothing when the key is missing. The inner
    // objects get plain readers, so their masks are read as given even when the task around them
    // is being adjusted.
    const JsonObject* object = FindObject(reader, "TargetingFilter");
    if (!object)
        return;
    if (const JsonObject* rules = FindObject(ReaderOf(*object), "Include"))
        ReadFilterRules(*rules, filter, false);
    if (const JsonObject* rules = FindObject(ReaderOf(*object), "Exclude"))
        ReadFilterRules(*rules, filter, true);
}

void CWeaponFactory::ReadFilterRules(const JsonObject& rules, CTargetingFilter& filter, bool exclude) const
{
    // Tower and plimb types share FILTER_TYPE, and a condition does not record which was meant, so
    // one filter should name only the kind it will be tested against. The two status keys share
    // their names and differ in the property.
    const struct
    {
        const char* key;
        const CFlagStringConvertor* names;
        unsigned int category;
        FILTER_PROPERTY property;
    } kinds[] = {
        {"TowerType", m_systems->towerFactory, CTowerFactory::CATEGORY_TOWER_TYPE, FILTER_TYPE},
        {"PlimbType", m_systems->plimbFactory, CPlimbFactory::CATEGORY_PLIMB_TYPE, FILTER_TYPE},
        {"StatusEffect", m_systems->plimbFactory, CPlimbFactory::CATEGORY_STATUS_EFFECT, FILTER_STATUS_EFFECT},
        {"StatusImmunity", m_systems->plimbFactory, CPlimbFactory::CATEGORY_STATUS_EFFECT, FILTER_STATUS_IMMUNITY},
        {"DamageImmunity", this, CATEGORY_DAMAGE_TYPE, FILTER_DAMAGE_IMMUNITY}};
    // Each key that is present adds one condition of its own, with a mask that starts from 0.
    for (const auto& [key, names, category, property] : kinds)
        if (uint64_t mask = 0; ReaderOf(rules).TryGetFlags(mask, names, category, key))
            filter.AddCondition(FILTER_LIST_MASK, {property, mask, exclude ? FILTER_EXCLUDE : FILTER_INCLUDE});
}

void CWeaponFactory::ReadSpriteList(const std::vector<std::string>& names, std::vector<SSpriteInfo*>& out) const
{
    m_systems->towerFactory->LookUpSpriteInfos(out, names, c_WeaponSheet);
}
