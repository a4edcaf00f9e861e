/*
 * Flies a projectile that trails a rope from its launch point. FireAt records that point and the
 * target and looks up the rope's texture, Process rebuilds the rope after the base class has
 * stepped, and Draw puts it beneath the projectile. The recorded Plimb matters again at the
 * cut-off, when the sub-tasks are fired at it.
 */
#include "Game/Objects/Weapons/Harpoon.h"

#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Math/Angles.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"

namespace
{

constexpr float c_ropeHalfWidth = 1.0f;
constexpr float c_hookOffset = 2.0f;

// What is added to the angle of the flight, at the launch and afterwards.
constexpr float c_launchTurn = 135.0f;
constexpr float c_flightTurn = 180.0f;

// The few of a projectile's settings that a harpoon knows.
SProjectileSettings GetHarpoonSettings(const SProjectileSettings& all)
{
    // Whatever is not copied here keeps its default, so a setting that harpoons are to respect has
    // to be added to this list.
    SProjectileSettings settings;
    settings.NumPersists = all.NumPersists;
    settings.TerminateOnZeroPersists = all.TerminateOnZeroPersists;
    settings.CollisionType = all.CollisionType;
    settings.Radius = all.Radius;
    settings.HasLimitedDuration = all.HasLimitedDuration;
    settings.LimitedDuration = all.LimitedDuration;
    settings.RemoveOnRoundEnd = all.RemoveOnRoundEnd;
    settings.HasSpreadAngle = all.HasSpreadAngle;
    settings.SpreadAngle = all.SpreadAngle;
    settings.Direction = all.Direction;
    settings.LastPosition = all.LastPosition;
    settings.SpinRate = all.SpinRate;
    return settings;
}

} // namespace

// The rope is not copied: a clone starts with the default one and gets its points in its own first
// Process.
CHarpoon::CHarpoon(const CHarpoon& other)
    : CProjectile(other, GetHarpoonSettings(other)), LaunchPoint(other.LaunchPoint),
      HarpoonedPlimb(other.HarpoonedPlimb)
{
    DrawLayer = TASK_LAYER_GROUND;
    SubtaskFilter.Clear();
}

std::unique_ptr<CWeaponTask> CHarpoon::Clone() const
{
    return std::make_unique<CHarpoon>(*this);
}

void CHarpoon::FireAt(CPlimb* target, CVec2 origin, CVec2 direction)
{
    CProjectile::FireAt(target, origin, direction);
    // Read back after the base call, which may have placed the projectile.
    LaunchPoint = GetXY();
    HarpoonedPlimb = target;
    SetAngle(ToDegrees(AngleOf(Direction)) + c_launchTurn);
    if (Graphic)
        Graphic->SetY(c_hookOffset);
    if (!target)
        Expire();

    if (CTextureManager* textures = GameSystems->textureManager)
        Rope.spriteInfo = textures->GetSpriteInfoPtr("InGame", "plimbsday_laser_flare_01");
    if (Rope.spriteInfo)
        Rope.SetTexture(Rope.spriteInfo->texture);
}

void CHarpoon::Process(const SGameTime& time)
{
    CProjectile::Process(time);
    // Without this the rope would gain two more points every step.
    Rope.Clear();
    Rope.AddPoint(LaunchPoint, c_ropeHalfWidth);
    Rope.AddPoint(GetXY(), c_ropeHalfWidth);
    Rope.BuildMesh();
    // The angle follows the rope rather than Direction, so the hook stays in line with it even
    // when the path bends.
    SetAngle(ToDegrees(AngleOf(GetXY() - LaunchPoint)) + c_flightTurn);
}

void CHarpoon::HitPlimb(CPlimb* plimb)
{
    if (NumPersists == 0)
        return;
    // Only a positive count runs down: 2 becomes 1 and the flight goes on, 1 becomes 0 and may end
    // it. If it does not end there, later hits return above.
    if (NumPersists > 0 && --NumPersists == 0 && TerminateOnZeroPersists)
    {
        Expire();
        return;
    }
    RememberAirship(*plimb);
    if (Movement)
        Movement->OnHitPlimb(plimb);
}

void CHarpoon::OnCutOff()
{
    if (HarpoonedPlimb)
        FireSubTasks(HarpoonedPlimb.Get(), HarpoonedPlimb->GetXY(), Direction);
    else
        Expire();
}

void CHarpoon::Draw()
{
    Rope.Draw(false);
    CProjectile::Draw();
}
