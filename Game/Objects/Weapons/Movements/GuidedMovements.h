#pragma once

// The movements that are led by a point: the tower, the place where a Plimb was, the pointer.

#include "Game/Objects/Towers/TargetingFilter.h"
#include "Game/Objects/Weapons/WeaponTaskMovement.h"

struct CGameSystemPointers;

// On a circle around the tower, wherever that goes.
class CRotateAroundTowerMovement : public CWeaponTaskMovement
{
public:
    CRotateAroundTowerMovement() : CWeaponTaskMovement(MOVEMENT_ROTATE_AROUND_TOWER) {}

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;

    float Offset = 0.0f;       // the radius
    float InitialAngle = 0.0f; // degrees
    float Speed = 0.0f;        // degrees a second
    bool TerminateOnCompletedRevolution = false;

private:
    void PlaceOwner() const;

    float m_angle = 0.0f;
};

// A ricochet: to where the target was, and from each hit on to where the nearest other Plimb is.
class CGoToTargetMovement : public CWeaponTaskMovement
{
public:
    CGoToTargetMovement() : CWeaponTaskMovement(MOVEMENT_GO_TO_TARGET) {}

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;
    void OnHitPlimb(CPlimb* plimb) override;

    float Speed = 0.0f;
    float NextTargetRange = 0.0f;
    CPlimbTargetingFilter NextTargetFilter; // at first every Plimb may be next
    bool DestroyWhenNoTarget = false;

private:
    CVec2 m_goal;
    bool m_hadTarget = false; // one that is fired at nobody seeks nobody
};

// After the tower's target point, which the player moves. It never ends its task.
class CMoveToTouchMovement : public CWeaponTaskMovement
{
public:
    CMoveToTouchMovement() : CWeaponTaskMovement(MOVEMENT_MOVE_TO_TOUCH) {}
    CMoveToTouchMovement(const CMoveToTouchMovement& other) : CWeaponTaskMovement(other), Speed(other.Speed) {}
    ~CMoveToTouchMovement() override;

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;

    float Speed = 0.0f;

private:
    CGameSystemPointers* m_countedIn = nullptr; // set once the HUD counts this task
};
