/*
 * Keeps an ordered list of modifiers and passes a value through all of them, each one working on
 * the result of the one before. The queries differ in the modifier method they call and share
 * Chain for the walk. Lists are shared between copies of a stack, so a change builds a new list
 * and swaps it in, and the other holders keep the old one.
 */
#include "Game/Objects/Towers/ModifierStack.h"

#include "Framework/Math/Conversions.h"

#include <algorithm>

namespace
{

// Shared by all stacks, so ids differ between them too. It is raised before use, which makes the
// first id 1 and leaves 0 for None.
int32_t g_lastModifierId = 0;

} // namespace

template <class Value, class Operation> Value CModifierStack::Chain(Value value, Operation operation) const
{
    if (m_entries)
        for (const SEntry& entry : *m_entries)
            value = operation(entry.modifier, value);
    return value;
}

template <class Condition> void CModifierStack::EraseIf(Condition condition)
{
    // Looks before copying, so that a removal that matches nothing leaves the list shared.
    if (!m_entries || std::ranges::none_of(*m_entries, condition))
        return;
    auto entries = std::make_shared<Entries>(*m_entries);
    std::erase_if(*entries, condition);
    // An emptied list becomes null again, which Apply relies on for its short way out.
    m_entries = entries->empty() ? nullptr : std::move(entries);
}

eModifierId CModifierStack::AddModifier(const CTowerStatModifier& modifier, uint32_t slot)
{
    auto entries = m_entries ? std::make_shared<Entries>(*m_entries) : std::make_shared<Entries>();
    const auto id = eModifierId(++g_lastModifierId);
    // Goes behind the last entry of the same slot: with slots 0, 1, 1, 3, a new one for slot 1
    // lands just before the 3.
    const auto endOfSlot = std::ranges::upper_bound(*entries, slot, {}, &SEntry::slot);
    entries->insert(endOfSlot, {slot, id, modifier})->modifier.SetOwner(Owner);
    m_entries = std::move(entries);
    return id;
}

void CModifierStack::AddModifiersOf(const CModifierStack& other)
{
    // Holds the list by its own pointer, since AddModifier replaces m_entries and other may be
    // this very stack. The entries get new ids here, so the ids from the other stack don't remove
    // them.
    if (const std::shared_ptr<const Entries> entries = other.m_entries)
        for (const SEntry& entry : *entries)
            AddModifier(entry.modifier, entry.slot);
}

void CModifierStack::RemoveModifier(eModifierId id, uint32_t slot)
{
    EraseIf([=](const SEntry& entry) { return entry.id == id && entry.slot == slot; });
}

void CModifierStack::ClearSlot(uint32_t slot)
{
    EraseIf([=](const SEntry& entry) { return entry.slot == slot; });
}

float CModifierStack::ApplyAll(TOWER_STAT stat, float value) const
{
    return Chain(value, [=](const auto& modifier, float v) { return modifier.Apply(stat, v); });
}

uint32_t CModifierStack::ApplyWhole(TOWER_STAT stat, float value) const
{
    // Each modifier hands on a whole number, so fractions don't carry over from one to the next.
    return ClampToUnsigned(
        Chain(value, [=](const auto& modifier, float v) { return float(modifier.ApplyWhole(stat, v)); }));
}

uint32_t CModifierStack::DoublePierce(float value) const
{
    return ClampToUnsigned(Chain(value, [](const auto& modifier, float v) { return float(modifier.DoublePierce(v)); }));
}

int32_t CModifierStack::TargetMode(int32_t mode) const
{
    return Chain(mode, [](const auto& modifier, int32_t v) { return modifier.TargetMode(v); });
}

bool CModifierStack::CanTargetCamo(bool can) const
{
    return Chain(can, [](const auto& modifier, bool v) { return modifier.CanTargetCamo(v); });
}

bool CModifierStack::CanPopAllPlimbs(bool can) const
{
    return Chain(can, [](const auto& modifier, bool v) { return modifier.CanPopAllPlimbs(v); });
}

CCompoundSprite* CModifierStack::GetDisplaySprite(CCompoundSprite* sprite) const
{
    return Chain(sprite, [](const auto& modifier, CCompoundSprite* v) { return modifier.GetDisplaySprite(v); });
}

CCompoundSprite* CModifierStack::GetBaseDisplaySprite(CCompoundSprite* sprite) const
{
    return Chain(sprite, [](const auto& modifier, CCompoundSprite* v) { return modifier.GetBaseDisplaySprite(v); });
}

bool CModifierStack::IsWeaponSlotActive(bool active, int32_t slotIndex, const CWeaponSlot* slot) const
{
    return Chain(active, [=](const auto& modifier, bool v) { return modifier.IsWeaponSlotActive(v, slotIndex, slot); });
}

bool CModifierStack::IsSubtaskEnabled(bool enabled, const SSubtaskKey& key) const
{
    return Chain(enabled, [&](const auto& modifier, bool v) { return modifier.IsSubtaskEnabled(v, key); });
}

bool CModifierStack::HasEnabledSubtasks() const
{
    // Once one modifier says yes the rest are not asked; an empty stack says no.
    return Chain(false, [](const auto& modifier, bool v) { return v || modifier.HasEnabledSubtasks(); });
}

bool CModifierStack::HasDisabledSubtasks() const
{
    return Chain(false, [](const auto& modifier, bool v) { return v || modifier.HasDisabledSubtasks(); });
}
