#pragma once

// Bosses fight back. The factory gives a boss one ability for each of its flags; the registry's list updates them
// after everything else in a step, and they go with their boss.
//
// An ability cuts the boss's health into equal sections and takes its numbers from lists with one entry a section. Of
// four sections a boss at 60 % has lost one and has two whole ones left.

#include "Game/Objects/Plimbs/PlimbTypes.h"

#include <algorithm>
#include <memory>
#include <vector>

class CPlimb;
class CShieldAbility;
struct CGameSystemPointers;
struct SGameTime;

// The boss of the running game.
struct SBossAttack
{
    float health = 0.0f; // at its full; when not above 0, what the Plimb has is taken
    int32_t level = 1;
};

class CPlimbAbility
{
public:
    virtual ~CPlimbAbility() = default;

    virtual void Update(float frameTime) = 0;
    virtual void Draw() {}
    virtual void DrawAbove() {}

    CPlimb* GetPlimb() const { return m_plimb; }
    ePlimbAbilityKind GetKind() const { return m_kind; }

protected:
    CPlimbAbility(ePlimbAbilityKind kind, CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack,
                  int32_t sections);

    int32_t GetSectionsLost() const; // the last is never lost
    int32_t GetSectionsLeft() const;

    // A list that is too short goes on with its last entry. Null for an empty one.
    template <class T> static const T* GetEntry(const std::vector<T>& list, int32_t index)
    {
        return list.empty() ? nullptr : &list[std::clamp<int32_t>(index, 0, int32_t(list.size()) - 1)];
    }

    CPlimb* const m_plimb;
    CGameSystemPointers* const m_systems;
    const int32_t m_sections;
    const int32_t m_level;

private:
    float GetHealthFraction() const;

    const ePlimbAbilityKind m_kind;
    const float m_maximumHealth;
};

class CPlimbAbilityList
{
public:
    void Add(std::unique_ptr<CPlimbAbility> ability) { m_abilities.push_back(std::move(ability)); }
    void RemoveOwnedBy(const CPlimb* plimb);
    void DeleteAll() { m_abilities.clear(); }

    void UpdateAll(const SGameTime& time);
    void DrawAll();
    void DrawAllAbove();

    std::vector<CShieldAbility*> GetShieldAbilities() const;
    size_t GetCount() const { return m_abilities.size(); }

private:
    std::vector<std::unique_ptr<CPlimbAbility>> m_abilities;
};
