/*
 * Shows a sprite with an optional sound and fires its sub-tasks when the showing is over. FireAt
 * places and starts the sprite, and may hand it to a tower, which then draws it. Process turns it
 * with that tower and ends it by finished plays or by Duration, whichever comes first; the tower's
 * removal ends it too. All these ways lead through Expire.
 */
#include "Game/Objects/Weapons/Tasks/EffectTask.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/TowerManager.h"

namespace
{
constexpr float c_effectAnimationRest = 0.005f; // seconds before the end
}

std::unique_ptr<CWeaponTask> CEffectTask::Clone() const
{
    return std::make_unique<CEffectTask>(*this);
}

void CEffectTask::FireAt(CPlimb*, CVec2 origin, CVec2 direction)
{
    if (!Visual)
        return;
    SetXY(HasFixedPosition ? FixedPosition : origin);
    AddChild(Visual.Get());
    Visual->SetScale(Scale, Scale);
    if (UseDirection)
        Visual->SetAngle(FacingAngle(direction));
    if (SoundId)
        C_GameSFXManager::GetInstance().Play(*SoundId);

    if (CAnimationSystem* animation = Visual.GetAnimation())
    {
        animation->SetTime(AnimationStartTime, false);
        Visual.Play(LoopForever, c_effectAnimationRest);
    }
    else if (Visual.GetCompound())
        return;

    // A compound without an animation has already returned, so it is not attached to a tower.
    if (!AppliedToTower)
        return;
    if (CBaseTower* tower =
            HasFixedPosition ? Tower.Get() : GameSystems->towerManager->GetTowerAt(GetXY(), true, false))
        AttachTo(*tower);
}

void CEffectTask::AttachTo(CBaseTower& tower)
{
    m_attachedTower = &tower;
    Visual->SetParent(&tower);
    // Needed for HandleEvent to hear that the tower is gone.
    Subscribe(GameSystems->eventManager);
}

void CEffectTask::Process(const SGameTime& time)
{
    if (IsExpired)
        return;
    if (m_attachedTower)
        Visual->SetAngle(m_attachedTower->GetAngle());
    if (Visual)
        Visual->Process(time);
    CountPlays();

    if (Duration > 0.0f)
    {
        Duration -= time.frameTime;
        if (Duration <= 0.0f)
            Expire();
    }
}

void CEffectTask::CountPlays()
{
    CAnimationSystem* animation = Visual.GetAnimation();
    if (LoopCount <= 0 || LoopForever || !animation || animation->IsPlaying())
        return;
    // The play begun in FireAt counts too: a LoopCount of 3 rewinds twice and expires at the end
    // of the third play.
    if (--LoopCount == 0)
    {
        Expire();
        return;
    }
    animation->SetTime(AnimationStartTime, false);
    animation->PlayTo(animation->length);
}

void CEffectTask::Expire()
{
    // CountPlays and Duration can both end the effect in the same step; this keeps the sub-tasks
    // from firing twice.
    if (IsExpired)
        return;
    CWeaponTask::Expire();
    FireSubTasks(nullptr, GetXY(), FacingDirection(Visual ? Visual->GetAngle() : 0.0f));
}

// What is meant for a tower is drawn by it, and not at all where none stood.
void CEffectTask::Draw()
{
    if (!AppliedToTower)
        Draw(true);
}

void CEffectTask::HandleEvent(const CTowerRemovedEvent& event)
{
    if (event.Tower == m_attachedTower.Get())
        Expire();
}

std::unique_ptr<CWeaponTask> CAddChildSprite::Clone() const
{
    return std::make_unique<CAddChildSprite>(*this);
}

void CAddChildSprite::FireAt(CPlimb*, CVec2, CVec2)
{
    // Release hands the sprite over, so the task no longer holds it when it expires.
    if (Tower && ChildSprite)
        Tower->AddChildSprite(ChildSprite.Release());
    Expire();
}
