/*
 * Sums the strength of each Plimb hit in AbsorbedRBE, fires the collision sub-tasks for it, and
 * once the limit is reached expires into the terminate sub-tasks, where a collectable is given
 * that sum as its money.
 */
#include "Game/Objects/Weapons/RBELimitedProjectile.h"

#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"

std::unique_ptr<CWeaponTask> CRBELimitedProjectile::Clone() const
{
    auto copy = std::make_unique<CRBELimitedProjectile>(*this);
    // A trap knows neither of these.
    copy->IgnoreStatusEffect = 0;
    copy->OnlyFireTerminateTasksOnZeroPersists = false;
    return copy;
}

void CRBELimitedProjectile::HitPlimb(CPlimb* plimb)
{
    if (AbsorbedRBE == MaxRBE || plimb->IsVUVAClass() || plimb->GetType() == PLIMB_GOLDEN)
        return;
    if (AbsorbedRBE < MaxRBE)
    {
        // With a limit of 100 and 95 absorbed, a Plimb of 10 makes 105, and the pickup is worth
        // 105.
        AbsorbedRBE += plimb->info->rbe;
        FireCollisionTasks(*plimb);
        if (AbsorbedRBE >= MaxRBE)
        {
            Expire();
            return;
        }
    }
    if (Movement)
        Movement->OnHitPlimb(plimb);
}

void CRBELimitedProjectile::Expire()
{
    // The flag is set before anything fires, so a second call cannot pay out again.
    if (std::exchange(IsExpired, true) || TasksToProcessOnTerminate.empty())
        return;
    for (auto& subTask : CloneListedSubTasks(TasksToProcessOnTerminate))
    {
        if (subTask->TaskType == TASK_COLLECTABLE)
            static_cast<CCollectableTask&>(*subTask).MoneyRange = {float(AbsorbedRBE), float(AbsorbedRBE)};
        FireSubTask(std::move(subTask), nullptr, GetXY(), Direction);
    }
}
