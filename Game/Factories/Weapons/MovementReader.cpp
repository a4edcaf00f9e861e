// How the weapon factory reads the "Movement" of a task, new or upgraded.

#include "Game/Factories/Weapons/WeaponFactory.h"

#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Weapons/Movements/BeeMovement.h"
#include "Game/Objects/Weapons/Movements/ForwardMovement.h"
#include "Game/Objects/Weapons/Movements/GuidedMovements.h"
#include "Game/Objects/Weapons/Movements/MotionCurveMovement.h"
#include "Game/Objects/Weapons/Movements/ReturnToSenderMovement.h"
#include "Game/Objects/Weapons/Movements/TargetMovement.h"

namespace
{

// Adds the tower factory to the JSON reader, so that all ReadMovementKeys overloads share one
// signature and ReadMovementOfKind can pick one by the movement's type alone. The factory is
// needed for the names of target modes.
struct SMovementReader : JSON_PropertyReader
{
    // For required lengths and speeds that are written in the definition's units and need scaling.
    // Optional ones call Scaled with TryGetValue themselves.
    void GetDistance(float& out, const char* key) const { Scaled(*this).GetValue(out, key); }

    const CTowerFactory* towers;
};

void ReadMovementKeys(const SMovementReader& reader, CForwardMovement& movement)
{
    reader.GetDistance(movement.Speed, "Speed");
    Scaled(reader).TryGetValue(movement.CutOffDistance, "CutOffDistance");
    reader.TryGetValue(movement.SpeedDecay, "SpeedDecay");
    reader.TryGetValue(movement.KeepOnScreen, "KeepOnScreen");
    reader.TryGetValue(movement.KeepOnScreenBuffer, "KeepOnScreenBuffer");
    reader.TryGetValue(movement.TerminateOnCutOffEnd, "TerminateOnCutOffEnd");
    // With |= an upgrade that does not mention "Direction" keeps the flag set by the earlier
    // definition. A plain assignment would clear it while the direction itself stayed.
    movement.HasFixedDirection |= TryGetPair(reader, movement.Direction, "Direction");
}

void ReadMovementKeys(const SMovementReader& reader, CRotateAroundTowerMovement& movement)
{
    reader.GetValue(movement.Offset, "Offset");
    reader.GetValue(movement.InitialAngle, "InitialAngle");
    // Read unscaled, unlike the "Speed" of the other movements.
    reader.GetValue(movement.Speed, "Speed");
    reader.TryGetValue(movement.TerminateOnCompletedRevolution, "TerminateOnCompletedRevolution");
}

void ReadMovementKeys(const SMovementReader& reader, CGoToTargetMovement& movement)
{
    reader.GetDistance(movement.Speed, "Speed");
    reader.GetDistance(movement.NextTargetRange, "NextTargetRange");
    reader.GetValue(movement.DestroyWhenNoTarget, "DestroyWhenNoTarget");
}

void ReadMovementKeys(const SMovementReader& reader, CTargetMovement& movement)
{
    reader.GetDistance(movement.Speed, "Speed");
    reader.GetDistance(movement.CutOffDistance, "CutOffDistance");
    reader.GetDistance(movement.TurnSpeed, "TurnSpeed");
    reader.GetDistance(movement.TargetRange, "TargetRange");
    reader.TryGetValue(movement.SeekNewTarget, "SeekNewTarget");
    // Target modes are named by the tower factory, not by the weapon factory that reads the rest,
    // so its table has to be passed along.
    reader.TryGetFlags(movement.TargetMode, reader.towers, CTowerFactory::CATEGORY_TARGET_MODE, "TargetMode");
    reader.GetValue(movement.SeekAngle, "SeekAngle");
    reader.TryGetValue(movement.TerminateOnNoTarget, "TerminateOnNoTarget");
    reader.TryGetValue(movement.ActivateCutOffFromSpotter, "ActivateCutOffFromSpotter");
}

void ReadMovementKeys(const SMovementReader& reader, CMotionCurveMovement& movement)
{
    reader.GetDistance(movement.Speed, "Speed");
    reader.GetValue(movement.TerminateAtEndOfCurve, "TerminateAtEndOfCurve");
    reader.TryGetValue(movement.ScaleCurvesByDirection, "ScaleCurvesByDirection");
    reader.TryGetValue(movement.RandomDelay, "RandomDelay");
    reader.TryGetValue(movement.AngleOffset, "AngleOffset");
    // An upgrade may leave the curves out and keeps the old ones. This has to be asked before
    // RequireArray, which insists on the key.
    if (reader.missingAllowed && !FindArray(reader, "Curves"))
        return;
    RequireArray(reader, "Curves");
    // The new list replaces the old one as a whole instead of extending it. It is cleared only
    // after RequireArray has passed, so a missing array leaves the old curves in place.
    movement.Curves.clear();
    // Each inner list is one cubic curve of 4 points, in the order start, two controls, end. Two
    // lists make two curves. The indices below rely on GetPointLists holding every list to that
    // length.
    for (const std::vector<CVec2>& points : GetPointLists(reader, 4, "Curves"))
    {
        CCubicBezierCurve& curve = movement.Curves.emplace_back();
        curve.start = points[0];
        curve.firstControl = points[1];
        curve.secondControl = points[2];
        curve.end = points[3];
    }
}

void ReadMovementKeys(const SMovementReader& reader, CReturnToSenderMovement& movement)
{
    reader.GetDistance(movement.Speed, "Speed");
    reader.GetDistance(movement.ReturnSpeed, "ReturnSpeed");
    reader.TryGetValue(movement.TargetShouldFaceWeapon, "TargetShouldFaceWeapon");
    // As with "Direction" above, a size that was given once stays marked as given when an upgrade
    // does not repeat it.
    movement.HasTargetSize |= reader.TryGetValue(movement.TargetSize, "TargetSize");
    reader.TryGetValue(movement.StartOnTarget, "StartOnTarget");
}

void ReadMovementKeys(const SMovementReader& reader, CMoveToTouchMovement& movement)
{
    reader.GetDistance(movement.Speed, "Speed");
}

void ReadMovementKeys(const SMovementReader& reader, CBeeMovement& movement)
{
    reader.GetDistance(movement.Speed, "Speed");
    reader.GetDistance(movement.ReturnSpeed, "ReturnSpeed");
}

void ReadMovementKeys(const SMovementReader& reader, CBeeSwarmMovement& movement)
{
    reader.GetDistance(movement.Speed, "Speed");
    reader.GetDistance(movement.TargetRange, "TargetRange");
}

// A new movement takes the old one's place only when all its keys could be read.
template <class Movement>
void ReadMovementOfKind(const SMovementReader& reader, std::unique_ptr<CWeaponTaskMovement>& movement)
{
    // Made even when it may not be needed, because its Type tells which kind the template argument
    // stands for.
    auto made = std::make_unique<Movement>();
    // The same kind is changed in place: an upgrade of a forward movement that gives only a new
    // "SpeedDecay" keeps the old cut-off distance. Equal types are also what makes the static_cast
    // valid.
    if (movement && movement->Type == made->Type)
        return ReadMovementKeys(reader, static_cast<Movement&>(*movement));
    // Another kind starts from its own defaults, and nothing is carried over from the old
    // movement. If a key throws here, the old one is still in place.
    ReadMovementKeys(reader, *made);
    movement = std::move(made);
}

} // namespace

// Serves both new tasks, where the movement may still be null, and upgrades, where it holds the
// one to change. "Type" picks the class, and the overload for that class reads the remaining keys.
void CWeaponFactory::ReadMovement(const JSON_PropertyReader& reader,
                                  std::unique_ptr<CWeaponTaskMovement>& movement) const
{
    // The copy takes the reader's settings with it, among them missingAllowed, on which the curves
    // depend.
    const SMovementReader keys = {reader, m_systems->towerFactory};
    uint32_t type = 0;
    reader.GetFlags(type, this, CATEGORY_MOVEMENT_TYPE, "Type");
    // There is no default: a type without a case leaves the movement as it was, null included.
    switch (type)
    {
    case MOVEMENT_FORWARD:
        return ReadMovementOfKind<CForwardMovement>(keys, movement);
    case MOVEMENT_ROTATE_AROUND_TOWER:
        return ReadMovementOfKind<CRotateAroundTowerMovement>(keys, movement);
    case MOVEMENT_GO_TO_TARGET:
        return ReadMovementOfKind<CGoToTargetMovement>(keys, movement);
    case MOVEMENT_TARGET:
        return ReadMovementOfKind<CTargetMovement>(keys, movement);
    case MOVEMENT_MOTION_CURVE:
        return ReadMovementOfKind<CMotionCurveMovement>(keys, movement);
    case MOVEMENT_RETURN_TO_SENDER:
        return ReadMovementOfKind<CReturnToSenderMovement>(keys, movement);
    case MOVEMENT_MOVE_TO_TOUCH:
        return ReadMovementOfKind<CMoveToTouchMovement>(keys, movement);
    case MOVEMENT_BEE:
        return ReadMovementOfKind<CBeeMovement>(keys, movement);
    case MOVEMENT_BEE_SWARM:
        return ReadMovementOfKind<CBeeSwarmMovement>(keys, movement);
    }
}
