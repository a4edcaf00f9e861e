#pragma once

#include "Game/Objects/Towers/TowerStatModifier.h"

// A type of its own, so that it cannot change places with a slot number.
enum class eModifierId : int32_t
{
    None = 0
};

// Rebuilt by the tower manager from the neighbours' buffs. Tower-modifier tasks use their priority as the slot.
constexpr uint32_t c_mergedBuffSlot = 0;
// Lab items, specialties and bosses.
constexpr uint32_t c_loadoutSlot = 1;

// The modifiers of a tower or of a shot. A value passes through them slot by slot, and within a slot in the order in
// which they were added: 100 through (x 1.1) and then (+ 10) is 120, the other way round 121.
//
// Every shot and every hit copies a stack, so copies share one list until one of them is changed.
class CModifierStack final : public ITowerStatModifier
{
public:
    // Stores a copy that is bound to Owner.
    eModifierId AddModifier(const CTowerStatModifier& modifier, uint32_t slot);
    // Adds all of another tower's, each to its slot.
    void AddModifiersOf(const CModifierStack& other);
    void RemoveModifier(eModifierId id, uint32_t slot);
    void ClearSlot(uint32_t slot);

    float Apply(TOWER_STAT stat, float value) const override { return m_entries ? ApplyAll(stat, value) : value; }
    uint32_t ApplyWhole(TOWER_STAT stat, float value) const override;
    uint32_t DoublePierce(float value) const override;
    int32_t TargetMode(int32_t mode) const override;
    bool CanTargetCamo(bool can) const override;
    bool CanPopAllPlimbs(bool can) const override;
    CCompoundSprite* GetDisplaySprite(CCompoundSprite* sprite) const override;
    CCompoundSprite* GetBaseDisplaySprite(CCompoundSprite* sprite) const override;
    bool IsWeaponSlotActive(bool active, int32_t slotIndex, const CWeaponSlot* slot) const override;
    bool IsSubtaskEnabled(bool enabled, const SSubtaskKey& key) const override;
    bool HasEnabledSubtasks() const override;
    bool HasDisabledSubtasks() const override;

    CBaseTower* Owner = nullptr;

private:
    struct SEntry
    {
        uint32_t slot;
        eModifierId id;
        CTowerStatModifier modifier;
    };
    using Entries = std::vector<SEntry>;

    float ApplyAll(TOWER_STAT stat, float value) const;
    template <class Value, class Operation> Value Chain(Value value, Operation operation) const;
    template <class Condition> void EraseIf(Condition condition);

    std::shared_ptr<const Entries> m_entries; // in the order of application; null when there are none
};
