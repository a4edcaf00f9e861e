#pragma once

// The abilities that keep towers from firing.

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"
#include "Game/Objects/Towers/ModifierStack.h"

class CBaseTower;

// A tower whose weapons take longer, for as long as this lives.
class CHinderedTower
{
public:
    CHinderedTower(CBaseTower& tower, float delayFactor, float time, SCompoundSprite* effect);
    ~CHinderedTower();

    // Null once it is deleted.
    CBaseTower* GetTower() const { return m_tower.Get(); }
    void Update(const SGameTime& time);
    void Draw() { m_effect.Draw(true); }
    bool IsOver() const { return timeLeft <= 0.0f || !m_tower; }

    float timeLeft;
    const float angle; // that the tower had at the start

private:
    CTrackedPointer<CBaseTower> m_tower;
    eModifierId m_modifierId;
    CCompoundSprite m_effect;
};

class CHinderTowersAbility : public CPlimbAbility, public CObserver<CTowerRemovedEvent>
{
public:
    void Draw() override;
    void HandleEvent(const CTowerRemovedEvent& event) override;

protected:
    CHinderTowersAbility(ePlimbAbilityKind kind, CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack,
                         int32_t sections);

    CHinderedTower* Find(const CBaseTower* tower) const;
    void UpdateHindered(const SGameTime& time);

    std::vector<std::unique_ptr<CHinderedTower>> m_hindered;
    int32_t m_sectionsLost;
};

// Every few seconds the boss slows the towers around it. Losing a section sets them free.
class CSlowTowersAbility : public CHinderTowersAbility
{
public:
    CSlowTowersAbility(CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack, int32_t sections,
                       std::vector<float> slowFactors, std::vector<int32_t> radiusIncrease);

    void Update(float frameTime) override;
    void DrawAbove() override { m_castSprite.Draw(true); }

private:
    void Cast();

    std::vector<float> m_slowFactors;
    std::vector<int32_t> m_radiusIncrease;
    float m_castTimer = 0.0f;
    CCompoundSprite m_castSprite;
};

// The boss throws fireballs at the dearest towers, and answers each sale with more.
class CStunTowersAbility : public CHinderTowersAbility, public CObserver<CTowerSoldEvent>
{
public:
    CStunTowersAbility(CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack, int32_t sections,
                       std::vector<float> cooldowns);

    void Update(float frameTime) override;
    void HandleEvent(const CTowerRemovedEvent& event) override;
    void HandleEvent(const CTowerSoldEvent&) override { FireVolley(); }

private:
    struct SFireball
    {
        float timeLeft;
        CTrackedPointer<CBaseTower> target;
    };

    void HoldStunnedTowers();
    void UpdateFireballs(float frameTime);
    void Strike(CBaseTower& tower);
    void Stun(CBaseTower& tower);
    void FireVolley();

    std::vector<float> m_cooldowns;
    float m_cooldownTimer = 0.0f;
    std::vector<SFireball> m_fireballs;
};
