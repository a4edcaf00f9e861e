/*
 * Collects frame time and turns the sprite by one step for each full interval.
 */
#include "Framework/Graphics/Widgets/Spinner.h"

#include "Framework/Utilities/GameTime.h"

CSpinner::CSpinner(float stepInterval, float stepAngle, SSpriteInfo* cell)
    : CSprite(cell, false, 0.0f, 0.0f), m_stepAngle(stepAngle), m_stepInterval(stepInterval)
{
}

void CSpinner::Process(const SGameTime& time)
{
    m_elapsed += time.frameTime;
    // At an interval of 0.1, a frame of 0.25 turns twice and carries 0.05 over.
    while (m_elapsed >= m_stepInterval)
    {
        m_elapsed -= m_stepInterval;
        SetAngle(GetAngle() + m_stepAngle);
    }
}
