#pragma once

#include "Framework/Graphics/Objects/ThickLines.h"
#include "Game/Objects/Weapons/Projectile.h"

// A projectile on a rope. Hits do nothing; at its cut-off it fires its sub-tasks at the Plimb that it was aimed at.
class CHarpoon : public CProjectile
{
public:
    explicit CHarpoon(CWeaponFactory* factory) : CProjectile(factory, TASK_HARPOON) {}
    CHarpoon(const CHarpoon& other);

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    void HitPlimb(CPlimb* plimb) override;
    void OnCutOff() override;
    void Draw() override;

    CVec2 LaunchPoint;
    CTrackedPointer<CPlimb> HarpoonedPlimb;
    CThickLines Rope{{}, CRGBA(0x3A, 0x24, 0x14, 0xFF)}; // the brown of every outline
};
