/*
 * Trades nearby towers of the same owner for weapons and bonus damage. FireAt switches off the
 * tower's weapons, adds up by group what the consumed towers cost and starts the animation.
 * Process waits for the animation to stop, then applies the outcome once and expires. GetOutcome
 * works from the collected values without changing anything, so it can be asked while the
 * animation still runs.
 */
#include "Game/Objects/Weapons/Tasks/SacrificeTask.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>

namespace
{
// A group reaches a tier with more than this much money.
constexpr std::array<int32_t, 5> c_tierThresholds = {0, 1500, 4000, 10000, 30000};

constexpr int32_t c_mainWeaponSlot = 7;
constexpr int32_t c_keptAbilitySlot = 8;
constexpr int32_t c_firstEarnedSlot = 9;
constexpr int32_t c_firstTierSlot = 10;   // from here on group by group, tier by tier
constexpr int32_t c_topFreezingSlot = 19; // which brings the tier below it along

constexpr float c_sacrificeAnimationRest = 0.005f; // seconds before the end

void PlayFromStart(const CCompoundSprite& sprite)
{
    if (CAnimationSystem* animation = sprite.GetAnimation())
    {
        animation->SetTime(0.0f, false);
        animation->PlayTo(animation->length - c_sacrificeAnimationRest);
    }
}

} // namespace

std::unique_ptr<CWeaponTask> CSacrificeTask::Clone() const
{
    return std::make_unique<CSacrificeTask>(*this);
}

CSacrificeTask::eGroup CSacrificeTask::GroupOf(uint64_t towerType)
{
    switch (towerType)
    {
    case TOWER_BOMB_TOWER:
    case TOWER_MORTAR_TOWER:
        return GROUP_EXPLOSIVE;
    case TOWER_ICE_TOWER:
        return GROUP_FREEZING;
    case TOWER_GLUE_GUNNER:
        return GROUP_GLUE;
    case TOWER_MONKEY_APPRENTICE:
    case TOWER_WIZARD_LORD:
        return GROUP_MAGIC;
    default:
        // Every type not named above counts here, so a new tower type lands in this group unless
        // it gets a case.
        return GROUP_SHARP;
    }
}

void CSacrificeTask::FireAt(CPlimb*, CVec2 origin, CVec2)
{
    SetXY(origin);
    if (!Weapon || !Tower || !Tower->CanSacrifice)
    {
        Expire();
        return;
    }
    // GetOutcome starts from these flags, so clearing them leaves on only what it grants.
    for (const auto& slot : Tower->WeaponSlots)
        slot->IsEnabled = false;
    ConsumeTowers();

    if (const CCompoundSprite* compound = Sprite.GetCompound())
    {
        for (const CCompoundSprite* part : compound->GetSubCompounds())
            PlayFromStart(*part);
        PlayFromStart(*compound);
    }
}

void CSacrificeTask::ConsumeTowers()
{
    std::vector<CBaseTower*> near;
    GameSystems->towerManager->GetTowersInRadius(Tower->Modifiers.TargetRange(Weapon->TargetRange), GetXY(), near);
    for (CBaseTower* tower : near)
    {
        // One that has just been sold is paid for already.
        if (tower == Tower || tower->IsExpired || !tower->CanBeSold || tower->IsSaleBlocked ||
            tower->OwnerId != Tower->OwnerId)
            continue;
        // Read before the tower is paid out and expired. Towers of one group add up, so several
        // cheap ones can reach a high tier together.
        m_values[GroupOf(tower->Type)] += tower->MoneySpent;
        FireSubTasks(nullptr, tower->GetXY(), GetDirection());
        tower->PayOut();
        // The check above skips expired towers, so a second sacrifice cannot count this one again.
        tower->IsExpired = true;
    }
}

void CSacrificeTask::Process(const SGameTime& time)
{
    if (Sprite)
        Sprite->Process(time);
    // Without an animation the outcome is applied at the first call.
    if (const CAnimationSystem* animation = Sprite.GetAnimation(); animation && animation->IsPlaying())
        return;
    // If the tower went away during the animation, the consumed towers bring nothing.
    if (Tower && !Tower->IsExpired)
        ApplySacrifice();
    Expire();
}

CSacrificeTask::SOutcome CSacrificeTask::GetOutcome() const
{
    SOutcome outcome;
    for (const auto& slot : Tower->WeaponSlots)
        outcome.enabledSlots.push_back(slot->IsEnabled);
    const auto grant = [&outcome](int32_t slot)
    {
        // A tower with fewer slots than the tiers call for simply misses the grant.
        if (slot < std::ssize(outcome.enabledSlots))
            outcome.enabledSlots[size_t(slot)] = true;
    };

    for (int32_t group = 0; group < GROUP_COUNT; ++group)
    {
        // The comparison is strict: any money above 0 reaches the first tier, and exactly 1500 is
        // still only that one. A value of 4500 passes 0, 1500 and 4000 and so reaches three.
        const auto tiers =
            int32_t(std::ranges::count_if(c_tierThresholds, [&](int32_t least) { return least < m_values[group]; }));
        if (tiers == 0)
            continue;
        // Only the highest tier of a group is granted. Three tiers in the first group give 10 + 0
        // * 5 + 3 - 1 = slot 12; two in the fourth give 10 + 3 * 5 + 2 - 1 = slot 26.
        const int32_t slot = c_firstTierSlot + group * int32_t(c_tierThresholds.size()) + tiers - 1;
        grant(slot);
        if (slot == c_topFreezingSlot)
            grant(slot - 1);
        // Added over all groups, so five groups of five tiers would give 25.
        outcome.bonusDamage += uint32_t(tiers);
    }
    grant(c_mainWeaponSlot);
    if (KeepsAbility())
        grant(c_keptAbilitySlot);
    return outcome;
}

bool CSacrificeTask::KeepsAbility() const
{
    // Asked both for the outcome and for the event, so that the slot and the announcement agree.
    return Modifiers.IsWeaponSlotActive(false, c_keptAbilitySlot, Tower->GetWeaponSlot(c_keptAbilitySlot));
}

void CSacrificeTask::ApplySacrifice() const
{
    const SOutcome outcome = GetOutcome();
    for (size_t i = 0; i < outcome.enabledSlots.size(); ++i)
        Tower->WeaponSlots[i]->IsEnabled = outcome.enabledSlots[i];

    if (CWeapon* weapon = Tower->GetWeapon(c_mainWeaponSlot))
    {
        CTowerStatModifier bonus;
        bonus.Stats[STAT_DAMAGE].Addition = float(outcome.bonusDamage);
        // Every first shot means every shot, so the bonus is always on.
        weapon->SetEveryNthShotModifier(1, bonus);
        weapon->SacrificeBonus = outcome.bonusDamage;
    }
    if (KeepsAbility())
        GameSystems->eventManager->SendEvent(CTowerAddedManualWeaponEvent(Tower, Tower->GetWeapon(c_keptAbilitySlot)));

    // Runs after the flags are set, as it retires what was not earned. Slots below this one stay
    // even when switched off.
    for (size_t i = c_firstEarnedSlot; i < Tower->WeaponSlots.size(); ++i)
        if (!Tower->WeaponSlots[i]->IsEnabled)
            Tower->WeaponSlots[i]->RetireWeapon();
}

void CSacrificeTask::Draw()
{
    if (!Sprite)
        return;
    Sprite->SetXY(GetXY());
    Sprite->Draw(true);
}
