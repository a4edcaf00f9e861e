#pragma once

#include <cstdint>
#include <vector>

class CBaseTower;
class CPlimb;

// What a condition asks about. Towers and sub-tasks have only the first.
enum FILTER_PROPERTY : uint32_t
{
    FILTER_TYPE = 1, // the type flag; of a sub-task, the bit of its index
    FILTER_STATUS_EFFECT = 2,
    FILTER_STATUS_IMMUNITY = 4,
    FILTER_DAMAGE_IMMUNITY = 8,
    FILTER_ADDRESS = 16,
    FILTER_ID = 32,
    FILTER_UNDERGROUND = 64,        // 1 for a Plimb that is no airship, in a tunnel
    FILTER_SMALL_UNDERGROUND = 128, // 1 for one below the golden Plimb, in a tunnel or under cover
};

enum FILTER_MODE : uint32_t
{
    FILTER_INCLUDE = 0,
    FILTER_EXCLUDE = 1,
};

enum FILTER_LIST : int32_t
{
    FILTER_LIST_EXACT = 0,
    FILTER_LIST_MASK = 1,
};

struct SFilterCondition
{
    uint32_t Property = 0;
    uint64_t Value = 0;
    FILTER_MODE Mode = FILTER_INCLUDE;

    bool operator==(const SFilterCondition&) const = default;
};

// Conditions that must all hold for an object to be targeted or affected. An exact condition turns away the object
// whose property has that very value; a mask condition wants the property to share a bit with the value (include) or to
// share none (exclude). Each kind of object has a filter class that knows how to read its properties.
class CTargetingFilter
{
public:
    void AddCondition(FILTER_LIST list, const SFilterCondition& condition);
    void Include(uint32_t property, uint64_t mask) { MaskConditions.push_back({property, mask, FILTER_INCLUDE}); }
    void Exclude(uint32_t property, uint64_t mask) { MaskConditions.push_back({property, mask, FILTER_EXCLUDE}); }
    // The first one that is equal in everything.
    void RemoveMaskCondition(const SFilterCondition& condition);
    void Clear();

    std::vector<SFilterCondition> ExactConditions;
    std::vector<SFilterCondition> MaskConditions;

protected:
    // A template and no virtual call, as every query runs this for every Plimb that it looks at.
    template <class ReadProperty> bool AllHold(ReadProperty read) const
    {
        for (const SFilterCondition& condition : ExactConditions)
            if (condition.Mode == FILTER_EXCLUDE && read(condition.Property) == condition.Value)
                return false;
        for (const SFilterCondition& condition : MaskConditions)
            if (((read(condition.Property) & condition.Value) != 0) != (condition.Mode == FILTER_INCLUDE))
                return false;
        return true;
    }
};

class CPlimbTargetingFilter : public CTargetingFilter
{
public:
    CPlimbTargetingFilter() = default;
    explicit CPlimbTargetingFilter(const CTargetingFilter& other) : CTargetingFilter(other) {}

    static uint64_t GetProperty(const CPlimb& plimb, uint32_t property);
    bool Matches(const CPlimb& plimb) const;

    void ExcludeCamo();
    void ExcludeUnderground();
};

class CTowerTargetingFilter : public CTargetingFilter
{
public:
    static uint64_t GetProperty(const CBaseTower& tower, uint32_t property);
    bool Matches(const CBaseTower& tower) const;
};

// Which of a weapon's tasks, or of a task's sub-tasks, are fired.
class CEnabledSubtaskFilter : public CTargetingFilter
{
public:
    // Sub-tasks from 64 on have no bit: nothing excludes them and no list includes them.
    static constexpr uint64_t BitOf(uint32_t index) { return index < 64 ? uint64_t(1) << index : 0; }
    static uint64_t GetProperty(uint32_t index, uint32_t property)
    {
        return property == FILTER_TYPE ? BitOf(index) : 0;
    }
    bool Matches(uint32_t index) const
    {
        return AllHold([index](uint32_t property) { return GetProperty(index, property); });
    }

    void Disable(uint32_t index) { Exclude(FILTER_TYPE, BitOf(index)); }
    // Takes one Disable back.
    void Enable(uint32_t index) { RemoveMaskCondition({FILTER_TYPE, BitOf(index), FILTER_EXCLUDE}); }
};
