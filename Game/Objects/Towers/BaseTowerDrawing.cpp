// How a tower looks: its sprite, its fire animation and its range.

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Framework/Graphics/Widgets/Spinner.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/SpriteCopy.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{

// The range is two translucent discs, the second smaller by this much, which leaves a paler rim.
constexpr float c_rangeRimWidth = 0.85f;

// Of the sprite that is seen, which a modifier may have replaced.
CAnimationSystem* GetShownAnimation(const CBaseTower& tower)
{
    const CCompoundSprite* sprite = tower.Modifiers.GetDisplaySprite(tower.Sprite.get());
    return sprite ? sprite->GetAnimation() : nullptr;
}

void DrawAt(CSprite& sprite, CVec2 position, float angle)
{
    sprite.SetXY(position);
    sprite.SetAngle(angle);
    sprite.Draw(true);
}

} // namespace

// The tower takes ownership of the sprite. Null, or a sprite without an animation, is accepted
// too, but then FirePosition keeps the value of the sprite before.
void CBaseTower::SetSprite(std::unique_ptr<CCompoundSprite> sprite)
{
    Sprite = std::move(sprite);
    IsHoverScaled = false;
    if (!Sprite || !Sprite->GetAnimation())
        return;
    Sprite->GetAnimation()->SetTime(0.0f, true);
    FirePosition = FindFirePosition(*Sprite);
    // The parts loop by themselves here unless firing is what plays them.
    if (!PlayAllAnimationsOnFire)
        RewindAndLoopSubCompounds(*Sprite, 0.0f);
}

void CBaseTower::ProcessSprites(const SGameTime& time)
{
    if (CCompoundSprite* sprite = Modifiers.GetDisplaySprite(Sprite.get()))
        sprite->Process(time);
    if (BuildSpinner)
        BuildSpinner->Process(time);

    // The animation has run out when it is STOPPED while IsPlayingFireAnimation is still set.
    // Without the flag, a tower at rest would be rewound on each update.
    const CAnimationSystem* animation = IsPlayingFireAnimation ? GetShownAnimation(*this) : nullptr;
    if (!animation || animation->playState != CAnimationSystem::STOPPED)
        return;
    // With DontResetAnimation the sprite stays on its last frame, except on a dartling gun with
    // path A at its maximum.
    if (!DontResetAnimation || (Type == TOWER_DARTLING_GUN && UpgradePathA == c_maxUpgradeLevel))
        ResetFireAnimation();
    IsPlayingFireAnimation = false;
}

bool CBaseTower::IsAnimationSlot(const CWeaponSlot* slot) const
{
    const CWeapon* weapon = slot ? slot->GetWeapon() : nullptr;
    if (!weapon || weapon->ManuallyFired)
        return false;
    // If AnimationWeaponSlotIndex names an existing slot, that slot alone drives the animation.
    // With any other index, such as -1, every weapon whose Tower is this one does, apart from
    // those fired by hand.
    const CWeaponSlot* chosen = GetWeaponSlot(AnimationWeaponSlotIndex);
    return chosen ? slot == chosen : weapon->Tower == this;
}

void CBaseTower::OnWeaponFired(const CWeaponSlot* slot)
{
    if (IsAnimationSlot(slot))
        PlayFireAnimation();
}

void CBaseTower::OnWeaponCycleEnded(const CWeaponSlot* slot)
{
    if (IsAnimationSlot(slot))
        StopFireAnimation();
}

void CBaseTower::PlayFireAnimation()
{
    CAnimationSystem* animation = GetShownAnimation(*this);
    if (!animation)
        return;
    // Normally each shot restarts the animation. With DontResetAnimation a shot that comes while
    // it is still running lets it run on, and it goes back to 0 if it had already stopped.
    if (!DontResetAnimation)
        ResetFireAnimation();
    else if (animation->playState == CAnimationSystem::STOPPED)
        animation->SetTime(0.0f, PlayAllAnimationsOnFire);
    animation->PlayOnce(PlayAllAnimationsOnFire);
    IsPlayingFireAnimation = true;
}

void CBaseTower::StopFireAnimation()
{
    // Cleared before the early return, so that the flag also drops when no animation is shown, and
    // ProcessSprites doesn't take the stop below for an animation that ran out.
    IsPlayingFireAnimation = false;
    CAnimationSystem* animation = GetShownAnimation(*this);
    if (!animation)
        return;
    animation->SetTime(0.0f, PlayAllAnimationsOnFire);
    if (PlayAllAnimationsOnFire)
        animation->Stop();
    else
        animation->playState = CAnimationSystem::STOPPED; // the parts go on looping
}

// Needs a shown animation, which it dereferences unchecked; both callers test for one first.
void CBaseTower::ResetFireAnimation()
{
    CAnimationSystem& animation = *GetShownAnimation(*this);
    // The first frame is the pose at rest.
    const SKeyframe* second =
        SkipFirstFrameWhenFiring || Modifiers.HasDisplay(false) ? animation.GetFirstKeyframeAfterStart() : nullptr;
    // With keyframes at 0 and 0.05, a tower that skips its first frame starts at 0.05. If there is
    // no later keyframe it starts at 0 like the others.
    animation.SetTime(second ? second->time : 0.0f, PlayAllAnimationsOnFire);
}

void CBaseTower::AddChildSprite(std::unique_ptr<CSprite> sprite)
{
    // The raw pointer has to be registered before the move below empties the unique_ptr.
    AddChild(sprite.get());
    m_childSprites.push_back(std::move(sprite));
}

// Draws from the bottom up: weapons unless they belong on top, then the base, the tower, the
// weapons that belong on top, and last the build spinner.
void CBaseTower::Draw()
{
    if (!IsActive)
        return;
    if (!DrawWeaponsOnTop)
        DrawWeapons();
    DrawBase();
    if (CCompoundSprite* sprite = Modifiers.GetDisplaySprite(Sprite.get()))
    {
        if (!PlayAllAnimationsOnFire && sprite->GetAnimation())
            sprite->GetAnimation()->PlayChildrenLooping();
        sprite->SetRGBBytes(TowerColour.r, TowerColour.g, TowerColour.b);
        DrawAt(*sprite, GetXY(), GetAngle());
    }
    if (DrawWeaponsOnTop)
        DrawWeapons();
    // The spinner is placed on the tower but keeps its own angle, so it doesn't turn with the
    // tower.
    if (BuildSpinner)
        DrawAt(*BuildSpinner, GetXY(), BuildSpinner->GetAngle());
}

void CBaseTower::DrawWeapons()
{
    for (const auto& slot : WeaponSlots)
        if (CWeapon* weapon = slot->GetWeapon())
            weapon->Draw();
}

// What the tower stands on doesn't turn with it.
void CBaseTower::DrawBase()
{
    if (CCompoundSprite* base = Modifiers.GetBaseDisplaySprite(nullptr))
        DrawAt(*base, GetXY(), 0.0f);
    else if (HasChildren())
    {
        // The children are drawn with the tower's angle set to 0, and the angle is put back at
        // once because the sprite and the weapons drawn later need it. A base sprite from a
        // modifier takes the place of the children.
        const float angle = GetAngle();
        SetAngle(0.0f);
        CBasePositionableObject::Draw(true);
        SetAngle(angle);
    }
}

void CBaseTower::DrawRange()
{
    if (CWeapon* weapon = FindLongestRangedWeapon())
        weapon->DrawRange();
    else if (IsSelected && UseDefaultRangeCircle)
        DrawRangeCircle(GetEffectiveRange());
}

void CBaseTower::DrawRangeCircle(float radius) const
{
    // One circle serves all towers, so position, colours and radius have to be set anew on each
    // call.
    static CDebugCircle circle({}, 1.0f, c_White);
    circle.SetXY(GetXY());
    circle.rimColour = circle.centreColour = RangeCircleColour;
    // A radius of 10 gives discs of 10 and 9.15. Where they overlap the colour is laid on twice,
    // and the outer 0.85 gets it once.
    for (const float discRadius : {radius, radius - c_rangeRimWidth})
    {
        circle.radius = discRadius;
        // The vertices are rebuilt after each change of radius, or the second disc would be drawn
        // in the size of the first.
        circle.BuildVertices();
        circle.Draw(false);
    }
}
