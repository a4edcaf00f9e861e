#pragma once

#include "Game/Objects/UI/WidgetKit.h"

class CSprite;
struct SSpriteInfo;

// An arrow that swings to and fro along its own x axis, once a second.
class CBouncyArrow : public CBasePositionableObject
{
public:
    CBouncyArrow(SSpriteInfo* cell, CTransitions* transitions);
    ~CBouncyArrow() override;

    void Process(const SGameTime& time) override;

    float elapsed = 0.0f;
    float lifetime = -1.0f; // seconds, after which it ends its swing and hides; for ever when negative

private:
    CSprite* m_arrow;
    TransitionSlot m_bounce;
};
