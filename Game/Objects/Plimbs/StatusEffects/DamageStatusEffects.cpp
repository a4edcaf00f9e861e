/*
 * Runs the effects that wound a Plimb at intervals, double the damage it takes, or mark a hit that
 * has damage left over. The ticking ones share a pattern: Update advances a timer and deals a tick
 * when the interval is reached, even in the same update that sets expired. They differ in how they
 * treat the overshoot, in when they credit the pop and in what a clone keeps.
 */
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbArt.h"
#include "Game/Objects/Towers/BaseTower.h"

namespace
{

// Thirty steps of a sixtieth must count as half a second.
constexpr float c_napalmTickSlack = 0.0001f;
constexpr float c_flamesAbovePlimb = 3.0f;

constexpr float c_weakenedMultiplier = 2.0f;
constexpr float c_dropInterval = 0.1f;

constexpr int32_t c_multiLayerDepth = 1000;

} // namespace

CDamageOverTimeStatusEffect::CDamageOverTimeStatusEffect(float tickInterval, float range, int32_t layers_)
    : CStatusEffect(STATUS_DAMAGE_OVER_TIME, layers_), m_tickInterval(tickInterval), m_range(range)
{
}

std::unique_ptr<CStatusEffect> CDamageOverTimeStatusEffect::Clone() const
{
    auto clone = MakeClone<CDamageOverTimeStatusEffect>(INHERIT_TOWER, m_tickInterval, m_range, layers);
    // The clone goes on in the same rhythm: with 0.3 of a 0.5 interval gone, its first tick comes
    // after another 0.2.
    clone->m_tickTimer = m_tickTimer;
    return clone;
}

void CDamageOverTimeStatusEffect::Update(const SGameTime& time)
{
    // Compares squares, which saves a root: at range 50 an offset of (30, 40) gives 2500 and still
    // counts as inside. Without a source tower this test is skipped.
    if (GetSourceTower() && m_range >= 0.0f)
        expired |= (owner->GetXY() - GetSourceTower()->GetXY()).LengthSquared() > m_range * m_range;
    if (m_tickInterval < 0.0f || (m_tickTimer += time.frameTime) < m_tickInterval)
        return;
    m_tickTimer -= m_tickInterval;
    if (DealTick())
        CreditOwnerPop();
}

CNapalmStatusEffect::CNapalmStatusEffect(float duration_, float tickInterval)
    : CStatusEffect(STATUS_NAPALM, c_allLayers, duration_), m_tickInterval(tickInterval)
{
    drawOrder = DRAW_BEHIND;
}

std::unique_ptr<CStatusEffect> CNapalmStatusEffect::Clone() const
{
    auto clone = MakeClone<CNapalmStatusEffect>(INHERIT_REMAINING | INHERIT_TOWER, duration, m_tickInterval);
    clone->m_tickTimer = m_tickTimer;
    return clone;
}

void CNapalmStatusEffect::OnApply()
{
    m_flames.CreateFromCompound(GetPlimbArt(owner->systems, ePlimbStage::Napalm));
    PlayLooping(m_flames);
}

void CNapalmStatusEffect::Update(const SGameTime& time)
{
    m_flames.Process(time);
    remaining -= time.frameTime;
    expired |= remaining < 0.0f;
    if (m_tickInterval < 0.0f || (m_tickTimer += time.frameTime) < m_tickInterval - c_napalmTickSlack)
        return;
    // Takes off the whole interval even if the slack let the tick come early: 0.49995 of 0.5
    // leaves -0.00005, so early ticks do not add up.
    m_tickTimer -= m_tickInterval;
    DealTick();
    CreditOwnerPop();
}

void CNapalmStatusEffect::Draw()
{
    // Only the picture is left out; Update deals its ticks all the same.
    if (!owner->IsVisible() || owner->IsVUVAClass())
        return;
    m_flames.SetScale(owner->GetScale());
    // The flames are not attached to the Plimb, so each draw places them: for a Plimb at y 100
    // that is 20 tall, 100 - 10 - 3 = 87.
    m_flames.SetXY(owner->GetX(), owner->GetY() - (owner->GetBottom() - owner->GetTop()) * 0.5f - c_flamesAbovePlimb);
    m_flames.Draw(true);
}

CBeeSting::CBeeSting(float duration_, float tickInterval)
    : CStatusEffect(STATUS_BEE_STING, 1, duration_), m_tickInterval(tickInterval)
{
}

std::unique_ptr<CStatusEffect> CBeeSting::Clone() const
{
    // Built without MakeClone and given only the tower, so the sting starts with a tick timer of
    // zero.
    auto clone = std::make_unique<CBeeSting>(duration, m_tickInterval);
    clone->SetSourceTower(GetSourceTower());
    return clone;
}

void CBeeSting::Update(const SGameTime& time)
{
    remaining -= time.frameTime;
    expired |= remaining <= 0.0f;
    if (m_tickInterval < 0.0f || (m_tickTimer += time.frameTime) < m_tickInterval)
        return;
    // Drops the overshoot, so the time between two ticks is never shorter than the interval.
    m_tickTimer = 0.0f;
    DealTick();
    CreditOwnerPop();
}

CDamageMultiplierStatusEffect::CDamageMultiplierStatusEffect(float duration_)
    : CStatusEffect(STATUS_DAMAGE_MULTIPLIER, 1, duration_)
{
}

std::unique_ptr<CStatusEffect> CDamageMultiplierStatusEffect::Clone() const
{
    return MakeClone<CDamageMultiplierStatusEffect>(INHERIT_REMAINING | INHERIT_TOWER, duration);
}

void CDamageMultiplierStatusEffect::OnApply()
{
    owner->damageMultiplier = c_weakenedMultiplier;
}

void CDamageMultiplierStatusEffect::OnRemove()
{
    owner->damageMultiplier = 1.0f;
}

// When its time is up it stays for the last drops' sake.
void CDamageMultiplierStatusEffect::Update(const SGameTime& time)
{
    // After the time is up this branch runs in each update until the drops are gone, though the
    // damage is back to normal from the first. A negative duration is not counted down.
    if (!expired && duration >= 0.0f && (remaining -= time.frameTime) <= 0.0f)
    {
        owner->damageMultiplier = 1.0f;
        expired = m_drops.IsEmpty();
    }
    m_drops.Update(time);
    if (remaining <= 0.0f)
        return;
    // A long frame catches up: 0.25 s on a timer of zero spawns two drops and keeps about 0.05.
    for (m_spawnTimer += time.frameTime; m_spawnTimer >= c_dropInterval; m_spawnTimer -= c_dropInterval)
        m_drops.Spawn(GetPlimbArt(owner->systems, ePlimbStage::WeakenedDrop), owner->GetXY());
}

CMultiLayerDamageEffect::CMultiLayerDamageEffect(bool kill_)
    : CStatusEffect(STATUS_MULTI_LAYER_DAMAGE, c_multiLayerDepth), kill(kill_)
{
}

std::unique_ptr<CStatusEffect> CMultiLayerDamageEffect::Clone() const
{
    return MakeClone<CMultiLayerDamageEffect>(INHERIT_TOWER, kill);
}

void CMultiLayerDamageEffect::OnApply()
{
    // Only health below zero leaves something to pass on: 1 less 4 gives -3 and the effect stays,
    // while exactly 0 ends it at once.
    expired |= owner->health >= 0.0f;
}
