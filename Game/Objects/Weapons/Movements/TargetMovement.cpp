/*
 * Steers a task by turning its direction a limited amount in each step and moving it along that
 * direction. Update drops a target that is popped or already hit, turns towards the held one or
 * whatever Seek finds, moves, and ends the task at the cut-off distance. Hits, losses and
 * replacements change m_target between updates.
 */
#include "Game/Objects/Weapons/Movements/TargetMovement.h"

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <algorithm>

std::unique_ptr<CWeaponTaskMovement> CTargetMovement::Clone() const
{
    return std::make_unique<CTargetMovement>(*this);
}

void CTargetMovement::Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction)
{
    CFollowingMovement::Init(owner, target, position, direction);
    m_direction = direction.Normalise();
    m_filter = owner->MakeQueryFilter();

    if (const CBaseTower* spotter = ActivateCutOffFromSpotter && owner->Tower ? owner->Tower->SpottingTower : nullptr)
    {
        // Position and range are copied, so the wait does not depend on the spotting tower
        // staying.
        m_waitsForSpotter = true;
        m_spotterPosition = spotter->GetXY();
        m_spotterRange = spotter->GetEffectiveRange();
    }
    if (target && !SeekNewTarget && Sees(*target))
        m_target = target;
}

void CTargetMovement::Update(const SGameTime& time)
{
    if (!IsAlive(Owner))
        return;
    if (m_target && (m_target->popped || HasHit(*Owner, *m_target)))
        m_target = nullptr;

    // What it finds by itself it does not hold on to: it looks again in every step.
    if (const CPlimb* quarry = m_target ? m_target.Get() : Seek())
        TurnTowards(quarry->GetXY(), time.frameTime);
    else if (TerminateOnNoTarget)
    {
        Owner->Expire();
        return;
    }

    const float step = time.frameTime * Owner->Modifiers.ProjectileSpeed(Speed);
    // The spotter's range is checked from the place before the move, and the step that ends the
    // wait is itself not counted.
    CountDistance(step);
    Owner->SetXY(Owner->GetXY() + m_direction * step);
    Owner->SetDirection(m_direction);
    if (CutOffDistance > 0.0f && m_travelled >= CutOffDistance)
    {
        Owner->OnCutOff();
        Owner->Expire();
    }
}

bool CTargetMovement::Sees(const CPlimb& plimb) const
{
    const float cosine = m_direction.Dot((plimb.GetXY() - Owner->GetXY()).Normalise());
    // Rounding can push the cosine just above 1, where acos gives NaN and a Plimb straight ahead
    // would go unseen. A SeekAngle of 45 covers a cone of 90 degrees.
    return ToDegrees(std::acos(std::clamp(cosine, -1.0f, 1.0f))) <= SeekAngle;
}

float CTargetMovement::Rate(const CPlimb& plimb) const
{
    // Negating keeps the highest rating best: for TARGET_LAST, a Plimb at distance 100 rates -100
    // and beats one at 400 with -400.
    switch (TargetMode)
    {
    case TARGET_FIRST:
        return plimb.distance;
    case TARGET_LAST:
        return -plimb.distance;
    case TARGET_CLOSE:
        return -(plimb.GetXY() - Owner->GetXY()).LengthSquared();
    default:
        return float(plimb.info->rbe);
    }
}

CPlimb* CTargetMovement::Seek() const
{
    if (!IsStandardTargetMode(int32_t(TargetMode)))
        return nullptr;
    CPlimb* best = nullptr;
    const auto compare = [&](CPlimb& plimb)
    {
        // On equal ratings the one visited later wins. Sees comes last, so its arc cosine is
        // worked out only for a Plimb that would win.
        if ((!best || Rate(plimb) >= Rate(*best)) && Sees(plimb))
            best = &plimb;
    };
    VisitCandidates(*Owner, TargetRange, m_filter, compare);
    return best;
}

void CTargetMovement::TurnTowards(CVec2 point, float frameTime)
{
    const float most = std::abs(ToRadians(TurnSpeed * frameTime));
    const float current = AngleOf(m_direction);
    // At 360 degrees a second and a step of 0.05 seconds the limit is 18 degrees. From a heading
    // of 350 to a bearing of 10 the wrapped turn is 20, not -340, and is cut to 18.
    const float turn = std::clamp(WrapAngle(AngleOf(point - Owner->GetXY()) - current), -most, most);
    m_direction = UnitVector(current + turn) * m_direction.Length();
}

void CTargetMovement::CountDistance(float step)
{
    if (!m_waitsForSpotter)
        m_travelled += step;
    else if ((m_spotterPosition - Owner->GetXY()).LengthSquared() <= m_spotterRange * m_spotterRange)
        m_waitsForSpotter = false;
}

void CTargetMovement::OnHitPlimb(CPlimb*)
{
    m_target = nullptr;
    if (ActivateCutOffFromSpotter)
    {
        // Every hit starts the count again from 0, not just the first.
        m_waitsForSpotter = false;
        m_travelled = 0.0f;
    }
}

void CTargetMovement::OnTargetLost()
{
    OnHitPlimb(nullptr);
    if (TerminateOnNoTarget && Owner)
        Owner->Expire();
}

void CTargetMovement::OnTargetReplaced(CPlimb&, CPlimb* successor)
{
    m_target = successor;
}
