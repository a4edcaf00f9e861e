/*
 * Runs a boss game from the arrival of the boss to its defeat. RequestBossAssets sets the boss
 * kind that the rest relies on, ResetBoss restores the timers and flags, and CreateBossSprites
 * then loads the hidden sprites. CountDownToBoss lowers one timer that triggers sounds, the vortex
 * and the spawn, and lets it run on below zero for the later cues. UpdateBossObjects moves the
 * sprites and particles, and once BeginBossDefeat has set m_bossDefeated it also drives the
 * closing sequence, which ends in EndBossGameWon.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Plimbs/Abilities/BossParticles.h"
#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbArt.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"

#include <algorithm>
#include <utility>

namespace
{

// One row for each boss with art of its own, found by kind through FindBossArt.
constexpr struct SBossArt
{
    uint32_t kind;
    const char* sheet;
    const char* beaten; // the stage file that shows it while it explodes
    CVec2 beatenOffset;
} c_bossArt[] = {{PLIMB_REVORIZEZU, "revorizezu_sheet", "revorizezu_04.json", {}},
                 {PLIMB_DEROVEVAVUDAZO, "derovevavudazo_sheet", "derovevavudazo_03.json", {}},
                 {PLIMB_ZEZADO, "vortex_sheet", "vortex_03.json", {}},
                 {PLIMB_ZEDIREVUVA, "zedirevuva_sheet", "zedirevuva_03.json", {-30.0f, -67.0f}}};

// Seconds until the boss comes; negative ones lie after that.
constexpr float c_vortexFlashes = 3.0f;
// Opens 0.15 seconds after the flash starts at 3.0, and the closing below trails the second flash
// by the same amount. Move each pair together.
constexpr float c_vortexOpens = 2.85f;
// For the vortex boss the cue flag is normally used up long before this, when the vortex opens at
// 2.85.
constexpr float c_bossIsHeard = 0.3f;
constexpr float c_vortexFlashesAgain = -3.0f;
constexpr float c_vortexCloses = -3.15f;
constexpr float c_introParticlesEnd = -6.0f;

constexpr float c_vortexInset = 10.0f; // its middle, from the edge of the play area

constexpr float c_beatenBossVanishes = 2.16f; // seconds into its explosion
constexpr float c_bossParticleInterval = 0.05f;

// Returns a pointer into the table, or null for a kind without a row, which callers must test for.
const SBossArt* FindBossArt(int32_t kind)
{
    const auto found = std::ranges::find(c_bossArt, static_cast<uint32_t>(kind), &SBossArt::kind);
    return found == std::end(c_bossArt) ? nullptr : found;
}

// Hidden and standing still. Null when the file cannot be read, so that every boss sprite has an animation.
std::unique_ptr<CCompoundSprite> LoadBossSprite(const IBasePointers& services, const char* file, CVec2 position)
{
    SCompoundSprite* const stage = services.textureManager->LoadCompound("Assets/JSON/PlimbSprites/", file, false);
    auto sprite = std::make_unique<CCompoundSprite>(position, stage, services.eventManager);
    // Checked before the lines below use the animation.
    if (!sprite->GetAnimation())
        return nullptr;
    sprite->SetVisible(false);
    sprite->GetAnimation()->Stop();
    return sprite;
}

void PlayBossSound(eGameSound sound)
{
    C_GameSFXManager::GetInstance().Play(sound);
}

// The emitter's constructor takes the interval, the spread, and its particles' life, speed and scale.
std::unique_ptr<CBossTrailEmitter> CreateLavaBurst(const CGameSystemPointers* systems)
{
    // Returned as a CBossTrailEmitter, the type that lets m_bossEmitter hold either this burst or
    // the smoke trail.
    auto lava =
        std::make_unique<CBossIntroEmitter>(c_bossParticleInterval, systems, CVec2(20.0f, 20.0f), 3.0f, 80.0f, 2.0f);
    lava->ringCount = 3;
    for (const char* const cell : {"derovevavudazo_lava_particle_01", "derovevavudazo_lava_particle_02"})
        lava->spriteChoices.push_back(systems->textureManager->GetSpriteInfoPtr("derovevavudazo_sheet", cell));
    return lava;
}

std::unique_ptr<CBossTrailEmitter> CreateSmokeTrail(const CGameSystemPointers* systems)
{
    auto smoke =
        std::make_unique<CBossTrailEmitter>(c_bossParticleInterval, systems, CVec2(0.0f, 25.0f), 3.0f, 50.0f, 1.0f);
    smoke->spriteChoices = {systems->textureManager->GetSpriteInfoPtr("vortex_sheet", "vortex_smoke")};
    smoke->SetX(-70.0f);
    return smoke;
}

} // namespace

// Must run before CreateBossSprites and SpawnBoss, which pick their art and plimb by the kind set
// here.
void CGameScreen::RequestBossAssets()
{
    m_bossKind = m_packet.bossType;
    if (const SBossArt* const art = FindBossArt(m_bossKind))
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, art->sheet);
    // This boss needs a second sheet, and a row of the table holds one.
    if (m_bossKind == PLIMB_DEROVEVAVUDAZO)
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "derovevavudazo_fireball_sheet");
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "boss_death");
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "boss_defeat");
}

// Putting the defeat timer back to exactly its full value matters: AdvanceBossDefeat recognises
// its first step by it. The emitter and the stun projectiles are not touched here;
// ClearBossEffects drops those.
void CGameScreen::ResetBoss()
{
    m_bossIntroTimer = c_bossIntroSeconds;
    m_bossDefeatTimer = c_bossDefeatSeconds;
    m_bossIntroCuePlayed = false;
    m_bossSpawned = false;
    m_bossDefeated = false;
    for (auto* const sprite : {&m_bossSpriteA, &m_bossSpriteB, &m_bossSpriteC, &m_bossSpriteD})
        sprite->reset();
}

// Needs the map and the boss's spawn path to be in place. Sprites that a boss does not use, or
// whose file fails to load, stay null, and the code that uses them tests for that.
void CGameScreen::CreateBossSprites()
{
    const CVec2 start = m_gameSystems->plimbManager->bossSpawnPath->GetStartPosition();
    if (const SBossArt* const art = FindBossArt(m_bossKind))
        m_bossSpriteC = LoadBossSprite(*this, art->beaten, start + art->beatenOffset);
    if (m_bossKind != PLIMB_ZEZADO)
        return;
    // Most roads begin out of sight, where nobody would see it open.
    const SPlayArea& area = m_map->GetPlayArea();
    // Pulls the vortex inside the visible area. With minX at -40 and a road starting at x = -60,
    // the lower bound is 0 + 10, so it opens at x = 10. The area must be at least 20 wide and
    // high, since clamp needs its lower bound not to exceed the upper.
    const CVec2 vortex = {std::clamp(start.x, std::max(0.0f, area.minX) + c_vortexInset, area.maxX - c_vortexInset),
                          std::clamp(start.y, area.minY + c_vortexInset, area.maxY - c_vortexInset)};
    m_bossSpriteA = LoadBossSprite(*this, "vortex_intro_cover.json", vortex);
    m_bossSpriteB = LoadBossSprite(*this, "vortex_intro.json", vortex);
    m_bossSpriteD = LoadBossSprite(*this, "vortex_pop_in.json", vortex);
}

void CGameScreen::ClearBossEffects()
{
    m_gameSystems->bossAbilities->DeleteAll();
    m_stunProjectiles.clear();
    m_bossEmitter.reset();
}

// Its arrival

void CGameScreen::CountDownToBoss(const SGameTime& step)
{
    if (!m_isBossGame)
        return;
    // Not stopped at zero, because the second flash, the closing and the end of the particles lie
    // at negative times.
    m_bossIntroTimer -= step.frameTime;
    UpdateStunProjectiles(step);
    // Goes before PlayBossCues because both share m_bossIntroCuePlayed. The vortex takes the flag
    // with its own sound, so the general one stays silent; if the vortex sprites are missing, the
    // general sound plays instead.
    if (m_bossKind == PLIMB_ZEZADO)
        PlayVortexCues();
    PlayBossCues();
    // The timer stays below zero from here on, so the flag is what limits this to one spawn.
    if (m_bossIntroTimer <= 0.0f && !m_bossSpawned)
        SpawnBoss();
}

void CGameScreen::PlayBossCues()
{
    // The emitter is told to stop but kept, and UpdateBossObjects goes on processing it.
    if (m_bossIntroTimer <= c_introParticlesEnd && m_bossEmitter)
        m_bossEmitter->emitting = false;
    // The order of the two tests matters: the flag is set just when the time has come. The other
    // way round, the first step would set it and the sound would be lost.
    if (m_bossIntroTimer > c_bossIsHeard || std::exchange(m_bossIntroCuePlayed, true))
        return;
    PlayBossSound(m_bossKind == PLIMB_REVORIZEZU ? SOUND_SWAMP_SPAWN : SOUND_ZEDIREVUVA_SPAWN);
    if (m_bossKind == PLIMB_DEROVEVAVUDAZO)
        PlayBossSound(SOUND_DEROVEVAVUDAZO_INTRO);
}

// A flash opens the vortex, the boss comes out of it, and another flash closes it.
void CGameScreen::PlayVortexCues()
{
    // After the defeat m_bossSpriteA may hold the explosion, which the closing step below would
    // take for an open vortex and stop.
    if (m_bossDefeated || !m_bossSpriteA || !m_bossSpriteB || !m_bossSpriteD)
        return;
    const float time = m_bossIntroTimer;
    // UpdateBossObjects shows this sprite while its animation plays, so its visibility tells
    // whether the vortex is open.
    const bool isOpen = m_bossSpriteA->IsVisible();
    // The flash sprite is not hidden again after its first showing, so the first condition holds
    // once. The second restarts it from -3.0 on, if it is not already playing, until the vortex
    // has closed.
    if ((time <= c_vortexFlashes && !m_bossSpriteD->IsVisible()) ||
        (time <= c_vortexFlashesAgain && isOpen && !IsPlaying(*m_bossSpriteD)))
    {
        m_bossSpriteD->SetVisible(true);
        m_bossSpriteD->GetAnimation()->Restart();
    }
    if (time <= c_vortexOpens && !std::exchange(m_bossIntroCuePlayed, true))
    {
        m_bossSpriteA->GetAnimation()->PlayLooping(true);
        m_bossSpriteB->GetAnimation()->PlayLooping(true);
        PlayBossSound(SOUND_VORTEX_SPAWN);
    }
    // Once the animations stop, the next UpdateBossObjects hides both sprites, isOpen turns false
    // and this is not repeated.
    if (time <= c_vortexCloses && isOpen)
    {
        m_bossSpriteA->GetAnimation()->Stop();
        m_bossSpriteB->GetAnimation()->Stop();
    }
}

void CGameScreen::SpawnBoss()
{
    m_bossSpawned = true; // one that cannot be made is not tried again
    CPlimbFactory& factory = *m_gameSystems->plimbFactory;
    // The unique_ptr gives up ownership here, and the plimb is then handed to the plimb manager.
    // If none could be made, the HUD displays and the emitter are skipped as well.
    m_bossPlimb =
        factory.InstantiateByName(factory.GetTypeName(static_cast<uint32_t>(m_bossKind)) + ".plimb").release();
    if (!m_bossPlimb)
        return;
    m_gameSystems->plimbManager->Add(m_bossPlimb.Get());
    if (CGameHudScreen_Base* const hud = GetHud())
        hud->ShowBossDisplays();

    m_bossEmitterOnTop = m_bossKind == PLIMB_DEROVEVAVUDAZO;
    if (m_bossKind == PLIMB_DEROVEVAVUDAZO)
        m_bossEmitter = CreateLavaBurst(m_gameSystems);
    else if (m_bossKind == PLIMB_ZEZADO)
        m_bossEmitter = CreateSmokeTrail(m_gameSystems);
    // The boss gets a bare pointer while the screen keeps ownership, which is why ForgetBoss
    // detaches the emitter.
    if (m_bossEmitter)
        m_bossPlimb->AddChild(m_bossEmitter.get());
}

// The fight

void CGameScreen::HandleEvent(const CPlimbStunProjectileEvent& event)
{
    m_stunProjectiles.push_back(std::make_unique<CBossStunProjectile>(m_gameSystems, event.from, event.to));
}

void CGameScreen::UpdateStunProjectiles(const SGameTime& step)
{
    // Finished ones are removed before the rest move, so a projectile that finishes during this
    // step stays in the list until the next.
    std::erase_if(m_stunProjectiles, [](const auto& projectile) { return projectile->IsFinished(); });
    for (const auto& projectile : m_stunProjectiles)
        projectile->Process(step);
}

void CGameScreen::UpdateBossObjects(const SGameTime& step)
{
    if (!m_isBossGame)
        return;
    // Visibility follows the animation here, so starting or stopping one is enough to show or hide
    // the sprite. This also makes the explosion appear, as it is loaded hidden into m_bossSpriteA.
    // The flash sprite is left out because PlayVortexCues reads its visibility as a sign that the
    // first flash has happened.
    for (CCompoundSprite* const sprite : {m_bossSpriteA.get(), m_bossSpriteB.get()})
    {
        if (!sprite)
            continue;
        sprite->Process(step);
        sprite->SetVisible(IsPlaying(*sprite));
    }
    if (m_bossEmitter)
        m_bossEmitter->Process(step);
    if (m_bossSpriteD)
        m_bossSpriteD->Process(step);
    if (m_bossDefeated)
        AdvanceBossDefeat();
}

// The armoured boss takes longer, so its first attacks pay more.
double CGameScreen::GetBossGamePopCash() const
{
    if (m_bossKind != PLIMB_ZEDIREVUVA)
        return 1.0;
    // Up to attack index 10 the factor is held at 1.5, though index 0 works out at 2.0. Index 14
    // gives 1.3, and from index 20 on it stays at 1.0.
    return std::clamp((20.0 - 0.5 * m_gameSystems->bossManager->GetAttackIndex()) / 10.0, 1.0, 1.5);
}

// Its end

void CGameScreen::PlayBossDeathSounds() const
{
    if (m_bossKind == PLIMB_REVORIZEZU)
        PlayBossSound(SOUND_SWAMP_DEATH);
    PlayBossSound(SOUND_BOSS_DEATH);
}

// Drops the reference to the boss and detaches the emitter without destroying it. ClearBossEffects
// does that later.
void CGameScreen::ForgetBoss()
{
    m_bossPlimb = nullptr;
    if (!m_bossEmitter)
        return;
    m_bossEmitter->RemoveFromParent();
    m_bossEmitter->emitting = false;
}

// Switches to the closing sequence; from now on UpdateBossObjects calls AdvanceBossDefeat. The
// beaten sprite and the explosion take their place from the boss, so it must still exist here.
void CGameScreen::BeginBossDefeat(const CPlimb& boss)
{
    m_gameSystems->roundManager->running = true;
    m_bossDefeated = true;
    m_gameProfile->m_gameOver = true;
    if (m_bossSpriteC)
    {
        m_bossSpriteC->SetVisible(true);
        m_bossSpriteC->GetAnimation()->PlayLooping(true);
        m_bossSpriteC->SetXY(boss.GetXY());
        m_bossSpriteC->SetAngle(boss.GetAngle());
    }
    // Replaces the vortex cover if there was one. The defeat timer ends the game, not this
    // animation, so a file that fails to load does not hold up the win.
    if (std::unique_ptr<CCompoundSprite> explosion = LoadBossSprite(*this, "boss_death.json", boss.GetXY()))
    {
        explosion->GetAnimation()->PlayOnce(true);
        m_bossSpriteA = std::move(explosion);
    }
    SetGameSpeed(1.0f);
    if (CGameHudScreen_Base* const hud = GetHud())
        hud->AddFlags(SCREEN_NO_INPUT | SCREEN_BLOCKS_INPUT);
}

void CGameScreen::AdvanceBossDefeat()
{
    // The beaten boss disappears behind the explosion at 2.16 seconds, while the explosion plays
    // on.
    if (m_bossSpriteA && m_bossSpriteC && m_bossSpriteA->GetAnimation()->time >= c_beatenBossVanishes)
        m_bossSpriteC->SetVisible(false);
    // True on the first call alone, because the timer drops below its starting value further down.
    // The exact comparison works since ResetBoss assigned this same constant.
    if (m_bossDefeatTimer == c_bossDefeatSeconds)
        m_gameSystems->plimbManager->PopAll();
    // Keeps the win from being handled again in later steps, as EndBossGameWon leaves the timer at
    // -1.
    if (m_bossDefeatTimer < 0.0f)
        return;
    m_bossDefeatTimer -= c_timeStep;
    if (m_bossDefeatTimer <= 0.0f)
        EndBossGameWon();
}

void CGameScreen::EndBossGameWon()
{
    // The countdown may land exactly on 0, which the test for negative values in AdvanceBossDefeat
    // would let through, and the track would be completed a second time.
    m_bossDefeatTimer = -1.0f;
    CompleteTrack();
    // Saved after CompleteTrack, so that what it changed is there to be saved.
    SaveGame();
    ReportBossEnd(true);
}

// A loss is just reported here; unlike a win, it neither completes the track nor saves.
void CGameScreen::EndBossGameLost()
{
    ReportBossEnd(false);
}
