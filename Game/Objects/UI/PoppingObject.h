#pragma once

#include "Game/Objects/UI/WidgetKit.h"

#include <functional>
#include <vector>

struct IBasePointers;

// A holder whose children pop into view, from nothing to their full size, and out again.
class CPoppingObject : public CBasePositionableObject
{
public:
    enum ePopState : int32_t
    {
        Hidden = 0,
        PoppingIn = 1,
        Shown = 2,
        PoppingOut = 3
    };

    CPoppingObject(const IBasePointers* systems, ePopState state, TRANSITION_TYPE inEasing, TRANSITION_TYPE outEasing,
                   float duration);
    ~CPoppingObject() override;

    void Process(const SGameTime& time) override;
    // Both go on from the size that it has.
    virtual void PopIn();
    virtual void PopOut();
    // Lengthens the running pop.
    virtual void AddSegment(float from, float to, float duration, TRANSITION_TYPE easing);
    // PoppingIn and PoppingOut begin at their far end.
    virtual void SetState(ePopState state);

    ePopState GetState() const { return m_popState; }
    bool IsPopping() const { return m_popState == PoppingIn || m_popState == PoppingOut; }

    float popDuration;
    float popDelay = 0.0f; // before the next pop
    bool active = true;
    TRANSITION_TYPE popInEasing;
    TRANSITION_TYPE popOutEasing;
    std::function<void(CPoppingObject&, float)> applyPop; // at first it scales

protected:
    const IBasePointers* m_systems;
    ePopState m_popState = Hidden;

private:
    void Apply(float value);

    TransitionSlot m_pop;
    float m_appliedValue = 0.0f;
};

// Pops a set of objects one after the other, in a wave. Each gets a popping piece of its own, which stays in that
// object's tree and is processed there.
class CExplodedPoppingObject : public CPoppingObject
{
public:
    enum eOrder : int32_t
    {
        ORDER_RANDOM = 0,
        ORDER_BY_DISTANCE = 1, // the nearest comes first and goes last
        ORDER_AS_ADDED = 2
    };

    CExplodedPoppingObject(const IBasePointers* systems, ePopState state, float duration, float spread);

    void AddPiece(CBasePositionableObject* object);

    void Process(const SGameTime& time) override;
    void PopIn() override { PopInPieces(0.0f); }
    void PopOut() override { PopOutPieces(0.0f); }
    void SetState(ePopState state) override;
    virtual void PopInPieces(float baseDelay);
    virtual void PopOutPieces(float baseDelay);

    eOrder orderMode = ORDER_BY_DISTANCE;
    float spread; // seconds between the first piece and the last
    CVec2 origin; // absolute

private:
    void ForgetDeletedPieces();
    void StartWave(ePopState state, float baseDelay);

    std::vector<CTrackedPointer<CPoppingObject>> m_pieces;
};

// Hands a uniform scale on to its children, so that each grows and shrinks in its own place.
class CTransitionGroup : public CBasePositionableObject
{
public:
    void SetUniformScale(float scale, bool allowNegative = false) override;
};
