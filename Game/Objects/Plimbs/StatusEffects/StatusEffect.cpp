#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"

#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/BaseTower.h"

CStatusEffect::CStatusEffect(eStatusKind kind, int32_t layers_, float duration_)
    : duration(duration_), remaining(duration_), layers(layers_), layersLeft(layers_), m_kind(kind)
{
}

void CStatusEffect::Bequeath(CStatusEffect& clone, uint32_t inherit) const
{
    clone.layers = layers;
    clone.layersLeft = layersLeft;
    if (inherit & INHERIT_REMAINING)
        clone.remaining = remaining;
    if (inherit & INHERIT_TOWER)
        clone.SetSourceTower(GetSourceTower());
}

float CStatusEffect::DrawFraction() const
{
    return GetSourceTower() ? GetSourceTower()->NextRandomFraction() : 0.5f;
}

bool CStatusEffect::DealTick()
{
    const bool wasPopped = owner->popped;
    DamageOwner(1.0f, DAMAGE_NONE);
    return owner->popped && !wasPopped;
}

void CStatusEffect::DamageOwner(float amount, uint32_t damageType)
{
    // What a shot has popped in the step before is still here, and pays by the tower that shot.
    if (const CBaseTower* const tower = GetSourceTower(); tower && !owner->popped)
        owner->cashPerPop = tower->Modifiers.CashPerPop(static_cast<float>(owner->cashPerPopBase));
    owner->Damage(amount, damageType);
}

void CStatusEffect::CreditPops(int32_t count)
{
    if (GetSourceTower())
        GetSourceTower()->AddPops(count, nullptr);
}

void CStatusEffect::CreditOwnerPop()
{
    if (GetSourceTower())
        GetSourceTower()->AddPops(1, owner);
}
