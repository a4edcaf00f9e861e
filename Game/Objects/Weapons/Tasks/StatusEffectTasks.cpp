/*
 * Puts a status effect on the target, or takes effects off it, and expires in the same FireAt
 * call. The applying task first asks its filter, then CreateEffect picks the class for Status from
 * the task's settings and the tower's modifiers. A null result means that this Plimb gets no
 * effect, which is no error. Some effects carry a weapon, and that one is looked up in a fixed
 * slot of the tower.
 */
#include "Game/Objects/Weapons/Tasks/StatusEffectTasks.h"

#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/StatusEffects/CoatStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/DisplacementStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/SpeedStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/WeaponStatusEffect.h"
#include "Game/Objects/Towers/BaseTower.h"

namespace
{
// The slots in which a tower keeps the weapons that its effects carry.
constexpr int32_t c_glueOnTrackSlot = 2;
constexpr int32_t c_iceShardsSlot = 3;
constexpr int32_t c_viralFrostSlot = 4;

// Status kinds are bits that can be joined into a mask.
constexpr uint32_t c_cancelledByKnockBack = STATUS_ICE | STATUS_GLUE | STATUS_STUN;
// Of the way that it has come, a Plimb that is knocked back keeps between these.
constexpr float c_leastDistanceKept = 0.05f;
constexpr float c_mostDistanceKept = 0.7f;
// After that long on the track it stands its ground: where nothing can pop it, the round would never end.
constexpr float c_knockBackSeconds = 90.0f;

constexpr float c_crippledZUVAShare = 0.35f; // of the duration
constexpr float c_untilItsLayersEnd = -1.0f;
} // namespace

std::unique_ptr<CWeaponTask> CApplyStatusEffectTask::Clone() const
{
    return std::make_unique<CApplyStatusEffectTask>(*this);
}

void CApplyStatusEffectTask::FireAt(CPlimb* target, CVec2, CVec2)
{
    if (target && PlimbFilter.Matches(*target))
    {
        if (std::unique_ptr<CStatusEffect> effect = CreateEffect(*target))
        {
            // Must be set before the effect is moved into the Plimb, since the pointer is empty
            // afterwards.
            effect->SetSourceTower(Tower);
            // The upgrade to pop all Plimbs breaks immunity too, but not that of the VUVA class;
            // IgnoreImmunity makes no such exception.
            const bool forced = IgnoreImmunity || (Modifiers.CanPopAllPlimbs(false) && !target->IsVUVAClass());
            target->AddStatusEffect(std::move(effect), forced);
        }
    }
    Expire();
}

std::unique_ptr<CStatusEffect> CApplyStatusEffectTask::CreateEffect(CPlimb& plimb)
{
    // The modifiers reach only the kinds that are handed this value. Those that take Duration
    // itself last as the definition says.
    const float duration = Modifiers.StatusDuration(Duration);
    const float speed = Modifiers.StatusSpeedScale(SpeedScale);
    const int32_t layers = NumPersists;

    // The whole value is compared, so a mask of several kinds matches no case and creates nothing.
    switch (Status)
    {
    case STATUS_ICE:
        return std::make_unique<CIceStatusEffect>(duration, layers);
    case STATUS_ABSOLUTE_ZERO:
        return std::make_unique<CAbsoluteZeroStatusEffect>(duration, layers);
    case STATUS_GLUE:
        return std::make_unique<CGlueStatusEffect>(duration, layers, speed, DamageRate, InitialTimer);

    case STATUS_STUN:
        return std::make_unique<CStunStatusEffect>(duration, layers);
    case STATUS_DAZE:
        return std::make_unique<CDazeStatusEffect>(duration, layers);
    case STATUS_CRIPPLE_VUVA:
        // The old effect goes at once, before it is known whether the Plimb accepts the new one.
        // For a ZUVA a duration of 10 becomes 3.5.
        plimb.RemoveStatusEffects(STATUS_CRIPPLE_VUVA); // the one kind that a new hit renews
        return std::make_unique<CCrippleVUVAEffect>(plimb.GetType() == PLIMB_ZUVA ? duration * c_crippledZUVAShare
                                                                                  : duration);
    case STATUS_PERMAFROST:
    case STATUS_ABSOLUTE_ZERO_PERMAFROST:
        // Duration plays no part here; the number of layers sets the end. Both kinds share the
        // class and are told apart by the Status passed on.
        return std::make_unique<CModifySpeedStatusEffect>(speed, c_untilItsLayersEnd, eStatusKind(Status), layers);
    case STATUS_SLOW:
        // A boss is given TargetSpeed in place of the speed scale, so the tower's speed modifiers
        // do not touch it.
        if (plimb.isBoss)
            return std::make_unique<CBossModifySpeedStatusEffect>(TargetSpeed, duration, layers);
        return std::make_unique<CModifySpeedStatusEffect>(speed, duration, STATUS_SLOW, layers);
    case STATUS_SABOTAGE:
        // A negative PlimbLifetime switches the age limit off. With 5, a Plimb of age 6 is
        // refused.
        if (plimb.isBoss || (PlimbLifetime >= 0.0f && PlimbLifetime < plimb.age))
            return nullptr;
        return std::make_unique<CModifySpeedStatusEffect>(speed, duration, STATUS_SABOTAGE, layers);

    case STATUS_NAPALM:
        return std::make_unique<CNapalmStatusEffect>(duration, DamageRate);
    case STATUS_BEE_STING:
        return std::make_unique<CBeeSting>(Duration, DamageRate);
    case STATUS_DAMAGE_OVER_TIME:
        return std::make_unique<CDamageOverTimeStatusEffect>(DamageRate, RangeFromTower, layers);
    case STATUS_DAMAGE_MULTIPLIER:
        return std::make_unique<CDamageMultiplierStatusEffect>(Duration);
    case STATUS_MULTI_LAYER_DAMAGE:
        return std::make_unique<CMultiLayerDamageEffect>(Kill);

    case STATUS_MOVE_TO_PATH:
        // The chance is a fraction: 0.3 refuses each draw above 0.3. The draw comes before the age
        // test, so it uses up one of the tower's random numbers even for a Plimb that is too old;
        // swapping the two would shift all later draws.
        if (!Tower || PercentageChance < Tower->NextRandomFraction() || plimb.age > c_knockBackSeconds)
            return nullptr;
        return std::make_unique<CMoveToPathStatusEffect>(c_cancelledByKnockBack, c_leastDistanceKept,
                                                         c_mostDistanceKept);
    case STATUS_MOVE_ON_CURVE:
        return std::make_unique<CMoveOnCurveStatusEffect>(duration);
    case STATUS_VAC:
        return std::make_unique<CVacStatusEffect>(duration, layers);
    case STATUS_SHRED_PLIMB:
        return std::make_unique<CShredPlimb>(duration, DamageRate, Amount, ShredsMultipleLayers);

    case STATUS_SIGNAL_FLARE:
        return std::make_unique<CSignalFlareStatusEffect>();
    case STATUS_FOAM:
        return std::make_unique<CFoamStatusEffect>();
    case STATUS_BEE_TARGET:
        return std::make_unique<CBeeTarget>();
    case STATUS_PLIMB_CHIPPER_SUCK:
        return std::make_unique<CPlimbChipperSuckStatusEffect>(layers);

    case STATUS_GLUE_ON_TRACK:
        // This effect ignores the task's own layers, fire mode and delay: it waits for the last
        // pop and passes through all layers.
        if (CWeapon* weapon = GetCarriedWeapon(c_glueOnTrackSlot))
            return std::make_unique<CWeaponStatusEffect>(STATUS_GLUE_ON_TRACK, FIRE_ON_LAST_POP, weapon,
                                                         CStatusEffect::c_allLayers, 0);
        return nullptr;
    case STATUS_ICE_SHARDS:
        // Here the task's settings do count, unlike for the glue above.
        if (CWeapon* weapon = GetCarriedWeapon(c_iceShardsSlot))
            return std::make_unique<CWeaponStatusEffect>(STATUS_ICE_SHARDS, FireMode, weapon, layers,
                                                         int32_t(ApplyDelay));
        return nullptr;
    case STATUS_VIRAL_FROST:
        if (CWeapon* weapon = GetCarriedWeapon(c_viralFrostSlot))
            return std::make_unique<CViralFrostStatusEffect>(Duration, weapon, int32_t(ViralDepth));
        return nullptr;

    default: // the kinds that only Plimbs bring along, or several at once
        return nullptr;
    }
}

CWeapon* CApplyStatusEffectTask::GetCarriedWeapon(int32_t slot) const
{
    // Null without a tower or without a weapon in that slot, and the callers then create no
    // effect.
    return Tower ? Tower->GetWeapon(slot) : nullptr;
}

std::unique_ptr<CWeaponTask> CRemoveStatusEffectTask::Clone() const
{
    return std::make_unique<CRemoveStatusEffectTask>(*this);
}

void CRemoveStatusEffectTask::FireAt(CPlimb* target, CVec2, CVec2)
{
    // Status may be a mask here, which removes several kinds in one call. No filter is asked.
    if (target)
        target->RemoveStatusEffects(Status);
    Expire();
}
