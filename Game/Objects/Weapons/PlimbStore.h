#pragma once

#include "Game/Objects/Weapons/Weapon.h"

class CPlimbEscapedEvent;
class CPlimbLeftStoreEvent;
class CPlimbPoppedEvent;

// A weapon that sucks its targets in and holds them, and fires only while it has room.
class CPlimbStore : public CWeapon, public CObservers<CPlimbEscapedEvent, CPlimbPoppedEvent, CPlimbLeftStoreEvent>
{
public:
    CPlimbStore(CGameSystemPointers* systems, CWeaponFactory* factory);
    ~CPlimbStore() override;

    std::unique_ptr<CWeapon> Clone() const override;
    void SetTower(CBaseTower* tower, bool subscribe) override;
    void StopObserving() override;
    bool Update(const SGameTime& time) override;

    bool HasRoom() const;

    std::vector<CTrackedPointer<CPlimb>> CapturedPlimbs;
    uint32_t StoreCap = 10; // a ceramic or golden Plimb counts 3, an airship fills it

private:
    void HandleEvent(const CPlimbEscapedEvent& event) override;
    void HandleEvent(const CPlimbPoppedEvent& event) override;
    void HandleEvent(const CPlimbLeftStoreEvent& event) override;

    void Forget(const CPlimb* plimb);
    bool IsAbilityRunning() const;
};
