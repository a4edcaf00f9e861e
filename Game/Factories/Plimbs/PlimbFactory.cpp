/*
 * Turns ".plimb" files into records and builds live Plimbs from them. Create fills a record that
 * owns a prototype Plimb; Instantiate copies the prototype, then sets health, looks and abilities
 * from the rules and the boss event of the moment. GetInfoByType remembers records by type, and
 * SpawnChildren uses it to find what a popped Plimb releases, building each child through
 * Instantiate. Records are shared between Plimbs of a type, and Instantiate may change their
 * initial health. The registry must be bound first.
 */
#include "Game/Factories/Plimbs/PlimbFactory.h"

#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Plimbs/PlimbAbilityFactory.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Objects/Plimbs/Abilities/ShieldAbility.h"
#include "Game/Objects/Plimbs/Abilities/SpawnPlimbAbility.h"
#include "Game/Objects/Plimbs/Abilities/TowerAbilities.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Waves/RoundManager.h"

#include <bit>

namespace
{

constexpr const char* c_plimbSpriteFolder = "Assets/JSON/PlimbSprites/";
constexpr float c_plimbSpeedScale = 9.0f / 14.0f;
constexpr float c_unscaledRadius = 13.0f;
constexpr float c_leastGoldenHealth = 10.0f;

void ReadPlimbSize(const JSON_PropertyReader& reader, SPlimbInfo& info)
{
    float scale = 1.0f;
    if (reader.TryGetValue(scale, "Scale"))
        info.prototype->SetScale(scale, scale);
    // A radius from the file is taken as it is; only the fallback follows the scale, so a scale of
    // 0.5 gives 0.5 * 13 = 6.5.
    if (!reader.TryGetValue(info.radius, "Radius"))
        info.radius = scale * c_unscaledRadius;
    reader.TryGetValue(info.prototype->childEffectScale, "ChildEffectScale");
    Scaled(reader).TryGetValue(info.hitAddon, "HitAddon");
}

// Of four looks the intact one lasts down to four fifths of the health, the next to three fifths, and so on.
void SpreadLooksOverHealth(CPlimb& boss, const SPlimbInfo& info)
{
    const size_t count = info.damageSprites.size();
    // The health is cut into one part more than there are looks: four looks and a health of 100
    // give a step of 20 and the keys 80, 60, 40 and 20, in file order.
    const float step = info.initialHealth / static_cast<float>(count + 1);
    for (size_t i = 0; i < count; ++i)
        boss.spritesAtDamageLevels[static_cast<int32_t>(static_cast<float>(count - i) * step)] = info.damageSprites[i];
}

std::vector<uint32_t> GetSpawnsOfLevel(const SPlimbAbilityInfo& info, int32_t level)
{
    if (info.plimbSpawns.empty())
        return {};
    // Level 1 takes the first list, and levels beyond the last list reuse it: with three lists,
    // level 5 gives min(4, 2) = 2.
    const auto& types = info.plimbSpawns[std::min(static_cast<size_t>(level) - 1, info.plimbSpawns.size() - 1)];
    return {types.begin(), types.end()};
}

std::unique_ptr<CPlimbAbility> MakeAbility(uint32_t kind, const SPlimbAbilityInfo& info, CPlimb& plimb,
                                           const SBossAttack& attack)
{
    switch (kind)
    {
    case PLIMB_ABILITY_SPAWN:
        return std::make_unique<CSpawnPlimbAbility>(plimb.systems, &plimb, attack, info.numSections,
                                                    GetSpawnsOfLevel(info, attack.level));
    case PLIMB_ABILITY_STUN_TOWERS:
        return std::make_unique<CStunTowersAbility>(plimb.systems, &plimb, attack, info.numSections, info.cooldowns);
    case PLIMB_ABILITY_SLOW_TOWERS:
        return std::make_unique<CSlowTowersAbility>(plimb.systems, &plimb, attack, info.numSections, info.slowModifiers,
                                                    info.radiusIncreases);
    default:
        return std::make_unique<CShieldAbility>(plimb.systems, &plimb, attack, info.numSections, info.regenPercentages);
    }
}

} // namespace

SPlimbInfo::SPlimbInfo() = default;
SPlimbInfo::~SPlimbInfo() = default;

bool IsBossType(uint32_t type)
{
    return type == PLIMB_DEROVEVAVUDAZO || type == PLIMB_ZEZADO || type == PLIMB_ZEDIREVUVA;
}

void AddPlimbAndAbilityNames(CFlagStringConvertor& convertor)
{
    convertor.AddCategory(CPlimbFactory::CATEGORY_PLIMB_TYPE,
                          {"TestPlimb", "Red",  "Blue",       "Green",          "Yellow",  "Pink",      "Black",
                           "White",     "Lead", "Zebra",      "Rainbow",        "Ceramic", "Golden",    "VUVA",
                           "BUVA",      "ZUVA", "Revorizezu", "Derovevavudazo", "Zezado",  "Zedirevuva"});
    convertor.AddCategory(CPlimbFactory::CATEGORY_ABILITY,
                          {"RevorizezuAbility", "StunTowersAbility", "SlowTowersAbility", "ShieldAbility"});
}

void ApplyStatusEffect(uint32_t status, CPlimb& plimb)
{
    // Compares whole values, so it takes one status bit at a time; a mask of two would end in the
    // log.
    if (status == STATUS_REGEN)
        plimb.AddStatusEffect(std::make_unique<CRegenStatusEffect>());
    else if (status == STATUS_CAMO)
        plimb.AddStatusEffect(std::make_unique<CCamoStatusEffect>());
    else
        QZLog("Unknown status effect type '%#x' to apply to plimb at instantiation", status);
}

CPlimbFactory::CPlimbFactory()
{
    m_folder = "Assets/JSON/PlimbDefinitions/";
    AddPlimbAndAbilityNames(*this);
    // clang-format off
    AddCategory(CATEGORY_STATUS_EFFECT, {
        "Ice", "Glue", "GlueOnTrack", "Napalm", "MoveToPath", "Stun", "CrippleVUVA", "ViralFrost", "IceShards", "Regen",
        "Camo", "MultiLayerDamage", "Permafrost", "Slow", "Sabotage", "SignalFlare", "BeeTarget", "BeeSting",
        "AbsoluteZero", "AbsoluteZeroPermafrost", "Foam", "ShredPlimb", "MoveOnCurve", "DazeEffect", "VacStatus",
        "Freeplay", "PlimbChipperSuck", "DamageOverTime", "DamageMultiplier"});
    // clang-format on
    AddCategory(CATEGORY_PROPERTY, {"Type", "StatusEffect", "StatusImmunity", "DamageImmunity"});
    AddCategory(CATEGORY_DRAW_LAYER, {"Ground", "OverMidlay", "Air"});
}

std::unique_ptr<SPlimbInfo> CPlimbFactory::Create(const JsonObject& object)
{
    auto info = std::make_unique<SPlimbInfo>();
    if (!ReaderOf(object).TryGetFlags(info->type, this, CATEGORY_PLIMB_TYPE, "Type") || info->type == PLIMB_NONE)
        return nullptr;
    info->prototype = std::make_unique<CPlimb>();
    // The prototype points back at its record. The record stays where it is on the heap, so the
    // pointer holds when the unique_ptr is moved.
    info->prototype->info = info.get();
    info->prototype->systems = m_systems;
    // Has to be set before ReadLooks, which picks a boss's first look differently.
    info->prototype->isBoss = info->type == PLIMB_REVORIZEZU || IsBossType(info->type);
    try
    {
        // Both calls share one try block: when ReadPlimb throws, no looks are read, but the record
        // is still returned with what it has.
        ReadPlimb(object, *info);
        ReadLooks(object, *info);
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
    }
    return info;
}

void CPlimbFactory::ReadPlimb(const JsonObject& object, SPlimbInfo& info) const
{
    const JSON_PropertyReader reader = ReaderOf(object);
    CPlimb& prototype = *info.prototype;
    reader.GetFlags(prototype.statusImmunity, this, CATEGORY_STATUS_EFFECT, "StatusImmunity");
    // The names of damage types come from the first weapon factory, which must be in the registry
    // before a Plimb file is read.
    reader.GetFlags(prototype.damageImmunity, m_systems->weaponFactories[0], CWeaponFactory::CATEGORY_DAMAGE_TYPE,
                    "DamageImmunity");
    reader.GetValue(info.rbe, "RBE");
    reader.GetValue(info.initialHealth, "InitialHealth");
    // Takes 9/14 of the file's number: a base speed of 14 becomes 9.
    Scaled(reader, c_plimbSpeedScale).GetValue(info.baseSpeed, "BaseSpeed");
    reader.GetValue(info.speedMultiplier, "SpeedMultiplier");
    reader.TryGetValue(info.canGoUnderground, "CanGoUnderground");
    reader.TryGetValue(info.rotateToPathDirection, "RotateToPathDirection");
    // Just names at this point; SpawnChildren looks the children up at the first pop, so reading
    // one Plimb does not pull in its descendants.
    reader.GetValue(info.childPlimbs, "ChildPlimbs");
    reader.TryGetFlags(info.applyChildStatus, this, CATEGORY_STATUS_EFFECT, "ApplyChildStatus");
    reader.TryGetFlags(prototype.drawLayer, this, CATEGORY_DRAW_LAYER, "DrawLayer");
    reader.TryGetFlags(prototype.abilityFlags, this, CATEGORY_ABILITY, "PlimbAbility");
    std::vector<std::string> statuses;
    reader.TryGetValue(statuses, "ApplyStatus");
    for (const std::string& name : statuses)
        if (const auto status = static_cast<uint32_t>(StringToFlags(CATEGORY_STATUS_EFFECT, name)))
            ApplyStatusEffect(status, prototype);
    ReadPlimbSize(reader, info);
}

void CPlimbFactory::ReadLooks(const JsonObject& object, SPlimbInfo& info) const
{
    const JSON_PropertyReader reader = ReaderOf(object);
    if (!FindArray(reader, "SpriteFilesAtDamageLevels"))
    {
        reader.GetValue(info.spriteFile, "SpriteFile");
        info.prototype->CreateFromCompound(
            LoadStage(GetTextureManager(), c_plimbSpriteFolder, info.spriteFile + ".json", true));
        // Each row is [graphic, health] and is keyed by the second value: [2, 5] stores 2 under 5.
        for (const JsonArray& level : GetRows(reader, 2, "GraphicsAtDamageLevels"))
            info.graphicsAtDamageLevels[ElementAt<int>(level, 1)] = ElementAt<float>(level, 0);
        return;
    }
    for (const JsonArray& level : GetRows(reader, 2, "SpriteFilesAtDamageLevels"))
    {
        const int health = ElementAt<int>(level, 1);
        SCompoundSprite* look =
            LoadStage(GetTextureManager(), c_plimbSpriteFolder, ElementAt<std::string>(level, 0), true);
        // Kept twice: in file order for SpreadLooksOverHealth, and by health in the map. Two rows
        // with the same health both stay in the list, but the later one wins in the map.
        info.damageSprites.push_back(look);
        info.spritesAtDamageLevels[health] = look;
    }
    if (!info.damageSprites.empty())
        info.prototype->CreateFromCompound(info.prototype->isBoss ? info.damageSprites.back()
                                                                  : info.spritesAtDamageLevels.begin()->second);
}

SPlimbInfo* CPlimbFactory::GetInfoByType(uint32_t type)
{
    if (type == PLIMB_NONE)
        return nullptr;
    // The slot is the position of the type's highest bit: type 8 has a bit width of 4 and uses
    // slot 3. A type without bits would fall outside the array.
    std::optional<SPlimbInfo*>& info = m_infoByType[static_cast<size_t>(std::bit_width(type)) - 1];
    // An empty optional means not asked yet, a null inside it that no definition was found. A
    // missing file is therefore not looked up again at every spawn.
    if (!info)
        info = GetInfo(GetTypeName(type) + ".plimb");
    return *info;
}

std::unique_ptr<CPlimb> CPlimbFactory::Instantiate(SPlimbInfo* info, int)
{
    if (!info)
        return nullptr;
    auto plimb = std::make_unique<CPlimb>();
    plimb->info = info;
    plimb->systems = m_systems;
    // The boss mark and the ability flags are set on the prototype, so the copy must precede the
    // tests below.
    plimb->CopyFrom(*info->prototype);
    const CBossManager::BossAttackData& attack = m_systems->bossManager->GetCurrentAttack();
    // Written before its uses: the start health, the look thresholds and the abilities all read
    // initialHealth further down.
    if (plimb->isBoss && attack.bossHealth > 0.0f) // outside an event a boss has the health of its file
        info->initialHealth = attack.bossHealth;
    plimb->health = GetStartHealth(*info);
    if (plimb->isBoss)
        SpreadLooksOverHealth(*plimb, *info);
    plimb->ShowDamageLevel();
    if (plimb->abilityFlags)
        ApplyAbilities(*plimb, {.health = info->initialHealth, .level = attack.bossLevel});
    return plimb;
}

float CPlimbFactory::GetStartHealth(SPlimbInfo& info) const
{
    const CGameRules* rules = m_systems->gameRules;
    if (!rules)
        return info.initialHealth;
    if (info.type == PLIMB_GOLDEN)
    {
        if (rules->plimbHuntPlimbStartHealth < c_leastGoldenHealth)
            QZLog("Plimb Hunt :  Invalid health (less than 10 - it has 10 hit point and drops!)");
        // A rule of 4 is logged and becomes 10, while 25 stays 25. The result replaces the health
        // in the shared record.
        info.initialHealth = std::max(rules->plimbHuntPlimbStartHealth, c_leastGoldenHealth);
    }
    const int32_t round = m_systems->roundManager ? m_systems->roundManager->GetRoundNumber() : 0;
    // The factor goes into the result and not into the record; stored there, it would multiply
    // again at the next spawn. A health of 100 with a factor of 1.5 returns 150.
    return info.initialHealth * rules->GetRoundScaleFactor(info.type, round);
}

void CPlimbFactory::ApplyAbilities(CPlimb& plimb, const SBossAttack& attack)
{
    // Each set bit makes one ability, which the registry's list takes over. Abilities are given a
    // plain pointer to the Plimb; Instantiate builds it on the heap, so that address survives the
    // move to the caller.
    for (uint32_t kind :
         {PLIMB_ABILITY_SPAWN, PLIMB_ABILITY_STUN_TOWERS, PLIMB_ABILITY_SLOW_TOWERS, PLIMB_ABILITY_SHIELD})
        if (plimb.abilityFlags & kind)
            m_systems->bossAbilities->Add(
                MakeAbility(kind, *m_systems->plimbAbilityFactory->GetInfoByFlag(kind), plimb, attack));
}

void CPlimbFactory::SpawnChildren(const CPlimb& parent, std::vector<std::unique_ptr<CPlimb>>& out)
{
    SPlimbInfo* info = GetInfoByType(parent.GetType());
    if (!info)
        return;
    // Filled at the first pop and reused afterwards. A null for a child without a definition is
    // stored too, which keeps the index in step with childPlimbs and lets the loop end.
    while (info->childInfos.size() < info->childPlimbs.size())
        info->childInfos.push_back(GetInfo(info->childPlimbs[info->childInfos.size()]));
    // Freeplay keeps the numbers down: a small Plimb has one child at most.
    const bool onlyFirst = info->type <= PLIMB_CERAMIC && parent.HasStatusEffect(STATUS_FREEPLAY);
    for (SPlimbInfo* childInfo : info->childInfos)
    {
        if (std::unique_ptr<CPlimb> child = Instantiate(childInfo, 0))
        {
            // Takes the bits off one by one, lowest first: 0b101 applies 1, leaves 0b100, applies
            // 4 and leaves 0.
            for (uint32_t left = info->applyChildStatus; left; left &= left - 1)
                ApplyStatusEffect(1u << std::countr_zero(left), *child);
            out.push_back(std::move(child));
        }
        if (onlyFirst)
            break;
    }
}
