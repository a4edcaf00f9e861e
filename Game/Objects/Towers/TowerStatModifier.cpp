/*
 * Answers each query by changing the value passed in, or by returning it as it came where nothing
 * is set. SetOwner must run on a copy before its sprites are its own, and the owner also supplies
 * the random draws for DoublePierce.
 */
#include "Game/Objects/Towers/TowerStatModifier.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Math/Conversions.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/SpriteCopy.h"

#include <algorithm>

void CTowerStatModifier::SetOwner(CBaseTower* owner)
{
    if (!owner)
        return;
    Owner = owner;
    if (Display)
    {
        Display = CopySprite(*Display);
        RewindAndLoopSubCompounds(*Display, 0.0f);
    }
    if (BaseDisplay)
        BaseDisplay = CopySprite(*BaseDisplay);
}

void CTowerStatModifier::ReleaseDisplay()
{
    Display.reset();
    BaseDisplay.reset();
}

void CTowerStatModifier::SetSubtaskEnabled(const SSubtaskKey& key, bool enabled)
{
    // Clearing both lists first also keeps a repeated call from listing the key twice.
    std::erase(EnabledSubtasks, key);
    std::erase(DisabledSubtasks, key);
    (enabled ? EnabledSubtasks : DisabledSubtasks).push_back(key);
}

uint32_t CTowerStatModifier::ApplyWhole(TOWER_STAT stat, float value) const
{
    // With a multiplier of 1.5 and an addition of 1, 3 becomes 5.5 and counts as 5.
    return ClampToUnsigned(Apply(stat, value));
}

uint32_t CTowerStatModifier::DoublePierce(float value) const
{
    // The draw comes last, so a zero chance or a missing owner leaves the generator where it was.
    const bool doubles = DoublePierceChance != 0.0f && Owner && DoublePierceChance > Owner->NextRandomFraction();
    // Doubling precedes the conversion: 2.5 gives 5, not 4.
    return ClampToUnsigned(doubles ? 2.0f * value : value);
}

CCompoundSprite* CTowerStatModifier::GetDisplaySprite(CCompoundSprite* sprite) const
{
    return Display ? Display.get() : sprite;
}

CCompoundSprite* CTowerStatModifier::GetBaseDisplaySprite(CCompoundSprite* sprite) const
{
    return BaseDisplay ? BaseDisplay.get() : sprite;
}

bool CTowerStatModifier::IsWeaponSlotActive(bool active, int32_t slotIndex, const CWeaponSlot* slot) const
{
    if (!slot || !slot->GetWeapon())
        return false;
    // The first entry for a slot decides; a later duplicate is not reached.
    const auto entry = std::ranges::find(ActiveWeapon, slotIndex, &SActiveWeapon::Slot);
    return entry != ActiveWeapon.end() ? entry->Enabled : active;
}

bool CTowerStatModifier::IsSubtaskEnabled(bool enabled, const SSubtaskKey& key) const
{
    // A disabled key wins over both the passed value and the enabled list.
    if (std::ranges::count(DisabledSubtasks, key))
        return false;
    return enabled || std::ranges::count(EnabledSubtasks, key);
}
