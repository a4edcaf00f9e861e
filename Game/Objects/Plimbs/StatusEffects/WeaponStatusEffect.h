#pragma once

#include "Framework/Utilities/TrackedPointer.h"
#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"

class CWeapon;

// Carries a weapon of the tower that applied it and fires it from the Plimb: glue that drops onto the track, shards
// that burst from ice. When an upgrade retires the weapon, the effect stays but fires no more.
class CWeaponStatusEffect : public CStatusEffect
{
public:
    // "FireOnApply" lets `applyDelay` generations pass.
    CWeaponStatusEffect(eStatusKind kind, uint32_t fireModes, CWeapon* weapon, int32_t layers_, int32_t applyDelay);
    ~CWeaponStatusEffect() override;

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override;
    void Update(const SGameTime& time) override;
    virtual void Fire();

protected:
    void FireFrom(CPlimb& plimb);

    CTrackedPointer<CWeapon> m_weapon;

private:
    CTowerReference m_weaponTower;
    uint32_t m_fireModes;
    int32_t m_applyDelay;
    bool m_poppedAtApply = false;
};

// Passes a freeze on to one Plimb behind, which may pass it on again. The whole chain thaws together.
class CViralFrostStatusEffect : public CWeaponStatusEffect
{
public:
    CViralFrostStatusEffect(float duration_, CWeapon* weapon, int32_t spreadsLeft);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void Update(const SGameTime& time) override;
    void Fire() override { Spread(); }

private:
    void Spread();
    void Infect(CPlimb& plimb);

    int32_t m_spreadsLeft;
};
