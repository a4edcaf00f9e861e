#pragma once

#include "Framework/Graphics/Objects/Sprite.h"

// Turns in steps while something takes its time.
class CSpinner : public CSprite
{
public:
    CSpinner(float stepInterval, float stepAngle, SSpriteInfo* cell);
    void Process(const SGameTime& time) override;

private:
    float m_elapsed = 0.0f;
    float m_stepAngle;
    float m_stepInterval;
};
