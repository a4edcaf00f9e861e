#pragma once

#include "Game/Objects/Weapons/Movements/FollowingMovement.h"

// A bee flies to its target, sits on it through all its layers, and flies home, where the weapon may send it out again.
class CBeeMovement : public CFollowingMovement
{
public:
    CBeeMovement() : CFollowingMovement(MOVEMENT_BEE) {}

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;
    void OnHitPlimb(CPlimb* plimb) override;
    void OnTargetLost() override;

    float Speed = 0.0f;
    float ReturnSpeed = 0.0f;

private:
    enum class eState
    {
        Seeking,
        Stuck,
        Returning
    };

    void OnTargetReplaced(CPlimb& old, CPlimb* successor) override;

    void FlyHome(float frameTime);

    eState m_state = eState::Seeking;
    CVec2 m_home;
};

// A bee of a swarm has no home: it wanders until it finds a Plimb that no other has, and dies after 7 to 10 seconds.
class CBeeSwarmMovement : public CFollowingMovement
{
public:
    CBeeSwarmMovement() : CFollowingMovement(MOVEMENT_BEE_SWARM) {}

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;
    void OnHitPlimb(CPlimb* plimb) override;
    void OnTargetLost() override;

    float Speed = 0.0f;
    float TargetRange = 10.0f;

private:
    void OnTargetReplaced(CPlimb& old, CPlimb* successor) override;

    void ChooseWanderDirection();
    void Wander(float frameTime);
    void LookForTarget();

    bool m_isStuck = false;
    float m_lifetime = 8.0f;
    float m_age = 0.0f;
    float m_wanderTimeLeft = 0.2f;
};
