/*
 * Lets a boss slow or stun towers by putting a modifier on them that lengthens their fire delay
 * and cooldown for a few seconds. A CHinderedTower holds one such modifier: building it applies
 * the delay and destroying it takes the delay back, so erasing an entry from m_hindered is what
 * frees a tower. Both abilities age that list before they add to it, so a new entry keeps its full
 * time until the next step. The slow chooses towers by their distance from the boss. The stun
 * chooses them by money spent, and its fireballs take effect after a time of flight.
 */
#include "Game/Objects/Plimbs/Abilities/TowerAbilities.h"

#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Abilities/BossParticles.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbArt.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"

namespace
{

constexpr float c_slowTime = 6.0f;
// One second longer than c_slowTime, so a tower that stays in reach runs at normal speed for about
// a second between two casts.
constexpr float c_slowCastInterval = 7.0f;
constexpr float c_slowLevelsPerUnit = 100.0f;
constexpr float c_slowCastScale = 2.0f;
constexpr const char* c_slowCastShader = "default_cutout";

constexpr float c_stunTime = 5.0f;
// The stun is a slow with a huge factor: a wait of one second becomes 100000, far beyond
// c_stunTime.
constexpr float c_stunFactor = 100000.0f;
constexpr int32_t c_levelsPerFireball = 5;
constexpr int32_t c_mostFireballs = 3;

eModifierId Delay(CBaseTower& tower, float factor)
{
    CTowerStatModifier modifier;
    modifier.Stats[STAT_FIRE_DELAY].Multiplier = factor;
    modifier.Stats[STAT_COOLDOWN].Multiplier = factor;
    return tower.Modifiers.AddModifier(modifier, c_loadoutSlot);
}

// Ties go by id, so that co-op partners choose alike.
bool IsDearer(const CBaseTower* a, const CBaseTower* b)
{
    return a->MoneySpent != b->MoneySpent ? a->MoneySpent > b->MoneySpent : a->UniqueId < b->UniqueId;
}

} // namespace

// The modifier goes on while the members are built, and its id is kept because the destructor
// needs it.
CHinderedTower::CHinderedTower(CBaseTower& tower, float delayFactor, float time, SCompoundSprite* effect)
    : timeLeft(time), angle(tower.GetAngle()), m_tower(&tower), m_modifierId(Delay(tower, delayFactor)),
      m_effect(tower.GetXY(), effect, nullptr)
{
    // Looped, because timeLeft decides how long the effect is shown, not the length of its
    // animation.
    PlayLooping(m_effect);
}

CHinderedTower::~CHinderedTower()
{
    if (m_tower)
        m_tower->Modifiers.RemoveModifier(m_modifierId, c_loadoutSlot);
}

void CHinderedTower::Update(const SGameTime& time)
{
    timeLeft -= time.frameTime;
    if (m_tower)
        m_effect.SetXY(m_tower->GetXY());
    m_effect.Process(time);
}

// The count starts at what is lost already, so that the first Update of the slow does not take
// earlier losses for a new one.
CHinderTowersAbility::CHinderTowersAbility(ePlimbAbilityKind kind, CGameSystemPointers* systems, CPlimb* plimb,
                                           const SBossAttack& attack, int32_t sections)
    : CPlimbAbility(kind, systems, plimb, attack, sections), m_sectionsLost(GetSectionsLost())
{
    Subscribe(systems->eventManager);
}

// Returns the first match only, which matters for a tower that has several entries.
CHinderedTower* CHinderTowersAbility::Find(const CBaseTower* tower) const
{
    const auto found = std::ranges::find(m_hindered, tower, &CHinderedTower::GetTower);
    return found != m_hindered.end() ? found->get() : nullptr;
}

void CHinderTowersAbility::UpdateHindered(const SGameTime& time)
{
    for (const std::unique_ptr<CHinderedTower>& hindered : m_hindered)
        hindered->Update(time);
    // Erasing runs the destructor, which takes the modifier off. An entry goes when its time is up
    // or its tower is gone.
    std::erase_if(m_hindered, [](const auto& hindered) { return hindered->IsOver(); });
}

void CHinderTowersAbility::Draw()
{
    for (const std::unique_ptr<CHinderedTower>& hindered : m_hindered)
        hindered->Draw();
}

// An aircraft can be in the list more than once.
void CHinderTowersAbility::HandleEvent(const CTowerRemovedEvent& event)
{
    std::erase_if(m_hindered, [&](const auto& hindered) { return hindered->GetTower() == event.Tower; });
}

// The slow.

CSlowTowersAbility::CSlowTowersAbility(CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack,
                                       int32_t sections, std::vector<float> slowFactors,
                                       std::vector<int32_t> radiusIncrease)
    : CHinderTowersAbility(PLIMB_ABILITY_SLOW_TOWERS, systems, plimb, attack, sections),
      m_slowFactors(std::move(slowFactors)), m_radiusIncrease(std::move(radiusIncrease)),
      m_castSprite({}, GetPlimbArt(systems, ePlimbStage::SlowCast), nullptr)
{
    // Level 20 adds 0.2, so a factor of 1.5 becomes 1.7. Done once here, so Cast can use the
    // entries as they are.
    for (float& factor : m_slowFactors)
        factor += static_cast<float>(m_level) / c_slowLevelsPerUnit;
    RenderSystem::AddShader(c_slowCastShader);
    m_castSprite.SetShader(StringHelper::HashFNV1a(c_slowCastShader));
    m_castSprite.SetUniformScale(c_slowCastScale);
    m_castSprite.SetVisible(false);
}

void CSlowTowersAbility::Update(float frameTime)
{
    // The exchange stores the new count and compares it with the old one. The towers are freed
    // before the cast below, so a cast due in the same step can catch them again with the factor
    // of the new section.
    if (const int32_t lost = GetSectionsLost(); std::exchange(m_sectionsLost, lost) != lost)
        m_hindered.clear();
    const SGameTime time(frameTime);
    UpdateHindered(time);

    m_castTimer -= frameTime;
    // The timer starts at 0, so the first Update casts at once. It is reset even when Cast finds
    // no entry for the section.
    if (m_castTimer <= 0.0f)
    {
        Cast();
        m_castTimer = c_slowCastInterval;
    }
    m_castSprite.Process(time);
    m_castSprite.SetVisible(IsPlaying(m_castSprite));
}

void CSlowTowersAbility::Cast()
{
    const float* const factor = GetEntry(m_slowFactors, m_sectionsLost);
    const int32_t* const radiusIncrease = GetEntry(m_radiusIncrease, m_sectionsLost);
    if (!factor || !radiusIncrease)
        return;
    m_castSprite.SetXY(m_plimb->GetXY());
    PlayFromStart(m_castSprite);

    std::vector<CBaseTower*> towers;
    // The reach counts from the edge of the boss: an increase of 60 on a radius of 40 gives 100.
    const float radius = static_cast<float>(*radiusIncrease) + m_plimb->info->radius;
    m_systems->towerManager->GetTowersInRadius(radius, m_plimb->GetXY(), towers);
    SCompoundSprite* const effect = GetPlimbArt(m_systems, ePlimbStage::SlowedTower);
    for (CBaseTower* const tower : towers)
    {
        // A tower that is still slowed is passed over: its time is not renewed and the factors do
        // not pile up.
        if (!Find(tower))
            m_hindered.push_back(std::make_unique<CHinderedTower>(*tower, *factor, c_slowTime, effect));
    }
}

// The stun.

CStunTowersAbility::CStunTowersAbility(CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack,
                                       int32_t sections, std::vector<float> cooldowns)
    : CHinderTowersAbility(PLIMB_ABILITY_STUN_TOWERS, systems, plimb, attack, sections),
      m_cooldowns(std::move(cooldowns))
{
    // The base has subscribed to removals only. The class name is needed because both observer
    // bases have a Subscribe.
    CObserver<CTowerSoldEvent>::Subscribe(systems->eventManager);
}

void CStunTowersAbility::Update(float frameTime)
{
    // Unlike with the slow, a lost section frees no tower here. It only selects another cooldown.
    m_sectionsLost = GetSectionsLost();
    HoldStunnedTowers();
    UpdateHindered(SGameTime(frameTime));
    UpdateFireballs(frameTime);

    m_cooldownTimer += frameTime;
    const float* const cooldown = GetEntry(m_cooldowns, m_sectionsLost);
    // The timer counts up from 0, so the first volley comes after a whole cooldown. A volley that
    // answers a sale leaves the timer alone.
    if (!cooldown || m_cooldownTimer < *cooldown)
        return;
    m_cooldownTimer = 0.0f;
    FireVolley();
}

// A plane flies on, and so must turn.
void CStunTowersAbility::HoldStunnedTowers()
{
    for (const std::unique_ptr<CHinderedTower>& stunned : m_hindered)
    {
        CBaseTower* const tower = stunned->GetTower();
        if (tower && tower->Type != TOWER_ACE_PLANE)
            tower->SetAngle(stunned->angle);
    }
}

void CStunTowersAbility::UpdateFireballs(float frameTime)
{
    for (SFireball& fireball : m_fireballs)
    {
        fireball.timeLeft -= frameTime;
        // Strike adds to m_hindered and not to m_fireballs, so the loop's reference stays good. A
        // fireball without a target ends with no effect.
        if (fireball.timeLeft <= 0.0f && fireball.target)
            Strike(*fireball.target);
    }
    std::erase_if(m_fireballs, [](const SFireball& fireball) { return fireball.timeLeft <= 0.0f; });
}

void CStunTowersAbility::Strike(CBaseTower& tower)
{
    C_GameSFXManager::GetInstance().Play(SOUND_DEROVEVAVUDAZO_IMPACT);
    // A second hit renews the time of the tower that was aimed at and stops there: its children
    // keep the time they have.
    if (CHinderedTower* const stunned = Find(&tower))
    {
        stunned->timeLeft = c_stunTime;
        return;
    }
    Stun(tower);
    for (CBaseTower* const child : tower.ChildTowers)
        Stun(*child);
}

void CStunTowersAbility::Stun(CBaseTower& tower)
{
    SCompoundSprite* const effect = GetPlimbArt(m_systems, ePlimbStage::StunnedTower);
    m_hindered.push_back(std::make_unique<CHinderedTower>(tower, c_stunFactor, c_stunTime, effect));
}

void CStunTowersAbility::FireVolley()
{
    std::vector<CBaseTower*> targets = m_systems->towerManager->GetObjects();
    std::erase_if(targets, [](const CBaseTower* tower) { return tower->IsExpired; });
    std::ranges::sort(targets, IsDearer);
    // Levels 0 to 4 give one fireball, 5 to 9 two, and 10 or more three.
    const size_t count = std::clamp(m_level / c_levelsPerFireball + 1, 1, c_mostFireballs);
    // With fewer towers than fireballs, each tower gets one. Without the minimum, resize would add
    // null pointers.
    targets.resize(std::min(targets.size(), count));

    for (CBaseTower* const tower : targets)
    {
        // The hit is timed here by the projectile's own flight time. The event only passes on
        // where the boss and the tower were at the launch.
        m_fireballs.push_back({CBossStunProjectile::c_flightTime, CTrackedPointer<CBaseTower>(tower)});
        m_systems->eventManager->SendEvent(CPlimbStunProjectileEvent(m_plimb, m_plimb->GetXY(), tower->GetXY()));
        C_GameSFXManager::GetInstance().Play(SOUND_DEROVEVAVUDAZO_ATTACK);
    }
}

void CStunTowersAbility::HandleEvent(const CTowerRemovedEvent& event)
{
    CHinderTowersAbility::HandleEvent(event);
    // Fireballs still on their way to the removed tower are dropped as well, so they make no
    // impact sound.
    std::erase_if(m_fireballs, [&](const SFireball& fireball) { return fireball.target.Get() == event.Tower; });
}
