/*
 * Turns a firing into damage on one Plimb or on those in a circle. The area tasks place themselves
 * at the origin first, because FindVictims searches around the task's own position. One passes its
 * victims to sub-tasks, while the other spends a shared pool on them directly, in passes, until
 * the pool is empty or a pass changes nothing. Damage comes before CreditPop, which reads the
 * popped flag that a hit may have set.
 */
#include "Game/Objects/Weapons/Tasks/DamageTasks.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Waves/RoundManager.h"

#include <algorithm>

namespace
{
// For each of the trapped Plimb's RBE: more than any round's scaling of its health.
constexpr float c_trapDamage = 2000.0f;

std::vector<CPlimb*> FindVictims(const CWeaponTask& task, float radius, const CPlimbTargetingFilter& filter)
{
    CPlimbManager& plimbs = *task.GameSystems->plimbManager;
    const CPlimbManager::CFilterScope scope(plimbs, filter);
    std::vector<CPlimb*> found;
    plimbs.GetPlimbsInRadius(task.GetXY(), radius, found);
    return found;
}

void CreditPop(const CWeaponTask& task, CPlimb& plimb)
{
    if (plimb.popped && task.Tower)
        task.Tower->AddPops(1, &plimb);
}
} // namespace

std::unique_ptr<CWeaponTask> CApplyDamageTask::Clone() const
{
    return std::make_unique<CApplyDamageTask>(*this);
}

void CApplyDamageTask::FireAt(CPlimb* target, CVec2, CVec2)
{
    if (target && PlimbFilter.Matches(*target))
    {
        // Set before the damage, so that a pop caused by this hit finds the modified cash value.
        target->cashPerPop = Modifiers.CashPerPop(float(target->cashPerPopBase));
        target->Damage(float(Modifiers.Damage(float(Amount))), DamageType, Modifiers.CanPopAllPlimbs(false));
        CreditPop(*this, *target);
    }
    Expire();
}

std::unique_ptr<CWeaponTask> CAreaOfEffectTask::Clone() const
{
    return std::make_unique<CAreaOfEffectTask>(*this);
}

void CAreaOfEffectTask::FireAt(CPlimb*, CVec2 origin, CVec2 direction)
{
    SetXY(origin);
    CPlimbTargetingFilter filter = MakeQueryFilter();
    if (!CanHitLead)
        filter.Exclude(FILTER_TYPE, PLIMB_LEAD | PLIMB_GOLDEN);
    std::vector<CPlimb*> victims = FindVictims(*this, UseRangeModifier ? Modifiers.TargetRange(Range) : Range, filter);
    // The cut keeps the first ones in the order of the query: with five found and MaxTargets at 3,
    // the last two are dropped. A MaxTargets of 0 leaves none.
    if (victims.size() > MaxTargets)
        victims.resize(MaxTargets);
    if (victims.empty())
        return;

    // Every victim receives the first sub-task before any receives the second, each time as a
    // clone of its own.
    for (const auto& subTask : CloneSubTasks())
        for (CPlimb* victim : victims)
            FireSubTask(subTask->Clone(), victim, origin, direction);
}

void CAreaOfEffectTask::Process(const SGameTime& time)
{
    Lifetime -= time.frameTime;
    if (Lifetime <= 0.0f)
        Expire();
}

std::unique_ptr<CWeaponTask> CDamageSpreadTask::Clone() const
{
    return std::make_unique<CDamageSpreadTask>(*this);
}

void CDamageSpreadTask::FireAt(CPlimb*, CVec2 origin, CVec2)
{
    SetXY(origin);
    std::vector<CPlimb*> victims = FindVictims(*this, Range, MakeQueryFilter());
    // Descending by rbe, then by distance; full ties keep the order of the query.
    std::ranges::stable_sort(victims, std::greater<>(),
                             [](const CPlimb* plimb) { return std::pair(plimb->info->rbe, plimb->distance); });

    // A pass that spends nothing would be the same for ever.
    for (uint32_t before = 0; Amount != before;)
    {
        before = Amount;
        // The flags are read again on each pass, since earlier damage may have changed them. A
        // Plimb popped in one pass is charged for its children in the next.
        for (CPlimb* victim : victims)
        {
            if (Amount == 0 || victim->captured || !victim->targetable)
                continue;
            if (victim->popped)
                SpendOnChildrenOf(*victim);
            else
                SpendOn(*victim);
        }
    }
    Expire();
}

void CDamageSpreadTask::SpendOn(CPlimb& plimb)
{
    // With a pool of 100 and BossDamageMod at 0.5, a boss takes at most 50 in this pass, then half
    // of what remains in the next.
    Spend(plimb, std::min(plimb.health, float(Amount) * (plimb.isBoss ? BossDamageMod : 1.0f)));
    CreditPop(*this, plimb);
}

// The children do not exist yet: the popped Plimb takes their damage, and the manager hands it down.
void CDamageSpreadTask::SpendOnChildrenOf(CPlimb& plimb)
{
    if (plimb.GetType() == PLIMB_RED || plimb.info->childPlimbs.empty())
        return;
    const SPlimbInfo* child = GameSystems->plimbFactory->GetInfo(plimb.info->childPlimbs.front());
    if (!child)
        return;
    const CGameRules* rules = GameSystems->gameRules;
    // The first child type sets the price: an initial health of 10 at a scale of 1.5 costs up to
    // 15. Without rules the scale is 1.
    const float scale =
        rules ? rules->GetRoundScaleFactor(child->type, GameSystems->roundManager->GetRoundNumber()) : 1.0f;
    Spend(plimb, std::min(scale * child->initialHealth, float(Amount)));
    plimb.AddStatusEffect(std::make_unique<CMultiLayerDamageEffect>(true));
}

void CDamageSpreadTask::Spend(CPlimb& plimb, float damage)
{
    plimb.Damage(damage, DamageType);
    // The result is cut to a whole number, so a fraction costs a full point: 10 less 0.5 leaves 9.
    // The clamp keeps the value from going below zero, which an unsigned number cannot hold, or
    // above the old pool.
    Amount = uint32_t(std::clamp(double(Amount) - damage, 0.0, double(Amount)));
}

std::unique_ptr<CWeaponTask> CTrapPlimbTask::Clone() const
{
    return std::make_unique<CTrapPlimbTask>(*this);
}

void CTrapPlimbTask::FireAt(CPlimb* target, CVec2, CVec2)
{
    if (target && Tower && RemovesPlimb)
    {
        const uint32_t strength = target->info->rbe;
        Tower->AddPops(strength, target);
        // Both flags must be set before the damage, so that the pop already counts as a capture
        // and earns nothing. An rbe of 10 takes 20000 damage.
        target->captured = true;
        target->earnsCash = false;
        target->Damage(float(strength) * c_trapDamage, DAMAGE_PLASMA, true);
    }
    Expire();
}
