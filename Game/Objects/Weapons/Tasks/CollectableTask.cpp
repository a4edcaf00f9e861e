/*
 * Runs both sides of a pickup: the thing that lies on the map and the collector that fetches it. A
 * pickup rolls its worth in FireAt, then moves and ages in Process until Collect pays it out or
 * its time ends. A collector claims one by clearing its Available flag, which also stops its
 * clock, waits out its delay, drags it to TargetPoint and calls Collect. IsExpired guards the
 * payment, so a pickup pays at most once.
 */
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"

#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/IO/Input.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/WeaponEvents.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Tasks/TextEffectTask.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

namespace
{
constexpr float c_pickupAnimationRest = 0.01f; // seconds before the end
constexpr float c_pullArrivalDistance = 2.0f;
constexpr float c_coopCollectionDelay = 0.5f; // seconds of the game
} // namespace

CCollectableTask::CCollectableTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_COLLECTABLE)
{
    DrawLayer = TASK_LAYER_FULL_SCREEN;
}

std::unique_ptr<CWeaponTask> CCollectableTask::Clone() const
{
    return std::make_unique<CCollectableTask>(*this);
}

void CCollectableTask::FireAt(CPlimb* target, CVec2 origin, CVec2 direction)
{
    RollValues();
    if (Bank && Weapon)
        Weapon->AddMoney(MoneyValue);
    // The pool's amount replaces the rolled one, so this must follow RollValues. An award that
    // finds the pool empty has nothing to offer and expires.
    if (ZoderiVerurAward)
        ZoderiVerurValue = Weapon ? Weapon->TakeFromPool() : 0;
    if (Bank || (ZoderiVerurAward && ZoderiVerurValue == 0))
        Expire();

    SetXY(origin);
    if (Visual)
        AddChild(Visual.Get());
    Visual.Play(LoopAnimation, c_pickupAnimationRest);
    if (Movement)
        Movement->Init(this, target, origin, direction);
}

void CCollectableTask::RollValues()
{
    // Linear between the ends: a range of 10 to 30 with a fraction of 0.25 gives 15. Without a
    // tower it is the minimum. Each call takes one number from the tower's sequence, even for an
    // empty range, so the order of the three rolls affects their results.
    const auto roll = [this](CVec2 range)
    { return ClampToUnsigned(range.x + (range.y - range.x) * (Tower ? Tower->NextRandomFraction() : 0.0f)); };
    MoneyValue = roll(MoneyRange);
    LivesValue = roll(LivesRange);
    ZoderiVerurValue = roll(ZoderiVerurRange);
}

void CCollectableTask::Process(const SGameTime& time)
{
    if (IsExpired)
        return;
    // A claimed pickup no longer ages, so it cannot run out while it is being pulled in.
    if (Duration > 0.0f && Available)
    {
        Elapsed += time.frameTime;
        if (Elapsed >= Duration)
        {
            // Before Expire, because Collect does nothing for an expired pickup.
            if (GivesCashWhenExpired)
                Collect();
            Expire();
            return;
        }
    }
    if (Movement && MovementActive)
        Movement->Update(time);
    if (Visual)
        Visual->Process(time);
}

void CCollectableTask::Draw()
{
    if (Visual && !Bank)
        Draw(true);
}

void CCollectableTask::Collect()
{
    if (IsExpired)
        return;
    Expire();
    Available = false;

    // Elapsed stood still from the claim on, so a slow pull does not lose the bonus. A multiplier
    // of 1 with a bonus of 0.5 pays 100 as 150. A pickup without a time limit has a negative
    // Duration by default and gets no bonus.
    if (BonusMultiplierForManualCollection > 0.0f && Duration >= Elapsed)
        MoneyMultiplier += BonusMultiplierForManualCollection;
    // Only the owner's side pays; the feedback below is shown on either.
    if (!Tower || Tower->IsLocal())
        SendRewards();
    ShowCollectionFeedback();
}

void CCollectableTask::SendRewards() const
{
    CEventManager& events = *GameSystems->eventManager;
    if (MoneyValue > 0)
        events.SendEvent(
            CGiveMoneyEvent(ClampToUnsigned(float(MoneyValue) * MoneyMultiplier), Tower ? Tower->Type : 0, false));
    if (LivesValue > 0)
        events.SendEvent(CGiveLivesEvent(ClampToUnsigned(float(LivesValue) * LivesMultiplier)));
    if (ZoderiVerurValue > 0)
        events.SendEvent(CGiveZoderiVerurEvent(ClampToUnsigned(float(ZoderiVerurValue) * ZoderiVerurMultiplier)));
    if (AgentAward)
        events.SendEvent(CGiveAgentEvent(GetXY()));
}

void CCollectableTask::ShowCollectionFeedback()
{
    for (auto& subTask : CloneSubTasks())
    {
        // The text is set on a clone, before it is fired and given away, so the sub-task that
        // serves as the pattern keeps its own text.
        if (subTask->TaskType == TASK_TEXT_EFFECT)
            WriteReward(static_cast<CTextEffectTask&>(*subTask));
        FireSubTask(std::move(subTask), nullptr, GetXY(), GetDirection());
    }
}

// The first of the rewards that it holds.
void CCollectableTask::WriteReward(CTextEffectTask& label) const
{
    const auto whole = [](float value) { return std::to_string(ClampToUnsigned(value)); };
    const float money = float(MoneyValue) * MoneyMultiplier;
    const float lives = float(LivesValue) * LivesMultiplier;
    const float zoderiVerur = float(ZoderiVerurValue) * ZoderiVerurMultiplier;

    if (money != 0.0f)
        label.SetText("$" + whole(static_cast<float>(c_cashFactor) * money));
    else if (lives != 0.0f)
    {
        label.SetText(whole(lives));
        label.SetIcon("in_game_hud", "lives_icon");
    }
    else if (zoderiVerur != 0.0f)
        label.SetText("$" + std::to_string(GetPaidZoderiVerur(ClampToUnsigned(zoderiVerur))));
    else if (AgentAward)
        label.SetText("+1");
}

std::unique_ptr<CWeaponTask> CCollectCollectableTask::Clone() const
{
    return std::make_unique<CCollectCollectableTask>(*this);
}

void CCollectCollectableTask::FireAt(CPlimb*, CVec2 origin, CVec2)
{
    // The position must be settled before the query, which searches around it. The first pickup
    // that may be claimed is taken, not the nearest.
    TargetPoint = FollowsPointer ? GetPointerPosition() : Tower ? Tower->GetXY() : origin;
    SetXY(TargetPoint);

    std::vector<CWeaponTask*> inRange;
    GameSystems->weaponTaskManager->GetCollectablesInRadius(Range, TargetPoint, inRange);
    for (CWeaponTask* task : inRange)
    {
        CCollectableTask& pickup = static_cast<CCollectableTask&>(*task);
        if (MayClaim(pickup))
        {
            Target = &pickup;
            pickup.Available = false;
            return;
        }
    }
    Expire();
}

CVec2 CCollectCollectableTask::GetPointerPosition() const
{
    if (!GameSystems->input)
        return TargetPoint;
    const CInput::SPointer& pointer = GameSystems->input->GetPointer(0);
    return pointer.flags & CInput::POINTER_HOVERS ? pointer.hover : pointer.current;
}

bool CCollectCollectableTask::MayClaim(const CCollectableTask& pickup) const
{
    // ClickOnly shuts out collectors that pull to a tower; the pointer's magnet still gets such a
    // pickup if AllowMagnetCollection is set. That flag is not consulted for other pickups.
    return pickup.Available && !pickup.IsExpired && (!FollowsPointer || IsForThePlayer(pickup)) &&
           (!pickup.ClickOnly || (pickup.AllowMagnetCollection && FollowsPointer));
}

// The partner's game may be a moment behind: it must have the pickup too before he hears that it is gone.
bool CCollectCollectableTask::IsForThePlayer(const CCollectableTask& pickup) const
{
    const bool isCoop = GameSystems->gameScreen && GameSystems->gameScreen->IsCoop();
    // Elapsed advances only for a pickup with a Duration above 0. Without that test, one that
    // lasts for ever would stay fresh and could not be claimed in co-op.
    const bool isFresh = pickup.Duration > 0.0f && pickup.Elapsed < c_coopCollectionDelay;
    return !isCoop || !pickup.Tower || (pickup.Tower->IsLocal() && !isFresh);
}

void CCollectCollectableTask::Process(const SGameTime& time)
{
    if (FollowsPointer)
        TargetPoint = GetPointerPosition();
    if (!Target || Target->IsExpired)
    {
        Expire();
        return;
    }

    m_elapsed += time.frameTime;
    if (m_elapsed < CollectionDelay)
        return;
    // From here on the collector alone sets the position; the pickup's own movement would work
    // against the pull. Until the delay is over, that movement goes on.
    Target->MovementActive = false;
    if (!Pull(time.frameTime))
        return;
    // Finish still needs Target, which Expire clears.
    Finish();
    Expire();
}

bool CCollectCollectableTask::Pull(float frameTime)
{
    const CVec2 heading = (TargetPoint - Target->GetXY()).Normalise();
    const CVec2 position = Target->GetXY() + heading * Speed * frameTime;
    // A negative dot product means that the step went past the point. From 10 units away, a step
    // of 15 leaves a rest of 5 pointing back, which counts as arrival although it is more than 2
    // units off.
    const CVec2 rest = TargetPoint - position;
    const bool arrived =
        rest.LengthSquared() <= c_pullArrivalDistance * c_pullArrivalDistance || rest.Dot(heading) < 0.0f;
    Target->SetXY(arrived ? TargetPoint : position);
    return arrived;
}

void CCollectCollectableTask::Finish()
{
    Target->Collect();
    if (!Tower)
        return;
    if (AnimateOnCollection)
        Tower->PlayFireAnimation();
    // Outside a round the pickup is still collected, but the slots stay as they are.
    if (!GameSystems->roundManager->running)
        return;
    for (const int32_t index : EnableSlots)
        if (CWeaponSlot* slot = Tower->GetWeaponSlot(index))
            slot->IsEnabled = true;
}

void CCollectCollectableTask::Expire()
{
    Target = nullptr;
    CWeaponTask::Expire();
}
