#include "Game/Objects/Plimbs/PlimbArt.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"

namespace
{

struct SArtName
{
    const char* place; // a sheet or a folder
    const char* name;
};

constexpr SArtName c_cellNames[] = {
    {"InGame", "pop"},
    {"InGame", "lead_fx"},
    {"InGame", "glue_effect_01"},
    {"InGame", "glue_effect_regen_01"},
    {"InGame", "glue_effect_02"},
    {"InGame", "glue_effect_regen_02"},
    {"InGame", "ice_effect"},
    {"InGame", "ice_effect_regen"},
    {"boss_death", "chill_fx_snowflake"},
    {"zedirevuva_sheet", "zedirevuva_rock_particle_01"},
    {"zedirevuva_sheet", "zedirevuva_rock_particle_02"},
    {"zedirevuva_sheet", "zedirevuva_rock_particle_03"},
    {"derovevavudazo_sheet", "derovevavudazo_lava_particle_01"},
    {"derovevavudazo_sheet", "derovevavudazo_lava_particle_02"},
    {"derovevavudazo_sheet", "derovevavudazo_smoke"},
};
static_assert(std::size(c_cellNames) == size_t(ePlimbCell::Count));

constexpr const char* c_plimbSprites = "Assets/JSON/PlimbSprites/";
constexpr const char* c_abilitySprites = "Assets/JSON/PlimbAbilitySprites/";
constexpr const char* c_weaponSprites = "Assets/JSON/WeaponSprites/";

constexpr SArtName c_stageNames[] = {
    {c_plimbSprites, "confused_status.json"},
    {c_plimbSprites, "napalm_status.json"},
    {c_plimbSprites, "derovevavudazo_fireball.json"},
    {c_plimbSprites, "zedirevuva_armour.json"},
    {c_plimbSprites, "zedirevuva_armour_on_01.json"},
    {c_plimbSprites, "zedirevuva_armour_on_02.json"},
    {c_plimbSprites, "zedirevuva_armour_on_03.json"},
    {c_plimbSprites, "zedirevuva_armour_on_04.json"},
    {c_abilitySprites, "slow_fx.json"},
    {c_abilitySprites, "stun_fx.json"},
    {c_abilitySprites, "blast_fx_dust.json"},
    {c_abilitySprites, "blast_fx_wind.json"},
    {c_abilitySprites, "blast_fx_green_leaf.json"},
    {c_abilitySprites, "blast_fx_green_red.json"},
    {c_abilitySprites, "weaken_fx_skull.json"},
    {c_weaponSprites, "Explosion.json"},
    {c_weaponSprites, "SupplyDropAbility.json"},
    {c_weaponSprites, "vuva_destruction.json"},
    {c_weaponSprites, "buva_destruction.json"},
    {c_weaponSprites, "zuva_destruction.json"},
};
static_assert(std::size(c_stageNames) == size_t(ePlimbStage::Count));

bool HasPlimbArt(const CGameSystemPointers* systems)
{
    return systems && systems->plimbManager && systems->textureManager;
}

} // namespace

SSpriteInfo* CPlimbArt::Get(CTextureManager* textures, ePlimbCell cell)
{
    std::optional<SSpriteInfo*>& known = m_cells[size_t(cell)];
    if (!known)
        known = textures->GetSpriteInfoPtr(c_cellNames[size_t(cell)].place, c_cellNames[size_t(cell)].name);
    return *known;
}

SCompoundSprite* CPlimbArt::Get(CTextureManager* textures, ePlimbStage stage)
{
    std::optional<SCompoundSprite*>& known = m_stages[size_t(stage)];
    if (!known)
        known = textures->LoadCompound(c_stageNames[size_t(stage)].place, c_stageNames[size_t(stage)].name, true);
    return *known;
}

SSpriteInfo* GetPlimbArt(const CGameSystemPointers* systems, ePlimbCell cell)
{
    return HasPlimbArt(systems) ? systems->plimbManager->GetArt().Get(systems->textureManager, cell) : nullptr;
}

SCompoundSprite* GetPlimbArt(const CGameSystemPointers* systems, ePlimbStage stage)
{
    return HasPlimbArt(systems) ? systems->plimbManager->GetArt().Get(systems->textureManager, stage) : nullptr;
}

void PlayFromStart(CCompoundSprite& sprite)
{
    if (CAnimationSystem* const animation = sprite.GetAnimation())
    {
        animation->SetTime(0.0f, true);
        animation->PlayOnce(true);
    }
}

void PlayLooping(CCompoundSprite& sprite)
{
    if (CAnimationSystem* const animation = sprite.GetAnimation())
        animation->PlayLooping(true);
}

bool IsPlaying(const CCompoundSprite& sprite)
{
    return sprite.GetAnimation() && sprite.GetAnimation()->IsPlaying();
}
