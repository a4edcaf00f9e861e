/*
 * Runs a weapon that lists the Plimbs it has taken in and stops firing once their units reach
 * StoreCap. Update clears dead entries, measures the room, lets AdvanceState decide whether to
 * fire, and records the target of each shot. Events about Plimbs that escaped, popped or left a
 * store remove entries between updates, so the list relies on SetTower having subscribed the
 * store.
 */
#include "Game/Objects/Weapons/PlimbStore.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/BaseTower.h"

namespace
{

constexpr uint32_t c_bulkyPlimbUnits = 3;
constexpr float c_storeAbilityDuration = 8.0f;

} // namespace

CPlimbStore::CPlimbStore(CGameSystemPointers* systems, CWeaponFactory* factory) : CWeapon(systems, factory)
{
    SetSprite(std::make_unique<CCompoundSprite>(CVec2(), nullptr, nullptr));
}

CPlimbStore::~CPlimbStore() = default;

std::unique_ptr<CWeapon> CPlimbStore::Clone() const
{
    auto copy = std::make_unique<CPlimbStore>(GameSystems, Factory);
    copy->CopyFrom(*this);

    // A store has no pool, always shows its range, and heeds neither spotters nor target modes.
    const SWeaponData initial;
    copy->PoolAmount = initial.PoolAmount;
    copy->PoolDraws = initial.PoolDraws;
    copy->PoolMinimum = initial.PoolMinimum;
    copy->PoolMaximum = initial.PoolMaximum;
    copy->ShowRange = initial.ShowRange;
    copy->CanSpotFromOtherTowers = initial.CanSpotFromOtherTowers;
    copy->DisabledOnTargetModes = initial.DisabledOnTargetModes;
    return copy;
}

void CPlimbStore::SetTower(CBaseTower* tower, bool subscribe)
{
    CWeapon::SetTower(tower, subscribe);
    if (subscribe && GameSystems)
        SubscribeAll(GameSystems->eventManager);
}

void CPlimbStore::StopObserving()
{
    CWeapon::StopObserving();
    UnsubscribeAll();
}

bool CPlimbStore::HasRoom() const
{
    uint32_t units = 0;
    for (const CTrackedPointer<CPlimb>& plimb : CapturedPlimbs)
    {
        if (!plimb)
            continue;
        if (plimb->IsVUVAClass())
            return false;
        units += plimb->GetType() & (PLIMB_CERAMIC | PLIMB_GOLDEN) ? c_bulkyPlimbUnits : 1;
    }
    // One free unit is room enough, so the cap can be overshot: three ceramics make 9 of 10, and a
    // fourth still gets in and makes 12.
    return units < StoreCap;
}

// The tower's ability is its last weapon, and holds the tower still for a while after it was fired.
bool CPlimbStore::IsAbilityRunning() const
{
    const CWeapon* last = Tower->GetWeapon(int32_t(Tower->WeaponSlots.size()) - 1);
    // The cooldown state alone is not enough, as it may last longer than the ability: Timer must
    // also be no more than 8.
    return last && last->ManuallyFired && last->State == WEAPON_STATE_COOLDOWN && last->Timer <= c_storeAbilityDuration;
}

bool CPlimbStore::Update(const SGameTime& time)
{
    if (StandsStill())
        return false;
    Forget(nullptr); // those that went without a word, as by regrowing
    const bool hasRoom = HasRoom();
    // A manually fired store leaves the tower's rotation alone.
    if (!ManuallyFired)
        Tower->RotatesToTarget = hasRoom && !IsAbilityRunning();

    const bool firesByItself = IsEnabled && !ManuallyFired;
    const bool fired = AdvanceState(time.frameTime, firesByItself, hasRoom);
    if (fired)
    {
        // Listed before Fire: if the shot pops the Plimb at once, the event can then find the
        // entry and remove it.
        if (Target)
            CapturedPlimbs.push_back(Target);
        Fire();
        StartCooldown();
    }

    UpdateSprite(time);
    if (!CapturedPlimbs.empty())
        Tower->PlayFireAnimation();
    return fired;
}

void CPlimbStore::Forget(const CPlimb* plimb)
{
    // Only addresses are compared. Null matches the entries whose Plimb has gone, and a Plimb that
    // is not held matches nothing, so the events can be passed on without a check.
    std::erase_if(CapturedPlimbs, [plimb](const CTrackedPointer<CPlimb>& held) { return held.Get() == plimb; });
}

void CPlimbStore::HandleEvent(const CPlimbEscapedEvent& event)
{
    Forget(event.plimb);
}

void CPlimbStore::HandleEvent(const CPlimbPoppedEvent& event)
{
    Forget(event.plimb);
}

void CPlimbStore::HandleEvent(const CPlimbLeftStoreEvent& event)
{
    Forget(event.plimb);
}
