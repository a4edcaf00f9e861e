/*
 * Chooses the skins for each player slot and runs the passing effects of a game: smoke, bursts,
 * fireworks and snow. New effects join one of two lists, which UpdateEffects steps and clears of
 * what has ended. One transition times the fireworks: StartFireworks only sets a flag, and
 * PaceFireworks starts the parked transition and fires when it finishes. PrepareEffects has to
 * come first, because the bursts need its sprite and the pacing its transition.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Particles/ParticleEmitter.h"
#include "Framework/Math/Angles.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/ProductCatalogue.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"

#include <algorithm>

namespace
{

constexpr CRGBA c_fireworkColours[] = {{255, 0, 0, 255},     {0, 255, 0, 255},     {0, 0, 255, 255},
                                       {255, 255, 0, 255},   {255, 0, 255, 255},   {0, 255, 255, 255},
                                       {255, 255, 255, 255}, {255, 128, 128, 255}, {128, 255, 128, 255},
                                       {128, 128, 255, 255}, {255, 255, 128, 255}, {255, 128, 255, 255}};

constexpr float c_burstHeadStart = 0.4f; // seconds: the one update in which it emits
constexpr int c_snowHeadStart = 3600;    // steps: it has been snowing for a minute

float DrawSceneFraction()
{
    return static_cast<float>(SceneRand()) / c_RandMax;
}

// In the first or the last fifth, which the popup leaves free.
float DrawFireworkPlace(float from, float length)
{
    // One draw picks both the side and the place in it: 0.25 lands at 0.1 of the length and 0.5 at
    // 0.2, while 0.75 jumps the gap and lands at 0.3 + 0.6 = 0.9.
    const float fraction = DrawSceneFraction();
    return from + length * (0.4f * fraction + (fraction <= 0.5f ? 0.0f : 0.6f));
}

} // namespace

// Skins

std::unique_ptr<SProjectileSkinInfo> CGameScreen::GetSkinData(int slot) const
{
    const CProjectileSkinDataList& skins = *m_gameSystems->projectileSkins;
    // The slot of this player's own side uses the local profile. For any other slot the purchases
    // come from the partner's record in the packet.
    const std::vector<std::string>& bought =
        slot == m_packet.coopSide ? m_playerProfile->PremiumUpgrades : m_packet.partner.PremiumUpgrades;
    std::vector<std::string> names;
    for (const SProductCatalogueEntry& product : GetProductCatalogue())
    {
        if (std::ranges::count(bought, product.productId) && skins.HasInfo(product.name))
            names.push_back(product.name);
    }
    // An event may lend the skins of the towers that it asks for.
    const CPreferredMonkeyInfo& event = m_gameProfile->m_preferredMonkeyInfo;
    // Event skins need no purchase. A tower without a skin, or a skin without a product, is passed
    // over.
    if (IsPreferredMonkeyInfoValid(event) && event.isSkinEvent)
    {
        for (const auto& [tower, count] : event.preferredTowers)
        {
            const SProjectileSkinInfo* const skin = skins.GetSkinForTower(tower);
            const SProductCatalogueEntry* const product = skin ? FindProductInfo(skin->id) : nullptr;
            if (product && skins.HasInfo(product->name))
                names.push_back(product->name);
        }
    }
    return skins.BuildCombinedSkinData(nullptr, names);
}

// The factories are handed bare pointers into m_skinData, so the old skins are taken off before
// their records are replaced.
void CGameScreen::ReapplySkins()
{
    RemoveSkins();
    for (int slot = 0; slot < static_cast<int>(m_skinData.size()); ++slot)
    {
        CWeaponFactory* const weapons = m_gameSystems->weaponFactories[slot];
        if (!weapons)
            continue;
        // Outside co-op every slot with a weapon factory gets the skins of this player's side; in
        // co-op each slot gets those of its own player.
        m_skinData[slot] = GetSkinData(m_packet.coop ? slot : m_packet.coopSide);
        if (!m_skinData[slot]->towerMap.empty())
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, "tower_skins");
        weapons->ApplyProjectileSkin(m_skinData[slot].get());
        m_gameSystems->towerFactory->ApplyTowerSkin(m_skinData[slot].get(), slot);
    }
}

void CGameScreen::RemoveSkins()
{
    for (CWeaponFactory* const weapons : m_gameSystems->weaponFactories)
    {
        if (weapons)
            weapons->RemoveProjectileSkin();
    }
    m_gameSystems->towerFactory->RestoreTowerSprites();
}

// Smoke and sparks

void CGameScreen::PrepareEffects()
{
    m_ambientTransition = transitions->CreateTransition();
    m_sparkleSprite = textureManager->GetSpriteInfoPtr("shared_sheet", "sparkle_shared");
}

// Smoke is erased in the same step in which its animation ends. Emitters are checked before they
// are stepped, so a spent one goes in the next update.
void CGameScreen::UpdateEffects(const SGameTime& step)
{
    for (const auto& effect : m_oneShotEffects)
        effect->Process(step);
    std::erase_if(m_oneShotEffects, [](const auto& effect) { return !effect->GetAnimation()->IsPlaying(); });
    // Both conditions count: a burst stops emitting at once but its particles still have to fade,
    // and snow that goes on emitting must stay even with no flake alive.
    std::erase_if(m_particleEmitters,
                  [](const auto& emitter) { return !emitter->emitting && !emitter->HasLiveParticles(); });
    for (const auto& emitter : m_particleEmitters)
        emitter->Process(step.frameTime);
    PaceFireworks();
}

void CGameScreen::AddSmokePuff(const CBaseTower* tower)
{
    if (!tower)
        return;
    SCompoundSprite* const stage =
        textureManager->LoadCompound("Assets/JSON/WeaponSprites/", "white_smoke.json", false);
    auto smoke = std::make_unique<CCompoundSprite>(tower->GetXY(), stage, eventManager);
    // UpdateEffects asks every entry for its animation without a null test, so a sprite without
    // one must not enter the list.
    if (!smoke->GetAnimation())
        return;
    smoke->GetAnimation()->PlayOnce(false);
    m_oneShotEffects.push_back(std::move(smoke));
}

void CGameScreen::AddBurst(CVec2 position, SSpriteInfo* sprite, const SBurst& burst)
{
    auto emitter = std::make_unique<CParticleEmitter>(position, sprite);
    emitter->particlesPerBurst = burst.particles;
    emitter->lifetime = burst.lifetime;
    emitter->speed = burst.speed;
    emitter->particleColour = burst.colour;
    emitter->emissionAngle = {0.0f, c_Pi};
    emitter->useEmissionAngle = true;
    // All bursts share this modifier by address, so it has to outlive their emitters.
    emitter->modifiers.push_back(&m_fadeModifier);
    // The particles are born in this one call. Clearing the flag first would leave the burst
    // empty, and leaving it set would keep the emitter in the list for good.
    emitter->Process(c_burstHeadStart);
    emitter->emitting = false;
    m_particleEmitters.push_back(std::move(emitter));
}

void CGameScreen::AddPlacementBurst(const CBaseTower* tower)
{
    if (tower)
        AddBurst(tower->GetAbsolutePosition(), m_sparkleSprite,
                 {.particles = 50, .lifetime = {0.25f, 0.05f}, .speed = {200.0f, 30.0f}});
}

// Fireworks, at the end of a game on the tracks that have them

void CGameScreen::AddFirework()
{
    const SPlayArea& area = m_map->GetPlayArea();
    const CVec2 position = {DrawFireworkPlace(area.minX, area.GetWidth()),
                            DrawFireworkPlace(area.minY, area.GetHeight())};
    const CRGBA colour = c_fireworkColours[static_cast<size_t>(SceneRand()) % std::size(c_fireworkColours)];
    AddBurst(position, m_sparkleSprite,
             {.particles = 100, .lifetime = {0.5f, 0.2f}, .speed = {200.0f, 50.0f}, .colour = colour});
    C_GameSFXManager::GetInstance().Play(SOUND_POPS);
}

// The first burst does not come from here: PaceFireworks starts the parked transition at its next
// call and fires when its 1 to 2 seconds are over.
void CGameScreen::StartFireworks()
{
    m_fireworks = (m_map->GetEffects() & MAP_EFFECT_FIREWORKS) != 0;
}

// With the long wait for the first one.
void CGameScreen::ParkFireworks()
{
    m_fireworks = false;
    transitions->ResetTransition(m_ambientTransition, 0.0f, 1.0f, 1.0f + DrawSceneFraction(), TRANSITION_LINEAR);
    // Left running, it would finish and set off a burst, since PaceFireworks does not look at
    // m_fireworks before firing.
    transitions->PauseTransition(m_ambientTransition);
}

void CGameScreen::PaceFireworks()
{
    if (m_fireworks && transitions->IsTransitionPaused(m_ambientTransition))
        transitions->StartTransition(m_ambientTransition);
    if (!transitions->IsTransitionFinished(m_ambientTransition))
        return;
    // A wait that has run out gives one burst in any case. The next follows after 0.125 to 0.345
    // seconds while the flag is set; otherwise the timer is parked again.
    AddFirework();
    if (m_fireworks)
        transitions->ResetTransition(m_ambientTransition, 0.0f, 1.0f, 0.125f + 0.22f * DrawSceneFraction(),
                                     TRANSITION_LINEAR);
    else
        ParkFireworks();
}

// Snow

void CGameScreen::StartSnowfall()
{
    // Snow is known by its modifier, so a second call replaces the first snowfall instead of
    // doubling it.
    std::erase_if(m_particleEmitters, [this](const auto& emitter) { return emitter->HasModifier(&m_snowModifier); });
    const SPlayArea& area = m_map->GetPlayArea();
    auto snow = std::make_unique<CParticleEmitter>(CVec2(area.GetCentre().x, area.minY - 0.05f * area.GetHeight()),
                                                   textureManager->GetSpriteInfoPtr(m_packet.mapName, "snowflake"));
    snow->interval = 0.1f;
    snow->catchUp = true;
    snow->emissionAngle = {c_Pi / 2.0f, c_Pi / 6.0f};
    snow->useEmissionAngle = true;
    snow->lifetime = {-1.0f, 0.0f}; // the modifier moves the flakes, and ends them below the screen
    snow->startAngle = {0.0f, 360.0f};
    snow->scale = {1.0f, 0.5f};
    snow->spread = {static_cast<float>(CScreenSettings::GetInstance().width) / 1.25f, 0.0f};
    snow->modifiers.push_back(&m_snowModifier);
    // Runs the whole head start within this call, so flakes are already falling when the snow is
    // first drawn.
    for (int step = 0; step < c_snowHeadStart; ++step)
        snow->Process(c_timeStep);
    m_particleEmitters.push_back(std::move(snow));
}
