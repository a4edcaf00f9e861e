/*
 * Checks how a tower's modifiers are chained into one value, and how filters choose targets or
 * subtasks. A stack keeps modifiers in slots and runs a base value through them, each link
 * multiplying by the first number of its pair and then adding the second. Stacks can be copied, so
 * a shot goes on with the modifiers of the moment it was fired.
 */
#include "Game/Objects/Towers/BaseTower.h"

#include <gtest/gtest.h>

namespace
{

CTowerStatModifier ModifierOf(TOWER_STAT stat, SStatPair pair)
{
    CTowerStatModifier modifier;
    modifier.Stats[stat] = pair;
    return modifier;
}

TEST(ModifierStack, ChainsBySlotAndThenByAge)
{
    // In one slot the older goes first: 100 * 1.1 + 10 = 120. In two slots the lower one goes
    // first, although it was filled later: (100 + 10) * 1.1 = 121.
    const CTowerStatModifier tenthMore = ModifierOf(STAT_TARGET_RANGE, {1.1f, 0.0f});
    const CTowerStatModifier tenMore = ModifierOf(STAT_TARGET_RANGE, {1.0f, 10.0f});

    CModifierStack oneSlot;
    oneSlot.AddModifier(tenthMore, 1);
    oneSlot.AddModifier(tenMore, 1);
    EXPECT_FLOAT_EQ(oneSlot.TargetRange(100.0f), 120.0f);

    CModifierStack twoSlots;
    twoSlots.AddModifier(tenthMore, 2);
    twoSlots.AddModifier(tenMore, 1);
    EXPECT_FLOAT_EQ(twoSlots.TargetRange(100.0f), 121.0f);
}

TEST(ModifierStack, CountsAreWholeAtEveryLinkAndNeverNegative)
{
    CModifierStack stack;
    // 3 * 1.5 = 4.5 becomes 4, and 4 * 1.9 = 7.6 becomes 7. The popping power would be -1.5 and
    // stops at 0, as an unsigned result can't hold it.
    stack.AddModifier(ModifierOf(STAT_DAMAGE, {1.5f, 0.0f}), 1);
    stack.AddModifier(ModifierOf(STAT_DAMAGE, {1.9f, 0.0f}), 1);
    stack.AddModifier(ModifierOf(STAT_POPPING_POWER, {1.0f, -2.5f}), 1);
    EXPECT_EQ(stack.Damage(3.0f), 7u); // 3, 4, 7; not 8.55
    EXPECT_EQ(stack.PoppingPower(1.0f), 0u);
}

TEST(ModifierStack, AShotsCopyKeepsWhatTheTowerLoses)
{
    CModifierStack tower;
    const eModifierId id = tower.AddModifier(ModifierOf(STAT_DAMAGE, {1.0f, 1.0f}), 2);
    CModifierStack shot = tower;
    // Slot 0 comes before the copied slot 2, so the shot's damage is 1 * 10 + 1 = 11, even after
    // the tower has lost its modifier.
    shot.AddModifier(ModifierOf(STAT_DAMAGE, {10.0f, 0.0f}), 0);

    tower.RemoveModifier(id, 1);
    EXPECT_EQ(tower.Damage(1.0f), 2u) << "the id is not in that slot";
    tower.RemoveModifier(id, 2);
    EXPECT_EQ(tower.Damage(1.0f), 1u);
    EXPECT_EQ(shot.Damage(1.0f), 11u);
}

TEST(ModifierStack, TheLastOverrideWins)
{
    CTowerStatModifier gives, takes, silent;
    gives.CamoOverride = true;
    gives.SetSubtaskEnabled({0, {1, 2}}, true);
    takes.CamoOverride = false;
    takes.SetSubtaskEnabled({0, {1, 2}}, true);
    // Within one modifier the later call replaces the earlier one.
    takes.SetSubtaskEnabled({0, {1, 2}}, false);

    CModifierStack stack;
    stack.AddModifier(gives, 1);
    stack.AddModifier(takes, 2);
    // It has no opinion, so its higher slot must not hide the slots below.
    stack.AddModifier(silent, 3);
    EXPECT_FALSE(stack.CanTargetCamo(true));
    EXPECT_FALSE(stack.IsSubtaskEnabled(true, {0, {1, 2}}));
    // With slot 2 empty, the overrides of slot 1 show again. The argument of each query is the
    // answer when nothing overrides it, as for the subtask with index 1 below.
    stack.ClearSlot(2);
    EXPECT_TRUE(stack.CanTargetCamo(false));
    EXPECT_TRUE(stack.IsSubtaskEnabled(false, {0, {1, 2}}));
    EXPECT_FALSE(stack.IsSubtaskEnabled(false, {1, {1, 2}}));
}

TEST(ModifierStack, DoublePierceDrawsFromItsOwnTowerAndOnlyWithAChance)
{
    CBaseTower prototype(0), tower(0);
    // Without a chance nothing is drawn, so the random state stays as it was and later draws are
    // not shifted.
    tower.Modifiers.AddModifier({}, 1);
    EXPECT_EQ(tower.Modifiers.DoublePierce(3.0f), 3u);
    EXPECT_EQ(tower.RandomState, 1u);

    CTowerStatModifier sure;
    sure.DoublePierceChance = 1.0f;
    prototype.Modifiers.AddModifier(sure, 1);
    // The copied modifiers must draw from the tower that now holds them; the prototype's state
    // stays 1.
    tower.Modifiers.AddModifiersOf(prototype.Modifiers);
    tower.RandomState = 247665088; // its successor is the highest state, which rounds to a fraction of 1
    EXPECT_EQ(tower.Modifiers.DoublePierce(3.0f), 6u);
    EXPECT_EQ(tower.RandomState, 2147483646u);
    EXPECT_EQ(prototype.RandomState, 1u);
}

TEST(TargetingFilter, EveryConditionMustHold)
{
    struct SCase
    {
        FILTER_LIST list;
        SFilterCondition condition;
        uint32_t index;
        bool passes;
    };
    // Mask 0b1010 has bits 1 and 3, so it includes index 3 but not 2. Index 67 lies beyond the
    // mask and must not wrap round to bit 3.
    for (const SCase& test : {SCase{FILTER_LIST_MASK, {FILTER_TYPE, 0b1010, FILTER_INCLUDE}, 3, true},
                              {FILTER_LIST_MASK, {FILTER_TYPE, 0b1010, FILTER_INCLUDE}, 2, false},
                              {FILTER_LIST_MASK, {FILTER_TYPE, 0, FILTER_INCLUDE}, 2, false},
                              {FILTER_LIST_MASK, {FILTER_TYPE, 0b1000, FILTER_EXCLUDE}, 3, false},
                              {FILTER_LIST_MASK, {FILTER_TYPE, 0b1000, FILTER_EXCLUDE}, 67, true},
                              {FILTER_LIST_EXACT, {FILTER_TYPE, 0b1000, FILTER_EXCLUDE}, 3, false},
                              {FILTER_LIST_EXACT, {FILTER_TYPE, 0b1000, FILTER_INCLUDE}, 2, true}})
    {
        CEnabledSubtaskFilter filter;
        filter.Disable(9);
        filter.AddCondition(test.list, test.condition);
        EXPECT_EQ(filter.Matches(test.index), test.passes) << test.condition.Value << " for " << test.index;
        // An index switched off stays out whatever the condition says, even under an exclude mask
        // that does not name it.
        EXPECT_FALSE(filter.Matches(9));
    }
}

} // namespace
