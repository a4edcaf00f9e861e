#pragma once

// How a card shows that something has just been gained.

#include "Game/Objects/UI/SparkleBurst.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <vector>

class COneShotLayout;
class CSprite;
struct IBasePointers;

// A padlock that springs open before a flare, in a burst of gold. Nothing is seen while it rests.
class CPadlockOpening : public CBasePositionableObject
{
public:
    CPadlockOpening(const IBasePointers& services, CVec2 position, float sparkleSeconds, float speedSpread);
    ~CPadlockOpening() override;

    void Process(const SGameTime& time) override;
    void Play();

private:
    COneShotLayout* const m_flare; // children
    COneShotLayout* const m_padlock;
    CSparkleBurst m_sparkles;
};

// Lights that grow in from the left, one after another, each ending in green sparkles. They stay their card's.
class CLightReveal
{
public:
    // With `keepsSparkles` those of all finished lights fly; else only those of the latest.
    CLightReveal(const IBasePointers& services, int sparkles, bool keepsSparkles);

    // It is collapsed until its turn. One that is listed already stays as it is.
    void Add(CSprite& light, float collapsedScale);
    // All that are listed, from the beginning.
    void Start();
    void Process(const SGameTime& time);

private:
    struct SReveal
    {
        CSprite* light;
        TransitionSlot growth; // without segments until it is started
        bool started = false;
    };

    void BurstOn(CSprite& light);

    CTransitions* const m_transitions;
    CSparkleBurst m_sparkles;
    std::vector<SReveal> m_reveals;
    const bool m_keepsSparkles;
    bool m_revealing = false;
};
