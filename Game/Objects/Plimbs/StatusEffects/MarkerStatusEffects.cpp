#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Plimbs/Plimb.h"

namespace
{

constexpr uint32_t c_pausesRegrowth = STATUS_ICE | STATUS_SHRED_PLIMB | STATUS_MOVE_ON_CURVE | STATUS_VAC;

constexpr float c_freeplayCeramicHealth = 38.0f;
constexpr int32_t c_freeplayCeramicCash = 80;

} // namespace

std::unique_ptr<CStatusEffect> CCamoStatusEffect::Clone() const
{
    return std::make_unique<CCamoStatusEffect>();
}

void CCamoStatusEffect::OnApply()
{
    owner->SetVariant(owner->GetVariant() | PLIMB_VARIANT_CAMO);
}

void CCamoStatusEffect::OnRemove()
{
    owner->SetVariant(owner->GetVariant() & ~PLIMB_VARIANT_CAMO);
}

std::unique_ptr<CStatusEffect> CRegenStatusEffect::Clone() const
{
    auto clone = MakeClone<CRegenStatusEffect>(INHERIT_NOTHING);
    clone->m_history.reserve(m_history.size() + 1);
    clone->m_history = m_history;
    clone->m_lowestType = m_lowestType;
    return clone;
}

void CRegenStatusEffect::OnApply()
{
    const uint32_t type = owner->GetType();
    if (type > m_lowestType)
        owner->earnsCash = false;
    else
        m_lowestType = type;
    if (m_history.empty() || m_history.back() != type)
        m_history.push_back(type);
    owner->SetVariant(owner->GetVariant() | PLIMB_VARIANT_REGEN);
}

void CRegenStatusEffect::OnRemove()
{
    owner->SetVariant(owner->GetVariant() & ~PLIMB_VARIANT_REGEN);
}

void CRegenStatusEffect::Update(const SGameTime& time)
{
    if (!owner->HasStatusEffect(c_pausesRegrowth))
        regrowTimer += time.frameTime;
    if (regrowInterval < 0.0f || regrowTimer < regrowInterval)
        return;
    regrowTimer -= regrowInterval;
    if (m_history.size() < 2)
        return;
    m_history.pop_back();
    owner->upgradeType = m_history.back();
}

std::unique_ptr<CStatusEffect> CSignalFlareStatusEffect::Clone() const
{
    return MakeClone<CSignalFlareStatusEffect>(INHERIT_NOTHING);
}

void CSignalFlareStatusEffect::OnApply()
{
    owner->RemoveStatusEffects(STATUS_CAMO);
}

std::unique_ptr<CStatusEffect> CFoamStatusEffect::Clone() const
{
    return MakeClone<CFoamStatusEffect>(INHERIT_NOTHING);
}

void CFoamStatusEffect::OnApply()
{
    owner->RemoveStatusEffects(STATUS_CAMO | STATUS_REGEN);
}

std::unique_ptr<CStatusEffect> CFreeplayStatusEffect::Clone() const
{
    return MakeClone<CFreeplayStatusEffect>(INHERIT_NOTHING);
}

void CFreeplayStatusEffect::OnApply()
{
    if (owner->GetType() != PLIMB_CERAMIC)
        return;
    owner->health = c_freeplayCeramicHealth;
    owner->cashPerPopBase = c_freeplayCeramicCash;
    owner->cashPerPop = c_freeplayCeramicCash; // for what pops it without a tower's stats
}

std::unique_ptr<CStatusEffect> CBeeTarget::Clone() const
{
    return std::make_unique<CBeeTarget>();
}

std::unique_ptr<CStatusEffect> CPlimbChipperSuckStatusEffect::Clone() const
{
    auto clone = std::make_unique<CPlimbChipperSuckStatusEffect>(layersLeft);
    clone->SetSourceTower(GetSourceTower());
    return clone;
}
