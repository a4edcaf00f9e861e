/*
 * Moves a task in a straight line, optionally bouncing it off the edges of a player's area, and
 * cuts it off after a given distance. Init sets the start, the direction and the modified cut-off;
 * each Update then steps, reflects, adds up the way and decays the speed.
 */
#include "Game/Objects/Weapons/Movements/ForwardMovement.h"

#include "Framework/Math/CollisionDetection/BoundingGeometry/AABoundingBox2D.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <algorithm>

namespace
{

CVec2 KeepWithin(CVec2 point, const AABoundingBox2D& bounds)
{
    // Unlike std::clamp this is defined even when a minimum exceeds its maximum, as with a buffer
    // of more than half the area; the maximum then wins.
    return {std::min(std::max(point.x, bounds.minX), bounds.maxX),
            std::min(std::max(point.y, bounds.minY), bounds.maxY)};
}

} // namespace

std::unique_ptr<CWeaponTaskMovement> CForwardMovement::Clone() const
{
    return std::make_unique<CForwardMovement>(*this);
}

std::optional<AABoundingBox2D> CForwardMovement::GetBounds() const
{
    const IGameScreen* screen = KeepOnScreen && Owner->GameSystems ? Owner->GameSystems->gameScreen : nullptr;
    if (!screen)
        return std::nullopt;
    // A task without a tower is kept in the local player's area.
    const SPlayArea area = screen->GetPlayerArea(Owner->Tower ? Owner->Tower->OwnerId : screen->GetLocalPlayer());
    const float buffer = KeepOnScreenBuffer;
    return AABoundingBox2D(area.minX + buffer, area.maxX - buffer, area.minY + buffer, area.maxY - buffer);
}

void CForwardMovement::Init(CWeaponTask* owner, CPlimb*, CVec2 position, CVec2 direction)
{
    Owner = owner;
    if (!HasFixedDirection)
        Direction = direction;
    Direction.Normalise();

    const std::optional<AABoundingBox2D> bounds = GetBounds();
    owner->SetXY(bounds ? KeepWithin(position, *bounds) : position);
    owner->SetDirection(Direction);
    CutOffDistance = owner->Modifiers.ProjectileCutOff(CutOffDistance);
}

void CForwardMovement::Update(const SGameTime& time)
{
    if (!Owner || Owner->IsExpired)
        return;

    const CVec2 step = time.frameTime * Owner->Modifiers.ProjectileSpeed(Speed) * Direction;
    CVec2 position = Owner->GetXY() + step;
    if (const std::optional<AABoundingBox2D> bounds = GetBounds())
    {
        const CVec2 inside = KeepWithin(position, *bounds);
        // KeepWithin returns an inside coordinate unchanged, so a difference means that an edge
        // was crossed. With an edge at 100, a step to 103 ends at 100 and turns x round; in a
        // corner both axes turn.
        if (inside.x != position.x)
            Direction.x = -Direction.x;
        if (inside.y != position.y)
            Direction.y = -Direction.y;
        position = inside;
    }
    Owner->SetXY(position);

    // Counts the full step, including any part that the edge cut short.
    m_travelled += step.Length();
    // A cut-off of zero or less means no limit.
    if (CutOffDistance > 0.0f && m_travelled >= CutOffDistance)
    {
        Owner->OnCutOff();
        if (TerminateOnCutOffEnd)
            Owner->Expire();
    }
    // Applied once a step, whatever the frame time: 0.9 leaves 81 percent after two steps.
    Speed *= SpeedDecay;
}
