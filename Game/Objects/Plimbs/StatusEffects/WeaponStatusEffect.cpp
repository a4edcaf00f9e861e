#include "Game/Objects/Plimbs/StatusEffects/WeaponStatusEffect.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Weapons/Tasks/StatusEffectTasks.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{

constexpr float c_infectionRadius = 10.0f;

} // namespace

CWeaponStatusEffect::CWeaponStatusEffect(eStatusKind kind, uint32_t fireModes, CWeapon* weapon, int32_t layers_,
                                         int32_t applyDelay)
    : CStatusEffect(kind, layers_), m_weapon(weapon), m_fireModes(fireModes), m_applyDelay(applyDelay)
{
    if (!weapon)
        return;
    m_weaponTower = weapon->Tower;
    weapon->ForceTargetWeaponOrigin = true;
}

CWeaponStatusEffect::~CWeaponStatusEffect() = default;

std::unique_ptr<CStatusEffect> CWeaponStatusEffect::Clone() const
{
    return MakeClone<CWeaponStatusEffect>(INHERIT_REMAINING, GetType(), m_fireModes, m_weapon.Get(), layers,
                                          m_applyDelay);
}

void CWeaponStatusEffect::Fire()
{
    FireFrom(*owner);
}

void CWeaponStatusEffect::FireFrom(CPlimb& plimb)
{
    if (!m_weapon)
        return;
    m_weapon->ForceTargetWeaponOrigin = true;
    m_weapon->Target = &plimb;
    m_weapon->Fire();
}

void CWeaponStatusEffect::OnApply()
{
    if (expired)
        return;
    m_poppedAtApply = owner->popped;
    if (m_applyDelay > 0)
        --m_applyDelay;
    else if ((m_fireModes & FIRE_ON_APPLY) && !owner->popped)
        Fire();
    expired |= (m_fireModes & FIRE_REMOVE_ON_LAST_APPLY) && layersLeft == 1;
}

void CWeaponStatusEffect::Update(const SGameTime& time)
{
    if (m_weapon)
        m_weapon->Update(time);
    if (m_fireModes & FIRE_NORMAL)
        Fire();
}

void CWeaponStatusEffect::OnRemove()
{
    // A Plimb that escapes or regrows is marked popped as well, but has health left.
    const bool burst = owner->popped && owner->health <= 0.0f;
    const bool lastLayer = layersLeft == 0 || (layersLeft == c_allLayers && owner->GetType() == PLIMB_RED);
    // A hit may go through several layers. They burst once, from the first, but the last is the last all the same.
    if ((m_fireModes & FIRE_ON_POP) && burst && !m_poppedAtApply)
        Fire();
    if ((m_fireModes & FIRE_ON_LAST_POP) && burst && lastLayer)
        Fire();
    if (m_fireModes & FIRE_ON_REMOVE)
        Fire();
}

CViralFrostStatusEffect::CViralFrostStatusEffect(float duration_, CWeapon* weapon, int32_t spreadsLeft)
    : CWeaponStatusEffect(STATUS_VIRAL_FROST, FIRE_NORMAL, weapon, c_allLayers, 0), m_spreadsLeft(spreadsLeft)
{
    duration = remaining = duration_;
}

std::unique_ptr<CStatusEffect> CViralFrostStatusEffect::Clone() const
{
    return MakeClone<CViralFrostStatusEffect>(INHERIT_NOTHING, duration, m_weapon.Get(), m_spreadsLeft);
}

void CViralFrostStatusEffect::Update(const SGameTime& time)
{
    remaining -= time.frameTime;
    if (m_spreadsLeft == 0)
        expired = true;
    else if (!expired)
        CWeaponStatusEffect::Update(time);
}

void CViralFrostStatusEffect::Spread()
{
    if (!m_weapon)
        return;
    std::vector<CPlimb*> neighbours;
    owner->systems->plimbManager->GetPlimbsInRadius(owner->GetXY(), c_infectionRadius, neighbours);
    for (CPlimb* const plimb : neighbours)
    {
        // One that is immune to both halts the frost; one that is immune to either is passed over.
        constexpr uint32_t c_both = STATUS_ICE | STATUS_VIRAL_FROST;
        const uint32_t immunity = plimb->statusImmunity & c_both;
        if (plimb->distance >= owner->distance || (immunity != 0 && immunity != c_both))
            continue;
        if (immunity == 0)
            Infect(*plimb);
        m_spreadsLeft = 0;
        return;
    }
}

void CViralFrostStatusEffect::Infect(CPlimb& plimb)
{
    std::vector<CWeaponTask*> tasks;
    m_weapon->CollectTasksOfType(TASK_STATUS_EFFECT, tasks);
    for (CWeaponTask* const found : tasks)
    {
        auto& task = static_cast<CApplyStatusEffectTask&>(*found);
        if (task.Status == STATUS_VIRAL_FROST)
            task.ViralDepth = m_spreadsLeft - 1;
        if (task.Status == STATUS_VIRAL_FROST || task.Status == STATUS_ICE)
            task.Duration = remaining;
    }
    FireFrom(plimb);

    if (CStatusEffect* const ice = plimb.GetStatusEffect(STATUS_ICE))
        ice->remaining = remaining;
    if (auto* const frost = static_cast<CViralFrostStatusEffect*>(plimb.GetStatusEffect(STATUS_VIRAL_FROST)))
    {
        frost->m_spreadsLeft = m_spreadsLeft - 1;
        frost->remaining = remaining;
    }
}
