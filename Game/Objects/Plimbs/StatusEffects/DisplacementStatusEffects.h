#pragma once

// The effects that take a Plimb off its path for a while.

#include "Framework/Events/Observer.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Paths/CubicBezierCurve.h"
#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"

class CCompoundSprite;

// The knock-back: in a straight line to an earlier point of the path.
class CMoveToPathStatusEffect : public CStatusEffect
{
public:
    // What a Plimb loses when it is blown away.
    static constexpr uint32_t c_blownOff = STATUS_ICE | STATUS_GLUE | STATUS_STUN;

    // The Plimb keeps a random fraction of the distance that it has travelled.
    CMoveToPathStatusEffect(uint32_t cancelMask, float minimumFraction, float maximumFraction);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void Update(const SGameTime& time) override;

private:
    void ChooseTarget();

    CVec2 m_position;
    CVec2 m_target;
    CVec2 m_direction;
    bool m_started = false;
    uint32_t m_cancelMask;
    float m_minimumFraction;
    float m_maximumFraction;
};

// Thrown out of the source tower and back onto the path.
class CMoveOnCurveStatusEffect : public CStatusEffect
{
public:
    static constexpr float c_flightTime = 0.8f; // for the rest of the duration it lies where it landed

    explicit CMoveOnCurveStatusEffect(float duration_);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override;
    void Update(const SGameTime& time) override;

private:
    void AimFrom(const CBaseTower& tower);
    void PlaceOwner();

    CCubicBezierCurve m_curve;
    CVec2 m_landing;
    float m_elapsed = 0.0f;
};

// Sucked towards the source tower, where it hovers until a knock-back returns it.
class CVacStatusEffect : public CStatusEffect, public CObserver<CPlimbPoppedEvent>, public CObserver<CTowerRemovedEvent>
{
public:
    CVacStatusEffect(float duration_, int32_t layers_);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override { m_released = true; }
    void Update(const SGameTime& time) override;

    void HandleEvent(const CPlimbPoppedEvent& event) override;
    void HandleEvent(const CTowerRemovedEvent& event) override;

private:
    void Pull(CVec2 hoverPoint, float frameTime);
    void Release(float minimumFraction);

    CVec2 m_hoverOffset; // from the tower
    bool m_arrived = false;
    bool m_released = false;
};

// Inside the source tower, which chews it in chunks and spits out what is left.
class CShredPlimb : public CStatusEffect
{
public:
    CShredPlimb(float duration_, float chunkInterval, uint32_t damagePerChunk, bool addsMultiLayer);
    ~CShredPlimb() override;

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override;
    void Update(const SGameTime& time) override;

private:
    void BuildDestruction();
    void ShowDestruction(const SGameTime& time);
    void PlanChunks();
    void StartDestructionWhenDue();
    void DealChunk();

    float m_chunkInterval;
    uint32_t m_configuredDamage;
    bool m_addsMultiLayer;
    float m_tickInterval;
    float m_tickTimer = 0.0f;
    uint32_t m_chunksLeft = 0;
    uint32_t m_damagePerChunk;
    std::unique_ptr<CCompoundSprite> m_destruction; // on the tower; airships only
};
